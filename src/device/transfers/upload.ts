import { sleep } from '../../core';
import { crc32 } from '../../protocol';
import { answered } from '../link/exchange';
import type { Conversation, Device } from '../types';
import { expectReply, unexpectedReply } from './replies';

const CHUNK_BYTES = 1024;
/** On a network each write takes a moment, however short it is. */
const NETWORK_CHUNKS_AT_ONCE = 32;
/** On a serial line the instrument needs a rest after each chunk. */
const SERIAL_PAUSE_MS = 100;
/** Little data does not make the instrument any quicker. */
const MIN_PATIENCE_MS = 2000;

interface UploadOptions {
  /** Silence that is borne for each KiB of the data. */
  patienceMsPerKiB: { network: number; serial: number };
  /** Called after each chunk. */
  onProgress(sentBytes: number): void;
  /** Stops the data. */
  signal?: AbortSignal;
  /** Names the exchange in failures. */
  name?: string;
}

function uint32(value: number): Uint8Array {
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setUint32(0, value, true);
  return bytes;
}

/** Fills the instrument's upload buffer. Done when the instrument has confirmed every byte. */
export async function uploadData(device: Device, data: Uint8Array, options: UploadOptions): Promise<void> {
  const { patienceMsPerKiB, onProgress, signal, name = 'UPLOAD' } = options;
  const isNetwork = device.connectionType === 'NETWORK';
  const patienceMs = (data.length / 1024) * patienceMsPerKiB[isNetwork ? 'network' : 'serial'];
  let isComplete = false;

  async function sendAll({ send }: Conversation): Promise<void> {
    await send(uint32(data.length));
    const pieceBytes = isNetwork ? NETWORK_CHUNKS_AT_ONCE * CHUNK_BYTES : CHUNK_BYTES;
    for (let sent = 0; sent < data.length && !signal?.aborted;) {
      const piece = data.subarray(sent, sent + pieceBytes);
      await send(piece);
      sent += piece.length;
      onProgress(sent);
      if (!isNetwork) await sleep(SERIAL_PAUSE_MS);
    }
    isComplete = !signal?.aborted;
    await send(uint32(crc32(data))); // after an abort too
  }

  let sending = Promise.resolve();
  const giveUp = new AbortController();
  const abort = () => void sending.catch(() => {}).then(() => giveUp.abort(signal?.reason));
  signal?.addEventListener('abort', abort);
  if (signal?.aborted) giveUp.abort(signal.reason);
  try {
    await device.converse(
      async (conversation) => {
        await conversation.send('UPLOAD\r\n');
        await expectReply(conversation, 'ACK\r\n', `${name} ACK`);
        sending = sendAll(conversation);
        await answered(sending, expectReply(conversation, 'OK\r\n', `${name} OK`));
        if (!isComplete) throw unexpectedReply(`the end of ${name}`, 'OK');
      },
      { silenceMs: Math.max(patienceMs, MIN_PATIENCE_MS), signal: giveUp.signal },
    );
  } finally {
    signal?.removeEventListener('abort', abort);
  }
}
