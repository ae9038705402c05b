const known = new Map<string, number>();
let context: OffscreenCanvasRenderingContext2D | undefined;

/** A CSS colour as one pixel of image data: red in the lowest byte, alpha in the highest. */
export function packColor(color: string): number {
  const packed = known.get(color);
  if (packed !== undefined) return packed;
  context ??= new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
  context.clearRect(0, 0, 1, 1);
  context.fillStyle = color;
  context.fillRect(0, 0, 1, 1);
  const { data } = context.getImageData(0, 0, 1, 1);
  const pixel = new Uint32Array(data.buffer)[0]!;
  if (known.size > 1000) known.clear();
  known.set(color, pixel);
  return pixel;
}
