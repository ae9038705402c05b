const axisLabels: Partial<Record<string, readonly string[]>> = {
  VEHICLE: ['X', 'Y', 'Z'],
  XYZ: ['X', 'Y', 'Z'],
  ENU: ['East', 'North', 'Up'],
  NED: ['North', 'East', 'Down'],
};

/** What the components of a velocity are called in a coordinate system, whatever its case. */
export function axisLabelsForCoordinateSystem(coordinateSystem: string, beamCount = 4): string[] {
  const name = coordinateSystem.toUpperCase();
  if (name === 'BEAM') return Array.from({ length: beamCount }, (_, beam) => `Beam ${beam + 1}`);
  return [...(axisLabels[name] ?? ['-', '-', '-'])];
}

/** Days, hours, minutes and whole seconds, from the largest that there is: "1h 0m 5s". */
export function formatDurationDhms(milliseconds: number): string {
  const seconds = Math.floor(milliseconds / 1000);
  const parts = [
    `${Math.floor(seconds / 86_400)}d`,
    `${Math.floor((seconds % 86_400) / 3600)}h`,
    `${Math.floor((seconds % 3600) / 60)}m`,
    `${seconds % 60}s`,
  ];
  const first = parts.findIndex((part) => !part.startsWith('0'));
  return parts.slice(first < 0 ? -1 : first).join(' ');
}
