import { concatByteList, sleep, withTimeout } from '../../../core';

/** An instrument with text commands such as the Talvane, an older one that answers with single bytes, or neither. */
type DevicePlatform = 'qv3hs' | 'ostrima' | 'unknown';

export interface PlatformIdentity {
  devicePlatform: DevicePlatform;
}

type Reader = ReadableStreamDefaultReader<Uint8Array>;
type Writer = WritableStreamDefaultWriter<Uint8Array>;

const FIRST_READ_MS = 8000;
const LATER_READ_MS = 2000;
const KEPT_LENGTH = 4096;
const COUNTED_LENGTH = 512;
const MAX_COUNTED_READS = 6;

const encoder = new TextEncoder();
const ignore = () => {};

/** Wakes an instrument of either platform. Older instruments treat the second half as a command, so they get it only once. */
export async function sendWakeSequence(writer: Writer, repeat = true): Promise<void> {
  await writer.write(encoder.encode('@@@@@@'));
  await sleep(150);
  await writer.write(encoder.encode('S7Y%!D'));
  if (!repeat) return;
  await sleep(400);
  await writer.write(encoder.encode('S7Y%!D'));
}

function recognise(text: string, bytes: Uint8Array): DevicePlatform {
  if (/OK|ERROR|KORVEL AS\r\n/.test(text)) return 'qv3hs';
  const [last, lastButOne] = [bytes.at(-1), bytes.at(-2)];
  return last === lastButOne && (last === 6 || last === 15) ? 'ostrima' : 'unknown'; // ACK ACK or NAK NAK
}

async function listen(reader: Reader): Promise<DevicePlatform> {
  let text = '';
  let bytes: Uint8Array = new Uint8Array();
  let countedReads = 0;
  for (;;) {
    const { done, value } = await withTimeout(
      countedReads === 0 ? FIRST_READ_MS : LATER_READ_MS,
      reader.read(),
    );
    if (value) {
      bytes = concatByteList([bytes.slice(-KEPT_LENGTH), value]);
      text = (text + new TextDecoder().decode(value)).slice(-KEPT_LENGTH);
    }
    const platform = recognise(text, bytes);
    if (done || platform !== 'unknown') return platform;
    if (text.length > COUNTED_LENGTH) continue;
    countedReads++;
    const isAlmostSilent = bytes.join(' ').length < 10;
    if (countedReads >= MAX_COUNTED_READS && isAlmostSilent) return 'unknown';
  }
}

/** Identifies the device on a serial line, and releases both streams. */
export async function identifyPlatform(
  reader: Reader,
  writer: Writer,
  askForState = false,
): Promise<PlatformIdentity> {
  try {
    await sleep(1000);
    if (askForState) await writer.write(encoder.encode('GETSTATE\r\n'));
    else await sendWakeSequence(writer);
    return { devicePlatform: await listen(reader) };
  } catch (error) {
    console.log('Failed while identifying platform:', error);
    await reader.cancel().catch(ignore);
    return { devicePlatform: 'unknown' };
  } finally {
    reader.releaseLock();
    await writer.close().catch((error: unknown) => console.log('Closing the writer failed', error));
    writer.releaseLock();
  }
}
