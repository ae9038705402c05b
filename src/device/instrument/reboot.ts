import { sleep } from '../../core';
import { bootBanner, PAUSE_AFTER_BANNER_MS } from '../activity/restart';
import type { Conversation, Device } from '../types';

/** The banner stands within this much of the boot text. */
const BOOT_TEXT_LENGTH = 1024;
const BOOT_SILENCE_MS = 90_000;

async function readBootBanner({ readSome }: Conversation): Promise<void> {
  const decoder = new TextDecoder();
  let text = '';
  while (!bootBanner.test(text)) {
    if (text.length === BOOT_TEXT_LENGTH) throw new Error('No banner in the boot text');
    text = (text + decoder.decode(await readSome(), { stream: true })).slice(0, BOOT_TEXT_LENGTH);
  }
}

/**
 * Sends the command that reboots the instrument. On a serial line this is done when the instrument takes commands
 * again, and nobody else gets a word in before. A link over the network ends with the reboot: reconnect then.
 */
export async function rebootBy(
  sendCommand: (conversation: Conversation) => Promise<unknown>,
  device: Device,
  silenceMs = BOOT_SILENCE_MS,
): Promise<void> {
  const isSerial = device.connectionType === 'UART';
  await device.converse(
    async (conversation) => {
      await sendCommand(conversation);
      if (!isSerial) return;
      await readBootBanner(conversation);
      await sleep(PAUSE_AFTER_BANNER_MS);
    },
    { silenceMs },
  );
}
