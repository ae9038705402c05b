/*
 * Paints a 3D chart in one pass: first the scene, then the title and the legends. `redraw` only
 * requests a frame from the screen, and `draw` does the painting. The scene comes from a module
 * that is loaded on demand, so `draw` returns early until `#loadScene` has finished and requested
 * another frame.
 */
import type { Chart3DModel, Chart3DView } from '../model/chart-3d';
import type { Frame } from './frames';
import { LegendView } from './legend-view';
import { Pen } from './pen';
import { Screen } from './screen';
import { Surface } from './surface';
import type { ChartScene } from './three';

/** Draws a 3D chart when it has changed or the user has rotated it. */
export class Chart3DDrawing implements Chart3DView, Frame {
  readonly #screen: Screen;
  readonly #text: Surface;
  readonly #legends: LegendView;
  #scene: ChartScene | undefined;
  #isDisposed = false;

  constructor(private readonly chart: Chart3DModel) {
    this.#screen = new Screen(chart.container, this, () => this.redraw());
    this.#text = new Surface(this.#screen.element);
    this.#legends = new LegendView(this.#screen.element, chart);
    chart.attach(this);
    void this.#loadScene();
  }

  redraw(): void {
    // The field is still undefined while the `Screen` constructor runs, so a redraw requested by
    // then is dropped.
    this.#screen?.request();
  }

  draw(): void {
    const { width, height, ratio, canBeSeen } = this.#screen;
    if (!this.#scene || !canBeSeen) return;
    const { theme, options, legends } = this.chart;
    this.#text.begin(width, height, ratio);
    const pen = new Pen(this.#text.context, theme, ratio);
    this.#screen.element.style.background = options.background ?? 'none';
    this.#scene.draw(width, height, pen);
    if (options.title.text) {
      pen.font(options.title.fontSize, 600);
      // Options are in CSS pixels and the canvas is in device pixels, hence the factor.
      const y = (options.padding.top + options.title.marginTop) * ratio;
      pen.text(options.title.text, { x: (width * ratio) / 2, y }, theme.text, { baseline: 'top' });
    }
    this.#legends.show(legends);
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#scene?.dispose();
    this.#screen.dispose();
  }

  async #loadScene(): Promise<void> {
    const { ChartScene, createRenderer } = await import('./three');
    // The chart may have been disposed of during the import. A scene created now would never be
    // disposed of, as `dispose` has already run.
    if (this.#isDisposed) return;
    const { element } = this.#screen;
    const renderer = createRenderer(element);
    // Without a renderer the scene stays undefined, and `draw` keeps returning early.
    if (!renderer) return;
    this.#scene = new ChartScene(renderer, element, this.chart, () => this.redraw());
    // Frames before this point drew nothing, so the first picture needs a new one.
    this.redraw();
  }
}
