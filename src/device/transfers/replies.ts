import { errorOfKind } from '../../core';
import type { Conversation } from '../types';

const decoder = new TextDecoder();

/** The error for an answer that differs from the protocol. */
export const unexpectedReply = (awaited: string, reply: string) =>
  errorOfKind('UnexpectedReplyError', `Got an unexpected response waiting for ${awaited}: ${reply.trim()}`);

/** Reads an expected answer, which can arrive in chunks of any size. Fails at the first wrong byte. */
export async function expectReply({ readSome }: Conversation, expected: string, awaited: string) {
  let reply = '';
  while (reply !== expected) {
    reply += decoder.decode(await readSome(expected.length - reply.length));
    if (!expected.startsWith(reply)) throw unexpectedReply(awaited, reply);
  }
}
