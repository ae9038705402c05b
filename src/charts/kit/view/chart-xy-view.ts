/*
 * Keeps the canvases of an XY chart up to date. A change arrives at `redraw`, which marks a layer
 * as outdated and requests a frame; `draw` then updates the axes and paints what is needed. The
 * series are painted again only if the plot is outdated, whereas highlight, markers and legends
 * are checked after a change to any layer. Layout is computed in CSS pixels and painting is done
 * in device pixels, with `#scaleOf` converting between them. User input takes the opposite way,
 * through `listen` to a `PointerControl` that holds the model.
 */
import type { ChartAxis } from '../model/axis';
import type { ChartView, ChartXYModel, Layer } from '../model/chart-xy';
import type { LineSeriesModel } from '../model/line-series';
import { PointerControl, type PointerPosition } from '../model/pointer-control';
import { toPixel, type Scale } from '../scale';
import { prepareAxes } from './draw-axes';
import { drawCursor } from './draw-cursor';
import { drawHeatmap } from './draw-heatmap';
import { drawHighlight, drawOtherLine, drawThinLines } from './draw-lines';
import { clipTo, type Plot } from './plot';
import { visibleLine } from './visible-line';
import { drawMarkers } from './draw-markers';
import type { Frame } from './frames';
import { LegendView } from './legend-view';
import { ignoreFurtherFingers, isForPage, shareStrokes } from './page-scroll';
import { onFontLoaded, Pen } from './pen';
import { Screen } from './screen';
import { Surface } from './surface';
import { isLongTrack, TrackPicture } from './track-picture';

/** Maximum distance in pixels between the mouse and a line that is highlighted. */
const HOVER_REACH = 10;

/** Draws a chart on several canvases, so that markers and cursors can move without redrawing the series below them. */
export class ChartXYView implements ChartView, Frame {
  readonly #screen: Screen;
  readonly #plotSurface: Surface;
  readonly #highlightSurface: Surface;
  readonly #markerSurface: Surface;
  readonly #legends: LegendView;
  /**
   * Both layers start as outdated, so the first visible frame paints everything.
   */
  readonly #outdated = new Set<Layer>(['plot', 'markers']);
  readonly #redrawPlot = () => this.redraw('plot');
  /**
   * Field initializers run before the constructor body, so the screen does not exist yet; `redraw`
   * allows for that.
   */
  readonly #stopFonts = onFontLoaded(this.#redrawPlot);
  /**
   * Ratio of device pixels to CSS pixels in the last frame. The initial 0 differs from any real
   * ratio.
   */
  #ratio = 0;
  /**
   * Whether the marker surface was in use in the last frame that touched it.
   */
  #showsMarkers = false;
  /** The line that is drawn as highlighted. */
  #highlighted: LineSeriesModel | undefined;
  /**
   * Pictures are kept from frame to frame, and the weak keys let them go together with their
   * series.
   */
  readonly #tracks = new WeakMap<LineSeriesModel, TrackPicture>();

  constructor(
    private readonly chart: ChartXYModel,
    private readonly onDispose?: () => void,
  ) {
    this.#screen = new Screen(chart.container, this, this.#redrawPlot);
    this.#plotSurface = new Surface(this.#screen.element);
    this.#highlightSurface = new Surface(this.#screen.element);
    this.#markerSurface = new Surface(this.#screen.element);
    this.#legends = new LegendView(this.#screen.element, chart);
    listen(this.#screen.element, new PointerControl(chart));
    addEventListener('timezonechange', this.#redrawPlot); // sent by `followTimeZone`
    chart.attach(this);
    this.#screen.request();
  }

  redraw(layer: Layer): void {
    this.#outdated.add(layer);
    this.#screen?.request();
  }

  /**
   * Measured from the viewport, like `clientX` and `clientY` of the pointer events.
   */
  origin(): { left: number; top: number } {
    return this.#screen.element.getBoundingClientRect();
  }

  dispose(): void {
    // The font callback and the window listener would otherwise keep this view reachable and go on
    // requesting frames.
    this.#stopFonts();
    removeEventListener('timezonechange', this.#redrawPlot);
    this.#screen.dispose();
    // Comes last, since in a dashboard it removes the element that contains the screen.
    this.onDispose?.();
  }

  draw(now: number): void {
    const { chart } = this;
    // The layers stay marked as outdated, and the frame is requested again instead of being lost.
    if (!this.#screen.canBeSeen) return this.#screen.request();
    // Has to precede the layout and all painting, which read the scales. The chart can be disposed
    // of by the time this returns, and then nothing more may be drawn.
    const movesOn = chart.updateAxes(now);
    if (chart.isDisposed) return;
    const { width, height, ratio } = this.#screen;
    if (ratio !== this.#ratio) this.#outdated.add('plot');
    this.#ratio = ratio;

    if (this.#outdated.has('plot')) {
      const pen = new Pen(this.#plotSurface.context, chart.theme, ratio);
      // Text is measured in device pixels but the layout counts in CSS pixels: at a ratio of 2, a
      // label measured as 80 takes up 40. `#drawPlot` depends on this layout for the position of
      // the plot.
      chart.updateLayout({ width, height }, (text, fontSize) => {
        pen.font(fontSize);
        return pen.width(text) / ratio;
      });
      this.#plotSurface.begin(width, height, ratio);
      this.#drawPlot(pen);
    }
    // A new plot can also move the highlight and the markers, so they are checked whichever layer
    // is outdated.
    if (this.#outdated.size > 0) {
      this.#drawHighlight(width, height);
      this.#drawMarkers(width, height);
      this.#legends.show(chart.legends);
    }
    // Must come after `#drawHighlight`, which still asks whether the plot was outdated.
    this.#outdated.clear();
    if (movesOn) this.#screen.request();
  }

  #drawPlot(pen: Pen): void {
    const { chart } = this;
    const { context } = pen;
    const plot = this.#plot();
    if (plot.width <= 0 || plot.height <= 0) {
      // With no room for a plot, the title and the backgrounds are still painted, from bottom to
      // top.
      for (const draw of this.#background(pen, plot).reverse()) draw();
      return;
    }
    const series = chart.drawnSeries;
    // `all` and `lines` have the same order, so one index finds both a series and its visible
    // line.
    const all = series.filter((one) => one.kind === 'line');
    const lines = all.map((one) => visibleLine(one, plot));
    const { grid, axes } = prepareAxes(pen, chart, plot);

    // Listed from top to bottom: heatmaps, grid, title, border, and then the two backgrounds.
    const below = [() => drawHeatmaps(context, plot, series), grid, ...this.#background(pen, plot)];
    // Thin lines have to be drawn first. The parts below them are then drawn under them, from top to bottom, which is
    // slower.
    const hasThinLines = drawThinLines(context, plot, lines);
    // In this mode each step is painted beneath what is already there, which suits the order of
    // the list. Normal painting covers what came before and needs the list reversed.
    if (hasThinLines) context.globalCompositeOperation = 'destination-over';
    else below.reverse();
    for (const draw of below) draw();
    context.globalCompositeOperation = 'source-over';

    // These lines go on top of everything so far, and the clip keeps them inside the plot. The
    // axes follow once it is lifted.
    context.save();
    clipTo(context, plot);
    lines.forEach((line, index) => {
      if (isLongTrack(line)) this.#trackOf(all[index]).drawOnto(context, plot, all[index], line);
      else drawOtherLine(context, plot, line);
    });
    context.restore();
    axes();
  }

  #trackOf(series: LineSeriesModel): TrackPicture {
    const track = this.#tracks.get(series) ?? new TrackPicture();
    this.#tracks.set(series, track);
    return track;
  }

  /** Returns the drawing steps of the background, from top to bottom. */
  #background(pen: Pen, plot: Plot): (() => void)[] {
    const { context, ratio, theme } = pen;
    const { title, padding, background, plotBackground } = this.chart.options;
    return [
      () => {
        if (!title.text) return;
        pen.font(title.fontSize, 600);
        // With a padding of 10, a margin of 5 and a font size of 20, the middle is at 27.4 CSS
        // pixels, or 54.8 device pixels at a ratio of 2. `plot.left` and `plot.width` are device
        // pixels already.
        const middle = padding.top + title.marginTop + title.fontSize * 0.62;
        pen.text(title.text, { x: plot.left + plot.width / 2, y: middle * ratio }, theme.text);
      },
      () => {
        if (!theme.plotBorder) return;
        context.strokeStyle = theme.plotBorder.color;
        // Rounded to whole device pixels, but never below one: a width of 1 at a ratio of 1.5
        // becomes 2, and 0.25 becomes 1.
        context.lineWidth = Math.max(1, Math.round(theme.plotBorder.width * ratio));
        // A stroke is centered on its path. The inset of half a pixel makes a stroke of one pixel
        // fill exactly the outermost pixels of the plot.
        context.strokeRect(plot.left + 0.5, plot.top + 0.5, plot.width - 1, plot.height - 1);
      },
      () => {
        if (!plotBackground) return;
        context.fillStyle = plotBackground;
        context.fillRect(plot.left, plot.top, plot.width, plot.height);
      },
      () => {
        if (!background) return;
        context.fillStyle = background;
        context.fillRect(0, 0, context.canvas.width, context.canvas.height);
      },
    ];
  }

  /** Redraws the highlight only if the mouse is on another line, or the plot has changed. */
  #drawHighlight(width: number, height: number): void {
    const hovered = this.#hoveredLine();
    // With no line hovered now or before, a new plot changes nothing here. A line that stays
    // hovered is drawn again with a new plot, because its pixels may have moved.
    if (hovered === this.#highlighted && !(hovered && this.#outdated.has('plot'))) return;
    this.#highlighted = hovered;
    const surface = this.#highlightSurface;
    surface.begin(width, height, this.#ratio);
    const plot = this.#plot();
    if (hovered && plot.width > 0 && plot.height > 0) {
      drawHighlight(surface.context, plot, visibleLine(hovered, plot));
    }
  }

  #drawMarkers(width: number, height: number): void {
    const { chart } = this;
    const hasMarkers = chart.pointer !== null || chart.hasMarkers;
    // Once the last marker is gone, one more pass begins the surface without drawing on it; after
    // that it is left alone.
    if (!hasMarkers && !this.#showsMarkers) return;
    this.#showsMarkers = hasMarkers;
    const surface = this.#markerSurface;
    surface.begin(width, height, this.#ratio);
    const plot = this.#plot();
    if (!hasMarkers || plot.width <= 0 || plot.height <= 0) return;
    const pen = new Pen(surface.context, chart.theme, this.#ratio);
    drawMarkers(pen, chart, plot, (axis) => this.#scaleOf(axis));
    for (const cursor of [chart.cursor, ...chart.furtherCursors]) drawCursor(pen, chart, plot, cursor);
  }

  /**
   * Y pixels grow downwards while the axis runs upwards, so `to` is the upper edge and the height
   * is `from - to`.
   */
  #plot(): Plot {
    const scaleX = this.#scaleOf(this.chart.axisX);
    const scaleY = this.#scaleOf(this.chart.axisY);
    return {
      left: scaleX.from,
      top: scaleY.to,
      width: scaleX.to - scaleX.from,
      height: scaleY.from - scaleY.to,
      scaleX,
      scaleY,
      ratio: this.#screen.ratio,
    };
  }

  #scaleOf(axis: ChartAxis): Scale {
    const { interval, from, to } = this.chart.scaleOf(axis);
    const { ratio } = this.#screen;
    // Each edge is rounded by itself, which keeps all sizes whole: 10.3 to 200.3 at a ratio of 1.5
    // becomes 15 to 300, a width of 285.
    return { interval, from: Math.round(from * ratio), to: Math.round(to * ratio) };
  }

  #hoveredLine(): LineSeriesModel | undefined {
    const { pointer, drawnSeries, scales } = this.chart;
    if (!pointer) return undefined;
    // The first match in drawing order wins, even if a later line is closer. Distances use the
    // unscaled scales and are thus in CSS pixels: a point 6 across and 8 down is exactly 10 away
    // and still counts.
    return drawnSeries.find((series): series is LineSeriesModel => {
      if (series.kind !== 'line' || !series.options.highlightsOnHover) return false;
      const point = series.nearestPoint(pointer);
      if (!point) return false;
      const distanceX = toPixel(scales.x, point.x) - toPixel(scales.x, pointer.x);
      const distanceY = toPixel(scales.y, point.y) - toPixel(scales.y, pointer.y);
      return Math.hypot(distanceX, distanceY) <= HOVER_REACH;
    });
  }
}

function drawHeatmaps(
  context: CanvasRenderingContext2D,
  plot: Plot,
  series: ChartXYModel['drawnSeries'],
): void {
  // Clipping can only be undone by restoring the saved state; otherwise it would also cut off the
  // steps painted afterwards.
  context.save();
  clipTo(context, plot);
  for (const one of series) if (one.kind === 'heatmap') drawHeatmap(context, plot, one);
  context.restore();
}

function listen(element: HTMLElement, control: PointerControl): void {
  const at = ({ clientX, clientY, ctrlKey }: MouseEvent): PointerPosition => ({ clientX, clientY, ctrlKey });
  ignoreFurtherFingers(element);
  shareStrokes(element, () => control.holdsValueMarker);
  element.addEventListener('pointerdown', (event) => {
    // With the pointer captured, a drag keeps sending its moves and its release here after leaving
    // the element.
    element.setPointerCapture(event.pointerId);
    control.down(at(event), event.button);
  });
  element.addEventListener('pointermove', (event) => {
    control.move(at(event));
    // During a drag the cursor keeps the shape it had when the button was pressed.
    if (event.buttons === 0) element.style.cursor = control.shapeAt(at(event));
  });
  element.addEventListener('pointerup', (event) => control.up(at(event)));
  element.addEventListener('pointercancel', () => control.cancel());
  element.addEventListener('pointerleave', () => control.leave());
  element.addEventListener('dblclick', (event) => control.doubleClick(at(event)));
  element.addEventListener('contextmenu', (event) => event.preventDefault());
  element.addEventListener(
    'wheel',
    (event) => {
      if (isForPage(event)) return;
      // Mode 1 reports lines instead of pixels, so a delta of 3 lines counts as 90 pixels.
      const pixels = event.deltaMode === 1 ? 30 : 1;
      const isTaken = control.wheel(at(event), event.deltaY * pixels, event.deltaX * pixels);
      // The page may scroll unless the chart used the event. Calling this works only because the
      // listener is registered as not passive.
      if (isTaken) event.preventDefault();
    },
    { passive: false },
  );
}
