// The words of a record's table. A row names a member and says where it is stored, how, and what it means:
//
//   temperature: i16(18, { divide: 100, unit: '°C', level: 'basic', description: 'Water temperature' }),
//
// `defineRecord` makes everything else of it: the members, `toObject`, the export columns, the storage schema.
// What does not fit into a row is written by hand, as a getter of the class.
export { blocks, fromOffsetOfData, optional, startingAt } from './blocks';
export { cached, derived, series } from './derived';
export type { Field, Members } from './field';
export { bit, bits, flags, group } from './groups';
export { calendarTime, physicalBeams } from './instrument-fields';
export { list, matrix } from './lists';
export { f32, f64, i16, i32, i8, powerOfTen, u16, u32, u8 } from './numbers';
export { text } from './text';
