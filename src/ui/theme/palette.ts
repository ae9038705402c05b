/**
 * The colors of the application. Style sheets use them as `--k-<role>`, for example `--k-field-line` for `fieldLine`.
 * Red, green and similar colors have two roles: the plain role is for text, icons and lines on page and surface, the role
 * with "Fill" is the background of white text.
 */
const light = {
  page: '#f3f5f7',
  surface: '#ffffff',
  field: '#eef2f5',
  line: '#d9e0e6',
  fieldLine: '#7d8c99',
  text: '#17212b',
  muted: '#52616f',
  highlight: '#e1edf5',

  primary: '#0a5a8a',
  secondary: '#3c5468',
  positive: '#1a7a49',
  negative: '#b3261e',
  info: '#2563a8',
  warning: '#8a5a00',

  primaryFill: '#0a5a8a',
  secondaryFill: '#3c5468',
  positiveFill: '#1a7a49',
  negativeFill: '#b3261e',
  infoFill: '#2563a8',

  /** The only fill with dark text. */
  warningFill: '#f2b84b',
  onWarning: '#17212b',

  /** `header`: header and footer of the window. `tooltip`: tooltips, notices and overlays. */
  header: '#0b3b57',
  tooltip: '#22303c',

  /** Text on the header and on fills. */
  primaryInverted: '#ffffff',
  secondaryInverted: '#d3dfe8',
  positiveInverted: '#8fe3b6',
  negativeInverted: '#ffb8b0',
};

export type ColorRole = keyof typeof light;

const dark: Record<ColorRole, string> = {
  page: '#0e141a',
  surface: '#172029',
  field: '#202c37',
  line: '#2a3642',
  fieldLine: '#66798a',
  text: '#e4ebf1',
  muted: '#9fb0bf',
  highlight: '#1d3a4e',

  primary: '#6bb7e8',
  secondary: '#a9bccc',
  positive: '#5bc490',
  negative: '#ff8a80',
  info: '#8ab8f0',
  warning: '#f2b84b',

  primaryFill: '#2478a8',
  secondaryFill: '#536a7e',
  positiveFill: '#23834f',
  negativeFill: '#cc4238',
  infoFill: '#3a76be',

  warningFill: '#f2b84b',
  onWarning: '#17212b',

  header: '#11293a',
  tooltip: '#33434f',

  primaryInverted: '#ffffff',
  secondaryInverted: '#d3dfe8',
  positiveInverted: '#8fe3b6',
  negativeInverted: '#ffb8b0',
};

export const palette: { light: Record<ColorRole, string>; dark: Record<ColorRole, string> } = { light, dark };

export const FONT_FAMILY = "'IBM Plex Sans Variable', system-ui, 'Segoe UI', 'Noto Sans', sans-serif";
