/*
 * Turns mouse input into actions on a chart: dragging markers, panning, zooming, fitting and
 * clicking. `down` chooses at most one grip, `move` and `up` drive it, and `cancel` drops it
 * without its release step. A left press on the plot that misses the markers may still become a
 * click, so its grip stays idle until the mouse has moved far enough. Client positions become
 * pixels relative to the chart's origin before regions, axes and markers are looked up.
 */
import { clamp, toPixel, toValue, type Scale } from '../scale';
import type { InteractionAxes } from '../types';
import type { ChartAxis } from './axis';
import type { ChartXYModel } from './chart-xy';
import type { BandMarker, ConstantLineMarker } from './markers';

export interface PointerPosition {
  clientX: number;
  clientY: number;
  ctrlKey: boolean;
}

/** The part of the chart that the pressed mouse button is moving. */
interface Grip {
  /** The axis of a grabbed marker. */
  markerAxis?: ChartAxis;
  move(position: PointerPosition): void;
  release?(position: PointerPosition): void;
}

interface Pixel {
  x: number;
  y: number;
}

/**
 * Pixels on either side of a line or a band edge within which it can be grabbed.
 */
const MARKER_REACH = 5;
/** If the mouse moves less than this many pixels while the button is pressed, this is a click. */
const CLICK_REACH = 4;
/**
 * Numbers as in `MouseEvent.button`.
 */
const LEFT = 0;
const RIGHT = 2;

/** Applies the actions of the mouse to a chart. Positions are in client pixels. */
export class PointerControl {
  #grip: Grip | undefined;
  /**
   * Set only by a left press on the plot that grabs no marker, so no other press can end as a
   * click.
   */
  #pressedAt: PointerPosition | undefined;
  #isClick = false;

  constructor(private readonly chart: ChartXYModel) {}

  /** Whether a marker of the value axis is grabbed, which only a vertical movement can drag. */
  get holdsValueMarker(): boolean {
    return this.#grip?.markerAxis?.direction === 'y';
  }

  down(position: PointerPosition, button = LEFT): void {
    const pixel = this.#pixel(position);
    // Markers take precedence over panning. A grabbed marker returns early, so it follows the
    // first movement without the click threshold.
    this.#grip = button === LEFT ? this.#markerGrip(pixel) : undefined;
    if (this.#grip) return;
    const isOverPlot = this.#region(pixel) === 'plot';
    if (isOverPlot && button === LEFT) {
      this.#pressedAt = position;
      this.#isClick = true;
    }
    // Also applies beside the plot, where the press is no possible click and panning starts at
    // once.
    if (button === LEFT) this.#grip = this.#panGrip(pixel);
    if (button === RIGHT && isOverPlot) this.#grip = this.#rectangleGrip(pixel);
  }

  move(position: PointerPosition): void {
    // Once the threshold is reached, the press stays a drag even if the mouse returns. Moving 3
    // pixels across and 3 down is a distance of about 4.2 and ends the click.
    if (this.#pressedAt && distance(this.#pressedAt, position) >= CLICK_REACH) this.#isClick = false;
    if (!this.#isClick) this.#grip?.move(position);
    if (this.#region(this.#pixel(position)) === 'plot') this.chart.movePointer(position);
    else this.leave();
  }

  up(position: PointerPosition): void {
    // The state is read and then cleared before the release and the click event, so their handlers
    // find no grip in progress.
    const grip = this.#grip;
    const wasClick = this.#pressedAt !== undefined && this.#isClick;
    this.#grip = this.#pressedAt = undefined;
    this.#isClick = false;
    grip?.release?.(position);
    if (wasClick) this.chart.emit('click', this.chart.pointerAt(position));
  }

  /** Called when the browser cancels the pointer action. */
  cancel(): void {
    this.#grip = this.#pressedAt = undefined;
    this.#isClick = false;
    // The release step is skipped, so an unfinished rectangle is erased without zooming.
    if (this.chart.zoomRectangle) this.#drawRectangle(null);
    this.leave();
  }

  leave(): void {
    // Lets `move` call this for any position outside the plot: without a pointer there is nothing
    // to clear or to announce.
    if (!this.chart.pointer) return;
    this.chart.setPointer(null);
    this.chart.emit('pointerLeave', undefined);
  }

  /**
   * Returns whether the chart has used the turn of the wheel. If not, the page scrolls: a sideways turn zooms nothing, even
   * if it is not quite straight, as on a touchpad.
   */
  wheel(position: PointerPosition, deltaY: number, deltaX = 0): boolean {
    if (Math.abs(deltaX) > Math.abs(deltaY)) return false;
    const axes = this.#axesFor('wheelZoom', this.#pixel(position));
    // The exponential makes opposite turns cancel out: 100 gives about 1.16 and -100 about 0.86,
    // whose product is 1. The clamp limits one event to a factor of about 1.57 or its inverse.
    const factor = Math.exp(clamp(deltaY, -300, 300) * 0.0015);
    const at = this.chart.toAxisValues(position);
    for (const axis of axes) axis.zoom(factor, at[axis.direction]);
    return axes.length > 0;
  }

  doubleClick(position: PointerPosition): void {
    const pixel = this.#pixel(position);
    const { fitOnDoubleClick } = this.chart.options.interactions;
    // Over the plot this fits both axes, beside it only the axis there, and in either case only
    // interactive ones. A marker under the mouse blocks it.
    if (!fitOnDoubleClick || this.#markerAt(pixel)) return;
    for (const axis of this.#axesAt(pixel, 'xy')) axis.fit();
  }

  /** Returns the shape of the mouse pointer at a position, as a CSS cursor. */
  shapeAt(position: PointerPosition): string {
    const pixel = this.#pixel(position);
    const marker = this.#markerAt(pixel);
    if (marker) return marker.isWhole ? 'move' : marker.axis.direction === 'x' ? 'ew-resize' : 'ns-resize';
    const region = this.#region(pixel);
    // The plot keeps the default shape even if it can be panned. An axis shows arrows only if a
    // drag there would pan it.
    if (region === 'plot' || this.#axesFor('pan', pixel).length === 0) return 'default';
    return region === 'x' ? 'ew-resize' : 'ns-resize';
  }

  #pixel({ clientX, clientY }: PointerPosition): Pixel {
    const { left, top } = this.chart.origin;
    return { x: clientX - left, y: clientY - top };
  }

  /**
   * Pixels grow downward, so `scales.y.from` is the bottom of the plot and the larger number. The
   * X region lies below the plot and the Y region to its left; the corner between them belongs to
   * neither.
   */
  #region({ x, y }: Pixel): 'plot' | 'x' | 'y' | undefined {
    const { scales } = this.chart;
    const isInX = x >= scales.x.from && x <= scales.x.to;
    const isInY = y <= scales.y.from && y >= scales.y.to;
    if (isInX && isInY) return 'plot';
    if (isInX && y > scales.y.from) return 'x';
    return isInY && x < scales.x.from ? 'y' : undefined;
  }

  /**
   * Over the plot `overPlot` names the directions, and 'xy' includes both letters. Beside it the
   * region names its own direction if `onAxes` is set, whatever the setting of the single
   * interaction says.
   */
  #axesAt(pixel: Pixel, overPlot: InteractionAxes): ChartAxis[] {
    const { axisX, axisY, options } = this.chart;
    const region = this.#region(pixel);
    const directions =
      region === 'plot' ? overPlot : region && options.interactions.onAxes ? region : ('none' as const);
    return [axisX, axisY].filter(
      (axis) => directions !== 'none' && directions.includes(axis.direction) && axis.options.isInteractive,
    );
  }

  #axesFor(interaction: 'pan' | 'wheelZoom' | 'rectangleZoom', pixel: Pixel): ChartAxis[] {
    return this.#axesAt(pixel, this.chart.options.interactions[interaction]);
  }

  #panGrip(start: Pixel): Grip | undefined {
    const axes = this.#axesFor('pan', start);
    if (axes.length === 0) return undefined;
    const grabbed = axes.map((axis) => {
      // A time axis waits until the movement is mostly horizontal, unless it is the only axis.
      // From then on it follows for the rest of the drag.
      const isMoved = axis.direction === 'y' || !axis.isTime;
      return { axis, scale: this.chart.scaleOf(axis), isMoved };
    });
    return {
      move: (position) => {
        const pixel = this.#pixel(position);
        const [across, along] = [Math.abs(pixel.x - start.x), Math.abs(pixel.y - start.y)];
        for (const grip of grabbed) {
          const { axis, scale } = grip;
          const at = axis.direction;
          // A mostly vertical movement moves only the values: the time axis stays live.
          grip.isMoved ||= across > along || axes.length === 1;
          if (!grip.isMoved) continue;
          // The shift is measured from the press and applied to the interval of that moment, so
          // steps do not add up. With 0 to 100 over 500 pixels, a drag from pixel 200 to 250
          // passes 40 - 50 = -10.
          axis.pan(scale.interval, toValue(scale, start[at]) - toValue(scale, pixel[at]));
        }
      },
    };
  }

  #rectangleGrip(from: Pixel): Grip | undefined {
    const axes = this.#axesFor('rectangleZoom', from);
    if (axes.length === 0) return undefined;
    const cornerAt = (position: PointerPosition) => this.#inPlot(this.#pixel(position));
    // A direction in which no axis can zoom spans the whole plot, so the rectangle shows what will
    // really change.
    const isWhole = (direction: 'x' | 'y') => !axes.some((axis) => axis.direction === direction);
    return {
      move: (position) => {
        const to = cornerAt(position);
        const { x, y } = this.chart.scales;
        this.#drawRectangle({
          from: { x: isWhole('x') ? x.from : from.x, y: isWhole('y') ? y.from : from.y },
          to: { x: isWhole('x') ? x.to : to.x, y: isWhole('y') ? y.to : to.y },
        });
      },
      release: (position) => {
        this.#drawRectangle(null);
        const to = cornerAt(position);
        for (const axis of axes) {
          const at = axis.direction;
          // Decided per axis: a rectangle 200 pixels wide and 3 high zooms X and leaves Y alone.
          if (Math.abs(to[at] - from[at]) >= CLICK_REACH) this.#zoomTo(axis, from[at], to[at]);
        }
      },
    };
  }

  #zoomTo(axis: ChartAxis, from: number, to: number): void {
    const scale = this.chart.scaleOf(axis);
    // Sorting makes the direction of the drag irrelevant, and reversing keeps an inverted axis
    // inverted. On an axis from 100 to 0, corners at 30 and 70 give 70 to 30.
    const ends = [toValue(scale, from), toValue(scale, to)].sort((a, b) => a - b);
    if (axis.interval.start > axis.interval.end) ends.reverse();
    axis.hold({ start: ends[0], end: ends[1] });
  }

  #drawRectangle(rectangle: ChartXYModel['zoomRectangle']): void {
    this.chart.zoomRectangle = rectangle;
    this.chart.redraw('markers');
  }

  #inPlot({ x, y }: Pixel): Pixel {
    const { scales } = this.chart;
    // The Y limits are swapped because `from` is the bottom, and `clamp` needs the lower number
    // first.
    return { x: clamp(x, scales.x.from, scales.x.to), y: clamp(y, scales.y.to, scales.y.from) };
  }

  #markerGrip(pixel: Pixel): Grip | undefined {
    const found = this.#markerAt(pixel);
    if (!found) return undefined;
    const { axis, drag } = found;
    const at = axis.direction;
    const grabbed = toValue(this.chart.scaleOf(axis), pixel[at]);
    return {
      markerAxis: axis,
      move: (position) => {
        // Uses the scale of this moment and not that of the press, so the marker stays under the
        // mouse if the axis moves during the drag. Clamping keeps it inside the visible plot.
        const value = toValue(this.chart.scaleOf(axis), this.#inPlot(this.#pixel(position))[at]);
        drag(value, value - grabbed);
      },
    };
  }

  /** Returns the marker at a pixel. Lines come first, then the edges of bands, then their inside. */
  #markerAt(pixel: Pixel): MarkerHandle | undefined {
    if (this.#region(pixel) !== 'plot') return undefined;
    const handles = this.chart.axes.flatMap((axis) => {
      const scale = this.chart.scaleOf(axis);
      const along = pixel[axis.direction];
      const isNear = (value: number) => Math.abs(toPixel(scale, value) - along) <= MARKER_REACH;
      return [
        ...axis.constantLines
          .filter(isFree)
          .filter((line) => isNear(line.value))
          .map(lineHandle(axis)),
        ...axis.bands.filter(isFree).flatMap((band) => bandHandles(axis, band, scale, along)),
      ];
    });
    // The sort is stable, so among equal ranks the first axis and then the first marker in its
    // list wins. Without handles the result is undefined.
    return handles.sort((a, b) => a.rank - b.rank)[0];
  }
}

interface MarkerHandle {
  axis: ChartAxis;
  rank: number;
  isWhole: boolean;
  /** @param moved difference between the value at the mouse and the value where the marker was grabbed */
  drag(value: number, moved: number): void;
}

function isFree(marker: { options: { isVisible: boolean; isDraggable: boolean } }): boolean {
  return marker.options.isVisible && marker.options.isDraggable;
}

function lineHandle(axis: ChartAxis) {
  return (line: ConstantLineMarker): MarkerHandle => ({
    axis,
    rank: 0,
    isWhole: false,
    // Takes the value at the mouse and ignores `moved`, so a line grabbed a few pixels off jumps
    // to the mouse.
    drag: (value) => line.setValue(value),
  });
}

/**
 * Returns the edge at the pixel, or the whole band. If both edges are at the pixel, the direction of the drag decides
 * which of them moves.
 */
function bandHandles(axis: ChartAxis, band: BandMarker, scale: Scale, pixel: number): MarkerHandle[] {
  // Stays the interval at the moment of the grab, since `setInterval` stores a new object. The
  // drags below can therefore add the total movement to it.
  const from = band.interval;
  const start = toPixel(scale, from.start);
  const end = toPixel(scale, from.end);
  const isInside = pixel >= Math.min(start, end) && pixel <= Math.max(start, end);
  // Inside a narrow band the edges reach less far, so its middle can still be grabbed to move the
  // whole. A band 12 pixels wide leaves 3 at each edge and 6 between.
  const reach = isInside ? Math.min(MARKER_REACH, Math.abs(end - start) / 4) : MARKER_REACH;
  const isAtStart = Math.abs(pixel - start) <= reach;
  const isAtEnd = Math.abs(pixel - end) <= reach;

  const edge = { axis, rank: 1, isWhole: false };
  if (isAtStart && isAtEnd) {
    // Exactly one edge moves at a time. For a band from 10 to 10, a movement of -3 gives 7 to 10,
    // and going on to +2 gives 10 to 12.
    const drag = (_: number, moved: number) =>
      band.setInterval({
        start: from.start + Math.min(0, moved),
        end: from.end + Math.max(0, moved),
      });
    return [{ ...edge, drag }];
  }
  if (isAtStart) return [{ ...edge, drag: (value) => band.setInterval({ ...from, start: value }) }];
  if (isAtEnd) return [{ ...edge, drag: (value) => band.setInterval({ ...from, end: value }) }];
  if (!isInside) return [];
  const drag = (_: number, moved: number) =>
    band.setInterval({ start: from.start + moved, end: from.end + moved });
  return [{ axis, rank: 2, isWhole: true, drag }];
}

function distance(a: PointerPosition, b: PointerPosition): number {
  return Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY);
}
