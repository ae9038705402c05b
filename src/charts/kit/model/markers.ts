/*
 * Holds the markers of an axis: constant lines, bands and custom ticks. Each keeps its own value
 * and options and asks its owner for a redraw when one of them changes. Lines and bands also emit
 * `change`, after the new state is stored and the redraw requested, so listeners see the marker
 * already updated. Ticks have no events.
 */
import { markRaw } from 'vue';
import { Emitter } from '../emitter';
import { applyChanges } from '../options';
import { isSameInterval } from '../scale';
import type {
  Band,
  BandOptions,
  ConstantLine,
  ConstantLineOptions,
  CustomTick,
  CustomTickOptions,
  ValueInterval,
} from '../types';

/** Members of an axis that its markers use. */
export interface MarkerOwner<Marker> {
  redraw(): void;
  remove(marker: Marker): void;
}

export class ConstantLineMarker extends Emitter<{ change: number }> implements ConstantLine {
  constructor(
    private readonly owner: MarkerOwner<ConstantLineMarker>,
    public value: number,
    readonly options: ConstantLineOptions,
  ) {
    super();
    markRaw(this);
  }

  configure(changes: Partial<ConstantLineOptions>): void {
    if (applyChanges(this.options, changes)) this.owner.redraw();
  }

  setValue(value: number): void {
    // An equal value ends here, so a listener that writes the received value back causes no
    // endless loop. NaN and infinities are ignored.
    if (Object.is(value, this.value) || !Number.isFinite(value)) return;
    this.value = value;
    this.owner.redraw();
    this.emitState('change', value);
  }

  dispose(): void {
    this.removeAll();
    this.owner.remove(this);
  }
}

export class BandMarker extends Emitter<{ change: ValueInterval }> implements Band {
  constructor(
    private readonly owner: MarkerOwner<BandMarker>,
    public interval: ValueInterval,
    readonly options: BandOptions,
  ) {
    super();
    markRaw(this);
  }

  configure(changes: Partial<BandOptions>): void {
    if (applyChanges(this.options, changes)) this.owner.redraw();
  }

  setInterval({ start, end }: ValueInterval): void {
    // Both ends must be finite, otherwise the whole change is ignored and the band keeps its
    // interval.
    if (!Number.isFinite(start) || !Number.isFinite(end) || isSameInterval(this.interval, { start, end }))
      return;
    // A new object is stored, so an interval read earlier keeps its old ends; dragging a band
    // relies on this. Listeners get another copy.
    this.interval = { start, end };
    this.owner.redraw();
    this.emitState('change', { start, end });
  }

  dispose(): void {
    this.removeAll();
    this.owner.remove(this);
  }
}

export class CustomTickMarker implements CustomTick {
  constructor(
    private readonly owner: MarkerOwner<CustomTickMarker>,
    public value: number,
    readonly options: CustomTickOptions,
  ) {
    markRaw(this);
  }

  configure(changes: Partial<CustomTickOptions>): void {
    if (applyChanges(this.options, changes)) this.owner.redraw();
  }

  setValue(value: number): void {
    if (value === this.value) return;
    this.value = value;
    this.owner.redraw();
  }

  dispose(): void {
    this.owner.remove(this);
  }
}
