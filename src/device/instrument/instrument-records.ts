import { markRaw, shallowRef, watch } from 'vue';
import { errorText, explainFileError, genericError, isErrorOfKind, LogMap, reportFailure } from '../../core';
import type { RecordFrame } from '../../records';
import { talvaneRecordStreamParser } from '../../records/talvane';
import { createDataStoreManager } from '../live/data-store-manager';
import { LiveData } from '../live/live-data';
import { recordKindOf, recordKinds } from '../live/record-kinds';
import { RecordRingBuffer } from '../live/record-ring-buffer';
import { recordOfFrame, timeOf } from '../live/talvane-records';
import type { Device, PumpEvent, StreamingMode } from '../types';
import type { InstrumentFacts } from './instrument-facts';
import { createSenderCheck, type NumberedRecord, type Replacement } from './sender-check';

const DELIVERY_MS = 50;

/**
 * Reads the records that an instrument sends, or a file, and keeps them for the screens.
 * @param hasLink whether the connection that these records come from still exists
 */
export function createInstrumentRecords(device: Device, facts: InstrumentFacts, hasLink: () => boolean) {
  const isPlayback = device.connectionType === 'FILE';
  /** A serial cable can be moved to a different instrument without interrupting the connection. */
  const isSerial = device.connectionType === 'UART';
  /** Averages that are updated ten times a second. */
  const data = markRaw(new LiveData(noteRecords, hasLink));
  /** All records, up to the length of each buffer. */
  const dataNew = markRaw(
    createDataStoreManager(
      Object.entries(recordKinds).map(
        ([className, { bufferLength }]) => new RecordRingBuffer(className, bufferLength),
      ),
      DELIVERY_MS,
    ),
  );
  /** Classes whose records could not be read in this measurement: each is logged once. */
  const unreadable = new Set<string>();
  /** The records come from a different instrument. */
  const replacement = shallowRef<Replacement>();
  const senderCheck = createSenderCheck();
  let isStartedHere = false;

  /**
   * Shows each measurement from its first record on, even if another program has started it. Synchronous, because the
   * first records can arrive together with the answer to the start command.
   */
  function followMeasurements(): void {
    const { isStreaming } = device.state;
    const follow = () => {
      if (isStreaming.value) startDataParser();
      else {
        dataNew.stop();
        isStartedHere = false;
      }
    };
    watch(isStreaming, follow, { flush: 'sync', immediate: true });
  }

  /** Clears all buffers, and delivers every record that arrives from now on. */
  function startDataParser(): void {
    unreadable.clear();
    senderCheck.beginMeasurement(isStartedHere ? undefined : facts.id.serialNumber || undefined);
    data.reset();
    dataNew.reset();
    dataNew.start();
    device
      .startDataParser(talvaneRecordStreamParser({}), onPumpEvent)
      .then(() => {
        if (isPlayback && !device.isStreaming) dataNew.end();
      })
      .catch((error: unknown) => console.log('The running parser goes on', error));
  }

  function onPumpEvent({ data: frame, error }: PumpEvent): number | undefined {
    if (!frame) {
      if (isPlayback) {
        const message = 'Playback stopped before the end of the file';
        void reportFailure(error, { code: LogMap.PARSER_ERROR, message, advice: explainFileError(error) });
      } else void genericError(error, { code: LogMap.PARSER_ERROR });
      device.endDataParser();
      return undefined;
    }
    try {
      return addFrame(frame);
    } catch (failure) {
      if (!isErrorOfKind(failure, 'RangeError')) throw failure;
      logUnreadable(frame.className, failure);
      return undefined;
    }
  }

  function logUnreadable(className: string, failure: unknown): void {
    if (unreadable.has(className)) return;
    unreadable.add(className);
    const message = `A record of the class ${className} could not be read: ${errorText(failure)}`;
    void genericError(failure, { code: LogMap.PARSER_ERROR, notifyOptions: { message } });
  }

  function noteRecords(mode: StreamingMode, classNames?: ReadonlySet<string>): void {
    const isOnlyShown = mode === 'fieldCalibration' && isPlayback; // a played calibration can't be saved at its end
    device.activity.noteRecords(isOnlyShown ? 'standard' : mode, classNames);
  }

  /** For a file, returns the record's time, which sets the pace. The time of a damaged record is ignored. */
  function addFrame(frame: RecordFrame): number | undefined {
    const record = recordOfFrame(frame);
    data.addData(frame, record);
    if (!record || !recordKindOf(frame.className)) return undefined;
    dataNew.addData(record);
    if (isSerial && 'serialNumber' in record) checkSender(frame.className, record);
    return isPlayback && record.checkSumOk ? timeOf(record) : undefined;
  }

  function checkSender(className: string, record: NumberedRecord): void {
    if (replacement.value) return; // the connection is being closed
    const found = senderCheck.check(className, record);
    if (found) replacement.value = found;
  }

  return {
    data,
    dataNew,
    replacement,
    followMeasurements,
    startDataParser,
    /** @param isHere the application is starting the next measurement; false if the start has failed */
    noteStart(isHere: boolean): void {
      isStartedHere = isHere;
    },
  };
}

export type InstrumentRecords = ReturnType<typeof createInstrumentRecords>;
