import { isTimeout } from '../../core';
import { converse } from '../link/conversation';
import type { InstrumentLink } from '../link/device-link';
import { exchangeText } from '../link/exchange';

/**
 * What an instrument does, as it shows when it is asked:
 *
 * - `takesCommands`: it says who it is;
 * - `measures`: it refuses that, and tells why, which it does during a measurement too;
 * - `isForeign`: it refuses both;
 * - `isSilent`: nothing comes, or nothing but records.
 */
export type Finding = 'takesCommands' | 'measures' | 'isForeign' | 'isSilent';

const ANSWER_MS = 2000;

/** Fails when the link has gone. */
export async function askWhatItDoes(link: InstrumentLink): Promise<Finding> {
  try {
    return await converse(
      link,
      async (conversation) => {
        const isAnswered = async (line: string) => {
          const send = () => conversation.send(`${line}\r\n`);
          return (await exchangeText(conversation, { silenceMs: ANSWER_MS }, send)).success;
        };
        if (await isAnswered('ID')) return 'takesCommands';
        return (await isAnswered('GETERROR')) ? 'measures' : 'isForeign';
      },
      { silenceMs: ANSWER_MS, isText: true, isUnlogged: true },
    );
  } catch (error) {
    if (!isTimeout(error)) throw error;
    return 'isSilent';
  }
}
