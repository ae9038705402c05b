/*
 * Keeps one box element per legend in the parent, with an optional title and a button for each
 * series. `show` takes the complete list of legends: it removes the boxes of those no longer in it
 * and rebuilds the others only where their content has changed. Clicks and drags do not restyle
 * the box themselves. They call `configure` on the series or the legend, and the result appears
 * with the next `show`.
 */
import type { LegendModel } from '../model/overlays';
import type { ChartTheme } from '../types';

interface LegendSeries {
  options: {
    name: string;
    isVisible: boolean;
    stroke?: { color: string } | null;
    pointColor?: string | null;
  };
  configure(changes: { isVisible: boolean }): void;
}

/** Shows the legends of a chart as HTML elements above it, so that their entries are real buttons. */
export class LegendView {
  readonly #boxes = new Map<LegendModel, { element: HTMLElement; content: string }>();

  constructor(
    private readonly parent: HTMLElement,
    private readonly chart: { readonly theme: ChartTheme },
  ) {}

  show(legends: readonly LegendModel[]): void {
    for (const [legend, { element }] of this.#boxes) {
      if (legends.includes(legend)) continue;
      element.remove();
      this.#boxes.delete(legend);
    }
    for (const legend of legends) this.#update(legend);
  }

  #update(legend: LegendModel): void {
    const series = legend.shownSeries as readonly LegendSeries[];
    const { text, fontFamily } = this.chart.theme;
    // Everything that the box displays has to be part of this string. A further input used in
    // `#place`, `#title` or `#entry` but missing here would leave the old look on the page.
    // Comparing text also notices options that were changed in place.
    const content = JSON.stringify([text, fontFamily, legend.options, series.map((one) => one.options)]);
    let box = this.#boxes.get(legend);
    if (box?.content === content) return;
    if (!box) {
      const element = document.createElement('div');
      this.parent.append(element);
      // The listener sits on the box, which survives updates, while the buttons inside are
      // replaced with each change of content, even during a drag.
      element.addEventListener('pointerdown', (event) => this.#drag(event, legend, element));
      box = { element, content };
      this.#boxes.set(legend, box);
    }
    box.content = content;
    this.#place(box.element, legend);
    box.element.replaceChildren(
      ...(legend.options.title ? [this.#title(legend)] : []),
      ...series.map((one) => this.#entry(legend, one)),
    );
  }

  #place(element: HTMLElement, { options }: LegendModel): void {
    // The vertical position counts upwards from the bottom of the parent: at 90, the top edge of
    // the box is 10% below the top, or with the anchor `bottom-left` its bottom edge is 90% above
    // the bottom.
    const isBottom = options.anchor === 'bottom-left';
    Object.assign(element.style, {
      position: 'absolute',
      left: `${options.position.x}%`,
      top: isBottom ? 'auto' : `${100 - options.position.y}%`,
      bottom: isBottom ? `${options.position.y}%` : 'auto',
      display: 'flex',
      flexDirection: options.direction === 'vertical' ? 'column' : 'row',
      alignItems: options.direction === 'vertical' ? 'flex-start' : 'center',
      gap: options.direction === 'vertical' ? '2px' : '12px',
      margin: `${options.margin}px`,
      padding: options.background ? '4px 6px' : '0',
      borderRadius: '3px',
      background: options.background ?? 'none',
      color: this.chart.theme.text,
      fontFamily: this.chart.theme.fontFamily,
      lineHeight: '1.2',
      cursor: options.isDraggable ? 'move' : 'default',
      touchAction: options.isDraggable ? 'none' : '',
      userSelect: 'none',
    });
  }

  #title({ options }: LegendModel): HTMLElement {
    const title = document.createElement('span');
    title.textContent = options.title;
    title.style.fontSize = `${options.titleSize}px`;
    title.style.fontWeight = '600';
    return title;
  }

  #entry({ options }: LegendModel, series: LegendSeries): HTMLElement {
    const { name, isVisible, stroke, pointColor } = series.options;
    const button = document.createElement('button');
    button.type = 'button';
    button.setAttribute('aria-pressed', String(isVisible));
    // The underline keeps the color of the line in the system's high-contrast mode too.
    button.style.cssText =
      'all:unset;border-bottom:2px solid;cursor:pointer;white-space:nowrap;forced-color-adjust:none';
    button.style.fontSize = `${options.textSize}px`;
    button.style.opacity = isVisible ? '1' : '0.65';
    // The text does not have the color of the line, which can be unreadable as text.
    const color = stroke?.color ?? pointColor ?? this.chart.theme.text;
    // A transparent line keeps the height of the entry the same when its series is hidden.
    button.style.borderColor = isVisible ? color : 'transparent';
    button.append(name);
    // The state is read at the time of the click, not taken from the `isVisible` above.
    button.addEventListener('click', () => series.configure({ isVisible: !series.options.isVisible }));
    return button;
  }

  /**
   * Each move is measured from the press, not from the previous move, so limits and rounding do
   * not add up. In a parent of 400 by 200 pixels, moving 40 right and 20 down changes the position
   * from (10, 90) to (20, 80).
   */
  #drag(event: PointerEvent, legend: LegendModel, element: HTMLElement): void {
    event.stopPropagation(); // otherwise the chart below would move
    if (!legend.options.isDraggable || event.button !== 0) return;
    const { position } = legend.options;
    const { width, height } = this.parent.getBoundingClientRect();
    const move = (moved: PointerEvent) => {
      const x = position.x + ((moved.clientX - event.clientX) / width) * 100;
      const y = position.y - ((moved.clientY - event.clientY) / height) * 100;
      // A slight shake during a click on an entry does not move the legend.
      if (Math.hypot(moved.clientX - event.clientX, moved.clientY - event.clientY) < 3) return;
      // From here on the box receives the movements even when the pointer leaves it. Capturing
      // already at the press could take the click away from the button of an entry.
      if (!element.hasPointerCapture(event.pointerId)) element.setPointerCapture(event.pointerId);
      // The limits keep the anchored corner at least 5% away from the right and bottom edges of
      // the parent.
      legend.configure({ position: { x: Math.min(Math.max(x, 0), 95), y: Math.min(Math.max(y, 5), 100) } });
    };
    const stop = () => {
      element.removeEventListener('pointermove', move);
      element.removeEventListener('pointerup', stop);
      element.removeEventListener('pointercancel', stop);
    };
    element.addEventListener('pointermove', move);
    element.addEventListener('pointerup', stop);
    element.addEventListener('pointercancel', stop);
  }
}
