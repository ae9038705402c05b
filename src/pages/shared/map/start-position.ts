import { computed } from 'vue';
import { UNKNOWN_COORDINATE, useGnssStore } from '../../../app';
import { genericLog, LogMap } from '../../../core';
import { createInstrumentCommands, useConnectionStore, useInstrumentStore } from '../../../device';
import { positionOfGga, type Position } from './positions';

/** Nothing unless both coordinates are known. */
export function knownPosition(place: { latitude?: number; longitude?: number }): Position | undefined {
  const { latitude = UNKNOWN_COORDINATE, longitude = UNKNOWN_COORDINATE } = place;
  return latitude === UNKNOWN_COORDINATE || longitude === UNKNOWN_COORDINATE
    ? undefined
    : [longitude, latitude];
}

/** Why the vehicle can't be moved over this connection. */
export function usePositionObstacle() {
  const connectionStore = useConnectionStore();
  const instrumentStore = useInstrumentStore();
  return computed(() => {
    if (instrumentStore.connectionType === 'FILE')
      return 'You cannot set a position while a file is being played.';
    return connectionStore.isDataConnection
      ? 'You cannot set a position over the data port. Connect to the command port instead.'
      : undefined;
  });
}

/**
 * Writes where the next mission starts, and saves it. Tells whether the instrument took it; what fails is reported.
 * 9999 stands for an unknown coordinate.
 */
export async function writeStartPosition([longitude, latitude]: Position): Promise<boolean> {
  const instrumentStore = useInstrumentStore();
  return instrumentStore.runInQueue(async () => {
    if (instrumentStore.isStreaming) throw new Error('Cant set location when instrument is playing.');
    const commands = createInstrumentCommands();
    const isTaken = await commands.setMission({ initialLatitude: latitude, initialLongitude: longitude });
    if (isTaken === undefined) return false;
    await commands.save({ mission: true });
    return true;
  });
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
