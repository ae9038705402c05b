/** Smaller steps back, in seconds, come from the synchronization with another clock and start no new segment. */
const minStepBack = 10;
/** An instrument whose clock was never set counts from its start, which looks like 1970. */
const isDate = (seconds: number) => seconds >= Date.UTC(2000, 0) / 1000;

/** Lengths of all lists that are being filled, first the number of magnetometer samples. */
type Counts = readonly number[];

/** Divides a recording into segments: a new one starts whenever the instrument's clock was set, but not after a gap. */
export class ClockSegments {
  readonly #starts: Counts[] = [];
  #newest?: number;

  constructor(private readonly counts: () => Counts) {}

  /** To be called with the time of each magnetometer sample, in seconds, before the sample is added to its list. */
  add(seconds: number): void {
    const newest = (this.#newest ??= seconds);
    const wasSet = seconds < newest - minStepBack || isDate(seconds) !== isDate(newest);
    if (wasSet) this.#starts.push(this.counts());
    this.#newest = wasSet ? seconds : Math.max(seconds, newest);
  }

  /** Start and end of the segment with the most magnetometer samples. */
  longest(): { start: Counts; end: Counts } {
    const all = this.counts();
    const bounds = [all.map(() => 0), ...this.#starts, all];
    let longest = 0;
    const lengthOf = (at: number) => bounds[at + 1][0] - bounds[at][0];
    for (let at = 1; at < bounds.length - 1; at++) if (lengthOf(at) > lengthOf(longest)) longest = at;
    return { start: bounds[longest], end: bounds[longest + 1] };
  }
}
