import type { GLTF } from 'three/examples/jsm/loaders/GLTFLoader.js';

/** Angles in radians. The rotation of a model is given as Euler angles in the order XYZ. */
export interface Rotation {
  x: number;
  y: number;
  z: number;
}

/**
 * Shows one model in an element of the page, a little larger than the model's largest extent. X points right, Y up and Z
 * towards the viewer. A model or a background needs a scene. Rotating without a scene does nothing, so late data is harmless.
 */
export interface ModelViewer {
  /** Creates the scene in the first element that matches. An earlier scene of this viewer is released. */
  initScene(selector: string): void;
  /** Loads a model. It is dropped if it arrives after `dispose`, `initScene` or a newer `loadFromFile`. */
  loadFromFile(url: string, rotation?: Rotation): Promise<void>;
  /** Shows a model. `rotation` sets its initial position; the functions below rotate it further. */
  addGLTF(model: Pick<GLTF, 'scene' | 'animations'>, rotation?: Rotation): void;
  start(): void;
  stop(): void;
  dispose(): void;
  setQuaternion(x: number, y: number, z: number, w: number): void;
  /** Rotates the model further, about its own X, then Y, then Z axis. */
  rotate(angles: Rotation): void;
  rotateByVector(angles: Rotation): void;
  /** Must be called whenever the size of the element has changed. */
  onCanvasResize(): void;
  // Backgrounds are not used yet.
  /** The keys are the paths of six images: right, left, top, bottom, front, back. */
  loadSkyBox(images: Record<string, unknown>): void;
  loadBackground(url: string): Promise<void>;
  clearBackground(): void;
}
