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
/** As the answer to ID begins. That to GETERROR has a number there, and most others are OK alone. */
const name = /(^|\n)(?!OK)[^\s\d-]/;

/** Fails when the link has gone. */
export async function askWhatItDoes(link: InstrumentLink): Promise<Finding> {
  try {
    return await converse(
      link,
      async (conversation) => {
        const ask = (line: string) =>
          exchangeText(conversation, { silenceMs: ANSWER_MS }, () => conversation.send(`${line}\r\n`));
        const { success, textResponse } = await ask('ID');
        // On a link that stalls, an earlier command may have its answer only now.
        if (success) return name.test(textResponse) ? 'takesCommands' : 'isSilent';
        return (await ask('GETERROR')).success ? 'measures' : 'isForeign';
      },
      { silenceMs: ANSWER_MS, isText: true, isUnlogged: true },
    );
  } catch (error) {
    if (!isTimeout(error)) throw error;
    return 'isSilent';
  }
}
