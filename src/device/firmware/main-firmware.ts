import type { Ref } from 'vue';
import { answerEndOfLine } from '../../basics';
import { isNotConnected } from '../../core';
import { notConnectedError } from '../errors';
import { useConnectionStore } from '../connection/connection-store';
import type { Instrument } from '../instrument/instrument';
import { useInstrumentStore } from '../instrument/instrument-store';
import { rebootBy } from '../instrument/reboot';
import { withinRebootTime } from '../instrument/reboot-limit';
import { expectReply, unexpectedReply } from '../transfers/replies';
import { uploadData } from '../transfers/upload';
import type { Conversation } from '../types';
import { attempt, checkVersion, mainVersionOf, requireDevice, type FirmwareVerifyResult } from './exchanges';
import type { FirmwareImage } from './image';
import { prepareExchange } from './prepare-exchange';

const PATIENCE_MS_PER_KIB = { network: 60, serial: 250 };
const CONFIRM_SILENCE_MS = 90_000;

/** Uploads, starts and confirms the instrument's main firmware. Failed exchanges are logged. */
export function createMainFirmwareUpload(instrument: Instrument) {
  const device = requireDevice(instrument);
  /** The connected instrument. On a network, the reconnect after the reboot replaces this object. */
  let current = instrument;

  function requireImage(): FirmwareImage {
    requireDevice(instrument);
    if (!upload.talvaneFw) throw new Error('Talvane file is not loaded, use loadFwFile first');
    return upload.talvaneFw;
  }

  /** Connects again after the reboot has closed the network connection. */
  async function reopenLink(): Promise<void> {
    // Start the reconnect before disconnecting, or the closed connection would be reported as lost.
    await Promise.all([useConnectionStore().reconnect(), device.disconnect()]);
    const reopened = useInstrumentStore().instrument;
    if (!device.isConnected || !reopened) throw notConnectedError();
    current = reopened;
    await reopened.refreshId();
    const [known, found] = [instrument.id.serialNumber, reopened.id.serialNumber];
    if (known === undefined || found === known) return;
    if (found === undefined) throw new Error('The instrument has not sent its serial number');
    throw useInstrumentStore().leaveInstrument(known, found);
  }

  /**
   * Reads ACK and OK. Only a refusal is a failure: after a damaged answer, the instrument is writing its firmware anyway,
   * and must not be restarted.
   */
  async function startUpdate({ send, readLine }: Conversation): Promise<void> {
    await send('FWUPDATE\r\n');
    for (const awaited of ['ACK', 'OK']) {
      const line = await readLine();
      const end = answerEndOfLine(line);
      if (end && end !== 'OK') throw unexpectedReply(`FWUPDATE ${awaited}`, line);
    }
  }

  async function rebootIntoUpload(): Promise<void> {
    const isNetwork = device.connectionType === 'NETWORK';
    try {
      await rebootBy(startUpdate, instrument, Infinity); // `withinRebootTime` limits the wait for the reply
    } catch (error) {
      // The reboot can close the connection before the reply is complete. The version check shows whether it worked.
      if (!isNetwork || !isNotConnected(error)) throw error;
    }
    if (isNetwork) await reopenLink();
  }

  const upload = {
    talvaneFw: undefined as FirmwareImage | undefined,

    /** Fills the instrument's upload buffer. The running firmware does not change. */
    async uploadTalvaneFw(progress: Ref<number>, signal?: AbortSignal): Promise<boolean> {
      const { data } = requireImage();
      const isUploaded = await attempt(async () => {
        await prepareExchange(instrument);
        await uploadData(device, data, {
          patienceMsPerKiB: PATIENCE_MS_PER_KIB,
          onProgress: (sent) => (progress.value = sent / data.length),
          signal,
        });
        return true;
      });
      return isUploaded ?? false;
    },

    /** Reboots into the uploaded firmware. Until it is confirmed, the next reboot returns to the previous firmware. */
    async verifyTalvaneFw(): Promise<FirmwareVerifyResult> {
      const { version } = requireImage();
      const result = await attempt(async () => {
        await withinRebootTime(rebootIntoUpload);
        await prepareExchange(current);
        return checkVersion('Talvane', mainVersionOf(await current.refreshFirmware()), version);
      });
      return result ?? 'FWFAIL';
    },

    /** Makes the running firmware permanent. */
    async confirmTalvaneFw(signal?: AbortSignal): Promise<boolean> {
      const isConfirmed = await attempt(async () => {
        await prepareExchange(instrument);
        await device.converse(
          async (conversation) => {
            await conversation.send('FWCONFIRM\r\n');
            await expectReply(conversation, 'OK\r\n', 'FWCONFIRM OK');
          },
          { silenceMs: CONFIRM_SILENCE_MS, signal },
        );
        return true;
      });
      return isConfirmed ?? false;
    },
  };
  return upload;
}
