import {
  BackSide,
  Color,
  DoubleSide,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  PMREMGenerator,
  Scene,
  SphereGeometry,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from 'three';
import { release } from './release';

/** Lamps as metal shows them: where they stand, how wide and high they are, and how bright. */
const lamps = [
  { x: -5, y: 3, z: 4, width: 2.2, height: 9, light: 9 },
  { x: 6, y: 2, z: 2, width: 1.4, height: 8, light: 5 },
  { x: 0, y: 7, z: 1, width: 9, height: 4, light: 5 },
  { x: 2.5, y: -1, z: 7, width: 5, height: 4, light: 0.9 },
  { x: 0, y: -6, z: 2, width: 7, height: 5, light: 0.7 },
];

/** The light of a photographer's studio, to be reflected by a model. The caller disposes it. */
export function createStudioLight(renderer: WebGLRenderer): WebGLRenderTarget {
  const studio = new Scene();
  const walls = new MeshBasicMaterial({ color: new Color(0.32, 0.34, 0.37), side: BackSide });
  studio.add(new Mesh(new SphereGeometry(20, 16, 8), walls));
  for (const { x, y, z, width, height, light } of lamps) {
    const material = new MeshBasicMaterial({ color: new Color(light, light, light), side: DoubleSide });
    const lamp = new Mesh(new PlaneGeometry(width, height), material);
    lamp.position.set(x, y, z);
    lamp.lookAt(0, 0, 0);
    studio.add(lamp);
  }
  const generator = new PMREMGenerator(renderer);
  // Soft reflections need no more pixels, and a computer without a GPU no more work.
  const light = generator.fromScene(studio, 0.03, 0.1, 100, { size: 128 });
  generator.dispose();
  release(studio);
  return light;
}
