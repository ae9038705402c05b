import { Mutex } from 'async-mutex';
import { effectScope, markRaw, shallowRef, watch } from 'vue';
import {
  errorText,
  explainFileError,
  genericError,
  isCriticalSystemError,
  isErrorOfKind,
  isNotConnected,
  isRefused,
  LogMap,
  reportFailure,
} from '../../core';
import type { InstrumentCommand } from '../../protocol';
import type { RecordFrame } from '../../records';
import { talvaneRecordStreamParser } from '../../records/talvane';
import { createDataStoreManager } from '../live/data-store-manager';
import { LiveData } from '../live/live-data';
import { recordKindOf, recordKinds } from '../live/record-kinds';
import { RecordRingBuffer } from '../live/record-ring-buffer';
import { recordOfFrame, timeOf } from '../live/talvane-records';
import type { Device, PumpEvent, StreamingMode } from '../types';
import { getFirmwareSupport } from './firmware';
import { RefreshOperations } from './refresh-operations';
import { savedByStart } from './saved-settings';

const DELIVERY_MS = 50;
const START_TIMEOUT_MS = 5000;
export const MEASUREMENT_END = 'The measurement has stopped';

/**
 * One connected Talvane, or one that is played back from a file. It belongs to one link and is never used
 * for another; `dispose` it when it is dropped.
 */
export class Instrument extends RefreshOperations {
  /** Averages, ten times a second. */
  readonly data = markRaw(new LiveData((mode, classNames) => this.#noteRecords(mode, classNames)));
  /** Every record, for as long as its buffer reaches. */
  readonly dataNew = markRaw(
    createDataStoreManager(
      Object.entries(recordKinds).map(
        ([className, { bufferLength }]) => new RecordRingBuffer(className, bufferLength),
      ),
      DELIVERY_MS,
    ),
  );
  /** Classes whose records could not be read in this measurement: each is logged once. */
  readonly #unreadable = new Set<string>();
  readonly #isPlayback: boolean;
  readonly #starting = new Mutex();
  /** The serial number in the newest records. Of a measurement that was started here, only if it has changed. */
  readonly sender = shallowRef<number>();
  #lastSender: number | undefined;
  #hasStarted = false;
  /** Of what follows the link. */
  readonly #scope = effectScope(true);

  constructor(device: Device) {
    super(device);
    this.#isPlayback = device.connectionType === 'FILE';
    if (this.#isPlayback) return;
    this.#scope.run(() => {
      this.#followMeasurements();
      this.#followSaves();
    });
  }

  dispose(): void {
    this.#scope.stop();
    this.data.dispose();
    this.dataNew.stop();
  }

  /** A new reader of the instrument's records. */
  get parser() {
    return talvaneRecordStreamParser({});
  }

  /** Begins a measurement, or joins one that runs or is about to. Returns whether the instrument measures. */
  async startStreaming(mode: StreamingMode = 'standard'): Promise<boolean> {
    return this.#starting.runExclusive(() => this.#startStreaming(mode));
  }

  async #startStreaming(mode: StreamingMode): Promise<boolean> {
    this.requireConnection();
    if (mode === 'noiseTest' && !getFirmwareSupport(this.fwVersion).supportsNoiseTest) {
      throw new Error('Noise test requires firmware 5.0.0 or newer');
    }
    if (!this.isStreaming) await this.#startMeasurement(mode);
    this.requireConnection();
    return this.isStreaming;
  }

  /**
   * Shows each measurement from its first record on, whoever has started it. At once: the records may come with the
   * same bytes that tell of its start.
   */
  #followMeasurements(): void {
    const { isStreaming, isConnected } = this.device.state;
    const follow = () => {
      if (isStreaming.value) this.startDataParser();
      else {
        this.dataNew.stop();
        this.#hasStarted = false;
        this.#lastSender = undefined;
        this.sender.value = undefined;
      }
    };
    watch(isStreaming, follow, { flush: 'sync', immediate: true });
    watch(isConnected, () => this.#scope.stop(), { flush: 'sync' }); // the next link has an instrument of its own
  }

  /** A measurement or restart settles what was never saved, also where nobody here has asked for it. */
  #followSaves(): void {
    const { mode, restarts } = this.device.state;
    const noteEnd = (now: StreamingMode | null, before: StreamingMode | null) => {
      if (before === 'standard' && now === null) this.savedSettings.noteSaved(savedByStart);
    };
    watch(mode, noteEnd, { flush: 'sync' });
    watch(restarts, () => this.savedSettings.noteRestart(), { flush: 'sync' });
  }

  /** Sends the start command alone; a file begins to play. */
  async start(mode: StreamingMode = 'standard'): Promise<true | undefined> {
    this.requireConnection();
    if (this.#isPlayback) {
      this.startDataParser();
      return undefined;
    }
    await this.device.executeCommand(this.#startCommandFor(mode), { timeout: START_TIMEOUT_MS });
    if (mode === 'standard') this.savedSettings.noteSaved(savedByStart);
    return true;
  }

  #startCommandFor(mode: StreamingMode): InstrumentCommand {
    if (mode === 'noiseTest') return this.protocol.startNoiseTest();
    if (mode === 'spectrum') return this.protocol.startSpectrum();
    if (mode === 'fieldCalibration') return this.protocol.fieldcal();
    return this.protocol.start();
  }

  async #startMeasurement(mode: StreamingMode): Promise<void> {
    this.#hasStarted = true;
    try {
      await this.start(mode);
    } catch (error) {
      this.#hasStarted = false;
      if (isNotConnected(error) || isCriticalSystemError(error)) throw error;
      // It may measure all the same: without an answer, or because somebody else has been faster.
      await this.explainFailure(error); // before the next command, which has a reason of its own
      if ((await this.device.activity.ask()) === 'measures') return;
      throw error;
    }
  }

  /** Empties what was kept and passes on every record that comes from now on. */
  startDataParser(): void {
    this.requireConnection();
    this.#unreadable.clear();
    this.data.reset();
    this.dataNew.reset();
    this.dataNew.start();
    this.device
      .startDataParser(this.parser, (event) => this.#onPumpEvent(event))
      .then(() => {
        if (this.#isPlayback && !this.isStreaming) this.dataNew.end();
      })
      .catch((error: unknown) => console.log('The running parser goes on', error));
  }

  #onPumpEvent({ data: frame, error }: PumpEvent): number | undefined {
    if (!frame) {
      if (this.#isPlayback) {
        const message = 'The file could not be played to its end';
        void reportFailure(error, { code: LogMap.PARSER_ERROR, message, advice: explainFileError(error) });
      } else void genericError(error, { code: LogMap.PARSER_ERROR });
      this.device.endDataParser();
      return undefined;
    }
    try {
      return this.#addFrame(frame);
    } catch (failure) {
      if (!isErrorOfKind(failure, 'RangeError')) throw failure;
      this.#logUnreadable(frame.className, failure);
      return undefined;
    }
  }

  #logUnreadable(className: string, failure: unknown): void {
    if (this.#unreadable.has(className)) return;
    this.#unreadable.add(className);
    const message = `A record of the class ${className} could not be read: ${errorText(failure)}`;
    void genericError(failure, { code: LogMap.PARSER_ERROR, notifyOptions: { message } });
  }

  #noteRecords(mode: StreamingMode, classNames?: ReadonlySet<string>): void {
    const isOnlyShown = mode === 'fieldCalibration' && this.#isPlayback; // there is nothing to save at its end
    this.device.activity.noteRecords(isOnlyShown ? 'standard' : mode, classNames);
  }

  /** Returns the record's time when a file is played: it sets the pace. That of a damaged record may be anything. */
  #addFrame(frame: RecordFrame): number | undefined {
    const record = recordOfFrame(frame);
    this.data.addData(frame, record);
    if (!record || !recordKindOf(frame.className)) return undefined;
    this.dataNew.addData(record);
    if ('serialNumber' in record && record.serialNumber !== this.#lastSender && record.checkSumOk) {
      this.#noteSender(record.serialNumber);
    }
    return this.#isPlayback && record.checkSumOk ? timeOf(record) : undefined;
  }

  #noteSender(serialNumber: number): void {
    if (this.#lastSender !== undefined || !this.#hasStarted) this.sender.value = serialNumber;
    this.#lastSender = serialNumber;
  }

  /** Ends the measurement and reads the instrument again. */
  async stop(safeStop = false): Promise<true> {
    this.requireConnection();
    await this.device.stop();
    if (!(safeStop && this.#isPlayback)) await this.readAfter(MEASUREMENT_END);
    this.dataNew.stop();
    return true;
  }

  /** Whatever happened may have changed settings, or kept them from being read. A failure is told with its name. */
  async readAfter(event: string): Promise<void> {
    if (await this.initialize()) return;
    if (isRefused(this.initializeError)) await this.device.activity.ask().catch(() => {}); // it may measure again
    if (!this.isConnected || this.isStreaming) return;
    void reportFailure(this.initializeError, {
      code: LogMap.COMMAND_ERROR,
      message: `${event}, but the settings could not be read again`,
    });
  }

  async stopStreaming(safeStop = false): Promise<true> {
    return this.stop(safeStop);
  }
}
