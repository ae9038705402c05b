import { errorOfKind, isErrorOfKind, sleep } from '../../core';
import { askTwice, isSame, type Values } from './repeated-questions';

// A serial line can turn a digit into another one, and neither a plain command nor its answer has a checksum.

/** If the instrument keeps changing a value by itself, the value is different after this time. */
const CHANGE_MS = 1000;

const WRONG_SETTINGS = 'WrongSettingsError';
export const isWrongSettings = (error: unknown): boolean => isErrorOfKind(error, WRONG_SETTINGS);

export const wrongSettingsError = (): Error =>
  errorOfKind(
    WRONG_SETTINGS,
    'The serial line has damaged a value on its way to the instrument. Nothing was saved. Send the settings again before you start a measurement: the start would save the wrong value.',
  );

/** Returns the members of `now` that are different in `before`. */
export function differencesOf(now: Values, before: Values): Values {
  return Object.fromEntries(Object.entries(now).filter(([name, value]) => !isSame(value, before[name])));
}

/**
 * Sends settings and checks what has arrived. Settings that differ are sent a second time. If the instrument then uses the
 * same values as after the first time, it has rounded or limited them. A refused command is repeated too: it may have been
 * damaged.
 * @param findDifferences reads the settings, and returns those that have changed since they were last sent or read. With
 *   `withChanging`, these include settings that are different in each answer.
 * @returns false if the instrument uses a wrong value
 */
export async function sendAndCheck(
  send: () => Promise<unknown>,
  findDifferences: (withChanging?: boolean) => Promise<Values>,
): Promise<boolean> {
  await askTwice(send);
  const first = await findDifferences();
  if (Object.keys(first).length === 0) return true;
  await askTwice(send);
  const wrong = differencesOf(await findDifferences(), first);
  if (Object.keys(wrong).length === 0) return true;
  await sleep(CHANGE_MS);
  const changing = await findDifferences(true);
  return Object.keys(wrong).every((name) => name in changing);
}
