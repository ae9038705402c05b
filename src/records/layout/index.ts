// How a record class is written
// -----------------------------
// A record is a table. Each row names a member and says where it is stored, how, and what it means:
//
//   export class WaterData extends defineRecord(
//     HeaderedRecord, // or a base with a table of its own, made by `withFields`
//     { className: 'WaterData', validIds: [77], idLabels: { 77: 'Water' } },
//     {
//       offsetOfData: u8(1, { level: 'hide', unit: 'bytes', description: 'Where the blocks begin' }),
//       temperature: i16(18, { divide: 100, unit: '°C', precision: 2, description: 'Water temperature' }),
//       status: cached(group(20, { numberOfBeams: bits(10, 3, 'Beams'), isInAir: bit(3, 'In air') })),
//       system: u8(24, { texts: ['ENU', 'XYZ', 'BEAM'], description: 'Coordinate system' }),
//     },
//   ) {}
//
// The members, `toObject`, `exportConfig`, `toStorageSchema` and the columns that `columnReader` reads in a file's
// bytes all follow from it, in the order of the rows. Offsets count from the first byte behind the header, in a group
// from the group's first byte. A row without a description has no column; a description alone may be a bare text.
// "x 0.01" is `times: 0.01` and "/ 100" is `divide: 100`: their last digits differ.
//
// Where things are
//   fromOffsetOfData({...})      rows that count from `offsetOfData`; `startingAt(where, {...})` from anywhere else
//   blocks(where, {...}).fields  blocks without gaps between them; `.end` is where an heir puts more
//   optional(isThere, row)       a block that some records lack; it takes no bytes there
// How many there are, or how long it is: a number, `(record) => record.status.numberOfBeams`, or a row such as `u16(8)`
// when the count is stored in the same table.
//   list(10, u16(8), i16(0, { times: 0.01, missing: -32768 }))       matrix(4, [beams, cells], f32(0))
//   group(0, {...}, { bytes: 64 })                                    a group that is longer than its rows
//
// When the data ends too early
//   group        is there as a whole or fails         flags       bits that are missing read as clear
//   looseGroup   each member has a value or none      text, rawBytes   are cut short
//   all others   fail with a RangeError
//
// Out of the ordinary: `instant` makes a date of other members, `refusal` makes an unknown code fail, `apart` leaves a
// member out of `toObject`, `columnOnly` has no member at all.
//
// A group that grows in an heir is written again there, `{ ...rowsOfTheBase, more: bit(9) }`, and keeps its place.
// A class that reads one version or one length of its ids says so: `version: 9`, `validDataSize: 4`.
// What does not fit into a row is a getter of the class, such as `coordinateSystemLabels`. It has no column, and it
// keeps nothing in fields of its own: one object may show many records (`placeFor`).
//
// Its test hands a record built byte by byte to `testRecord` of tests/records. That reads it with each optional block
// there and missing, counts the columns, and cuts the record at every length.
export { blocks, fromOffsetOfData, optional, startingAt } from './blocks';
export { apart, cached, columnOnly, instant, series } from './derived';
export type { Field, Members } from './field';
export { bit, bits, flags, group, looseGroup } from './groups';
export { calendarTime, physicalBeams, posixTime } from './instrument-fields';
export { list, matrix } from './lists';
export { f32, f64, i16, i32, i8, powerOfTen, u16, u32, u8 } from './numbers';
export { rawBytes, text } from './text';
