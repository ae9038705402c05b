import type { Clock } from '../clock';
import { RecordStreams, type RecordStreamsOptions } from './record-streams';
import { RepeatedStreams } from './repeated-streams';

interface MeasurementOptions extends RecordStreamsOptions {
  clock: Clock;
  /** How much faster than the clock the measurement goes. */
  speed: number;
  /** Some client has not read for long: stand still, so that nothing is lost. */
  mustWait(): boolean;
  /** After the last `deliver` of a step. */
  flush(): void;
}

const STEP_MS = 10;
/** At a speed that this machine can't reach, each step would otherwise be longer than the one before. */
const MAX_SECONDS_PER_STEP = 10;
/** From here on a measurement is a load test. */
const REPEATING_SPEED = 20;

/** Lets the time of one measurement go on and sends what falls due. */
export class Measurement {
  /** Seconds of measurement so far. */
  seconds = 0;
  private lastStep: number;
  private readonly streams: RecordStreams | RepeatedStreams;
  private cancel: () => void = () => undefined;

  constructor(private readonly options: MeasurementOptions) {
    const repeats = options.speed >= REPEATING_SPEED && options.mode === 'standard';
    this.streams = repeats ? new RepeatedStreams(options) : new RecordStreams(options);
    this.lastStep = options.clock.now();
    this.wait();
  }

  stop(): void {
    this.cancel();
  }

  trigger(): void {
    if (this.streams instanceof RecordStreams) this.streams.trigger(this.seconds);
    this.options.flush();
  }

  private wait(): void {
    this.cancel = this.options.clock.after(STEP_MS, () => this.step());
  }

  private step(): void {
    const { clock, speed, mustWait, flush } = this.options;
    const now = clock.now();
    if (!mustWait()) {
      this.seconds += Math.min(((now - this.lastStep) * speed) / 1000, MAX_SECONDS_PER_STEP);
      this.streams.advance(this.seconds);
      flush();
    }
    this.lastStep = now;
    this.wait();
  }
}
