import { isTimeout, sleep, withTimeout } from '../../core';
import { bootBanner, BOOT_PAUSE_MS, MIN_BOOT_TEXT_LENGTH, PAUSE_AFTER_BANNER_MS } from '../text/restart';
import type { Conversation, Device } from '../types';
import type { Instrument } from './instrument';

/** The name is within this many characters of the boot message. */
const BOOT_TEXT_LENGTH = 1024;
const BOOT_SILENCE_MS = 90_000;

/**
 * Reads the boot message. The message can be damaged, so the instrument is also asked whether it has started, but only
 * after it has sent something: a command could disturb its start.
 */
async function awaitStart({ readSome, lockId }: Conversation, device: Device): Promise<void> {
  const decoder = new TextDecoder();
  let text = '';
  while (!bootBanner.test(text)) {
    if (text.length === BOOT_TEXT_LENGTH) throw new Error('No banner in the boot text');
    const next = readSome();
    const hasPaused = () => withTimeout(BOOT_PAUSE_MS, next).then(() => false, isTimeout);
    const canAsk = text.length >= MIN_BOOT_TEXT_LENGTH && (await hasPaused());
    if (canAsk && (await device.isResponding(lockId))) return;
    const chunk = await next.catch(async (error: unknown) => {
      // The line may have lost the whole message. The instrument has started by now, so a command can't disturb its start.
      if (isTimeout(error) && (await device.isResponding(lockId))) return undefined;
      throw error;
    });
    if (!chunk) return;
    text = (text + decoder.decode(chunk, { stream: true })).slice(0, BOOT_TEXT_LENGTH);
  }
}

/**
 * Sends a command that restarts the instrument. On a serial line, this resolves when the instrument accepts commands
 * again, and no other command can be sent before. A network connection is closed by the restart: call `reconnect` then.
 */
export async function rebootBy(
  sendCommand: (conversation: Conversation) => Promise<unknown>,
  { device }: Pick<Instrument, 'device'>,
  silenceMs = BOOT_SILENCE_MS,
): Promise<void> {
  const isSerial = device.connectionType === 'UART';
  await device.converse(
    async (conversation) => {
      await sendCommand(conversation);
      if (!isSerial) return;
      await awaitStart(conversation, device);
      await sleep(PAUSE_AFTER_BANNER_MS);
    },
    { silenceMs, isUrgent: true },
  );
}
