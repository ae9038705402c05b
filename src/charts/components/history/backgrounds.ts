/** Backgrounds of history charts, and of the other charts on the same pages. */
export const chartBackgroundDark = '#2c2c2c';
export const chartBackgroundLight = '#ffffff';
