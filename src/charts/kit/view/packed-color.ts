const known = new Map<string, number>();
let context: OffscreenCanvasRenderingContext2D | undefined;

/** Converts a CSS color to one pixel of image data: red is in the lowest byte, alpha in the highest. */
export function packColor(color: string): number {
  const packed = known.get(color);
  if (packed !== undefined) return packed;
  context ??= new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
  context.clearRect(0, 0, 1, 1);
  context.fillStyle = color;
  context.fillRect(0, 0, 1, 1);
  const { data } = context.getImageData(0, 0, 1, 1);
  const pixel = new Uint32Array(data.buffer)[0];
  if (known.size > 1000) known.clear();
  known.set(color, pixel);
  return pixel;
}

/** Returns a packed color, covered by `color` with the given opacity. The alpha value of `color` is ignored. */
export function blendOver(below: number, color: number, opacity: number): number {
  if (below === 0) return ((color & 0xffffff) | ((opacity * 255) << 24)) >>> 0;
  const belowOpacity = (below >>> 24) / 255;
  const all = opacity + belowOpacity * (1 - opacity);
  const share = all > 0 ? opacity / all : 0;
  const red = (color & 255) * share + (below & 255) * (1 - share);
  const green = ((color >>> 8) & 255) * share + ((below >>> 8) & 255) * (1 - share);
  const blue = ((color >>> 16) & 255) * share + ((below >>> 16) & 255) * (1 - share);
  return (red | (green << 8) | (blue << 16) | ((all * 255) << 24)) >>> 0;
}
