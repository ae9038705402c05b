import type { Clock } from '../clock';
import { RecordStreams, type RecordStreamsOptions } from './record-streams';
import { RepeatedStreams } from './repeated-streams';

interface MeasurementOptions extends RecordStreamsOptions {
  clock: Clock;
  /** How many times faster than the clock the measurement runs. */
  speed: number;
  /** True if a client has not read for a long time: the measurement pauses, so that no data is lost. */
  mustWait(): boolean;
  /** Called after the last `deliver` of a step. */
  flush(): void;
}

const STEP_MS = 10;
/** If this machine can't reach the speed, each step would otherwise be longer than the one before. */
const MAX_SECONDS_PER_STEP = 10;
/** From this speed on, a measurement is a load test, and its records are repeated. */
const REPEATING_SPEED = 20;

/** Advances the time of one measurement, and sends the records that are due. */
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
