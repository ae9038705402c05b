// Runs in the page of the benchmark `navigation-map`.
import { createNavigationMap } from '../../../src/pages/live/ins/map/create-navigation-map';

document.body.innerHTML = '<div id="navigationMap" style="width:800px;height:700px"></div>';

const navigationMap = createNavigationMap();
const map = navigationMap.createMap();
const START = { longitude: 10.5534, latitude: 59.8512 };
/** Number of positions on one line of the survey. */
const LINE_LENGTH = 6000;
let count = 0;

/** The survey consists of parallel lines. The vehicle is never exactly on a line. */
function addPosition(): void {
  const line = Math.floor(count / LINE_LENGTH);
  const along = (count % LINE_LENGTH) / LINE_LENGTH;
  const north = line % 2 === 0 ? along : 1 - along;
  const drift = Math.sin(count / 37) * 2e-5 + Math.sin(count / 211) * 3e-5;
  navigationMap.addVehiclePosition([
    START.longitude + line * 2e-4 + drift,
    START.latitude + north * 5e-3 + drift,
  ]);
  navigationMap.vehicleHeading.value = (count / 100) % 360;
  count++;
}

/** Draws the map, and waits until the picture is complete. */
function draw(): void {
  map.renderSync();
  for (const canvas of document.querySelectorAll('canvas')) canvas.getContext('2d')!.getImageData(0, 0, 1, 1);
}

const page = {
  showSurvey(): void {
    navigationMap.setMapCenter([START.longitude + 6e-3, START.latitude + 2.5e-3]);
    map.getView().setZoom(15.5);
  },
  /** Adds positions without drawing them. */
  addUpTo(total: number): void {
    while (count < total) addPosition();
  },
  /** Returns the milliseconds for adding and drawing each position. */
  async measure(positions: number): Promise<number[]> {
    const times: number[] = [];
    for (let i = 0; i < positions; i++) {
      const start = performance.now();
      addPosition();
      await Promise.resolve(); // until the markers are updated
      draw();
      times.push(performance.now() - start);
    }
    return times;
  },
  /** Returns the milliseconds for drawing the whole track, as for each step of a pan. */
  measurePan(): number {
    const view = map.getView();
    const [longitude, latitude] = view.getCenter() as [number, number];
    const start = performance.now();
    for (let step = 1; step <= 10; step++) {
      view.setCenter([longitude + step * 1e-5, latitude]);
      draw();
    }
    return (performance.now() - start) / 10;
  },
};

export type NavigationMapPage = typeof page;
Object.assign(window, { page });
