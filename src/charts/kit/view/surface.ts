/** A canvas that fills its parent and is sharp at any pixel ratio. All positions on it are in device pixels. */
export class Surface {
  readonly context: CanvasRenderingContext2D;
  readonly #canvas = document.createElement('canvas');

  constructor(parent: HTMLElement) {
    this.#canvas.style.cssText = 'position:absolute;left:0;top:0;pointer-events:none';
    parent.append(this.#canvas);
    this.context = this.#canvas.getContext('2d')!;
  }

  /** Clears the canvas, and changes its size if necessary. */
  begin(width: number, height: number, ratio: number): void {
    const canvas = this.#canvas;
    const [pixelWidth, pixelHeight] = [Math.round(width * ratio), Math.round(height * ratio)];
    if (canvas.width === pixelWidth && canvas.height === pixelHeight) {
      this.context.clearRect(0, 0, pixelWidth, pixelHeight);
      return;
    }
    canvas.width = pixelWidth;
    canvas.height = pixelHeight;
    canvas.style.width = `${pixelWidth / ratio}px`;
    canvas.style.height = `${pixelHeight / ratio}px`;
  }
}
