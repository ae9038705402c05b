const labels = ['Beam1', 'Beam2', 'Beam3', 'Beam4'];

/** Names the rows of a block that is always per beam. */
export const beamLabels = (count = labels.length) => labels.slice(0, count);

/** One value for each of the four beams that a store can name. */
export const fourBeams = { dimensions: ['beam', 'time'], beamLabels: beamLabels() };
