import { notConnectedError } from '../link/errors';
import type { Conversation, ConversationOptions, Device } from '../types';

/** Fails unless the instrument takes commands. */
export function requireIdle(device: Device): Device {
  if (!device.isConnected)
    throw notConnectedError('The connection to the instrument was lost. Connect to it again.');
  if (device.isStreaming) throw new Error('The instrument has started measuring. Stop it first.');
  return device;
}

/** A conversation that doesn't begin while the instrument measures: its data would never let the answer end. */
export async function converseWhileIdle<T>(
  device: Device,
  talk: (conversation: Conversation) => Promise<T>,
  options: ConversationOptions,
): Promise<T> {
  return requireIdle(device).converse(async (conversation) => {
    requireIdle(device); // another one may have had the link just before, and started it
    return talk(conversation);
  }, options);
}
