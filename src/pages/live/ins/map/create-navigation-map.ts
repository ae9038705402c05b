/*
 * Holds the positions, headings and states of the markers as refs, and draws them together with
 * two tracks on a tile map. The refs and track layers exist from the start, while the map itself
 * is made later by `createMap`, which connects each marker to its refs by watchers. Callers
 * therefore only set refs or add positions and never touch a marker. Until `createMap` has run,
 * values are kept for the map, but centering it has no effect.
 */
import { computed, shallowRef, watch, type Ref } from 'vue';
import { circleMarkerElement, headingMarkerElement } from '../../../shared/map/marker-elements';
import type { Position } from '../../../shared/map/positions';
import { createTileMap, type TileMap } from '../../../shared/map/tile-map';
import { createTraceLayer } from './trace-layer';

const DOT_SIZE = 16;
const ARROW_SIZE = 24;

interface Marker {
  position: Ref<Position | undefined>;
  size: number;
  element(): HTMLElement;
  heading?: Ref<number | undefined>;
  /** The position is old or not valid. */
  isUncertain?: Ref<boolean>;
}

const dot = (position: Marker['position'], color: string): Marker => ({
  position,
  size: DOT_SIZE,
  element: () => circleMarkerElement(color, DOT_SIZE),
});

/** Creates an arrow, or a dot while there is no heading. */
const arrow = (
  position: Marker['position'],
  heading: Ref<number | undefined>,
  isUncertain: Ref<boolean>,
  colorOf: (heading?: number) => string,
): Marker => ({
  position,
  size: 2 * ARROW_SIZE,
  // The heading is read at the time of the call, so an element shows one fixed heading and must be
  // replaced when the heading changes.
  element: () => headingMarkerElement(colorOf(heading.value), ARROW_SIZE, heading.value),
  heading,
  isUncertain,
});

/** Shows the vehicle and a GNSS receiver on a map, each with its track and its heading. */
export function createNavigationMap() {
  const selectedCoordinate = shallowRef<Position>();
  /** The position to which the vehicle was moved, or its position at the end of the measurement. */
  const vehicleSetCoordinate = shallowRef<Position>();
  const vehicleCoordinate = shallowRef<Position>();
  const vehicleHeading = shallowRef<number>();
  const isVehicleUncertain = shallowRef(false);
  const gnssCoordinate = shallowRef<Position>();
  const gnssHeading = shallowRef<number>();
  const isGnssOld = shallowRef(false);
  const markers = [
    dot(selectedCoordinate, '#000'),
    dot(vehicleSetCoordinate, '#00FF00'),
    arrow(gnssCoordinate, gnssHeading, isGnssOld, (heading) => (heading === undefined ? '#505' : '#e3d')),
    arrow(vehicleCoordinate, vehicleHeading, isVehicleUncertain, () => '#000'),
  ];

  const gnssTrace = createTraceLayer('#e7e');
  const vehicleTrace = createTraceLayer('#ff7800');
  // A ref, so that `areTilesMissing` is computed again once the map exists.
  const tileMap = shallowRef<TileMap>();

  return {
    selectedCoordinate,
    vehicleSetCoordinate,
    vehicleCoordinate,
    vehicleHeading,
    isVehicleUncertain,
    gnssHeading,
    isGnssOld,
    areTilesMissing: computed(() => tileMap.value?.areTilesMissing.value ?? false),

    // Needs the element `navigationMap` in the page. Call it synchronously in a mounted hook: then
    // Vue ties the watchers below to the component and stops them when it is unmounted.
    createMap() {
      const created = createTileMap({
        elementId: 'navigationMap',
        zoom: 16,
        onClick: (position) => (selectedCoordinate.value = position),
      });
      tileMap.value = created;
      created.map.addLayer(gnssTrace.layer);
      // Added after the GNSS track, so the vehicle's track is drawn over it where they cross.
      created.map.addLayer(vehicleTrace.layer);
      for (const { position, size, element, heading, isUncertain } of markers) {
        const marker = created.addMarker(element(), size);
        // Runs at once, because a position may have been set before the map existed. The watcher
        // of the heading needs no first run: `element()` has just used the current one.
        watch(position, marker.moveTo, { immediate: true });
        if (heading) watch(heading, () => marker.setElement(element()));
        if (isUncertain) watch(isUncertain, marker.showUncertainty, { immediate: true });
      }
      return created.map;
    },

    /** Moves the map without changing its zoom. */
    setMapCenter: (center: Position) => tileMap.value?.view.setCenter(center),

    addVehiclePosition(position: Position): void {
      vehicleTrace.add(position);
      vehicleCoordinate.value = position;
    },
    // Also unsets the vehicle's position, so that its marker doesn't stay behind without a track.
    clearVehicleTrace(): void {
      vehicleTrace.clear();
      vehicleCoordinate.value = undefined;
    },
    addGnssPosition(position: Position): void {
      gnssTrace.add(position);
      gnssCoordinate.value = position;
    },
    clearGnssTrace: gnssTrace.clear,

    dispose: () => tileMap.value?.dispose(),
  };
}
