import { computed, watch } from 'vue';
import { genericError, LogMap, reportFailure } from '../../../core';
import type { Device } from '../../types';
import { instrumentServices } from './instrument-services';
import type { LinkState } from './link-state';

/** A reboot or an upgrade that drops the link opens it again: whoever runs it says so within this time. */
const LOSS_GRACE_MS = 500;

/**
 * What a lost link does, when a cable was pulled or the instrument has no power any more:
 *
 * - A measurement ends at once, and a recording with it. The device completes the recording's file, and the question
 *   whether to connect again tells of it.
 * - A command or transfer that runs fails as `isNotConnected`, and so does every later one.
 * - A firmware upgrade ends when the instrument is taken away here. Its page says what that means for the instrument
 *   (`explainInterruption`), in place of the question.
 * - The setup keeps what was edited and not sent, for when the same instrument is back. Only a disconnect drops it
 *   (`followInstrument`).
 */
export function createLinkLoss(device: Device, link: LinkState) {
  const { reconnectRequired, endedRecording, isRecordingSaved } = device.state;

  async function endWork(isUpgrading: boolean): Promise<void> {
    link.forget();
    const loss = 'The connection to the instrument was lost';
    const code = LogMap.UNEXPECTED_DISCONNECT;
    if (isUpgrading) {
      void reportFailure(loss, { code, advice: 'Check the cable and the power supply, then connect again.' });
    } else void genericError(loss, { code });
    await instrumentServices().setInstrument(null);
    // A reboot or another connect may have begun meanwhile.
    if (!isUpgrading && link.phase.value === 'none') reconnectRequired.value = true;
  }

  watch(
    () => link.phase.value === 'lost',
    (isLost, _wasLost, onCleanup) => {
      if (!isLost) return;
      const { isUpdatingFirmware } = instrumentServices(); // it may notice the loss before the time is up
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
    /** The user is asked whether to connect again. */
    reconnectRequired: computed(() => reconnectRequired.value),
    resetReconnectRequiredFlag() {
      reconnectRequired.value = false;
    },
    /** The link that was lost took a recording with it. */
    hasLostRecording: computed(() => !device.isConnected && endedRecording.value),
    isRecordingSaved,
  };
}
