/** Smaller backward steps, in ms, are normal corrections of a clock that is synchronized. */
const CLOCK_STEP = 10_000;

/** The newest samples, up to a maximum number, in the order of their times. */
export class SampleHistory<Sample extends { ts: number }> {
  samples: Sample[] = [];

  constructor(private readonly maxSamples: number) {}

  /** Adds a sample. If the clock was set back, the history starts again: otherwise old and new samples would be mixed. */
  append(sample: Sample): void {
    const newest = this.samples.at(-1);
    if (newest && sample.ts < newest.ts - CLOCK_STEP) this.samples = [];
    this.samples.push(sample);
    if (this.samples.length > this.maxSamples) this.samples.shift();
  }

  /** Adds a batch, which can contain older samples and known ones. Returns the samples that were not known. */
  merge(batch: readonly Sample[]): Sample[] {
    const known = new Set(this.samples.map(({ ts }) => ts));
    const added = batch.filter(({ ts }) => !known.has(ts));
    this.samples = [...this.samples, ...added].sort((a, b) => a.ts - b.ts).slice(-this.maxSamples);
    return added;
  }

  /** Returns the sample nearest to a time, or undefined if the time is more than `reach` before or after the history. */
  nearest(time: number, reach = Infinity): Sample | undefined {
    const { samples } = this;
    const [first, last] = [samples[0], samples.at(-1)];
    if (!first || !last || time < first.ts - reach || time > last.ts + reach) return undefined;
    return samples[nearestIndex(samples.length, (index) => samples[index].ts, time)];
  }
}

/** Returns the index of the nearest value, or -1 without values. If two are equally near, the first is returned. */
export function nearestIndex(count: number, valueAt: (index: number) => number, wanted: number): number {
  let nearest = -1;
  let shortest = Infinity;
  for (let index = 0; index < count; index++) {
    const distance = Math.abs(valueAt(index) - wanted);
    if (distance >= shortest) continue;
    nearest = index;
    shortest = distance;
  }
  return nearest;
}
