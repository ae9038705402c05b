/*
 * Connects the navigation data, the GNSS store and the instrument's commands to the map. Watchers
 * carry new records into the map's refs and tracks, while `centerMap` and `moveVehicle` act on
 * request. Where a position comes from depends on the state: a running navigation or a file
 * supplies it in its records, and otherwise the mission stored in the instrument does.
 * `insStore.showMap` tells whether a position is known. The function must be called during a
 * component's setup, because it registers lifecycle hooks.
 */
import { onBeforeUnmount, onMounted, shallowRef, watch, watchEffect } from 'vue';
import { useGnssStore } from '../../../../app';
import { genericLog, LogMap } from '../../../../core';
import { createInstrumentCommands, useInstrumentStore, type Instrument } from '../../../../device';
import { useInsStore } from '../../../shared/map/ins-store';
import { positionOfGga, type Position } from '../../../shared/map/positions';
import { knownPosition, readGnssPosition, writeStartPosition } from '../../../shared/map/start-position';
import { watchInsTime } from '../ins-time';
import { createNavigationMap } from './create-navigation-map';

/** Shows the vehicle and the GNSS receiver on the map, and moves the vehicle. */
export function useVehicleOnMap({ data }: Instrument) {
  const gnssStore = useGnssStore();
  const insStore = useInsStore();
  const instrumentStore = useInstrumentStore();
  const ins = data.getScaledIns();
  const map = createNavigationMap();

  /** Returns undefined until the navigation knows the position: both coordinates are 0 until then. */
  function vehiclePosition(): Position | undefined {
    const { latitude, longitude } = ins.value;
    // One coordinate may be 0: latitude 0 with longitude 8.5 is a place on the equator and counts
    // as known, but 0 and 0 doesn't.
    const isKnown = Number.isFinite(latitude) && Number.isFinite(longitude) && (latitude || longitude);
    return isKnown ? [longitude, latitude] : undefined;
  }

  // Lets only the first known position center the map. Later records move the marker but leave the
  // map where the user has dragged it.
  let isPlaceShown = false;
  function showPlace(position: Position): void {
    map.setMapCenter(position);
    isPlaceShown = true;
  }

  async function startPosition(): Promise<Position | undefined> {
    const mission = await instrumentStore.runInQueue(() => createInstrumentCommands().getMission());
    if (typeof mission !== 'object') throw new Error('No mission found.');
    const position = knownPosition({
      latitude: mission.initialLatitude,
      longitude: mission.initialLongitude,
    });
    if (position) map.vehicleSetCoordinate.value = position;
    return position;
  }

  async function centerMap(): Promise<void> {
    const { isStreaming, isStreamingNav, connectionType } = instrumentStore;
    if (isStreaming && !isStreamingNav) return; // the first INS record will contain the position
    // A file keeps using its last navigation position after it has ended. Only without streaming
    // and without a file is the mission read.
    const isLive = isStreaming || connectionType === 'FILE';
    const position = isLive ? vehiclePosition() : await startPosition();
    insStore.showMap = position !== undefined;
    if (position) return showPlace(position);
    void genericLog('No valid position found.', {
      level: 'DEBUG',
      code: LogMap.NO_POSITION_FOUND,
      notifyUser: true,
      notifyOptions: { type: 'warning', message: 'Use SETMISSION command to set position.' },
    });
  }
  /** A failure has already been reported to the user. */
  const tryToCenterMap = () => centerMap().catch(console.error);

  /** The running navigation continues from the new position. Without a measurement, the next mission starts there. */
  async function moveVehicle(source: 'map' | 'gnss'): Promise<void> {
    const position = source === 'map' ? map.selectedCoordinate.value : readGnssPosition();
    if (!position) return;
    if (instrumentStore.isStreaming) {
      const [longitude, latitude] = position;
      // The command's parameters are sent in this order.
      const update = source === 'map' ? { longitude, latitude } : { latitude, longitude };
      // If the command fails, the selected point stays on the map, so the user can try again
      // without picking it anew.
      if (!(await createInstrumentCommands().updatePosition(update))) return;
    } else {
      if (!(await writeStartPosition(position))) return;
      map.vehicleSetCoordinate.value = position;
      // Removes the vehicle's marker and track of the last measurement, so only the dot at the new
      // start position remains.
      map.clearVehicleTrace();
    }
    if (source === 'map') map.selectedCoordinate.value = undefined;
  }

  function showVehicle({ heading }: typeof ins.value): void {
    // Without a valid heading, the arrow becomes a dot.
    map.vehicleHeading.value = Number.isFinite(heading) ? heading : undefined;
    const position = vehiclePosition();
    insStore.showMap = position !== undefined;
    if (!position) return;
    if (!isPlaceShown) showPlace(position);
    map.addVehiclePosition(position);
  }
  watch(ins, showVehicle);

  const isInsSilent = shallowRef(false);
  watchInsTime(({ isSilent }) => (isInsSilent.value = isSilent));
  // Two causes make the position uncertain: records no longer arrive, or the latest one marks its
  // own position as not valid.
  watchEffect(() => {
    map.isVehicleUncertain.value = isInsSilent.value || !ins.value.statusIns.latLonIsValid;
  });

  watchEffect(() => {
    map.gnssHeading.value = gnssStore.isReceiving('HDT') ? gnssStore.getHdtLatest()?.heading : undefined;
    map.isGnssOld.value = !gnssStore.isReceiving('GGA');
  });
  // Vue combines changes within one tick, so several messages arriving together add only the
  // latest position to the track. A count of 0 means that the data were reset.
  watch(
    () => gnssStore.ggaDataCount,
    (count) => {
      if (count === 0) return map.clearGnssTrace();
      const position = positionOfGga(gnssStore.getGgaLatest());
      if (position) map.addGnssPosition(position);
    },
  );

  watch(
    () => instrumentStore.isStreaming,
    (isStreaming) => {
      // A new measurement starts with an empty track. At its end, the last position becomes the
      // set position, where the dot then marks it.
      if (isStreaming) map.clearVehicleTrace();
      else map.vehicleSetCoordinate.value = map.vehicleCoordinate.value;
    },
  );
  watch(
    () => insStore.triggerCenterMap,
    async (isWanted) => {
      if (isWanted) await tryToCenterMap();
      // The flag is a request and is reset after failures too, since `tryToCenterMap` catches
      // them. Otherwise a second request wouldn't change the flag and wouldn't be noticed.
      insStore.triggerCenterMap = false;
    },
  );

  onMounted(() => {
    // Must come first: centering before the map exists does nothing, yet `showPlace` would note
    // the place as shown.
    map.createMap();
    if (instrumentStore.isStreamingNav) showVehicle(ins.value); // during a pause, or after the end of a file, the vehicle is shown at its last position
    void tryToCenterMap();
  });
  onBeforeUnmount(map.dispose);

  return { map, centerMap: tryToCenterMap, moveVehicle };
}
