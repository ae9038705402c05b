import { postpone } from '../records';
import { RecordStreams, type Destination, type RecordStreamsOptions } from './record-streams';

const LOOP_SECONDS = 20;

/**
 * Repeats the first seconds of a measurement, each time with later times. This is for load tests, where
 * creating every record would take longer than sending it.
 */
export class RepeatedStreams {
  private readonly entries: { record: Uint8Array; destination: Destination; due: number }[] = [];
  private next = 0;

  constructor(private readonly options: RecordStreamsOptions) {
    let due = 0;
    const deliver = (record: Uint8Array, destination: Destination) =>
      this.entries.push({ record, destination, due });
    const streams = new RecordStreams({ ...options, deliver });
    for (let step = 0; step < LOOP_SECONDS * 100; step++) {
      due = step / 100;
      streams.advance(due);
    }
  }

  advance(seconds: number): void {
    for (
      let entry = this.entries[this.next];
      entry && entry.due <= seconds;
      entry = this.entries[this.next]
    ) {
      this.options.deliver(entry.record, entry.destination);
      postpone(entry.record, LOOP_SECONDS);
      entry.due += LOOP_SECONDS;
      this.next = (this.next + 1) % this.entries.length;
    }
  }
}
