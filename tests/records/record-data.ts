/**
 * Turns numbers into the bytes of test records. The table has the size and the `DataView` method
 * of each type; `recordData` picks the entry by the type's name and moves on by its size within a
 * row.
 */
const writers = {
  u8: { bytes: 1, write: DataView.prototype.setUint8 },
  i8: { bytes: 1, write: DataView.prototype.setInt8 },
  u16: { bytes: 2, write: DataView.prototype.setUint16 },
  i16: { bytes: 2, write: DataView.prototype.setInt16 },
  u32: { bytes: 4, write: DataView.prototype.setUint32 },
  i32: { bytes: 4, write: DataView.prototype.setInt32 },
  f32: { bytes: 4, write: DataView.prototype.setFloat32 },
} as const;

type Numbers = Readonly<Record<number, number | readonly number[]>>;

/**
 * Little-endian numbers at the given offsets, single or several in a row: `recordData(8, { u8: { 1: 4 }, i16: { 4: [-1,
 * 2] } })`. All other bytes are zero.
 */
export function recordData(
  length: number,
  numbers: Readonly<Partial<Record<keyof typeof writers, Numbers>>>,
): Uint8Array {
  const view = new DataView(new ArrayBuffer(length));
  for (const [type, entries] of Object.entries(numbers) as [keyof typeof writers, Numbers][]) {
    const { bytes, write } = writers[type];
    for (const [offset, values] of Object.entries(entries)) {
      // Treats a single number as a row of one. The `i16` row `[-1, 2]` at 4 is written at 4 and
      // 6.
      [values].flat().forEach((value, index) => {
        // Keys of an object are strings, so without `Number` the offset would be joined as text.
        write.call(view, Number(offset) + index * bytes, value as number, true);
      });
    }
  }
  return new Uint8Array(view.buffer);
}
