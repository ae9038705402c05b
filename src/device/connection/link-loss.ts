import { computed, watch } from 'vue';
import { genericError, LogMap, reportFailure } from '../../core';
import type { Device } from '../types';
import { instrumentServices } from './instrument-services';
import type { LinkState } from './link-state';

/** A restart or an upgrade closes the connection on purpose. The code that runs it sets its state within this time. */
const LOSS_GRACE_MS = 500;

/**
 * The effects of a lost connection, after a cable was unplugged or the instrument lost its power:
 *
 * - A measurement and its recording stop immediately. The device completes the recording's file, and the question
 *   whether to reconnect names the file.
 * - A running command or transfer fails with an error for `isNotConnected`, and so does every later one.
 * - A firmware upgrade ends when the current instrument is removed here. Its page shows what this means for the instrument
 *   (`adviceAfter`), instead of the question.
 * - The setup keeps unsent edits in case the same instrument is connected again. Only a disconnect by the user discards them
 *   (`followInstrument`).
 */
export function createLinkLoss(device: Device, link: LinkState) {
  const { reconnectRequired, endedRecording, recordingFile } = device.state;

  async function endWork(isUpgrading: boolean): Promise<void> {
    link.forget();
    const loss = 'The connection to the instrument was lost';
    const code = LogMap.UNEXPECTED_DISCONNECT;
    if (isUpgrading) {
      // No advice about the power supply: the instrument may have to stay powered.
      void reportFailure(loss, { code, advice: 'The Maintenance page explains what to do now.' });
    } else void genericError(loss, { code });
    await instrumentServices().setInstrument(null);
    // A restart or another connection attempt may have started in the meantime.
    if (!isUpgrading && link.phase.value === 'none') reconnectRequired.value = true;
  }

  watch(
    () => link.phase.value === 'lost',
    (isLost, _wasLost, onCleanup) => {
      if (!isLost) return;
      const { isUpdatingFirmware } = instrumentServices(); // read now, since the upgrade may notice the loss before the timer ends
      const timer = setTimeout(endWork, LOSS_GRACE_MS, isUpdatingFirmware);
      onCleanup(() => clearTimeout(timer));
    },
    { flush: 'sync' },
  );

  // Another part of the application may have connected again: "do not reconnect" would end the new connection.
  watch(
    () => link.phase.value === 'open',
    (isOpen) => {
      if (isOpen) reconnectRequired.value = false;
    },
    { flush: 'sync' },
  );

  return {
    /** Whether the user is being asked whether to reconnect. */
    reconnectRequired: computed(() => reconnectRequired.value),
    resetReconnectRequiredFlag() {
      reconnectRequired.value = false;
    },
    /** The lost connection has stopped a recording. */
    hasLostRecording: computed(() => !device.isConnected && endedRecording.value),
    recordingFile,
  };
}
