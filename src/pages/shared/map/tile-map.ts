import { defaults as defaultInteractions } from 'ol/interaction/defaults';
import MouseWheelZoom from 'ol/interaction/MouseWheelZoom';
import TileLayer from 'ol/layer/Tile';
import OlMap from 'ol/Map';
import Overlay from 'ol/Overlay';
import { useGeographic } from 'ol/proj';
import OSM from 'ol/source/OSM';
import View from 'ol/View';
import { shallowRef } from 'vue';
import { isForPage, onPixelRatioChange } from '../../../charts/kit';
import { appSettings } from '../../../core';
import { nearestCopy, wrapLongitude, type Position } from './positions';

/** A ship's network may reach the tile server only from time to time. */
const RETRY_MS = 30_000;

/** Creates the map's background. If its images can't be loaded, the map is a plain surface, and all else works. */
function createTiles() {
  const source = new OSM({ url: appSettings.mapTileUrl });
  const areMissing = shallowRef(false);
  let retry: ReturnType<typeof setInterval> | undefined;

  function report(isMissing: boolean): void {
    if (areMissing.value === isMissing) return;
    areMissing.value = isMissing;
    clearInterval(retry);
    if (isMissing) retry = setInterval(() => source.refresh(), RETRY_MS);
    else source.refresh(); // loads the tiles again that failed
  }
  source.on('tileloaderror', () => report(true));
  source.on('tileloadend', () => report(false));

  return {
    layer: new TileLayer({ source, className: 'ol-layer map-tiles' }),
    areMissing,
    dispose: () => clearInterval(retry),
  };
}

interface TileMapOptions {
  elementId: string;
  center?: Position;
  zoom: number;
  onClick(position: Position): void;
}

/**
 * The library's own choice would be a map that ignores the mouse and fingers until it has the focus, so that the page
 * can scroll. This map ignores only the wheel, and only on a page that has to scroll.
 */
function createInteractions() {
  const interactions = defaultInteractions({ mouseWheelZoom: false });
  const condition = ({ originalEvent }: { originalEvent: Event }) =>
    originalEvent.type !== 'wheel' || !isForPage(originalEvent as WheelEvent);
  interactions.push(new MouseWheelZoom({ condition }));
  return interactions;
}

/** A map of the world whose every position is a longitude and a latitude. */
export function createTileMap({ elementId, center, zoom, onClick }: TileMapOptions) {
  const target = document.getElementById(elementId);
  if (!target) throw new Error(`The page has no element "${elementId}" for a map`);
  useGeographic();
  const tiles = createTiles();
  // North stays up: the arrows on the map show their headings from there.
  const view = new View({ center, zoom, enableRotation: false });
  const map = new OlMap({ target, layers: [tiles.layer], view, interactions: createInteractions() });
  const stopRatio = onPixelRatioChange(() => map.setPixelRatio(devicePixelRatio));
  const markers = new Map<Overlay, Position | undefined>();

  /** The map repeats the world sideways: the marker is moved to the copy that is in view. */
  function place(marker: Overlay): void {
    const position = markers.get(marker);
    const lookedAt = view.getCenter();
    marker.setPosition(position && lookedAt ? nearestCopy(position, lookedAt) : position);
  }
  map.on('moveend', () => [...markers.keys()].forEach(place));
  map.on('singleclick', ({ coordinate: [longitude, latitude] }) =>
    onClick([wrapLongitude(longitude), latitude]),
  );

  return {
    map,
    view,
    areTilesMissing: tiles.areMissing,
    addMarker(element: HTMLElement, size: number) {
      const marker = new Overlay({
        element,
        offset: [-size / 2, -size / 2],
        stopEvent: false,
        insertFirst: false,
      });
      markers.set(marker, undefined);
      map.addOverlay(marker);
      const { style } = element.parentElement!;
      style.pointerEvents = 'none'; // clicks go through the marker to the map
      return {
        /** `undefined` hides the marker. */
        moveTo(position: Position | undefined): void {
          markers.set(marker, position);
          place(marker);
        },
        setElement: (changed: HTMLElement) => marker.setElement(changed),
        /** A pale marker shows a position that is old or not valid. */
        showUncertainty: (isUncertain: boolean) => void (style.opacity = isUncertain ? '0.4' : ''),
      };
    },
    dispose(): void {
      stopRatio();
      tiles.dispose();
      map.setTarget();
      map.dispose();
    },
  };
}

export type TileMap = ReturnType<typeof createTileMap>;
export type MapMarker = ReturnType<TileMap['addMarker']>;
