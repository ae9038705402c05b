// What those who store records as arrays want to know of the dimensions.

const labels = ['Beam1', 'Beam2', 'Beam3', 'Beam4'];

/** Names the rows of a block that is always per beam. */
export const beamLabels = (count = labels.length) => labels.slice(0, count);

/** One value for each of the four beams that can be named. */
export const fourBeams = { dimensions: ['beam', 'time'], beamLabels: beamLabels() };

/** Where the elements of the last dimension lie. */
export const elementsFrom = (start: number, step: number, count: number) => ({
  lastDimStartStepCount: [start, step, count] as [number, number, number],
});
