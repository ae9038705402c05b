import { createPerInstrumentStorage, genericLog, LogMap, reportFailure } from '../../core';
import type { InstrumentConfig } from '../types';
import type { Instrument } from './instrument';

/** How an instrument was set when the application began to calibrate it. Nobody can ask it before it stops. */
export interface FieldCalibrationNote extends Pick<InstrumentConfig, 'fieldCal' | 'magnetometerCalibration'> {
  /** Owed to the instrument until it has this setting again. */
  readonly ahrsStream?: NonNullable<InstrumentConfig['ahrs']>['dataStream'];
  /** The user has still to say what becomes of the new calibration, which is in use until then. */
  readonly isUndecided?: boolean;
  /** What was asked about. After a restart the instrument uses another one, and nobody need decide. */
  readonly estimate?: InstrumentConfig['magnetometerCalibration'];
  /** It was estimated besides a measurement. */
  readonly isAfterEstimation?: boolean;
}

export const fieldCalibrationNotes =
  createPerInstrumentStorage<FieldCalibrationNote>('talvaneFieldCalibrations');

/** Its answer may have been lost when the other settings were read. */
async function knownAhrsStream(instrument: Instrument) {
  if (!instrument.config.ahrs?.dataStream) await instrument.getAhrs();
  return instrument.config.ahrs?.dataStream;
}

/** The calibration needs the AHRS data. Fails if the present setting is unknown, since it is restored afterwards. */
export async function switchAhrsStreamOn(instrument: Instrument): Promise<void> {
  const { serialNumber } = instrument.id;
  const dataStream = await knownAhrsStream(instrument);
  if (!dataStream) {
    throw new Error(
      'The AHRS data stream setting could not be read, so it could not be restored after the calibration',
    );
  }
  const { fieldCal, magnetometerCalibration } = instrument.config;
  const ahrsStream = dataStream === 'ON' ? fieldCalibrationNotes.of(serialNumber)?.ahrsStream : dataStream;
  // Before the command: the link can be lost with it.
  fieldCalibrationNotes.keep(serialNumber, {
    fieldCal,
    magnetometerCalibration,
    ahrsStream,
    isUndecided: true,
  });
  if (dataStream !== 'ON') await instrument.setAhrs({ dataStream: 'ON' });
}

/**
 * The application was closed, or the link lost, before the user was asked. An instrument that has restarted since uses
 * its saved calibration again, and nobody need decide.
 */
export function hasUndecidedCalibration({ id, config }: Instrument): boolean {
  const note = fieldCalibrationNotes.of(id.serialNumber);
  const { magnetometerCalibration: now } = config;
  if (!note?.isUndecided || !now) return false;
  const names = Object.keys(now) as (keyof typeof now)[];
  const isInUse = (calibration: typeof now = {}) => names.every((name) => now[name] === calibration[name]);
  const isUndecided = note.estimate ? isInUse(note.estimate) : !isInUse(note.magnetometerCalibration);
  if (!isUndecided) markCalibrationDecided(id.serialNumber);
  return isUndecided;
}

/** The user is asked now. Whoever has to be asked again finds here what it was about. */
export function markCalibrationUndecided(
  { id, config }: Instrument,
  about: Pick<FieldCalibrationNote, 'magnetometerCalibration' | 'isAfterEstimation'>,
): void {
  const { serialNumber } = id;
  fieldCalibrationNotes.keep(serialNumber, {
    ...fieldCalibrationNotes.of(serialNumber),
    ...about,
    isUndecided: true,
    estimate: config.magnetometerCalibration,
  });
}

/** The user has said what becomes of the new calibration, or there is none. */
export function markCalibrationDecided(serialNumber: number | undefined): void {
  const note = fieldCalibrationNotes.of(serialNumber);
  if (note) fieldCalibrationNotes.keep(serialNumber, { ...note, isUndecided: false, estimate: undefined });
}

/** After a calibration, whoever has ended it. Reports its own failure, and can then be tried again. */
export async function restoreAhrsStream(instrument: Instrument): Promise<void> {
  const { serialNumber } = instrument.id;
  const { ahrsStream } = fieldCalibrationNotes.of(serialNumber) ?? {};
  if (!ahrsStream) return;
  try {
    const now = await knownAhrsStream(instrument);
    if (!now) return;
    if (now === 'ON') {
      await instrument.setAhrs({ dataStream: ahrsStream });
      await instrument.saveSettings({ config: true }); // as the start has done with the other one
      void genericLog('AHRS data stream restored after the calibration', {
        level: 'INFO',
        code: LogMap.COMMAND_OK,
      });
    }
    const note = fieldCalibrationNotes.of(serialNumber);
    fieldCalibrationNotes.keep(serialNumber, { ...note, ahrsStream: undefined }); // where it's off already, somebody has chosen so
  } catch (error) {
    if (!instrument.isConnected) return; // a lost link is told by itself
    await reportFailure(error, {
      code: LogMap.COMMAND_ERROR,
      message: 'The AHRS data stream was changed for the calibration and could not be restored',
      advice:
        'Check it under Setup, Configuration. The application will try again when you next start a measurement.',
    });
  }
}
