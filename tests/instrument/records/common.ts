import { RecordWriter, type FrameOptions } from './frame';

/** Values at the beginning of every record, except for spectrum and text records. */
export interface CommonOptions extends FrameOptions {
  /**
   * Milliseconds since 1970 or, if `isSystemClock` is false, since the start. Fractions are stored in
   * microseconds.
   */
  time?: number;
  isSystemClock?: boolean;
  version?: number;
  serialNumber?: number;
}

export const DEFAULT_TIME = Date.UTC(2024, 4, 6, 7, 8, 9, 250);
export const DEFAULT_SERIAL_NUMBER = 300000;

interface CommonLayout {
  length: number;
  offsetOfData: number;
  version?: number;
}

export function startData(layout: CommonLayout, options: CommonOptions): RecordWriter {
  const data = new RecordWriter(layout.length, options);
  const microSeconds = Math.round((options.time ?? DEFAULT_TIME) * 1000);
  data.u8(0, options.version ?? layout.version ?? 1);
  data.u8(1, layout.offsetOfData);
  data.u8(2, options.isSystemClock === false ? 0 : 1);
  data.u32(4, Math.floor(microSeconds / 1e6));
  data.u32(8, microSeconds % 1e6);
  return data;
}
