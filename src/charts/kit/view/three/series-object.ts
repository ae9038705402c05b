import {
  BufferAttribute,
  BufferGeometry,
  Color,
  DynamicDrawUsage,
  Group,
  Points,
  ShaderMaterial,
} from 'three';
import { Line2 } from 'three/examples/jsm/lines/Line2.js';
import { LineGeometry } from 'three/examples/jsm/lines/LineGeometry.js';
import { LineMaterial } from 'three/examples/jsm/lines/LineMaterial.js';
import type { DrawableData } from '../../data-set';
import type { Axis3DModel, Series3DModel } from '../../model/chart-3d';
import { toPixel } from '../../scale';
import { cubeScale, type Direction } from './box';

/** Draws each point as a small lit sphere: a square without its corners. Spheres that are farther away are smaller. */
const sphereShader = {
  vertexShader: `
    uniform float size;
    uniform float halfHeight;
    void main() {
      gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
      gl_PointSize = max(2.0, size * projectionMatrix[1][1] * halfHeight / gl_Position.w);
    }`,
  fragmentShader: `
    uniform vec3 color;
    void main() {
      vec2 at = gl_PointCoord * 2.0 - 1.0;
      float distance = dot(at, at);
      if (distance > 1.0) discard;
      vec3 normal = vec3(at.x, -at.y, sqrt(1.0 - distance));
      float light = 0.55 + 0.45 * max(0.0, dot(normal, normalize(vec3(-0.4, 0.6, 0.7))));
      gl_FragColor = vec4(color * light, 1.0);
    }`,
};

/** The cube of the scene is 2 units wide. */
const THOUSANDTH_OF_EDGE = 2 / 1000;

type Axes = Record<Direction, Axis3DModel>;

/** The line and the points of one series, in the cube of the scene. */
export class SeriesObject {
  readonly group = new Group();
  /** Points are always drawn over lines: the thick lines through the origin would hide them. */
  readonly #line = new Line2(new LineGeometry(), new LineMaterial({ depthWrite: false }));
  readonly #points = new Points(
    new BufferGeometry(),
    new ShaderMaterial({
      ...sphereShader,
      uniforms: { size: { value: 1 }, halfHeight: { value: 1 }, color: { value: new Color() } },
    }),
  );
  /** Positions of the finite points in the cube. The array can be longer than needed. */
  #positions = new Float32Array(0);
  #count = 0;
  #drawn = '';

  constructor(private readonly series: Series3DModel) {
    this.#line.frustumCulled = this.#points.frustumCulled = false;
    this.#points.renderOrder = 1;
    this.group.add(this.#line, this.#points);
  }

  update(axes: Axes, width: number, height: number, ratio: number): void {
    const { stroke, pointColor, pointSize, isVisible } = this.series.options;
    this.#place(axes);
    this.group.visible = isVisible;
    this.#line.visible = stroke !== null && this.#count >= 2;
    this.#points.visible = pointColor !== null && this.#count > 0;

    if (this.#line.visible) {
      this.#line.material.color.setStyle(stroke!.color);
      this.#line.material.linewidth = Math.max(1, stroke!.width);
      this.#line.material.resolution.set(width, height);
    }
    if (this.#points.visible) {
      const { size, halfHeight, color } = this.#points.material.uniforms;
      size.value = pointSize * THOUSANDTH_OF_EDGE;
      halfHeight.value = (height * ratio) / 2;
      (color.value as Color).setStyle(pointColor!).convertLinearToSRGB();
    }
  }

  dispose(): void {
    for (const part of [this.#line, this.#points]) {
      part.geometry.dispose();
      part.material.dispose();
    }
    this.group.removeFromParent();
  }

  /** Computes the positions if the data or an interval has changed. Rotating the view does not change them. */
  #place(axes: Axes): void {
    const { stroke, pointColor } = this.series.options;
    const data = this.series.data as DrawableData;
    const intervals = Object.values(axes).flatMap(({ interval: { start, end } }) => [start, end]);
    const state = [data.version, stroke !== null, pointColor !== null, ...intervals].join();
    if (state === this.#drawn) return;
    this.#drawn = state;
    const hasGrown = this.#computePositions(axes, data);

    if (stroke && this.#count >= 2) {
      // The geometry of a line cannot grow, so it is replaced.
      this.#line.geometry.dispose();
      this.#line.geometry = new LineGeometry();
      this.#line.geometry.setPositions(this.#positions.subarray(0, 3 * this.#count));
    }
    if (!pointColor) return;
    const { geometry } = this.#points;
    if (hasGrown || !geometry.hasAttribute('position')) {
      geometry.dispose();
      const attribute = new BufferAttribute(this.#positions, 3).setUsage(DynamicDrawUsage);
      geometry.setAttribute('position', attribute);
    }
    geometry.getAttribute('position').needsUpdate = true;
    geometry.setDrawRange(0, this.#count);
  }

  /** Returns whether the array of positions had to be replaced by a longer one. */
  #computePositions(axes: Axes, data: DrawableData): boolean {
    const columns = data.readBack();
    const [xs, ys, zs] = [columns.x, columns.y, columns.z];
    const [scaleX, scaleY, scaleZ] = [cubeScale(axes.x), cubeScale(axes.y), cubeScale(axes.z)];
    const hasGrown = 3 * xs.length > this.#positions.length;
    if (hasGrown) this.#positions = new Float32Array(6 * xs.length);
    const positions = this.#positions;
    let end = 0;
    for (let index = 0; index < xs.length; index++) {
      const x = toPixel(scaleX, xs[index]);
      const y = toPixel(scaleY, ys[index]);
      const z = toPixel(scaleZ, zs[index]);
      if (!Number.isFinite(x + y + z)) continue;
      positions[end++] = x;
      positions[end++] = y;
      positions[end++] = z;
    }
    this.#count = end / 3;
    return hasGrown;
  }
}
