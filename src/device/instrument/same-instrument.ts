import { watch, type ShallowRef } from 'vue';
import { errorOfKind, genericLog, LogMap } from '../../core';
import { differentInstrumentError } from '../errors';
import { confirmIdentity } from './confirm-identity';
import type { Instrument } from './instrument';

interface Context {
  readonly current: Readonly<ShallowRef<Instrument | null>>;
  /** An upgrade and a restart do their own check. */
  isUpgrading(): boolean;
  isRestarting(): boolean;
  /** Closes the connection immediately and opens it again, which reads everything again. */
  connectAnew(): Promise<void>;
}

/**
 * A serial cable can be moved to a different instrument without interrupting the connection. Each task therefore asks
 * first whether the known instrument is still there. If a different instrument answers, the returned function notifies
 * the user and fails as canceled, and the task must not run. If no instrument answers, the task itself will fail.
 */
export function createSameInstrumentCheck({ current, isUpgrading, isRestarting, connectAnew }: Context) {
  function leave(known: number, found: number, advice: string): Error {
    const discovery = differentInstrumentError(known, found);
    const { message } = discovery;
    void genericLog(message, {
      level: 'INFO',
      code: LogMap.UNEXPECTED_DISCONNECT,
      notifyUser: true,
      notifyOptions: { color: 'warning', message, caption: advice },
    });
    void connectAnew();
    return discovery;
  }

  // An instrument that is measuring refuses ID, but its records contain its serial number.
  watch(
    () => current.value?.replacement.value,
    (replacement) => {
      if (!replacement) return;
      const advice = 'It is measuring. Its other details will be read when the measurement stops.';
      leave(replacement.known, replacement.found, advice);
    },
  );

  /** Resolves with whether the same instrument has answered. */
  return async function requireSameInstrument({ beginsRestart = false } = {}): Promise<boolean> {
    const instrument = current.value;
    if (instrument?.device.connectionType !== 'UART' || instrument.isStreaming) return false;
    if (instrument.device.state.isTransparent.value) return false; // ID would go to the unit inside the instrument
    if (isUpgrading() || (isRestarting() && !beginsRestart)) return false;
    // The connection was opened again, and its instrument is still being read.
    if (!instrument.hasLink) throw errorOfKind('AbortError', 'The instrument is being connected');
    const { serialNumber: known } = instrument.id;
    if (known === undefined) return true; // there is nothing to compare
    const answer = await confirmIdentity(known, async () => ({
      serialNumber: await instrument.askSerialNumber(),
    }));
    const found = answer?.serialNumber;
    const isSame = found === (known || undefined); // an answer with the number 0 counts as none
    if (isSame || found === undefined || instrument !== current.value) return isSame;
    const advice =
      'Nothing was changed on this instrument. If your last action was meant for it, repeat that action.';
    throw leave(known, found, advice);
  };
}
