import { notConnectedError } from '../errors';
import type { Conversation, ConversationOptions, Device } from '../types';

/** Throws unless the instrument accepts commands. */
export function requireIdle(device: Device): Device {
  if (!device.isConnected)
    throw notConnectedError('The connection to the instrument was lost. Connect to it again.');
  if (device.isStreaming) throw new Error('The instrument has started measuring. Stop it first.');
  return device;
}

/** A conversation that doesn't start during a measurement, whose data would prevent the end of the answer. */
export async function converseWhileIdle<T>(
  device: Device,
  talk: (conversation: Conversation) => Promise<T>,
  options: ConversationOptions,
): Promise<T> {
  return requireIdle(device).converse(async (conversation) => {
    requireIdle(device); // the previous conversation may have started a measurement
    return talk(conversation);
  }, options);
}
