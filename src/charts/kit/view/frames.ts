/** A part of the page that is drawn in the next display frame after a request. */
export interface Frame {
  draw(now: number): void;
}

const waiting = new Set<Frame>();
let handle: number | undefined;

/** Draws in the next display frame. Several requests before that frame cause a single drawing. */
export function requestFrame(frame: Frame): void {
  waiting.add(frame);
  handle ??= requestAnimationFrame(drawAll);
}

export function cancelFrame(frame: Frame): void {
  waiting.delete(frame);
}

function drawAll(now: number): void {
  handle = undefined;
  const frames = [...waiting];
  waiting.clear();
  for (const frame of frames) frame.draw(now);
}
