import type { Ref } from 'vue';
import { isNotConnected } from '../../core';
import { notConnectedError } from '../link/errors';
import { useConnectionStore } from '../link/connection/connection-store';
import type { Instrument } from '../instrument/instrument';
import { useInstrumentStore } from '../instrument/instrument-store';
import { rebootBy } from '../instrument/reboot';
import { withinRebootTime } from '../instrument/reboot-limit';
import { expectReply } from '../transfers/replies';
import { uploadData } from '../transfers/upload';
import type { Conversation } from '../types';
import {
  attempt,
  judgeVersion,
  mainVersionOf,
  pauseOnSerial,
  requireDevice,
  type FirmwareVerifyResult,
} from './exchanges';
import type { FirmwareImage } from './image';

const PATIENCE_MS_PER_KIB = { network: 60, serial: 250 };
const CONFIRM_SILENCE_MS = 90_000;

/** Gives the instrument new main firmware. What an operation can't do stands in the log. */
export function createMainFirmwareUpload(instrument: Instrument) {
  const device = requireDevice(instrument);
  /** The one that runs the firmware: a network link is another one after the reboot. */
  let current = instrument;

  function requireImage(): FirmwareImage {
    requireDevice(instrument);
    if (!upload.talvaneFw) throw new Error('Talvane file is not loaded, use loadFwFile first');
    return upload.talvaneFw;
  }

  /** The reboot drops the link. */
  async function reopenLink(): Promise<void> {
    // The reconnect begins first, or the closed link would count as lost.
    await Promise.all([useConnectionStore().reconnect(), device.disconnect()]);
    const reopened = useInstrumentStore().instrument;
    if (!device.isConnected || !reopened) throw notConnectedError();
    current = reopened;
    await current.refreshId();
    const { serialNumber = current.id.serialNumber } = instrument.id;
    if (current.id.serialNumber !== serialNumber) {
      throw new Error(`A different instrument responded after the restart: SN ${current.id.serialNumber}`);
    }
  }

  async function startUpdate(conversation: Conversation): Promise<void> {
    await conversation.send('FWUPDATE\r\n');
    await expectReply(conversation, 'ACK\r\n', 'FWUPDATE ACK');
    await expectReply(conversation, 'OK\r\n', 'FWUPDATE OK');
  }

  async function rebootIntoUpload(): Promise<void> {
    const isNetwork = device.connectionType === 'NETWORK';
    try {
      await rebootBy(startUpdate, device, Infinity); // the limit for the reboot ends the silence, too
    } catch (error) {
      // The reboot may take the link before its answer is through. The version tells what became of it.
      if (!isNetwork || !isNotConnected(error)) throw error;
    }
    if (isNetwork) await reopenLink();
  }

  const upload = {
    talvaneFw: undefined as FirmwareImage | undefined,

    /** Fills the upload buffer; the running firmware stays as it is. */
    async uploadTalvaneFw(progress: Ref<number>, signal?: AbortSignal): Promise<boolean> {
      const { data } = requireImage();
      const isUploaded = await attempt(async () => {
        await pauseOnSerial(instrument);
        await uploadData(device, data, {
          patienceMsPerKiB: PATIENCE_MS_PER_KIB,
          onProgress: (sent) => (progress.value = sent / data.length),
          signal,
        });
        return true;
      });
      return isUploaded ?? false;
    },

    /** Reboots into the uploaded firmware, which runs on trial until it's confirmed. */
    async verifyTalvaneFw(): Promise<FirmwareVerifyResult> {
      const { version } = requireImage();
      const result = await attempt(async () => {
        await withinRebootTime(rebootIntoUpload);
        return judgeVersion('Talvane', mainVersionOf(await current.refreshFirmware()), version);
      });
      return result ?? 'FWFAIL';
    },

    /** Makes the running firmware permanent. */
    async confirmTalvaneFw(): Promise<boolean> {
      const isConfirmed = await attempt(async () => {
        await pauseOnSerial(instrument);
        await device.converse(
          async (conversation) => {
            await conversation.send('FWCONFIRM\r\n');
            await expectReply(conversation, 'OK\r\n', 'FWCONFIRM OK');
          },
          { silenceMs: CONFIRM_SILENCE_MS },
        );
        return true;
      });
      return isConfirmed ?? false;
    },
  };
  return upload;
}
