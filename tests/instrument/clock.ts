/** The instrument's only source of time and waiting, so that a test can control them. */
export interface Clock {
  /** Milliseconds since 1970, fractions included. */
  now(): number;
  /** Runs the action once. The returned function cancels it. */
  after(ms: number, action: () => void): () => void;
  stop(): void;
}

export class RealClock implements Clock {
  private readonly timers = new Set<NodeJS.Timeout>();

  now(): number {
    return performance.timeOrigin + performance.now();
  }

  after(ms: number, action: () => void): () => void {
    const timer = setTimeout(() => {
      this.timers.delete(timer);
      action();
    }, ms);
    this.timers.add(timer);
    return () => {
      clearTimeout(timer);
      this.timers.delete(timer);
    };
  }

  stop(): void {
    this.timers.forEach(clearTimeout);
    this.timers.clear();
  }
}

/** Time passes only when `advance` is called. */
export class ManualClock implements Clock {
  private readonly waiting = new Set<{ at: number; action: () => void }>();

  constructor(private time: number) {}

  now(): number {
    return this.time;
  }

  after(ms: number, action: () => void): () => void {
    const entry = { at: this.time + ms, action };
    this.waiting.add(entry);
    return () => this.waiting.delete(entry);
  }

  advance(ms: number): void {
    const end = this.time + ms;
    for (let next = this.next(end); next; next = this.next(end)) {
      this.waiting.delete(next);
      this.time = Math.max(this.time, next.at);
      next.action();
    }
    this.time = end;
  }

  stop(): void {
    this.waiting.clear();
  }

  private next(end: number) {
    let first: { at: number; action: () => void } | undefined;
    for (const entry of this.waiting) if (entry.at <= end && (!first || entry.at < first.at)) first = entry;
    return first;
  }
}
