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
  type Texture,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from 'three';
import { release } from './release';

/** The lamps that a metal model reflects: position, size and brightness. */
const lamps = [
  { x: -5, y: 3, z: 4, width: 2.2, height: 9, light: 9 },
  { x: 6, y: 2, z: 2, width: 1.4, height: 8, light: 5 },
  { x: 0, y: 7, z: 1, width: 9, height: 4, light: 5 },
  { x: 2.5, y: -1, z: 7, width: 5, height: 4, light: 0.9 },
  { x: 0, y: -6, z: 2, width: 7, height: 5, light: 0.7 },
];

function buildStudio(): Scene {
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
  return studio;
}

/** Light as in a photographer's studio, for a model to reflect. */
export class StudioLight {
  readonly #gpu: WebGL2RenderingContext;
  readonly #picture: WebGLRenderTarget;
  #work: WebGLSync | null;

  constructor(renderer: WebGLRenderer) {
    const studio = buildStudio();
    const generator = new PMREMGenerator(renderer);
    this.#picture = generator.fromScene(studio, 0.03);
    generator.dispose();
    release(studio);
    this.#gpu = renderer.getContext() as WebGL2RenderingContext;
    this.#work = this.#gpu.fenceSync(this.#gpu.SYNC_GPU_COMMANDS_COMPLETE, 0);
    this.#gpu.flush();
  }

  get texture(): Texture {
    return this.#picture.texture;
  }

  /**
   * Whether the GPU has computed the light. Without a graphics card this takes seconds, and drawing earlier would block
   * the whole page until then.
   */
  get isReady(): boolean {
    if (!this.#work) return true;
    if (this.#gpu.getSyncParameter(this.#work, this.#gpu.SYNC_STATUS) !== this.#gpu.SIGNALED) return false;
    this.#gpu.deleteSync(this.#work);
    this.#work = null;
    return true;
  }

  dispose(): void {
    this.#gpu.deleteSync(this.#work);
    this.#picture.dispose();
  }
}
