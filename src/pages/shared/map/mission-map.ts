import { computed, shallowRef, watch } from 'vue';
import { circleMarkerElement } from './marker-elements';
import type { Position } from './positions';
import { createTileMap, type MapMarker, type TileMap } from './tile-map';

const MARKER_SIZE = 16;

/** A map on which a click selects a position. */
export function createMissionMap(elementId = 'missionMap') {
  const selectedCoordinate = shallowRef<Position>();
  const tileMap = shallowRef<TileMap>();
  let marker: MapMarker | undefined;

  watch(selectedCoordinate, (position) => marker?.moveTo(position));

  return {
    selectedCoordinate,
    areTilesMissing: computed(() => tileMap.value?.areTilesMissing.value ?? false),
    /** The map first shows the selected position, or the whole world. */
    createMap() {
      const center = selectedCoordinate.value;
      tileMap.value = createTileMap({
        elementId,
        center: center ?? [0, 0],
        zoom: center ? 13 : 1,
        onClick: (position) => (selectedCoordinate.value = position),
      });
      marker = tileMap.value.addMarker(circleMarkerElement('#000', MARKER_SIZE), MARKER_SIZE);
      marker.moveTo(center);
      return tileMap.value.map;
    },
    disposeAll(): void {
      tileMap.value?.dispose();
      tileMap.value = marker = undefined;
    },
  };
}
