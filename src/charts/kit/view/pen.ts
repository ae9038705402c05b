import type { ChartTheme } from '../types';

/** Measuring a text takes far longer than finding it here. */
const widths = new Map<string, number>();
/** Several times the texts that are in sight at once: the times on the axes are new ones every few seconds. */
const MAX_WIDTHS = 1000;

/** Calls back when a font has arrived that texts were drawn without. */
export function onFontLoaded(redraw: () => void): () => void {
  const listener = () => {
    widths.clear();
    redraw();
  };
  document.fonts.addEventListener('loadingdone', listener);
  return () => document.fonts.removeEventListener('loadingdone', listener);
}

/** Draws crisp lines and texts on a canvas that is measured in device pixels. */
export class Pen {
  #font = '';

  constructor(
    readonly context: CanvasRenderingContext2D,
    readonly theme: ChartTheme,
    readonly ratio: number,
  ) {}

  /** A vertical or horizontal line on whole pixels. */
  line(x1: number, y1: number, x2: number, y2: number, color: string, width = 1): void {
    const thick = Math.max(1, Math.round(width * this.ratio));
    const shift = Math.floor(thick / 2);
    this.context.fillStyle = color;
    if (x1 === x2) {
      this.context.fillRect(Math.round(x1) - shift, Math.min(y1, y2), thick, Math.abs(y2 - y1));
    } else {
      this.context.fillRect(Math.min(x1, x2), Math.round(y1) - shift, Math.abs(x2 - x1), thick);
    }
  }

  font(size: number, weight = 400): void {
    this.#font = `${weight} ${size * this.ratio}px ${this.theme.fontFamily}`;
    this.context.font = this.#font;
  }

  width(text: string): number {
    const key = `${this.#font} ${text}`;
    let width = widths.get(key);
    if (width === undefined) {
      width = this.context.measureText(text).width;
      if (widths.size >= MAX_WIDTHS) widths.clear();
      widths.set(key, width);
    }
    return width;
  }

  /** Centred on the point, unless aligned otherwise, and condensed where it has less room than it needs. */
  text(
    text: string,
    x: number,
    y: number,
    color: string,
    align: CanvasTextAlign = 'center',
    baseline: CanvasTextBaseline = 'middle',
    room?: number,
  ): void {
    this.context.fillStyle = color;
    this.context.textAlign = align;
    this.context.textBaseline = baseline;
    this.context.fillText(text, Math.round(x), Math.round(y), room);
  }

  box(
    x: number,
    y: number,
    width: number,
    height: number,
    background: string | null,
    border: string | null,
  ): void {
    const { context } = this;
    context.beginPath();
    context.roundRect(Math.round(x) + 0.5, Math.round(y) + 0.5, width, height, 3 * this.ratio);
    if (background) {
      context.fillStyle = background;
      context.fill();
    }
    if (border) {
      context.strokeStyle = border;
      context.lineWidth = Math.max(1, Math.floor(this.ratio));
      context.stroke();
    }
  }
}
