import { crc32 } from 'node:zlib';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { isCancelled } from '../../src/core';
import type { Conversation } from '../../src/device';
import { joinBytes } from '../instrument/bytes';
import { inFastTime } from './application';
import { connectToSimulator, type Connected } from './instrument-connection';

let connected: Connected;
beforeEach(async () => {
  connected = await connectToSimulator();
});
afterEach(() => connected.stop());

const length = 300_000;
const image = Uint8Array.from({ length }, (_, index) => (index * 7919) >> 3);

function uint32(value: number): Uint8Array {
  return new Uint8Array(new Uint32Array([value]).buffer);
}

async function upload({ send, readLine }: Conversation, onPiece = () => {}): Promise<string> {
  await send('UPLOAD\r\n');
  expect(await readLine()).toBe('ACK');
  const answer = readLine(); // the instrument can refuse before all data was sent
  answer.catch(() => {});
  await send(uint32(length));
  for (let at = 0; at < length; at += 1024) {
    await send(image.subarray(at, at + 1024));
    onPiece();
  }
  await send(uint32(crc32(image)));
  return answer;
}

test('bytes are uploaded to the instrument and read back unchanged', async () => {
  const { device } = connected.connection;
  expect(await inFastTime(device.converse((conversation) => upload(conversation)))).toBe('OK');
  const dump = await inFastTime(
    device.converse(async ({ send, readBytes }) => {
      await send('RAMDUMP\r\n');
      return readBytes(length + 12);
    }),
  );
  const expected = joinBytes([uint32(length), image, uint32(crc32(image)), Buffer.from('OK\r\n')]);
  expect(Buffer.compare(dump, expected)).toBe(0);
});

test('after a canceled upload, the next command works', async () => {
  const { device } = connected.connection;
  const abort = new AbortController();
  let pieces = 0;
  const uploading = device.converse(
    (conversation) =>
      upload(conversation, () => {
        if (++pieces === 10) abort.abort();
      }),
    { signal: abort.signal },
  );
  expect(isCancelled(await inFastTime(uploading.catch((error: unknown) => error)))).toBe(true);
  expect(pieces).toBe(10);
  expect(await inFastTime(device.executeStringCommandWaitAck('GETIMU\r\n'))).toMatchObject({
    success: true,
    textResponse: expect.not.stringContaining('FAIL'),
  });
});
