import type { Ref } from 'vue';
import { answerEndOfLine, programmingFailure } from '../../basics';
import { isTimeout, withTimeout } from '../../core';
import type { Instrument } from '../instrument/instrument';
import { useInstrumentStore } from '../instrument/instrument-store';
import { unexpectedReply } from '../transfers/replies';
import { uploadData } from '../transfers/upload';
import { bootBanner } from '../text/restart';
import type { Conversation } from '../types';
import { attempt, checkVersion, dvlVersionOf, requireDevice, type FirmwareVerifyResult } from './exchanges';
import type { FirmwareImage } from './image';
import { prepareExchange } from './prepare-exchange';

const PATIENCE_MS_PER_KIB = { network: 70, serial: 200 };
const PROGRAMMING_SILENCE_MS = 420_000;
/** If no progress follows a boot message for this time, the instrument has restarted, and is no longer writing. */
const SILENCE_AFTER_BOOT_MS = 60_000;

/**
 * Reads progress lines until the final OK. An OK before 100 % is a failure. Any other line is ignored: after a damaged
 * ACK, the instrument is writing its firmware anyway, and must not be restarted.
 */
async function followProgramming({ readLine }: Conversation, onPercent: (percent: number) => void) {
  let mayHaveRestarted = false;
  for (let percent = 0; ;) {
    const next = readLine();
    const isSilent = () => withTimeout(SILENCE_AFTER_BOOT_MS, next).then(() => false, isTimeout);
    if (mayHaveRestarted && (await isSilent())) throw new Error('The instrument has restarted');
    const line = await next;
    if (bootBanner.test(line)) mayHaveRestarted = true;
    const progress = /^DVLUPDATE,PROGRESS=(\d+)/.exec(line);
    if (progress) {
      mayHaveRestarted = false;
      onPercent((percent = Math.min(Number(progress[1]), 100)));
    } else if (line === 'OK' && percent === 100) return;
    else if (line.startsWith(programmingFailure)) throw new Error(`Instrument return FAIL: ${line}`);
    else if (answerEndOfLine(line)) throw unexpectedReply(`DVLUPDATE ${percent > 0 ? 'OK' : 'ACK'}`, line);
  }
}

/** Uploads and programs the firmware of the instrument's DVL. Failed exchanges are logged. */
export function createDvlFirmwareUpload(instrument: Instrument) {
  const device = requireDevice(instrument);
  const upload = {
    dvlFw: undefined as FirmwareImage | undefined,

    /** Fills the instrument's upload buffer. The running firmware does not change. */
    async uploadDvlFw(progress: Ref<number>, signal?: AbortSignal): Promise<boolean> {
      requireDevice(instrument);
      if (!upload.dvlFw) throw new Error('Dvl file is not loaded, use loadFwFile first');
      const { data } = upload.dvlFw;
      const isUploaded = await attempt(async () => {
        await prepareExchange(instrument);
        await uploadData(device, data, {
          patienceMsPerKiB: PATIENCE_MS_PER_KIB,
          onProgress: (sent) => (progress.value = sent / data.length),
          signal,
          name: 'DVL UPLOAD',
        });
        return true;
      });
      return isUploaded ?? false;
    },

    /**
     * Programs the uploaded firmware. The connection stays locked until the end: another command would disturb the
     * instrument, and the reply could be mistaken for the end of the programming.
     */
    async verifyDvlFw(progress?: Ref<number>, signal?: AbortSignal): Promise<FirmwareVerifyResult> {
      requireDevice(instrument);
      if (!upload.dvlFw) throw new Error('dvl file is not loaded, use loadFwFile first');
      const { version } = upload.dvlFw;
      const result = await attempt(async () => {
        await device.converse(
          async (conversation) => {
            await conversation.send('DVLUPDATE\r\n');
            await followProgramming(conversation, (percent) => {
              if (progress) progress.value = percent / 100;
            });
          },
          { silenceMs: PROGRAMMING_SILENCE_MS, signal },
        );
        await prepareExchange(instrument);
        const current = useInstrumentStore().instrument ?? instrument;
        return checkVersion('DVL', dvlVersionOf(await current.refreshFirmware()), version);
      });
      return result ?? 'FWFAIL';
    },
  };
  return upload;
}
