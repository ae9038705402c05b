import { answerEndPattern } from '../../basics';
import {
  errorOfKind,
  isCancelled,
  isNotConnected,
  isRefused,
  isTimeout,
  sleep,
  withTimeout,
} from '../../core';
import type { InstrumentCommand, ParserStream } from '../../protocol';
import type { AckResult, Conversation } from '../types';

/** Maximum pause within a reply if the command has no limit of its own. */
const REPLY_SILENCE_MS = 120_000;
/** If bytes keep arriving without a complete value, the limit is this many times the limit for silence. */
const SILENCES_PER_VALUE = 5;
/** How much of a reply with binary data is searched for the acknowledgement. */
const ACK_TEXT_LENGTH = 4096;
const WHOLE_REPLY_LENGTH = 1024 * 1024;

const ignore = () => {};

/** Returns the reply. Fails if the write fails before the reply has arrived, but doesn't wait for a hanging write. */
export async function replyOrWriteError<T>(write: Promise<void>, reply: Promise<T>): Promise<T> {
  write.catch(ignore);
  reply.catch(ignore);
  await Promise.race([write, reply]);
  return reply;
}

/** A timeout that can be extended: other data can keep a link busy although the expected answer is lost. */
function createDeadline(ms: number) {
  let timer: ReturnType<typeof setTimeout>;
  let expire: () => void;
  const expired = new Promise<never>((_resolve, reject) => {
    expire = () => reject(errorOfKind('TimeoutError', `Timed out in ${ms} ms.`));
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

/** Passes the received data to the parser. Fails if the link closes before the end of the reply. */
async function feedParser(conversation: Conversation, parser: ParserStream): Promise<never> {
  const sink = parser.writable.getWriter();
  sink.closed.catch(ignore); // the next write reports the same failure
  try {
    for (;;) await sink.write(await conversation.readSome());
  } catch (error) {
    await sleep(0); // the last received data may still complete the reply
    if (isNotConnected(error) || isCancelled(error)) throw error;
    return new Promise<never>(ignore); // the parser's readable side reports its failure
  }
}

/** Sends a command and reads its reply with the command's parser, which has its own limit for silence. */
export async function exchangeCommand<Value>(
  conversation: Conversation,
  command: InstrumentCommand<Value>,
  silenceMs: number = REPLY_SILENCE_MS,
): Promise<Value[]> {
  const parser = command.parser(silenceMs);
  const values = parser.readable.getReader();
  const deadline = createDeadline(silenceMs * SILENCES_PER_VALUE);
  const reply = Promise.race([
    readValues(values, command.timeout, deadline.renew),
    feedParser(conversation, parser),
    deadline.expired,
  ]);
  const { commandString: line } = command;
  try {
    return await replyOrWriteError(conversation.send(typeof line === 'string' ? `${line}\r\n` : line), reply);
  } finally {
    deadline.stop();
    values.cancel().catch(ignore);
  }
}

/** A framed answer to GETERROR begins with the name of the command, which is no refusal. */
const refused = /(?<!GET)ERROR/;
const usualEnd = answerEndPattern('anywhere');
const lastLine = answerEndPattern('ownLine');

async function readAck(conversation: Conversation, wholeReply: boolean): Promise<AckResult> {
  const decoder = new TextDecoder();
  let text = '';
  for (;;) {
    const bytes = await conversation.readSome();
    text =
      text.slice(wholeReply ? -WHOLE_REPLY_LENGTH : -ACK_TEXT_LENGTH) +
      decoder.decode(bytes, { stream: true });
    if (!wholeReply && refused.test(text)) return { success: false, textResponse: text };
    const end = (wholeReply ? lastLine : usualEnd).exec(text)?.[1];
    if (end) return { success: end === 'OK', textResponse: text };
  }
}

const refusalLine = answerEndPattern('wholeLine', ['ERROR', 'CRITICAL SYSTEM ERROR']);
const MAX_REFUSAL_LENGTH = 64;

/**
 * Sends a text whose reply is a file. The reply has no end that can be recognized among the data, so it has ended when
 * nothing more arrives. Until then nothing else can be sent.
 */
export async function exchangeFile(
  conversation: Conversation,
  send: () => Promise<void>,
): Promise<AckResult> {
  await send();
  const decoder = new TextDecoder('latin1');
  let beginning = '';
  for (;;) {
    try {
      const bytes = await conversation.readSome();
      if (beginning.length < MAX_REFUSAL_LENGTH) beginning += decoder.decode(bytes);
    } catch (error) {
      if (isRefused(error)) return { success: false, textResponse: beginning };
      if (isTimeout(error) && beginning) return { success: true, textResponse: '' };
      throw error;
    }
    if (beginning.endsWith('\r\n') && refusalLine.test(beginning.trim()))
      return { success: false, textResponse: beginning };
  }
}

/** Sends a text and waits for its OK or ERROR. If only other data arrives, gives up after a multiple of `silenceMs`. */
export async function exchangeText(
  conversation: Conversation,
  { silenceMs, wholeReply = false }: { silenceMs: number; wholeReply?: boolean },
  send: () => Promise<void>,
): Promise<AckResult> {
  const deadline = createDeadline(silenceMs * SILENCES_PER_VALUE);
  try {
    const reply = readAck(conversation, wholeReply);
    return await replyOrWriteError(send(), Promise.race([reply, deadline.expired]));
  } finally {
    deadline.stop();
  }
}
