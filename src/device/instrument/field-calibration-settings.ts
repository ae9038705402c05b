import { createPerInstrumentStorage, genericLog, LogMap, reportFailure } from '../../core';
import type { Instrument } from './instrument';
import type { InstrumentConfig } from './settings-types';

/** The settings of an instrument before a calibration. They can't be read again until the calibration has stopped. */
export interface FieldCalibrationNote extends Pick<InstrumentConfig, 'fieldCal' | 'magnetometerCalibration'> {
  /** The original setting, which has to be restored. */
  readonly ahrsStream?: NonNullable<InstrumentConfig['ahrs']>['dataStream'];
  /** The user still has to decide about the new calibration, which is in use until then. */
  readonly isUndecided?: boolean;
  /** The calibration to decide about. After a restart, the instrument uses another one, and no decision is needed. */
  readonly estimate?: InstrumentConfig['magnetometerCalibration'];
  /** The calibration was estimated during a normal measurement. */
  readonly isAfterEstimation?: boolean;
}

export const fieldCalibrationNotes =
  createPerInstrumentStorage<FieldCalibrationNote>('talvaneFieldCalibrations');

/** Reads the setting: a typed command or another program may have changed it. */
async function readAhrsStream(instrument: Instrument) {
  await instrument.confirmSettings('ahrs');
  return instrument.config.ahrs?.dataStream;
}

/** The calibration needs the AHRS data. Fails if the present setting is unknown, since it is restored afterwards. */
export async function switchAhrsStreamOn(instrument: Instrument): Promise<void> {
  const { serialNumber } = instrument.id;
  const dataStream = await readAhrsStream(instrument);
  if (!dataStream) {
    throw new Error(
      'The AHRS data stream setting could not be read. To protect your settings, the calibration was not started.',
    );
  }
  await instrument.confirmSettings('magnetometerCalibration');
  const { fieldCal, magnetometerCalibration } = instrument.config;
  const ahrsStream = dataStream === 'ON' ? fieldCalibrationNotes.get(serialNumber)?.ahrsStream : dataStream;
  // Before the command, since the connection can be lost during it.
  fieldCalibrationNotes.set(serialNumber, {
    fieldCal,
    magnetometerCalibration,
    ahrsStream,
    isUndecided: true,
  });
  if (dataStream !== 'ON') await instrument.setAhrs({ dataStream: 'ON' });
}

/**
 * Whether the application was closed or disconnected before the user could decide. If the instrument has restarted since, it
 * uses its saved calibration again, and no decision is needed.
 */
export function hasUndecidedCalibration({ id, config }: Instrument): boolean {
  const note = fieldCalibrationNotes.get(id.serialNumber);
  const { magnetometerCalibration: now } = config;
  if (!note?.isUndecided || !now) return false;
  const names = Object.keys(now) as (keyof typeof now)[];
  const isInUse = (calibration: typeof now = {}) => names.every((name) => now[name] === calibration[name]);
  const isUndecided = note.estimate ? isInUse(note.estimate) : !isInUse(note.magnetometerCalibration);
  if (!isUndecided) markCalibrationDecided(id.serialNumber);
  return isUndecided;
}

/** Saves what the user is being asked about, so that the question can be asked again. */
export function markCalibrationUndecided(
  { id, config }: Instrument,
  about: Pick<FieldCalibrationNote, 'magnetometerCalibration' | 'isAfterEstimation'>,
): void {
  const { serialNumber } = id;
  fieldCalibrationNotes.set(serialNumber, {
    ...fieldCalibrationNotes.get(serialNumber),
    ...about,
    isUndecided: true,
    estimate: config.magnetometerCalibration,
  });
}

/** Called when the user has decided about the new calibration, or if there is none. */
export function markCalibrationDecided(serialNumber: number | undefined): void {
  const note = fieldCalibrationNotes.get(serialNumber);
  if (note) fieldCalibrationNotes.set(serialNumber, { ...note, isUndecided: false, estimate: undefined });
}

/** Restores the setting after a calibration that ended for any reason. Reports a failure itself, and can be called again. */
export async function restoreAhrsStream(instrument: Instrument): Promise<void> {
  const { serialNumber } = instrument.id;
  const { ahrsStream } = fieldCalibrationNotes.get(serialNumber) ?? {};
  if (!ahrsStream) return;
  try {
    const now = await readAhrsStream(instrument);
    if (!now) return;
    await instrument.refreshId();
    if (now === 'ON') {
      await instrument.setAhrs({ dataStream: ahrsStream });
      await instrument.saveSettings({ config: true }); // saved, since the changed setting was saved at the start too
      void genericLog('AHRS data stream restored after the calibration', {
        level: 'INFO',
        code: LogMap.COMMAND_OK,
      });
    }
    const note = fieldCalibrationNotes.get(serialNumber);
    fieldCalibrationNotes.set(serialNumber, { ...note, ahrsStream: undefined }); // if the stream is already off, that is the user's own choice
  } catch (error) {
    if (!instrument.isConnected) return; // link-loss.ts reports a closed link
    await reportFailure(error, {
      code: LogMap.COMMAND_ERROR,
      message: 'The AHRS data stream was changed for the calibration and could not be restored',
      advice:
        'Check it under Setup, Configuration. The application will try again when you next start a measurement.',
    });
  }
}
