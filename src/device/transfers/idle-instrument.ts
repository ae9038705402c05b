import { sleep } from '../../core';
import { useInstrumentStore } from '../instrument/instrument-store';
import { notConnected } from '../link/errors';
import type { Conversation, ConversationOptions, Device } from '../types';

/** The link to an instrument that takes commands. */
export function requireIdleDevice(): Device {
  const { instrument } = useInstrumentStore();
  if (!instrument) throw notConnected('No instrument');
  const { device } = instrument;
  if (!device.isConnected) throw notConnected('The link to the instrument was lost. Connect to it again.');
  if (device.isStreaming) throw new Error('The instrument has begun to measure. Stop it first.');
  return device;
}

/** A conversation that doesn't begin while the instrument measures: its data would never let the answer end. */
export async function converseWhileIdle<T>(
  talk: (conversation: Conversation) => Promise<T>,
  options: ConversationOptions,
): Promise<T> {
  return requireIdleDevice().converse(async (conversation) => {
    await sleep(0); // a start that had the link just before is noted a moment later
    requireIdleDevice();
    return talk(conversation);
  }, options);
}
