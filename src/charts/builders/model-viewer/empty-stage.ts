import { createRenderer } from '../../kit/view/three/create-renderer';
import { Stage } from './stage';

/** A stage kept for the next viewer: without a graphics card, a new one needs seconds for its light and its shaders. */
let emptyStage: Stage | undefined;

/** Returns undefined if the browser has no WebGL. The element then shows a message. */
export function openStage(element: HTMLElement): Stage | undefined {
  const renderer = emptyStage ? undefined : createRenderer(element);
  const stage = emptyStage ?? (renderer && new Stage(renderer));
  emptyStage = undefined;
  stage?.enter(element);
  return stage;
}

export function closeStage(stage: Stage): void {
  stage.leave();
  if (emptyStage) stage.dispose();
  else emptyStage = stage;
}
