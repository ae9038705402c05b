/*
 * Holds the parts drawn above the plot: cursor, text box and legend. They share a base class that
 * knows the chart only through two callbacks, one to redraw and one to remove the overlay. The
 * cursor adds the points it shows, and the legend derives its entries from the list of series
 * whenever they are read.
 */
import { markRaw } from 'vue';
import { applyChanges } from '../options';
import type {
  Cursor,
  CursorOptions,
  FreeCursor,
  Legend,
  LegendOptions,
  SeriesPoint,
  TextBox,
  TextBoxOptions,
} from '../types';

/** A part above the plot that only code can move. A change redraws only this layer. */
abstract class Overlay<Options extends object> {
  constructor(
    private readonly redraw: () => void,
    private readonly remove: (overlay: object) => void,
    readonly options: Options,
  ) {
    markRaw(this);
  }

  configure(changes: Partial<Options>): void {
    if (applyChanges(this.options, changes)) this.redraw();
  }

  dispose(): void {
    this.remove(this);
  }

  protected hasChanged(): void {
    this.redraw();
  }
}

export class CursorModel extends Overlay<CursorOptions> implements Cursor, FreeCursor {
  points: readonly SeriesPoint[] = [];

  showAt(points: readonly SeriesPoint[]): void {
    // Hiding a cursor that shows nothing needs no redraw. A list with points always redraws, even
    // if it equals the current one.
    if (points.length === 0 && this.points.length === 0) return;
    this.points = points;
    this.hasChanged();
  }
}

export class TextBoxModel extends Overlay<TextBoxOptions> implements TextBox {}

export class LegendModel extends Overlay<LegendOptions> implements Legend {
  constructor(
    redraw: () => void,
    remove: (overlay: object) => void,
    options: LegendOptions,
    private readonly allSeries: readonly { options: { name: string } }[],
  ) {
    super(redraw, remove, options);
  }

  /**
   * Filters the array given at construction on each read, so series added to that same array later
   * appear too, in its order.
   */
  get shownSeries(): readonly { options: { name: string } }[] {
    return this.allSeries.filter((series) => this.options.includes(series));
  }

  get entries(): readonly string[] {
    return this.shownSeries.map((series) => series.options.name);
  }
}

export const defaultLegendOptions: Omit<LegendOptions, 'titleSize' | 'textSize'> = {
  direction: 'vertical',
  position: { x: 2, y: 97 },
  anchor: 'top-left',
  title: '',
  margin: 0,
  background: null,
  isDraggable: false,
  // Lists all series until the caller sets another filter.
  includes: () => true,
};
