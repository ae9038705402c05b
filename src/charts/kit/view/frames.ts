/** Something that is drawn once per display frame, when it asked for it. */
export interface Frame {
  draw(now: number): void;
}

const waiting = new Set<Frame>();
let handle: number | undefined;

/** Many requests, one drawing: all of them share the page's next display frame. */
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
