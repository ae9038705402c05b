/** Smaller steps back, in ms, are those of a clock that is kept in time with another. */
const CLOCK_STEP = 10_000;

/** The newest samples, up to a bound, in the order of their times. */
export class SampleHistory<Sample extends { ts: number }> {
  samples: Sample[] = [];

  constructor(private readonly maxSamples: number) {}

  /** A clock that was set back begins a new history: the old samples would stand among those to come. */
  append(sample: Sample): void {
    const newest = this.samples.at(-1);
    if (newest && sample.ts < newest.ts - CLOCK_STEP) this.samples = [];
    this.samples.push(sample);
    if (this.samples.length > this.maxSamples) this.samples.shift();
  }

  /** Sorts in a batch, which may reach back behind the newest sample. Gives those that were not here yet. */
  merge(batch: readonly Sample[]): Sample[] {
    const known = new Set(this.samples.map(({ ts }) => ts));
    const added = batch.filter(({ ts }) => !known.has(ts));
    this.samples = [...this.samples, ...added].sort((a, b) => a.ts - b.ts).slice(-this.maxSamples);
    return added;
  }

  /** The earlier one of two that are equally near; none for a time farther than `reach` outside the history. */
  nearest(time: number, reach = Infinity): Sample | undefined {
    const { samples } = this;
    const [first, last] = [samples[0], samples.at(-1)];
    if (!first || !last || time < first.ts - reach || time > last.ts + reach) return undefined;
    return samples[nearestIndex(samples.length, (index) => samples[index].ts, time)];
  }
}

/** Index of the value nearest to the wanted one, the first of equally near ones; -1 without any. */
export function nearestIndex(count: number, valueAt: (index: number) => number, wanted: number): number {
  let nearest = -1;
  let least = Infinity;
  for (let index = 0; index < count; index++) {
    const distance = Math.abs(valueAt(index) - wanted);
    if (distance >= least) continue;
    nearest = index;
    least = distance;
  }
  return nearest;
}
