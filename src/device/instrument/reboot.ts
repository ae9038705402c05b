import { sleep, withTimeout } from '../../core';
import type { Device } from '../types';

/** What an instrument says on its serial line when it has booted. */
export const bootBanners = ['Korvel Talvane1000', 'Korvel Meravo XRT1000'];
/** The banner stands within this much of the boot text. */
const BOOT_TEXT_LENGTH = 1024;
const BOOT_TIMEOUT_MS = 90_000;
const PAUSE_AFTER_BANNER_MS = 1000;

/** Listens to a serial line until the rebooted instrument takes commands; false when it doesn't say so. */
export async function waitForBootBanner(device: Device): Promise<boolean> {
  const reader = device.getMainReadStream().readStream.getReader();
  const decoder = new TextDecoder();
  let length = 0;
  let text = '';
  try {
    while (!bootBanners.some((banner) => text.includes(banner))) {
      const { done, value } = await withTimeout(BOOT_TIMEOUT_MS, reader.read());
      if (done) throw new Error('The connection was closed');
      length += value.byteLength;
      if (length > BOOT_TEXT_LENGTH) throw new Error('No banner in the boot text');
      text += decoder.decode(value, { stream: true });
    }
  } catch (error) {
    console.log('No sign of the rebooted instrument', error, text);
    return false;
  } finally {
    reader.cancel().catch(() => {});
  }
  await sleep(PAUSE_AFTER_BANNER_MS);
  return true;
}
