import { watch, type ShallowRef } from 'vue';
import { errorOfKind, genericLog, LogMap, sleep } from '../../core';
import { differentInstrumentError } from '../errors';
import type { Instrument } from './instrument';
import { askUntilConfirmed } from './repeated-questions';

interface Context {
  readonly current: Readonly<ShallowRef<Instrument | null>>;
  isUpgrading(): boolean;
  isRestarting(): boolean;
  /** Ends an upgrade, closes the connection immediately and opens it again, which reads everything again. */
  connectAnew(): Promise<void>;
}

interface CheckOptions {
  /** The work is a restart, so it doesn't matter whether the instrument is already restarting. */
  beginsRestart?: boolean;
  /**
   * The work erases data or changes the firmware, so the check fails unless the known instrument answers. If an instrument is
   * just starting, the check waits until it can answer.
   */
  mustAnswer?: boolean;
}

/** Maximum number of questions if the instrument must answer: on a serial line, an answer can be lost. */
const MAX_QUESTIONS = 5;
const RESTART_CHECK_INTERVAL_MS = 100;
const UNCHANGED =
  'Nothing was changed on this instrument. If your last action was meant for it, repeat that action.';

/** Returns the serial number of the instrument that answers now, or undefined. */
async function findSerialNumber(instrument: Instrument, known: number): Promise<number | undefined> {
  const ask = async () => ({ serialNumber: await instrument.askSerialNumber() });
  const { serialNumber: found } = await ask();
  if (found === undefined || found === known) return found;
  const { values, changing } = await askUntilConfirmed(ask, { serialNumber: known });
  return changing.length === 0 ? values.serialNumber : undefined;
}

const connectingError = () => errorOfKind('AbortError', 'The instrument is being connected');

/** Fails if the connection was opened again: its instrument is still being read. */
function requireLinkOf({ hasLink }: Instrument): void {
  if (!hasLink) throw connectingError();
}

export function createSameInstrumentCheck({ current, isUpgrading, isRestarting, connectAnew }: Context) {
  /** The instrument whose successor is being connected. Work that was waiting for it is canceled. */
  let replaced: Instrument | null = null;

  /**
   * Notifies the user of a different instrument, and connects to it anew, which ends an upgrade. Returns the error for the
   * work that was meant for the known instrument.
   */
  function leaveInstrument(known: number, found: number, advice = UNCHANGED): Error {
    const discovery = differentInstrumentError(known, found);
    const { message } = discovery;
    const caption = isUpgrading()
      ? `The firmware upgrade of SN ${known} was interrupted. Connect to that instrument again: the Maintenance page explains what to do.`
      : advice;
    void genericLog(message, {
      level: 'INFO',
      code: LogMap.UNEXPECTED_DISCONNECT,
      notifyUser: true,
      notifyOptions: { color: 'warning', message, caption },
    });
    replaced = current.value;
    void connectAnew().finally(() => (replaced = null));
    return discovery;
  }

  // An instrument that is measuring refuses ID, but its records contain its serial number.
  watch(
    () => current.value?.replacement.value,
    (replacement) => {
      if (!replacement) return;
      const advice = 'It is measuring. Its other details will be read when the measurement stops.';
      leaveInstrument(replacement.known, replacement.found, advice);
    },
  );

  /**
   * A serial cable can be moved to a different instrument without interrupting the connection. Each task therefore asks
   * first whether the known instrument is still there. If a different instrument answers, this function notifies the user
   * and fails as canceled, and the task must not run. If no instrument answers, the task itself will fail.
   *
   * Resolves with whether the same instrument has answered.
   */
  async function requireSameInstrument({ beginsRestart = false, mustAnswer = false }: CheckOptions = {}) {
    const instrument = current.value;
    if (instrument && instrument === replaced) throw connectingError();
    if (instrument?.device.connectionType !== 'UART' || instrument.isStreaming) return false;
    if (instrument.device.state.isTransparent.value) return false; // ID would go to the unit inside the instrument
    while (mustAnswer && isRestarting()) await sleep(RESTART_CHECK_INTERVAL_MS);
    if (isRestarting() && !beginsRestart) return false;
    requireLinkOf(instrument);
    const { serialNumber: known } = instrument.id;
    if (known === undefined) return true; // there is nothing to compare
    let found = await findSerialNumber(instrument, known);
    for (let questions = 1; mustAnswer && known > 0 && found === undefined; questions++) {
      requireLinkOf(instrument);
      if (questions === MAX_QUESTIONS) throw new Error('The instrument does not respond');
      found = await findSerialNumber(instrument, known);
    }
    const isSame = found === (known || undefined); // an answer with the number 0 counts as none
    if (isSame || found === undefined || instrument !== current.value) return isSame;
    throw leaveInstrument(known, found);
  }

  return { requireSameInstrument, leaveInstrument };
}
