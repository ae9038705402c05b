import { useGnssStore } from '../../../app';
import { genericLog, LogMap } from '../../../core';
import { createInstrumentCommands, useInstrumentStore } from '../../../device';
import { positionOfGga, type Position } from './positions';

/**
 * Writes where the next mission starts, and saves it. Tells whether the instrument took it; what fails is reported.
 * 9999 stands for an unknown coordinate.
 */
export async function writeStartPosition([longitude, latitude]: Position): Promise<boolean> {
  if (useInstrumentStore().isStreaming) {
    throw new Error('Cant set location when instrument is playing.');
  }
  const commands = createInstrumentCommands();
  const isTaken = await commands.setMission({ initialLatitude: latitude, initialLongitude: longitude });
  if (isTaken === undefined) return false;
  await commands.save({ mission: true });
  return true;
}

/** Where the GNSS receiver is now. Without a fix, or when it has fallen silent, the user is told. */
export function readGnssPosition(): Position | undefined {
  const { isReceiving, getGgaLatest } = useGnssStore();
  const position = isReceiving('GGA') ? positionOfGga(getGgaLatest()) : undefined;
  if (!position) {
    void genericLog('No GNSS data found.', {
      level: 'DEBUG',
      code: LogMap.GPS_DATA_NOT_FOUND,
      notifyUser: true,
      notifyOptions: { type: 'warning', message: 'No GNSS data found.' },
    });
  }
  return position;
}
