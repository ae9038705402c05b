import { sleep, withTimeout } from '../../core';
import type { InstrumentCommand, ParserStream } from '../../protocol';
import type { AckResult, Bytes, CopyReader, TextCommandOptions } from '../types';
import type { InstrumentLink } from './device-link';
import { isTimeout, notConnected } from './errors';
import { feed } from './feed';

/** A reply may pause this long when its command sets no limit of its own. */
const REPLY_SILENCE_MS = 120_000;
const ACK_TIMEOUT_MS = 4000;
/** Beyond its limit, an answer may still come for so long. */
const LATE_ANSWER_MS = 5000;
/** Silence has its limit; so has the time without a value while bytes keep coming, at this many times the former. */
const SILENCES_PER_VALUE = 5;
/** Of a reply mixed with binary data, this much text is looked back at. */
const ACK_TEXT_LENGTH = 4096;
const WHOLE_REPLY_LENGTH = 1024 * 1024;

const ignore = () => {};

/** Runs an exchange under the link's write lock, or under the one that the caller holds already. */
export async function withLock<T>(
  link: InstrumentLink,
  existingLockId: number | undefined,
  exchange: (lockId: number) => Promise<T>,
): Promise<T> {
  if (existingLockId !== undefined) return exchange(existingLockId);
  const lockId = await link.mainWriter.acquireLock();
  let isAnswerDue = false;
  try {
    return await exchange(lockId);
  } catch (error) {
    isAnswerDue = isTimeout(error);
    throw error;
  } finally {
    const release = () => link.mainWriter.releaseLock(lockId);
    if (isAnswerDue) void letLateAnswerPass(link).then(release);
    else release();
  }
}

/** The reply decides; a write that fails before it fails the exchange, one that hangs does not hold it up. */
async function answered<T>(write: Promise<void>, reply: Promise<T>): Promise<T> {
  write.catch(ignore);
  reply.catch(ignore);
  await Promise.race([write, reply]);
  return reply;
}

/** Fails unless it is renewed in time: other data may keep a link busy while the awaited answer is lost. */
function createDeadline(ms: number) {
  let timer: ReturnType<typeof setTimeout>;
  let expire: () => void;
  const expired = new Promise<never>((_resolve, reject) => {
    expire = () => reject(new Error(`Timed out in ${ms} ms.`));
  });
  expired.catch(ignore);
  const renew = () => {
    clearTimeout(timer);
    timer = setTimeout(expire, ms);
  };
  renew();
  return { expired, renew, stop: () => clearTimeout(timer) };
}

async function readValues<Value>(
  reader: ReadableStreamDefaultReader<Value>,
  timeoutMs: number | undefined,
  onValue: () => void,
): Promise<Value[]> {
  const values: Value[] = [];
  for (;;) {
    const { done, value } = await (timeoutMs ? withTimeout(timeoutMs, reader.read()) : reader.read());
    if (done) return values;
    if (value !== undefined) values.push(value);
    onValue();
  }
}

/** Fails when the link closes before the reply has ended. */
async function feedParser(copy: CopyReader, parser: ParserStream, signal: AbortSignal): Promise<never> {
  const linkClosed = await feed(copy.readStream, parser.writable, signal).catch(() => false);
  await sleep(0); // what arrived last may still complete the reply
  if (linkClosed) throw notConnected();
  return new Promise<never>(ignore); // a failing parser tells it on its readable side
}

/** Writes one command under the lock that the caller holds, and reads its reply through the command's parser. */
export async function exchangeCommand<Value>(
  link: InstrumentLink,
  command: InstrumentCommand<Value>,
  silenceMs: number = REPLY_SILENCE_MS,
  write: () => Promise<void>,
): Promise<Value[]> {
  const copy = link.mainReader.getCopyReader(); // before the write, so that no reply is missed
  const parser = command.parser(silenceMs);
  const values = parser.readable.getReader();
  const deadline = createDeadline(silenceMs * SILENCES_PER_VALUE);
  const finished = new AbortController();
  const reply = Promise.race([
    readValues(values, command.timeout, deadline.renew),
    feedParser(copy, parser, finished.signal),
    deadline.expired,
  ]);
  try {
    return await answered(write(), reply);
  } finally {
    deadline.stop();
    finished.abort();
    values.cancel().catch(ignore);
  }
}

/** An acknowledgement ends its line, alone or with an NMEA checksum: binary data holds the letters by chance. */
const acknowledged = /OK(\*[0-9A-Fa-f]{2})?\r\n/;
const lastLine = /(?:^|\n)(OK|ERROR)\r\n/;

async function readAck(
  copy: ReadableStreamDefaultReader<Bytes>,
  timeoutMs: number,
  wholeReply = false,
  giveUpAfterMs = timeoutMs * SILENCES_PER_VALUE,
): Promise<AckResult> {
  const decoder = new TextDecoder();
  const giveUpAt = Date.now() + giveUpAfterMs;
  let text = '';
  for (;;) {
    const { done, value } = await withTimeout(
      Math.max(1, Math.min(timeoutMs, giveUpAt - Date.now())),
      copy.read(),
    );
    if (done) throw notConnected();
    text =
      text.slice(wholeReply ? -WHOLE_REPLY_LENGTH : -ACK_TEXT_LENGTH) +
      decoder.decode(value, { stream: true });
    if (wholeReply) {
      const end = lastLine.exec(text);
      if (end) return { success: end[1] === 'OK', textResponse: text };
    } else {
      if (text.includes('ERROR')) return { success: false, textResponse: text };
      if (acknowledged.test(text)) return { success: true, textResponse: text };
    }
  }
}

/** Writes a text under the lock that the caller holds, and waits for its OK or ERROR. */
export async function exchangeText(
  link: InstrumentLink,
  { timeout = ACK_TIMEOUT_MS, wholeReply = false }: TextCommandOptions,
  write: () => Promise<void>,
): Promise<AckResult> {
  const copy = link.mainReader.getCopyReader().readStream.getReader();
  try {
    return await answered(write(), readAck(copy, timeout, wholeReply));
  } finally {
    copy.cancel().catch(ignore);
  }
}

/** What comes too late belongs to nobody. The next command must not take it for its own answer, so it waits. */
async function letLateAnswerPass(link: InstrumentLink): Promise<void> {
  const copy = link.mainReader.getCopyReader().readStream.getReader();
  await readAck(copy, LATE_ANSWER_MS, false, LATE_ANSWER_MS).catch(ignore);
  copy.cancel().catch(ignore);
}
