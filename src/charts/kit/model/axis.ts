/*
 * Holds the visible interval of a chart axis and decides when it moves. Explicit intervals,
 * panning, zooming, fitting, the clock and animation steps all end in `#apply`, which clamps the
 * interval, ignores an unchanged result, requests a redraw and emits `intervalChange`. An explicit
 * interval stops automatic following until `fit` resumes it. Data extent, data version and pixel
 * length come from the owner, and `update` has to run each frame for following and animation to
 * progress. Markers live in lists here and reach the axis through a small owner object.
 */
import { markRaw } from 'vue';
import { Emitter } from '../emitter';
import { applyChanges, applyDefaults } from '../options';
import { clamp, isSameInterval } from '../scale';
import { createTickMaker, type TickMaker } from '../ticks/ticks';
import type {
  Axis,
  AxisEvents,
  AxisOptions,
  BandOptions,
  ChartTheme,
  ConstantLineOptions,
  CustomTickOptions,
  ValueInterval,
} from '../types';
import { themeStyles, updateThemeStyle } from './theme-styles';
import { BandMarker, ConstantLineMarker, CustomTickMarker, type MarkerOwner } from './markers';

/** Members of a chart that its axes use. */
export interface AxisOwner {
  readonly theme: ChartTheme;
  /** Series, axes and grid; `markers` only what lies over them. */
  redraw(layer: 'plot' | 'markers'): void;
  /** Counts the changes of data that a fit has to include. */
  readonly dataVersion: number;
  /** Finite values of the shown series along this axis. */
  dataExtent(axis: ChartAxis): ValueInterval | undefined;
  /** Pixels between the axis' ends; 0 before the first layout. */
  lengthOf(axis: ChartAxis): number;
  remove(axis: ChartAxis): void;
}

type AxisChanges = Parameters<Axis['configure']>[0];

const ANIMATION_MS = 250;
/** Minimum span of an axis, relative to its values: below it, neighboring pixels would have the same value. */
const MIN_RELATIVE_SPAN = 1e-12;

export class ChartAxis extends Emitter<AxisEvents> implements Axis {
  readonly options: AxisOptions;
  /**
   * `start` may lie above `end`, so code that needs a low end or a span uses min, max or absolute
   * values. The object is replaced rather than changed, which lets an animation keep the old one
   * as its origin.
   */
  interval: ValueInterval = { start: 0, end: 1 };
  /**
   * While true, `update` follows neither data nor clock, but a running animation still continues.
   */
  isStopped = false;
  /**
   * Tells a stop by the user from other stops: `hold` sets it, `fit` clears it, and `setInterval`
   * leaves it as it is.
   */
  isHeld = false;
  ticks: TickMaker;
  readonly constantLines: ConstantLineMarker[] = [];
  readonly bands: BandMarker[] = [];
  readonly customTicks: CustomTickMarker[] = [];
  /**
   * The owner's `dataVersion` at the last fit. No count of changes equals -1, so this value makes
   * the next `update` fit if the axis follows its data and is not stopped.
   */
  #fittedVersion = -1;
  #animation: { from: ValueInterval; to: ValueInterval; startedAt: number } | undefined;

  constructor(
    readonly owner: AxisOwner,
    readonly direction: 'x' | 'y',
    options: Partial<AxisOptions> = {},
  ) {
    super();
    this.options = applyDefaults(defaultAxisOptions(owner.theme), options);
    this.ticks = createTickMaker(this.options.ticks);
    markRaw(this);
  }

  configure({ tickStyle, ...changes }: AxisChanges): void {
    const oldTicks = this.options.ticks;
    const hasStyleChanged = tickStyle !== undefined && applyChanges(this.options.tickStyle, tickStyle);
    // `applyChanges` has to be the first operand. In the other order, a changed tick style would
    // end the evaluation early and the remaining options would not be applied.
    if (!applyChanges(this.options, changes) && !hasStyleChanged) return;
    if (this.options.ticks !== oldTicks) this.ticks = createTickMaker(this.options.ticks);
    if (changes.defaultInterval !== undefined || changes.follow !== undefined) this.#fittedVersion = -1;
    // Clamps the current interval right away: 0 to 10 becomes 0 to 8 under a new `max` of 8.
    if (changes.restrictions) this.#apply(this.interval);
    this.owner.redraw('plot');
  }

  /**
   * Bands are left out because their default colors do not come from the theme.
   */
  changeTheme(before: ChartTheme, now: ChartTheme): void {
    updateThemeStyle(this.options, themeStyles.axis, before, now);
    updateThemeStyle(this.options.tickStyle, themeStyles.ticks, before, now);
    for (const { options } of this.constantLines)
      updateThemeStyle(options, themeStyles.constantLine, before, now);
    for (const { options } of this.customTicks)
      updateThemeStyle(options, themeStyles.customTick, before, now);
  }

  setInterval(interval: ValueInterval, { isAnimated = false } = {}): void {
    // An interval with NaN or an infinite end is ignored before the axis is stopped or its
    // animation is cancelled.
    if (!Number.isFinite(interval.start) || !Number.isFinite(interval.end)) return;
    this.isStopped = true;
    this.#animation = undefined;
    if (isAnimated && this.owner.lengthOf(this) > 0) {
      // The target is clamped in advance, so that the easing ends at the reachable interval
      // instead of running into a limit halfway.
      this.#animation = { from: this.interval, to: this.#restrict(interval), startedAt: performance.now() };
      this.owner.redraw('plot');
    } else {
      this.#apply(interval);
    }
  }

  fit(): void {
    this.isStopped = this.isHeld = false;
    this.#animation = undefined;
    // Recorded even if there is no data to fit, so `update` does not try again in each frame until
    // the data changes.
    this.#fittedVersion = this.owner.dataVersion;
    // A default interval takes precedence over the data. With neither, the axis keeps its
    // interval.
    const interval = this.#defaultInterval() ?? this.#dataInterval();
    if (interval) this.#apply(interval);
  }

  /** Does the same as `setInterval`, for an interval that the user has chosen. */
  hold(interval: ValueInterval): void {
    // Set before the interval changes, so that listeners of `intervalChange` already see it.
    this.isHeld = true;
    this.setInterval(interval);
  }

  get isTime(): boolean {
    const { kind } = this.options.ticks;
    return kind === 'time' || kind === 'dateTime';
  }

  stop(): void {
    this.isStopped = true;
  }

  formatValue(value: number): string {
    return this.ticks.formatCursor(value, Math.abs(this.interval.end - this.interval.start));
  }

  addConstantLine({
    value,
    ...options
  }: Partial<ConstantLineOptions> & { value: number }): ConstantLineMarker {
    const defaults: ConstantLineOptions = {
      ...themeStyles.constantLine(this.owner.theme),
      isVisible: true,
      isClipped: true,
      isDraggable: true,
    };
    const line = new ConstantLineMarker(
      this.#ownerOf(this.constantLines, 'markers'),
      value,
      applyDefaults(defaults, options),
    );
    return this.#add(this.constantLines, line, 'markers');
  }

  addBand({ start, end, ...options }: Partial<BandOptions> & ValueInterval): BandMarker {
    const defaults = { fill: 'rgba(128, 128, 128, 0.2)', stroke: null, isVisible: true, isDraggable: true };
    const band = new BandMarker(
      this.#ownerOf(this.bands, 'markers'),
      { start, end },
      applyDefaults<BandOptions>(defaults, options),
    );
    return this.#add(this.bands, band, 'markers');
  }

  /**
   * Custom ticks redraw the plot layer, which contains the axes, whereas constant lines and bands
   * only redraw the markers over it.
   */
  addCustomTick({ value, ...options }: Partial<CustomTickOptions> & { value: number }): CustomTickMarker {
    const defaults = {
      text: '',
      ...themeStyles.customTick(this.owner.theme),
      background: null,
      border: null,
      gridStroke: null,
    };
    const tick = new CustomTickMarker(
      this.#ownerOf(this.customTicks, 'plot'),
      value,
      applyDefaults<CustomTickOptions>(defaults, options),
    );
    return this.#add(this.customTicks, tick, 'plot');
  }

  dispose(): void {
    // Listeners are removed first, so that the removal by the owner cannot notify them.
    this.silence();
    this.owner.remove(this);
  }

  /** Removes all listeners of the axis and its markers, so that no event follows. */
  silence(): void {
    for (const marker of [...this.constantLines, ...this.bands]) marker.removeAll();
    this.removeAll();
  }

  /**
   * Shows an earlier interval, moved by a distance. At a restriction the whole interval stops, with its length unchanged.
   */
  pan(from: ValueInterval, distance: number): void {
    const { min = -Infinity, max = Infinity } = this.options.restrictions;
    const low = Math.min(from.start, from.end);
    const high = Math.max(from.start, from.end);
    // The allowed range includes 0 even if the interval already exceeds a restriction. With 2 to
    // 6, a `max` of 8 and a distance of 5, only 2 is allowed, which gives 4 to 8.
    const allowed = clamp(distance, Math.min(0, min - low), Math.max(0, max - high));
    this.hold({ start: from.start + allowed, end: from.end + allowed });
  }

  /** A factor above 1 shows more. The value `at` keeps its place. A zoom without effect does not stop the axis. */
  zoom(factor: number, at: number): void {
    const { start, end } = this.interval;
    const span = Math.abs(end - start) * factor;
    if (span < Math.max(Math.abs(start), Math.abs(end)) * MIN_RELATIVE_SPAN) return;
    // Scales the distance of both ends from `at`: 0 to 10 with factor 0.5 at 4 becomes 2 to 7.
    const next = this.#restrict({ start: at + (start - at) * factor, end: at + (end - at) * factor });
    if (factor !== 1 && !isSameInterval(next, this.interval)) this.setInterval(next);
  }

  /** Called at the start of each display frame. Returns whether the axis needs another frame. */
  update(now: number): boolean {
    // Must precede the check of `isStopped`: `setInterval` stops the axis when it starts an
    // animation, which would otherwise never advance.
    if (this.#animation) return this.#animate(now);
    const { follow } = this.options;
    if (this.isStopped || follow === 'none') return false;
    if (follow === 'clock') {
      this.#followClock();
      // Only a function can return a new target as time passes; a fixed interval needs no further
      // frames.
      return typeof this.options.defaultInterval === 'function';
    }
    if (this.#fittedVersion !== this.owner.dataVersion) this.fit();
    return false;
  }

  #animate(now: number): boolean {
    const { from, to, startedAt } = this.#animation!;
    const part = clamp((now - startedAt) / ANIMATION_MS, 0, 1);
    // Fast at first, then slowing down: after half of the time, 87.5 % of the way is done.
    const eased = 1 - (1 - part) ** 3;
    // Cleared before the last step is applied, so that an animation started by a listener of that
    // step is not lost.
    if (part === 1) this.#animation = undefined;
    this.#apply({
      start: from.start + (to.start - from.start) * eased,
      end: from.end + (to.end - from.end) * eased,
    });
    return part < 1;
  }

  /** Moves the axis in steps of at least one device pixel: smaller steps would make lines shimmer. */
  #followClock(): void {
    const target = this.#defaultInterval();
    if (!target) return;
    const pixels = this.owner.lengthOf(this) * (globalThis.devicePixelRatio ?? 1);
    const span = target.end - target.start;
    const moved = target.end - this.interval.end;
    const hasSameSpan = Math.abs(this.interval.end - this.interval.start - span) < Math.abs(span) * 1e-9;
    // With a span of 60000 over 600 pixels, moves below 100 wait. They add up, because the
    // distance is measured from the shown interval. A changed span is applied at once.
    if (hasSameSpan && pixels > 0 && Math.abs(moved) < Math.abs(span) / pixels) return;
    this.#apply(target);
  }

  #apply(interval: ValueInterval): void {
    const next = this.#restrict(interval);
    // Also ends the echo between linked axes, which set each other's interval on every change.
    if (isSameInterval(next, this.interval)) return;
    // Assigned before the event, so that listeners that read the axis get the new interval.
    this.interval = next;
    this.owner.redraw('plot');
    this.emitState('intervalChange', next);
  }

  #restrict({ start, end }: ValueInterval): ValueInterval {
    const { min = -Infinity, max = Infinity } = this.options.restrictions;
    // Each end is clamped on its own, so the span can shrink: -5 to 5 with a `min` of 0 becomes 0
    // to 5. `pan` avoids this by limiting its distance first.
    return { start: clamp(start, min, max), end: clamp(end, min, max) };
  }

  #defaultInterval(): ValueInterval | undefined {
    const { defaultInterval } = this.options;
    const interval = typeof defaultInterval === 'function' ? defaultInterval() : defaultInterval;
    return interval && Number.isFinite(interval.start) && Number.isFinite(interval.end)
      ? interval
      : undefined;
  }

  #dataInterval(): ValueInterval | undefined {
    const extent = this.owner.dataExtent(this);
    if (!extent) return undefined;
    const { start, end } = extent;
    if (start === end) {
      // A single value needs some room, or the span would be 0: 50 gives 45 to 55, and 0 gives -1
      // to 1.
      const room = this.isTime ? 500 : Math.abs(start) * 0.1 || 1;
      return { start: start - room, end: end + room };
    }
    const margins = this.options.scrollMargins;
    // Margins are in pixels. Data from 0 to 100 on 220 pixels with margins of 10 has 0.5 per
    // pixel, so the result is -5 to 105. The minimum of 100 keeps the divisor positive before the
    // first layout.
    const perPixel = (end - start) / Math.max(this.owner.lengthOf(this) - margins.start - margins.end, 100);
    return { start: start - margins.start * perPixel, end: end + margins.end * perPixel };
  }

  #add<Marker>(list: Marker[], marker: Marker, layer: 'plot' | 'markers'): Marker {
    list.push(marker);
    this.owner.redraw(layer);
    return marker;
  }

  #ownerOf<Marker>(list: Marker[], layer: 'plot' | 'markers'): MarkerOwner<Marker> {
    return {
      redraw: () => this.owner.redraw(layer),
      remove: (marker) => {
        const index = list.indexOf(marker);
        // Makes a second removal harmless; `splice` with -1 would delete the last marker of the
        // list.
        if (index < 0) return;
        list.splice(index, 1);
        this.owner.redraw(layer);
      },
    };
  }
}

/**
 * Builds a new `tickStyle` for each axis, because `configure` applies changes to that nested
 * object separately.
 */
function defaultAxisOptions(theme: ChartTheme): AxisOptions {
  return {
    title: '',
    unit: '',
    ...themeStyles.axis(theme),
    thickness: null,
    marginAfterTicks: 4,
    marginAfterTitle: 0,
    ticks: { kind: 'numeric' },
    tickStyle: { ...themeStyles.ticks(theme), lineLength: 4, minorLineColor: null, greatLength: 21 },
    scrollMargins: { start: 0, end: 0 },
    defaultInterval: null,
    restrictions: {},
    follow: 'data',
    isInteractive: true,
  };
}
