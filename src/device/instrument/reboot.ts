import { sleep } from '../../core';
import { bootBanner, PAUSE_AFTER_BANNER_MS } from '../activity/restart';
import type { Conversation, Device } from '../types';

/** The name is within this many characters of the boot message. */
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
 * Sends a command that restarts the instrument. On a serial line, this resolves when the instrument accepts commands
 * again, and no other command can be sent before. A network connection is closed by the restart: call `reconnect` then.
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
