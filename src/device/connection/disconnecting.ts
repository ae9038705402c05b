/*
 * Disconnects the device, clears the current instrument and then logs success; a failure in either
 * of the first two steps skips the rest and is reported instead of thrown.
 */
import { genericLog, LogMap, reportFailure } from '../../core';
import type { Device } from '../types';
import { instrumentServices } from './instrument-services';
import type { LinkState } from './link-state';

/** Closes the connection for the user, and reports the result. */
export async function closeConnection(device: Device, link: LinkState): Promise<void> {
  const isFile = device.connectionType === 'FILE';
  try {
    await device.disconnect();
    await instrumentServices().setInstrument(null);
    await genericLog(isFile ? 'Unloaded file' : 'Disconnected', {
      level: 'INFO',
      code: LogMap.INSTRUMENT_DISCONNECT_OK,
      notifyUser: true,
    });
  } catch (error) {
    const message = isFile ? 'Failed to unload file' : 'Failed to disconnect from instrument';
    await reportFailure(error, { code: LogMap.INSTRUMENT_DISCONNECT_FAILED, message });
  } finally {
    // Runs after a failure too, so the link does not keep a descriptor that the user has given up.
    link.forget();
  }
}
