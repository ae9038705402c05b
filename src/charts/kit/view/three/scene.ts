/*
 * Keeps a three.js scene in step with a chart model and paints it on its own WebGL canvas, with
 * the labels going to the separate 2D context of the pen. Camera movements and a restored context
 * only call the redraw callback; rendering happens in draw, which first matches the series objects
 * to the model, then rebuilds the wall lines for the current camera, renders, and writes the
 * labels last. Series objects live as long as their model stays in the chart, while wall lines
 * last for one draw. After dispose the object can't be used again.
 */
import { PerspectiveCamera, Scene, type Vector3, type WebGLRenderer } from 'three';
import { OrbitControls } from 'three/examples/jsm/controls/OrbitControls.js';
import { LineMaterial } from 'three/examples/jsm/lines/LineMaterial.js';
import { LineSegments2 } from 'three/examples/jsm/lines/LineSegments2.js';
import { LineSegmentsGeometry } from 'three/examples/jsm/lines/LineSegmentsGeometry.js';
import type { Chart3DModel, Series3DModel } from '../../model/chart-3d';
import type { Stroke } from '../../types';
import { isForPage, shareStrokes } from '../page-scroll';
import type { Pen } from '../pen';
import { axesOf, backWalls, linesAcrossWalls, ticksOf, toCube, type Direction } from './box';
import { drawLabels } from './labels';
import { SeriesObject } from './series-object';

/** In a chart with a smaller aspect ratio, the cube is drawn smaller, so that its labels stay inside. */
const ROOMY_ASPECT = 1;

/** The cube of a 3D chart. This module is loaded with the first 3D chart, because three.js is large. */
export class ChartScene {
  readonly #renderer: WebGLRenderer;
  readonly #scene = new Scene();
  readonly #camera = new PerspectiveCamera(35, 1, 0.1, 100);
  readonly #controls: OrbitControls;
  /**
   * Keyed by the identity of the model, so a series that is replaced by an equal one gets a new
   * object.
   */
  readonly #series = new Map<Series3DModel, SeriesObject>();
  #walls: LineSegments2[] = [];

  constructor(
    renderer: WebGLRenderer,
    parent: HTMLElement,
    private readonly chart: Chart3DModel,
    redraw: () => void,
  ) {
    this.#renderer = renderer;
    const canvas = renderer.domElement;
    canvas.style.cssText = 'position:absolute;left:0;top:0';
    parent.prepend(canvas);
    canvas.addEventListener('webglcontextrestored', redraw);
    this.#camera.position.set(3.2, 2.2, 4.6);
    // The controls would use every wheel event, but some have to scroll the page.
    canvas.addEventListener('wheel', (event) => {
      const isSideways = Math.abs(event.deltaX) > Math.abs(event.deltaY);
      if (isSideways || isForPage(event)) event.stopImmediatePropagation();
    });
    // Has to come after the wheel listener above: stopImmediatePropagation only holds back
    // listeners that were added later to the same canvas, so with the opposite order the controls
    // would zoom on every wheel event.
    this.#controls = new OrbitControls(this.#camera, canvas);
    this.#controls.enablePan = false;
    this.#controls.minDistance = 2.5;
    this.#controls.maxDistance = 14;
    this.#controls.addEventListener('change', redraw);
    canvas.style.touchAction = ''; // the controls would keep every stroke
    shareStrokes(canvas);
  }

  draw(width: number, height: number, pen: Pen): void {
    const { chart } = this;
    this.#renderer.setPixelRatio(pen.ratio);
    this.#renderer.setSize(width, height);
    this.#camera.aspect = width / height;
    // The field of view of the camera is vertical, so a narrow chart would cut off the cube at the
    // sides. At 300 by 600 the zoom is 0.5; from a square upward it stays 1.
    this.#camera.zoom = Math.min(1, width / height / ROOMY_ASPECT);
    this.#camera.updateProjectionMatrix();

    for (const [series, object] of this.#series) {
      if (chart.series.includes(series)) continue;
      object.dispose();
      this.#series.delete(series);
    }
    for (const series of chart.series) {
      let object = this.#series.get(series);
      if (!object) {
        object = new SeriesObject(series);
        this.#series.set(series, object);
        this.#scene.add(object.group);
      }
      object.update(axesOf(chart), width, height, pen.ratio);
    }

    this.#drawWalls();
    this.#renderer.render(this.#scene, this.#camera);
    // Comes after render, which brings the matrices of the camera up to date; the labels are
    // projected with the same matrices and so match the picture.
    drawLabels(pen, chart, this.#camera, backWalls(this.#camera));
  }

  dispose(): void {
    for (const object of this.#series.values()) object.dispose();
    this.#clearWalls();
    this.#controls.dispose();
    this.#renderer.dispose();
    // Disposing of the renderer alone does not give up the WebGL context, and browsers allow only
    // a limited number of them at a time.
    this.#renderer.forceContextLoss();
    this.#renderer.domElement.remove();
  }

  #drawWalls(): void {
    // The walls behind the data change as the camera turns, so the lines of the previous draw may
    // be on the wrong sides.
    this.#clearWalls();
    const walls = backWalls(this.#camera);
    const axes = Object.entries(axesOf(this.chart)) as [Direction, Chart3DModel['axisX']][];
    const lines = (along: Direction, at: number) => linesAcrossWalls(along, at, walls);
    const grid = axes.flatMap(([along, axis]) => [
      ...lines(along, -1),
      ...lines(along, 1),
      ...ticksOf(axis)
        .filter(({ value }) => !axis.customTicks.some((tick) => tick.value === value))
        .flatMap(({ value }) => lines(along, toCube(axis, value))),
    ]);
    this.#addLines(grid, { color: this.chart.theme.gridLine, width: 1 });
    for (const [along, axis] of axes) {
      for (const { value, gridStroke } of axis.customTicks) {
        const at = toCube(axis, value);
        // Custom ticks can lie outside the interval of the axis, and their lines would then float
        // outside the cube.
        if (gridStroke && Math.abs(at) <= 1) this.#addLines(lines(along, at), gridStroke);
      }
    }
  }

  #addLines(points: readonly Vector3[], { color, width }: Stroke): void {
    // Every two successive points form a separate segment, so the four points from
    // linesAcrossWalls become two lines.
    const geometry = new LineSegmentsGeometry().setPositions(points.flatMap((point) => point.toArray()));
    const lines = new LineSegments2(geometry, new LineMaterial({ color, linewidth: Math.max(1, width) }));
    lines.renderOrder = -1; // before the lines of the series, which would otherwise be painted over
    this.#walls.push(lines);
    this.#scene.add(lines);
  }

  #clearWalls(): void {
    for (const lines of this.#walls) {
      // Removing an object from the scene does not free its buffers and shader program, and this
      // runs on each draw.
      lines.geometry.dispose();
      lines.material.dispose();
      lines.removeFromParent();
    }
    this.#walls = [];
  }
}
