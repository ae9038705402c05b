import { isTimeout } from '../../core';
import { converse } from '../link/conversation';
import type { InstrumentLink } from '../link/device-link';
import { exchangeText } from '../link/exchange';

/**
 * What an instrument is doing, judged by its answers:
 *
 * - `takesCommands`: it answers ID with its name;
 * - `measures`: it refuses ID, but answers GETERROR, which is accepted during a measurement too;
 * - `isForeign`: it refuses both;
 * - `isSilent`: there is no answer, or nothing but records.
 */
export type InstrumentActivity = 'takesCommands' | 'measures' | 'isForeign' | 'isSilent';

const ANSWER_MS = 2000;
/** The answer to ID begins with a name. GETERROR is answered with a number, and most other commands with OK alone. */
const name = /(^|\n)(?!OK)[^\s\d-]/;

/**
 * Fails when the link has closed. Returns `isReplaced` if a different instrument takes commands: a serial cable can be moved
 * during a measurement.
 * @param canQuery asked when the link is free: the command before may have changed the answer
 */
export async function queryActivity(
  link: InstrumentLink,
  canQuery: () => boolean,
): Promise<InstrumentActivity | 'isReplaced'> {
  const isOther = (answer: string) => name.test(answer) && link.lateAnswers.isFromOther(answer);
  try {
    return await converse(
      link,
      async (conversation) => {
        if (!canQuery()) return 'isSilent';
        const ask = (line: string) =>
          exchangeText(conversation, { silenceMs: ANSWER_MS }, () => conversation.send(`${line}\r\n`));
        const { success, textResponse } = await ask('ID');
        // On a link that stalls, this may be the late answer to an earlier command.
        if (success && isOther(textResponse)) {
          const { textResponse: second } = await ask('ID'); // a digit of the first answer can be wrong
          return isOther(second) ? 'isReplaced' : 'takesCommands';
        }
        if (success) return name.test(textResponse) ? 'takesCommands' : 'isSilent';
        return (await ask('GETERROR')).success ? 'measures' : 'isForeign';
      },
      { silenceMs: ANSWER_MS, isText: true, isUnlogged: true, isAnyNumber: true },
    );
  } catch (error) {
    if (!isTimeout(error)) throw error;
    return 'isSilent';
  }
}
