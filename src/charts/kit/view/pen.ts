import type { ChartTheme, Stroke } from '../types';

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

interface TextLayout {
  align?: CanvasTextAlign;
  baseline?: CanvasTextBaseline;
  /** Maximum width; a wider text is condensed. */
  room?: number;
}

/** Text widths that were measured before: looking a width up is far faster than measuring the text again. */
const widths = new Map<string, number>();
/** Several times the number of texts on the screen: the times along a live axis change every few seconds. */
const MAX_WIDTHS = 1000;

/** Calls `redraw` when a font has loaded: texts drawn before that used another font. */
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

  /** A vertical line on whole pixels. */
  verticalLine(x: number, top: number, bottom: number, { color, width }: Stroke): void {
    const thickness = this.#thickness(width);
    this.context.fillStyle = color;
    this.context.fillRect(Math.round(x) - Math.floor(thickness / 2), top, thickness, bottom - top);
  }

  /** A horizontal line on whole pixels. */
  horizontalLine(y: number, left: number, right: number, { color, width }: Stroke): void {
    const thickness = this.#thickness(width);
    this.context.fillStyle = color;
    this.context.fillRect(left, Math.round(y) - Math.floor(thickness / 2), right - left, thickness);
  }

  #thickness(width: number): number {
    return Math.max(1, Math.round(width * this.ratio));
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

  /** Writes a text centered on the point, unless the layout says otherwise. */
  text(
    text: string,
    { x, y }: { x: number; y: number },
    color: string,
    { align = 'center', baseline = 'middle', room }: TextLayout = {},
  ): void {
    this.context.fillStyle = color;
    this.context.textAlign = align;
    this.context.textBaseline = baseline;
    this.context.fillText(text, Math.round(x), Math.round(y), room);
  }

  box({ x, y, width, height }: Box, background: string | null, border: string | null = null): void {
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
