const durationUnits = [
  [86_400_000, 'days'],
  [3_600_000, 'hrs'],
  [60_000, 'min'],
  [1000, 'sec'],
] as const;

const byteUnits = [
  [2 ** 50, 'PB'],
  [2 ** 40, 'TB'],
  [2 ** 30, 'GB'],
  [2 ** 20, 'MB'],
  [2 ** 10, 'KB'],
] as const;

type Units = readonly (readonly [size: number, name: string])[];

/** Uses the first unit that the value exceeds, so 1024 stays "1024 B". */
function inUnits(value: number, units: Units, smallest: string, decimals: number): string {
  const unit = units.find(([size]) => value > size);
  return unit ? `${(value / unit[0]).toFixed(decimals)} ${unit[1]}` : `${value.toFixed(0)} ${smallest}`;
}

export function formatDuration(ms: number, decimals = 0): string {
  if (typeof ms !== 'number' || Number.isNaN(ms)) return '-1';
  return (ms < 0 ? '-' : '') + inUnits(Math.abs(ms), durationUnits, 'ms', decimals);
}

export function formatBytes(count: number, decimals = 0): string {
  if (typeof count !== 'number' || Number.isNaN(count)) return '-1';
  return inUnits(count, byteUnits, 'B', decimals);
}

/** Returns, for example, "1d 0h 1m 1s". Zeros are left out only before the first other number. */
export function formatElapsed(ms: number): string {
  const seconds = Math.floor(ms / 1000);
  const values = [
    [Math.floor(seconds / 86_400), 'd'],
    [Math.floor((seconds % 86_400) / 3600), 'h'],
    [Math.floor((seconds % 3600) / 60), 'm'],
    [seconds % 60, 's'],
  ] as const;
  const first = values.findIndex(([value]) => value > 0);
  return values
    .slice(first === -1 ? -1 : first)
    .map(([value, unit]) => value + unit)
    .join(' ');
}

/** Shown instead of times from before the instrument's clock was set. */
export function clockNotSetText(_time?: unknown): string {
  return 'Clock not set';
}

/** Rounds to significant digits first, then to decimals. */
export function roundSignificant(
  value: number | null | undefined,
  significantDigits = 4,
  decimals = 4,
): number {
  if (value == null) return NaN;
  if (value === 0) return 0;
  const scale = 10 ** (significantDigits - Math.ceil(Math.log10(Math.abs(value))));
  const significant = Math.round(value * scale) / scale;
  return Math.round(significant * 10 ** decimals) / 10 ** decimals;
}

/** "velocityNedX" gives "velocity ned x". */
export function camelToWords(text: string): string {
  return text
    .replace(/([a-z0-9])(?=[A-Z])/g, '$1 ')
    .replace(/([A-Z])(?=[A-Z][a-z])/g, '$1 ')
    .toLowerCase();
}
