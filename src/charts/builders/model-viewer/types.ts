import type { GLTF } from 'three/examples/jsm/loaders/GLTFLoader.js';

/** Radians. As a whole rotation they are Euler angles in the order XYZ. */
export interface Rotation {
  x: number;
  y: number;
  z: number;
}

/**
 * Shows one model in an element of the page, a little larger than the model's largest extent. X points right, Y up and Z
 * towards the viewer. A model or a background needs a scene; a turn without one does nothing, so data may come too late.
 */
export interface ModelViewer {
  /** Fills the first element that matches; a scene that the viewer had before is released. */
  initScene(selector: string): void;
  /** A model that arrives after `dispose`, or after a newer call of this or of `initScene`, is dropped. */
  loadFromFile(url: string, rotation?: Rotation): Promise<void>;
  /** The rotation is the model's own; the calls below turn it further. */
  addGLTF(model: Pick<GLTF, 'scene' | 'animations'>, rotation?: Rotation): void;
  start(): void;
  stop(): void;
  dispose(): void;
  setQuaternion(x: number, y: number, z: number, w: number): void;
  /** Turns further about the model's own X, then Y, then Z axis. */
  rotate(angles: Rotation): void;
  rotateByVector(angles: Rotation): void;
  /** To be called whenever the element has changed its size. */
  onCanvasResize(): void;
  // Nothing uses the backgrounds yet.
  /** The keys are the paths of six images: right, left, top, bottom, front, back. */
  loadSkyBox(images: Record<string, unknown>): void;
  loadBackground(url: string): Promise<void>;
  clearBackground(): void;
}
