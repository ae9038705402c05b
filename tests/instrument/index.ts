export { startInstrument, type Instrument, type InstrumentOptions } from './instrument';
export { connectOtherClient, type OtherClient } from './other-client';
export type { Faults } from './faults';
export { buildDvlImage, buildFirmwareBundle, buildFirmwareImage } from './firmware';
export * from './records';
export { startGnssReceiver, type GnssReceiver } from './gnss/receiver';
export { recordTurn, type TurnRecording } from './record-turn';
