import {
  AmbientLight,
  AnimationMixer,
  Box3,
  DirectionalLight,
  Group,
  NeutralToneMapping,
  PerspectiveCamera,
  Scene,
  Texture,
  Vector3,
  type Object3D,
  type WebGLRenderer,
} from 'three';
import type { GLTF } from 'three/examples/jsm/loaders/GLTFLoader.js';
import { release } from './release';
import { StudioLight } from './studio';
import type { Rotation } from './types';

/** One scene and its GPU resources. It can move from one element of the page to another. */
export class Stage {
  /** Contains the model. Rotations apply to this group, not to the model. */
  readonly #modelGroup = new Group();
  readonly #renderer: WebGLRenderer;
  readonly #scene = new Scene();
  readonly #camera = new PerspectiveCamera(75, 1, 0.01, 1000);
  #element!: HTMLElement;
  #light!: StudioLight;
  #model: Object3D | undefined;
  #player: AnimationMixer | undefined;
  #isPlaying = false;
  /** The scene has changed since it was last drawn. */
  #isOutdated = true;

  constructor(renderer: WebGLRenderer) {
    this.#renderer = renderer;
    renderer.toneMapping = NeutralToneMapping;
    this.#camera.position.set(0, 0, 1);
    this.#camera.lookAt(0, 0, 0);
    const lamp = new DirectionalLight(0xffffff, 1);
    lamp.position.set(0, 1, 1);
    this.#scene.add(new AmbientLight(0x0c0c0c), lamp);
    this.#lightUp();
    // After the computer has slept, the GPU may have lost the computed light.
    this.#renderer.domElement.addEventListener('webglcontextrestored', () => this.#lightUp());
  }

  enter(element: HTMLElement): void {
    this.#element = element;
    element.replaceChildren(this.#renderer.domElement);
    this.resize();
  }

  resize(): void {
    const { clientWidth: width, clientHeight: height } = this.#element;
    if (width === 0 || height === 0) return; // hidden
    this.#camera.aspect = width / height;
    this.#camera.updateProjectionMatrix();
    this.#renderer.setPixelRatio(window.devicePixelRatio);
    this.#renderer.setSize(width, height);
    this.#isOutdated = true;
  }

  turn(change: (model: Group) => void): void {
    change(this.#modelGroup);
    this.#isOutdated = true;
  }

  /** Replaces the model. The new model is centered and scaled so that its longest side is 1. */
  show({ scene: model, animations }: Pick<GLTF, 'scene' | 'animations'>, rotation?: Rotation): void {
    if (this.#model) release(this.#model);
    this.#model = model;
    const size = new Box3().setFromObject(model).getSize(new Vector3());
    const largest = Math.max(size.x, size.y, size.z);
    if (largest > 0) model.scale.multiplyScalar(1 / largest);
    model.position.sub(new Box3().setFromObject(model).getCenter(new Vector3()));

    this.#player = new AnimationMixer(model);
    for (const clip of animations) {
      console.log('found animation');
      this.#player.clipAction(clip).play();
    }
    this.#isPlaying = animations.length > 0;
    if (rotation) model.rotation.set(rotation.x, rotation.y, rotation.z, 'XYZ');
    this.#modelGroup.add(model);
    this.#scene.add(this.#modelGroup);
    this.#isOutdated = true;
  }

  setBackground(background: Texture | null): void {
    if (this.#scene.background instanceof Texture) this.#scene.background.dispose();
    this.#scene.background = background;
    this.#isOutdated = true;
  }

  /** Draws the scene if it has changed or an animation is playing. */
  draw(passedSeconds: number): void {
    if (this.#renderer.getPixelRatio() !== window.devicePixelRatio) this.resize(); // the window is on another monitor
    if (this.#isPlaying) this.#player?.update(passedSeconds);
    if ((!this.#isPlaying && !this.#isOutdated) || !this.#light.isReady) return;
    this.#isOutdated = false;
    this.#renderer.domElement.style.display = 'block';
    this.#renderer.render(this.#scene, this.#camera);
  }

  /** Removes the model, its rotation and the background, so that the stage can be used again. */
  leave(): void {
    this.setBackground(null);
    if (this.#model) release(this.#model);
    this.#model = this.#player = undefined;
    this.#isPlaying = false;
    this.#modelGroup.quaternion.identity();
    this.#element.replaceChildren();
  }

  dispose(): void {
    this.#light.dispose();
    this.#renderer.dispose();
    this.#renderer.forceContextLoss(); // otherwise the browser frees the memory only at its next cleanup
  }

  #lightUp(): void {
    this.#light = new StudioLight(this.#renderer);
    this.#scene.environment = this.#light.texture;
    this.#renderer.domElement.style.display = 'none'; // a visible canvas would make the browser wait until the light is computed
    this.#isOutdated = true;
  }
}
