/*
 * Runs a model viewer as a closure over a stage, a frame loop and two request counters.
 * `initScene` opens the stage, `loadFromFile` or `addGLTF` puts a model on it, and `start` begins
 * the loop that draws it. Each load remembers its counter's value and shows its result only if
 * that value is still current on arrival. `dispose` stops the loop and outdates pending loads, so
 * `start` is needed after each `initScene`.
 */
import { CubeTextureLoader, SRGBColorSpace, TextureLoader, type Texture } from 'three';
import { GLTFLoader } from 'three/examples/jsm/loaders/GLTFLoader.js';
import { closeStage, openStage } from './empty-stage';
import { release } from './release';
import type { Stage } from './stage';
import type { ModelViewer } from './types';

export function createModelViewer(): ModelViewer {
  let stage: Stage | undefined;
  /** True after `initScene`. Without WebGL there is a scene but no stage, and nothing is drawn. */
  let hasScene = false;
  let isStopped = true;
  let nextFrame: number | undefined;
  let drawnAt: number | undefined;
  /** Counts the calls that replace the requested model: a model that was requested before such a call is dropped. */
  let modelRequests = 0;
  let backgroundRequests = 0;

  function currentStage(): Stage | undefined {
    if (!hasScene) throw new Error('The model viewer has no scene, call initScene first');
    return stage;
  }

  // The first frame after a start passes 0 seconds, as `drawnAt` is still unset; a frame 16 ms
  // after the last one passes 0.016.
  function drawFrame(): void {
    nextFrame = undefined;
    const now = performance.now();
    stage?.draw((now - (drawnAt ?? now)) / 1000);
    drawnAt = now;
    if (!isStopped) nextFrame = requestAnimationFrame(drawFrame);
  }

  function stop(): void {
    if (nextFrame !== undefined) cancelAnimationFrame(nextFrame);
    // Forgetting `drawnAt` keeps a pause out of the animation, which goes on from where it
    // stopped.
    nextFrame = drawnAt = undefined;
    isStopped = true;
  }

  function showBackground(background: Texture, request: number): void {
    if (request === backgroundRequests) currentStage()?.setBackground(background);
    else background.dispose();
  }

  const viewer: ModelViewer = {
    initScene(selector) {
      // Runs before the lookup, so the old scene is gone even if the selector matches nothing.
      viewer.dispose();
      const element = document.querySelector<HTMLElement>(selector);
      if (!element) throw new Error(`Could not find required id ${selector}`);
      stage = openStage(element);
      hasScene = true;
    },

    async loadFromFile(url, rotation) {
      const request = ++modelRequests;
      const model = await new GLTFLoader().loadAsync(url, ({ loaded, total }) => {
        if (total > 0) console.log(`${(loaded / total) * 100}% loaded`);
      });
      // After one `initScene` the count is 1, so two overlapping loads hold 2 and 3. The first
      // fails this test and its model is released.
      if (request === modelRequests) viewer.addGLTF(model, rotation);
      else release(model.scene);
    },

    addGLTF(model, rotation) {
      console.log('Adding GLTF model to scene');
      currentStage()?.show(model, rotation);
    },

    start() {
      if (!isStopped || nextFrame !== undefined) {
        throw new Error('An animation is already running, use Stop() first');
      }
      isStopped = false;
      drawFrame();
    },

    stop,

    dispose() {
      console.log('Dispose');
      stop();
      modelRequests++;
      backgroundRequests++;
      if (stage) closeStage(stage);
      stage = undefined;
      hasScene = false;
    },

    setQuaternion(x, y, z, w) {
      stage?.turn((model) => model.quaternion.set(x, y, z, w));
    },

    rotate({ x, y, z }) {
      stage?.turn((model) => {
        // A NaN angle would spoil the group's quaternion for later turns too, so an axis without a
        // finite angle is skipped.
        if (Number.isFinite(x)) model.rotateX(x);
        if (Number.isFinite(y)) model.rotateY(y);
        if (Number.isFinite(z)) model.rotateZ(z);
      });
    },

    rotateByVector({ x, y, z }) {
      stage?.turn((model) => model.rotation.set(x, y, z, 'XYZ'));
    },

    onCanvasResize() {
      console.log('Got resize');
      stage?.resize();
      stage?.draw(0); // resizing has cleared the canvas
    },

    loadSkyBox(images) {
      const request = ++backgroundRequests;
      new CubeTextureLoader().load(Object.keys(images), (background) => showBackground(background, request));
    },

    async loadBackground(url) {
      const request = ++backgroundRequests;
      const background = await new TextureLoader().loadAsync(url);
      background.colorSpace = SRGBColorSpace;
      showBackground(background, request);
    },

    clearBackground() {
      // Outdates a pending load, which would otherwise bring a background back after this call.
      backgroundRequests++;
      currentStage()?.setBackground(null);
    },
  };
  return viewer;
}
