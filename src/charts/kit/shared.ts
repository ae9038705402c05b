import type { ChartKit } from './types';
import { createCanvasKit } from './view/canvas-kit';

let kit: ChartKit | undefined;

/** Returns the kit that draws all charts of the application. It is created on first use. */
export function sharedChartKit(): ChartKit {
  kit ??= createCanvasKit();
  return kit;
}

/** Tests replace the kit with a recording kit. Undefined restores the real one. */
export function replaceChartKit(replacement: ChartKit | undefined): void {
  kit = replacement;
}
