// Descriptions of the dimensions, for code that stores records as arrays.

const labels = ['Beam1', 'Beam2', 'Beam3', 'Beam4'];

/** The names of the rows of a block with one row for each beam. */
export const beamLabels = (count = labels.length) => labels.slice(0, count);

/** The dimensions of a member with one value for each of four beams. */
export const fourBeams = { dimensions: ['beam', 'time'], beamLabels: beamLabels() };

/** The positions along the last dimension, such as the distances of the cells. */
export const elementsFrom = (start: number, step: number, count: number) => ({
  lastDimStartStepCount: [start, step, count] as [number, number, number],
});
