import { createRenderer } from '../../kit/view/three/create-renderer';
import { Stage } from './stage';

/** Kept for the next viewer: its light and its shaders cost a computer without a graphics card seconds. */
let emptyStage: Stage | undefined;

/** Undefined if the browser has no WebGL, as the element then says. */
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
