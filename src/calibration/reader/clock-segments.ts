/** Smaller steps back, in seconds, are those of a clock that is kept in time with another. */
const clockStep = 10;
/** An instrument whose clock was never set counts from its start, which looks like 1970. */
const isDate = (seconds: number) => seconds >= Date.UTC(2000, 0) / 1000;

/** How many there were so far of what is counted, the magnetometer's samples first. */
type Counts = readonly number[];

/** The parts of a recording between which the instrument's clock was set. What follows a gap goes on with the same. */
export class ClockSegments {
  readonly #starts: Counts[] = [];
  #newest?: number;

  constructor(private readonly counts: () => Counts) {}

  /** Takes the time of each sample of the magnetometer, in seconds, before the sample counts. */
  add(seconds: number): void {
    const newest = (this.#newest ??= seconds);
    const isOther = seconds < newest - clockStep || isDate(seconds) !== isDate(newest);
    if (isOther) this.#starts.push(this.counts());
    this.#newest = isOther ? seconds : Math.max(seconds, newest);
  }

  /** Where the one with most samples of the magnetometer begins and ends. */
  longest(): { start: Counts; end: Counts } {
    const all = this.counts();
    const bounds = [all.map(() => 0), ...this.#starts, all];
    let longest = 0;
    const lengthOf = (at: number) => bounds[at + 1][0] - bounds[at][0];
    for (let at = 1; at < bounds.length - 1; at++) if (lengthOf(at) > lengthOf(longest)) longest = at;
    return { start: bounds[longest], end: bounds[longest + 1] };
  }
}
