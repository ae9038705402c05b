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
// The members, `toObject`, `exportConfig`, `toStorageSchema` and the columns of `columnReader` are all derived from the
// table, in the order of its rows. Offsets count from the first byte after the header and, in a group, from the group's
// first byte. A row without a description has no column. If a row needs only a description, a plain text is enough.
// "x 0.01" is `times: 0.01` and "/ 100" is `divide: 100`: the results can differ in their last digit.
//
// Members whose place differs from record to record
//   ...fromOffsetOfData({...})         offsets count from the record's own `offsetOfData`
//   ...startingAt(start, {...})        offsets count from another place
//   ...blocks(start, {...}).fields     members without gaps between them; a subclass can add more at `.end`
//   optional(isPresent, row)           a member that some records don't have; it then takes no bytes
//
// Members with several values
//   list(10, u16(8), i16(0))           begins at offset 10; the number at offset 8 is its length
//   matrix(4, [beams, cells], f32(0))  begins at offset 4 and is stored row by row
//   group(0, {...}, { bytes: 64 })     has its own table; `bytes` is needed only if the group is longer than its rows
//
// A start, count or length is a number, a function such as `(record) => record.status.numberOfBeams` or, if it is
// stored in the same table, a row such as `u16(8)`.
//
// If the data ends too early
//   flags            missing bits are read as 0
//   looseGroup       missing members are undefined
//   text, rawBytes   are truncated
//   all others       throw a RangeError, a group even if only its last member is missing
//
// Special cases
//   missing: -32768    the stored number that means "no value"
//   refusal: '...'     reading an unknown code fails with this message
//   instant            a date that is calculated from other members
//   series             32-bit floats that follow each other and whose names differ only in their ends
//   cached             a member that each record decodes at most once
//   omitFromObject     a member that `toObject` leaves out
//   columnOnly         a column without a member
//
// If a subclass extends a group, it repeats the group's rows, `{ ...rowsOfTheBase, more: bit(9) }`; the group keeps its
// position. A class for only one version or data length of its ids says so: `version: 9`, `validDataSize: 4`. A member
// that can't be described by a row is a getter of the class, such as `coordinateSystemLabels`. It has no column, and it
// must not store anything in the object, because one object may show many records (`placeFor`).
//
// The test of a record class builds a record byte by byte and passes it to `testRecord` of tests/records, which reads
// it with and without each optional block, counts the columns, and truncates the record at every length.
export { blocks, fromOffsetOfData, optional, startingAt } from './blocks';
export { cached, columnOnly, instant, omitFromObject, series } from './derived';
export type { Field, Members } from './field';
export { bit, bits, flags, group, looseGroup } from './groups';
export { calendarTime, physicalBeams, posixTime } from './instrument-fields';
export { list, matrix } from './lists';
export { f32, f64, i16, i32, i8, powerOfTen, u16, u32, u8 } from './numbers';
export { rawBytes, text } from './text';
