export { formatElapsed as formatDurationDhms } from '../../../core';

const axisLabels: Partial<Record<string, readonly string[]>> = {
  VEHICLE: ['X', 'Y', 'Z'],
  XYZ: ['X', 'Y', 'Z'],
  ENU: ['East', 'North', 'Up'],
  NED: ['North', 'East', 'Down'],
};

/** Names of the velocity components in a coordinate system, which can be in upper or lower case. */
export function axisLabelsForCoordinateSystem(coordinateSystem: string, beamCount = 4): string[] {
  const name = coordinateSystem.toUpperCase();
  if (name === 'BEAM') return Array.from({ length: beamCount }, (_, beam) => `Beam ${beam + 1}`);
  return [...(axisLabels[name] ?? ['-', '-', '-'])];
}
