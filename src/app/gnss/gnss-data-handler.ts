import { isErrorOfKind, LogMap, reportFailure } from '../../core';
import { createChecksumReports, NMEA_CHECKSUM_ERROR, parseNmeaSentence } from '../../device';
import { createGnssFile } from './gnss-file';
import { createGnssRelay } from './gnss-relay';
import { useGnssStore } from './gnss-store';
import { createLineCutter } from './line-cutter';
import { withTypeOf } from './message-types';

const KEPT_LINES = 100;

const nmeaLine = /^[$!][A-Z]{2}[A-Z0-9]{3}(,[ -~]*)?(\*[0-9A-F]{2})?$/;

/** Passes a receiver's bytes to the store, the instrument and the file. */
export function createGnssDataHandler() {
  const gnssStore = useGnssStore();
  const lineCutter = createLineCutter();
  const { relay, relayObstacle } = createGnssRelay();
  const file = createGnssFile();
  const reportChecksum = createChecksumReports(() => gnssStore.gnssConnected, {
    code: LogMap.PARSE_GPS_DATA_FAILED,
    message: 'GNSS data has invalid checksum',
  });

  function parseLine(line: string): void {
    try {
      const sentence = parseNmeaSentence(line);
      if (sentence) gnssStore.addGnssData(sentence);
    } catch (error) {
      if (isErrorOfKind(error, NMEA_CHECKSUM_ERROR)) reportChecksum('', `: ${(error as Error).message}`);
      else {
        void reportFailure(error, {
          code: LogMap.PARSE_GPS_DATA_FAILED,
          message: 'Error when parsing GNSS data',
        });
      }
    }
  }

  function handleLine(line: string): void {
    const { receivedMessageTypes, saveToInstrument } = gnssStore;
    gnssStore.receivedMessageTypes = withTypeOf(line, receivedMessageTypes, saveToInstrument);
    if (!nmeaLine.test(line)) return;
    const isWanted = gnssStore.receivedMessageTypes.some(
      ({ type, doRelay }) => doRelay && type === line.slice(3, 6),
    );
    if (saveToInstrument && isWanted) relay(line);
    if (line.startsWith('$')) parseLine(line);
  }

  return {
    relayObstacle,
    /** Returns without waiting for the instrument or the disk. */
    parseGnssData(bytes: Uint8Array): void {
      file.write(bytes);
      const lines = lineCutter.cut(bytes);
      lines.forEach(handleLine);
      gnssStore.lastLines = [...lines.reverse(), ...gnssStore.lastLines].slice(0, KEPT_LINES);
    },
    dropUnfinishedLine: lineCutter.reset,
    createGnssWriter: file.createGnssWriter,
    closeGnssWriter: file.closeGnssWriter,
  };
}

export type GnssDataHandler = ReturnType<typeof createGnssDataHandler>;
