import { watch, type ShallowRef } from 'vue';
import { errorOfKind, genericLog, LogMap } from '../../core';
import { anotherInstrument } from '../link/errors';
import type { Instrument } from './instrument';

interface Context {
  readonly current: Readonly<ShallowRef<Instrument | null>>;
  /** It knows by itself whom it waits for, and a restart does. */
  isUpgrading(): boolean;
  isRestarting(): boolean;
  /** Closes the link at once and opens it again: everything is read anew then. */
  connectAnew(): Promise<void>;
}

/**
 * A serial cable that is put on another instrument drops no link. So whoever begins work asks whether the instrument
 * that everybody knows is still there. Where another one answers, this fails as cancelled: the user has been told, and
 * the work must not be done. Without an answer the work itself finds out.
 */
export function createSameInstrumentCheck({ current, isUpgrading, isRestarting, connectAnew }: Context) {
  function leave(known: number, found: number, advice: string): Error {
    const discovery = anotherInstrument(known, found);
    const { message } = discovery;
    const recordingEnd = current.value?.device.isRecording ? ' The recording has ended.' : '';
    void genericLog(message, {
      level: 'INFO',
      code: LogMap.UNEXPECTED_DISCONNECT,
      notifyUser: true,
      notifyOptions: { color: 'warning', message, caption: advice + recordingEnd },
    });
    void connectAnew();
    return discovery;
  }

  // One that measures can't be asked, but its records tell.
  watch([current, () => current.value?.sender.value], ([instrument, found], [previous, before]) => {
    if (instrument?.device.connectionType !== 'UART') return;
    const known = instrument.id.serialNumber ?? (instrument === previous ? before : undefined);
    if (!found || !known || found === known) return;
    leave(known, found, 'It measures. The rest of it is known after the measurement.');
  });

  return async function requireSameInstrument({ beginsRestart = false } = {}): Promise<void> {
    const instrument = current.value;
    if (instrument?.device.connectionType !== 'UART' || instrument.isStreaming) return;
    if (instrument.device.state.isTransparent.value) return; // ID would go to the unit inside the instrument
    if (isUpgrading() || (isRestarting() && !beginsRestart)) return;
    // Its link was opened again, and whoever is at the end of it is still being read.
    if (!instrument.hasLink) throw errorOfKind('AbortError', 'The instrument is being connected');
    const { serialNumber: known } = instrument.id;
    const found = await instrument.askSerialNumber();
    if (known === undefined || found === undefined || found === known || instrument !== current.value) return;
    const advice = 'Nothing was done on it. Repeat what you have just asked for if it is meant for this one.';
    throw leave(known, found, advice);
  };
}
