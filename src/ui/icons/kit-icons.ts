/*
 * Draws the kit's own icons as inline SVG and finds them by name. Each icon is a function
 * component made from one path string, except for the logo with fixed colors, which needs a path
 * per color. `kitIcons` maps the names to the components; the list of names and the check
 * `isKitIcon` are both derived from it, so a new icon only has to be added there.
 */
import { h, type FunctionalComponent } from 'vue';

/** Creates an icon whose lines have equal widths and the color of the surrounding text. */
function drawing(path: string, size = 24): FunctionalComponent {
  // The line width is a fixed share of the view box: about 1.71 for size 24 and 1.43 for size 20.
  // Shown at the same size, both have equally thick lines.
  return () =>
    h(
      'svg',
      {
        class: 'svg-icon',
        viewBox: `0 0 ${size} ${size}`,
        fill: 'none',
        stroke: 'currentColor',
        'stroke-width': size / 14,
        'stroke-linecap': 'round',
        'stroke-linejoin': 'round',
        'aria-hidden': true,
      },
      h('path', { d: path }),
    );
}

/**
 * Four arcs, each 4.5 wide, run from x = 3 to x = 21. `t` mirrors the previous control point, so
 * crests and troughs alternate. The absolute `M` at the start allows a ripple to be appended to
 * any path.
 */
const ripple = (y: number) => `M3 ${y}q2.25-2.4 4.5 0t4.5 0t4.5 0t4.5 0`;
const SENDER = 'M9 3h6v3.5H9z';

/**
 * This path is drawn on a grid of 20, so it needs the size argument to fill its view box.
 */
export const KBottomTrack = drawing(
  'M7.5 2.5h5V5.5h-5zM8 8.5 4.5 14M12 8.5l3.5 5.5M2.5 17.5l3-1 3 1 3.5-1.5 2.5 1 3-.5',
  20,
);
export const KWaterTrack = drawing(`${SENDER}M9.5 9.5 7 13M14.5 9.5 17 13${ripple(16.5)}${ripple(20.5)}`);
export const KCurrent = drawing(`${ripple(6)}${ripple(11)}M3 17.5h17M16.5 14l3.5 3.5-3.5 3.5`);
/**
 * Each circle consists of two half arcs, because SVG draws nothing for an arc that ends where it
 * starts. The outer one goes from x = 21 to x = 3 and back.
 */
export const KDoppler = drawing(
  'M21 12a9 9 0 1 1-18 0a9 9 0 0 1 18 0zM18 12a5 5 0 1 1-10 0a5 5 0 0 1 10 0zM15 12a1.5 1.5 0 1 1-3 0a1.5 1.5 0 0 1 3 0z',
);
export const KDopplerWater = drawing(
  `M18 8.5a6 6 0 1 1-12 0a6 6 0 0 1 12 0zM15 8.5a2.25 2.25 0 1 1-4.5 0a2.25 2.25 0 0 1 4.5 0z${ripple(18)}${ripple(21.5)}`,
);
export const KInductiveModem = drawing(
  'M12 2v5M12 17v5M8 7h8v10H8zM12 10.5v3M4.5 8.5a6 6 0 0 0 0 7M19.5 8.5a6 6 0 0 1 0 7',
);
export const KInstrument = drawing('M10 2.5h4v3h-4zM7.5 5.5h9v13h-9zM7.5 9h9M9.5 18.5l-1 3h7l-1-3');
export const KTalvane = drawing(
  'M21 12a9 9 0 1 1-18 0a9 9 0 0 1 18 0zM10.75 8.5a2 2 0 1 1-4 0a2 2 0 0 1 4 0zM17.25 8.5a2 2 0 1 1-4 0a2 2 0 0 1 4 0zM10.75 15.5a2 2 0 1 1-4 0a2 2 0 0 1 4 0zM17.25 15.5a2 2 0 1 1-4 0a2 2 0 0 1 4 0z',
);
export const KTelemetry = drawing(
  'M12 11v10M8.5 21h7M13.5 9.5a1.5 1.5 0 1 1-3 0a1.5 1.5 0 0 1 3 0zM8.25 13.25a5.3 5.3 0 0 1 0-7.5M15.75 13.25a5.3 5.3 0 0 0 0-7.5M5.4 16.1a9.3 9.3 0 0 1 0-13.2M18.6 16.1a9.3 9.3 0 0 0 0-13.2',
);
export const KVelocity = drawing('M9 12h12M16 7l5 5-5 5M3 12h2.5M5 7h6M5 17h6');
export const KWave = drawing('M2.5 12q4.75-15 9.5 0t9.5 0');
/**
 * The same two strokes as in `KLogoOriginal`; a change of the shape has to be made in both.
 */
export const KLogo = drawing('M6 4v16M18.5 4 10 12l8.5 8');

/** The logo in its original colors, independent of the surrounding text. */
export const KLogoOriginal: FunctionalComponent = () =>
  h(
    'svg',
    { class: 'svg-icon', viewBox: '0 0 24 24', fill: 'none', 'stroke-width': 3, 'aria-hidden': true },
    [
      h('path', { d: 'M6 4v16', stroke: '#002D73' }),
      h('path', { d: 'M18.5 4 10 12l8.5 8', stroke: '#2374CC' }),
    ],
  );

/** "no-icon" is empty, but needs the same space as an icon. */
export const kitIcons = {
  'bottom-track': KBottomTrack,
  current: KCurrent,
  doppler: KDoppler,
  'doppler-water': KDopplerWater,
  'inductive-modem': KInductiveModem,
  instrument: KInstrument,
  'logo-original': KLogoOriginal,
  logo: KLogo,
  talvane: KTalvane,
  telemetry: KTelemetry,
  velocity: KVelocity,
  'water-track': KWaterTrack,
  wave: KWave,
  'no-icon': null,
};

/**
 * `Object.keys` returns plain strings, hence the cast. "no-icon" is part of the list.
 */
export const kitIconNames = Object.keys(kitIcons) as (keyof typeof kitIcons)[];

export function isKitIcon(name: string): name is keyof typeof kitIcons {
  // The `in` operator would also accept inherited names such as "toString". The answer is true for
  // "no-icon" as well, so a caller has to expect null as its component.
  return Object.hasOwn(kitIcons, name);
}
