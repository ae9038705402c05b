import { errorOfKind } from '../../core';
import type { Conversation } from '../types';

const decoder = new TextDecoder();

/** The instrument said something else than what its protocol wants. */
export const unexpectedReply = (awaited: string, reply: string) =>
  errorOfKind('UnexpectedReplyError', `Got an unexpected response waiting for ${awaited}: ${reply.trim()}`);

/** Reads what must come next, however it is cut. The first wrong byte fails. */
export async function expectReply({ readSome }: Conversation, expected: string, awaited: string) {
  let reply = '';
  while (reply !== expected) {
    reply += decoder.decode(await readSome(expected.length - reply.length));
    if (!expected.startsWith(reply)) throw unexpectedReply(awaited, reply);
  }
}
