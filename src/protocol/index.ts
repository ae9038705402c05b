export * from './types';
export type { CommandFunction, InstrumentProtocol } from './protocol-types';
export { createProtocol } from './create-protocol';
export { crc16, crc32, nmeaChecksum, wordSumChecksum, wordSumStart } from './checksums';
export { concatByteList as mergeByteArrays } from '../basics';
export { concatBytes, findCrLf, isAlphanumericCode } from './bytes';
export { downsampleEvenly, thresholdIndexRange } from './series';
export { promiseWithTimeout } from './promise-with-timeout';
export { Orientation, TransformSystem } from './coordinates';
