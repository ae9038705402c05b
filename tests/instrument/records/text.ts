import { frameRecord, type FrameOptions } from './frame';

/** The instrument's text output as a record: its configuration, a tag, a sentence. */
export function buildText(text: string, options: FrameOptions = {}): Uint8Array {
  return frameRecord(160, new TextEncoder().encode(text), options);
}
