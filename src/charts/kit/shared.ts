import type { ChartKit } from './types';
import { createCanvasKit } from './view/canvas-kit';

let kit: ChartKit | undefined;

/** The one kit that draws every chart of the application, made on first use. */
export function sharedChartKit(): ChartKit {
  kit ??= createCanvasKit();
  return kit;
}

/** Tests put their recording kit here. Undefined brings the real one back. */
export function useChartKit(replacement: ChartKit | undefined): void {
  kit = replacement;
}
