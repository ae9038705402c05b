/** Painted behind history charts, and behind the other charts of the pages that show them. */
export const chartBackgroundDark = '#2c2c2c';
export const chartBackgroundLight = '#ffffff';
