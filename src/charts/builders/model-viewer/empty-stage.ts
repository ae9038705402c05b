import { Stage } from './stage';

/** Kept for the next viewer: its light and its shaders cost a computer without a graphics card seconds. */
let emptyStage: Stage | undefined;

export function openStage(element: HTMLElement): Stage {
  const stage = emptyStage ?? new Stage();
  emptyStage = undefined;
  stage.enter(element);
  return stage;
}

export function closeStage(stage: Stage): void {
  stage.leave();
  if (emptyStage) stage.dispose();
  else emptyStage = stage;
}
