import { frameRecord, type FrameOptions } from './frame';

/** Builds a text record, for example with the instrument's configuration, a tag or a sentence. */
export function buildText(text: string, options: FrameOptions = {}): Uint8Array {
  return frameRecord(160, new TextEncoder().encode(text), options);
}
