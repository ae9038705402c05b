import { sleep } from '../../core';
import { crc32 } from '../../protocol';
import { replyOrWriteError } from '../link/exchange';
import type { Conversation, Device } from '../types';
import { expectReply, unexpectedReply } from './replies';

const CHUNK_BYTES = 1024;
/** Chunks for each write: on a network, even a short write takes a moment. */
const NETWORK_CHUNKS_AT_ONCE = 32;
/** On a serial line, the instrument needs a pause after each chunk. */
const SERIAL_PAUSE_MS = 100;
/** Minimum timeout: the instrument needs this time even for little data. */
const MIN_PATIENCE_MS = 2000;

interface UploadOptions {
  /** Timeout for the instrument's answer, in ms for each KiB of data. */
  patienceMsPerKiB: { network: number; serial: number };
  /** Called after each chunk. */
  onProgress(sentBytes: number): void;
  /** Stops sending data. */
  signal?: AbortSignal;
  /** The name of the exchange in error texts. */
  name?: string;
}

function uint32(value: number): Uint8Array {
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setUint32(0, value, true);
  return bytes;
}

/** Fills the instrument's upload buffer. Resolves when the instrument has confirmed all bytes. */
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
    await send(uint32(crc32(data))); // needed after an abort too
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
        await replyOrWriteError(sending, expectReply(conversation, 'OK\r\n', `${name} OK`));
        if (!isComplete) throw unexpectedReply(`the end of ${name}`, 'OK');
      },
      { silenceMs: Math.max(patienceMs, MIN_PATIENCE_MS), signal: giveUp.signal },
    );
  } finally {
    signal?.removeEventListener('abort', abort);
  }
}
