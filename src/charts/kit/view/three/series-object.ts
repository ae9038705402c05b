import { BufferGeometry, Color, Float32BufferAttribute, Group, Points, ShaderMaterial } from 'three';
import { Line2 } from 'three/examples/jsm/lines/Line2.js';
import { LineGeometry } from 'three/examples/jsm/lines/LineGeometry.js';
import { LineMaterial } from 'three/examples/jsm/lines/LineMaterial.js';
import type { Series3DModel } from '../../model/chart-3d';
import type { Axis3DModel } from '../../model/chart-3d';
import { toCube, type Direction } from './box';

/** Draws each point as a small lit sphere of a fixed size on screen: a square that keeps only its round part. */
const sphereShader = {
  vertexShader: `
    uniform float size;
    void main() {
      gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
      gl_PointSize = size;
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

/** The line and the points of one series, in the cube of the scene. */
export class SeriesObject {
  readonly group = new Group();
  readonly #line = new Line2(new LineGeometry(), new LineMaterial());
  readonly #points = new Points(
    new BufferGeometry(),
    new ShaderMaterial({ ...sphereShader, uniforms: { size: { value: 1 }, color: { value: new Color() } } }),
  );

  constructor(private readonly series: Series3DModel) {
    this.#line.frustumCulled = this.#points.frustumCulled = false;
    this.group.add(this.#line, this.#points);
  }

  update(axes: Record<Direction, Axis3DModel>, width: number, height: number, ratio: number): void {
    const { stroke, pointColor, pointSize, isVisible } = this.series.options;
    const columns = this.series.data.readBack();
    const count = this.series.data.sampleCount;
    const positions: number[] = [];
    for (let index = 0; index < count; index++) {
      const point = (['x', 'y', 'z'] as const).map((key) => toCube(axes[key], columns[key]![index]!));
      if (point.every(Number.isFinite)) positions.push(...point);
    }
    this.group.visible = isVisible;
    this.#line.visible = stroke !== null && positions.length >= 6;
    this.#points.visible = pointColor !== null && positions.length > 0;

    if (this.#line.visible) {
      // The geometry cannot grow, so it is made anew.
      this.#line.geometry.dispose();
      this.#line.geometry = new LineGeometry();
      this.#line.geometry.setPositions(positions);
      this.#line.material.color.setStyle(stroke!.color);
      this.#line.material.linewidth = Math.max(1, stroke!.width);
      this.#line.material.resolution.set(width, height);
    }
    if (this.#points.visible) {
      this.#points.geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
      const { size, color } = this.#points.material.uniforms;
      size!.value = pointSize * ratio;
      (color!.value as Color).setStyle(pointColor!).convertLinearToSRGB();
    }
  }

  dispose(): void {
    for (const part of [this.#line, this.#points]) {
      part.geometry.dispose();
      part.material.dispose();
    }
    this.group.removeFromParent();
  }
}
