import { computed } from 'vue';
import { UNKNOWN_COORDINATE, useGnssStore, useSetupStore } from '../../../app';
import { genericLog, LogMap } from '../../../core';
import { createInstrumentCommands, useConnectionStore, useInstrumentStore } from '../../../device';
import { positionOfGga, type Position } from './positions';

/** Returns undefined unless both coordinates are known. */
export function knownPosition(place: { latitude?: number; longitude?: number }): Position | undefined {
  const { latitude = UNKNOWN_COORDINATE, longitude = UNKNOWN_COORDINATE } = place;
  return latitude === UNKNOWN_COORDINATE || longitude === UNKNOWN_COORDINATE
    ? undefined
    : [longitude, latitude];
}

/** The reason why the vehicle's position can't be set over this connection; undefined if it can. */
export function usePositionBlocker() {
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
 * Sets and saves the start position of the next mission. Returns whether this succeeded; a failure has been reported.
 * The instrument uses 9999 for an unknown coordinate.
 */
export async function writeStartPosition([longitude, latitude]: Position): Promise<boolean> {
  const instrumentStore = useInstrumentStore();
  return instrumentStore.runInQueue(async () => {
    if (instrumentStore.isStreaming) throw new Error("Can't set location when instrument is playing.");
    const commands = createInstrumentCommands();
    const position = { initialLatitude: latitude, initialLongitude: longitude };
    const isTaken = await useSetupStore().whileSending('mission', () =>
      commands.sendSettings('mission', position),
    );
    if (isTaken === undefined) return false;
    await commands.save({ mission: true });
    return true;
  });
}

/** Returns the receiver's position. Notifies the user if there is no fix, or if the receiver has stopped sending. */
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
