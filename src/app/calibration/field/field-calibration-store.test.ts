/*
 * Runs rotations and measurements on a simulated instrument, and checks what the stores then know
 * about the calibration and whether the question to save it is open. Each test puts its connection
 * into the shared variable, which is stopped afterwards. The steps within a test build on each
 * other: later expectations depend on the notes and calibrations that earlier rotations left, so
 * their order matters.
 */
import { afterEach, expect, test } from 'vitest';
import { inFastTime } from '../../../../tests/device/application';
import { connectToSimulator, type Connected } from '../../../../tests/device/instrument-connection';
import { connectOtherClient } from '../../../../tests/instrument';
import { createInstrumentCommands, markCalibrationDecided } from '../../../device';
import { useFieldCalibrationStore } from './field-calibration-store';

let connected: Connected;
afterEach(() => connected.stop());

const pass = (ms: number) => inFastTime(new Promise((resolve) => setTimeout(resolve, ms)));

test('follows a rotation without an open page, and after a lost connection knows the initial settings, but not the whole rotation', async () => {
  connected = await connectToSimulator({ turn: 'all', hardIron: { x: 0.12, y: -0.08, z: 0.05 } });
  const { store, connection, simulator, instrument } = connected;
  const turn = useFieldCalibrationStore();
  await inFastTime(instrument.setMagnetometerCalibration({ hardIronX: 0.25 }));
  await inFastTime(instrument.setFieldCal({ mode: 1 }));
  await inFastTime(store.startFieldCalibration());
  await pass(60_000);
  await inFastTime(store.stop());
  // Copied out now, because the second rotation changes these values in the store and they are
  // compared with it below.
  const { coverage, calibrationAfter } = turn;
  expect(coverage).toBeGreaterThan(20);
  expect([turn.hasSeenWholeTurn, turn.calibrationBefore?.hardIronX]).toEqual([true, 0.25]);
  expect(calibrationAfter?.hardIronX).toBe(simulator.talvane.settings.number('MAGCAL', 'HX'));

  await inFastTime(store.startFieldCalibration());
  await pass(10_000);
  // Lost in the middle of the rotation. The settings can't be read while the calibration runs on,
  // so after connecting again settingsReads is 0 and hasSeenWholeTurn becomes false. The mode of 1
  // can then come only from the note kept under the serial number.
  simulator.dropLinks();
  await pass(1000);
  await inFastTime(connection.connect('network'));
  await pass(5000);
  expect([turn.hasSeenWholeTurn, turn.startedWith?.fieldCal?.mode]).toEqual([false, 1]);
  // Following starts again from 0 after the reconnection, so this counts only about 5 seconds of
  // points, against 60 in the first rotation.
  expect(turn.coverage).toBeLessThan(coverage);
  await inFastTime(store.stop());
  // What the first rotation left is what the second one started from, and this must survive the
  // lost connection.
  expect(turn.calibrationBefore).toEqual(calibrationAfter);
});

test('asks whether to save a calibration that is in use, until the user has answered', async () => {
  connected = await connectToSimulator({ turn: 'all', hardIron: { x: 0.12, y: -0.08, z: 0.05 } });
  const { store, connection, simulator } = connected;
  const isAskedAfterConnect = async () => {
    // Without this reset, a true left over from the last measurement would look like a question
    // asked by the new connection.
    store.showSaveCalibrationDialog = false; // its value when the application starts
    await inFastTime(connection.disconnect());
    await inFastTime(connection.connect('network'));
    return store.showSaveCalibrationDialog;
  };
  await inFastTime(store.startFieldCalibration());
  await pass(5000);
  await inFastTime(store.stop());
  expect(await isAskedAfterConnect()).toBe(true);
  await inFastTime(createInstrumentCommands().restoreMagnetometer()); // as a restart does
  expect(await isAskedAfterConnect()).toBe(false);

  await inFastTime(store.startFieldCalibration());
  await pass(5000);
  await inFastTime(store.stop());
  // The calibration is still in use here, unlike after the restore above, so only the user's
  // decision keeps the question closed.
  markCalibrationDecided(store.id.serialNumber);
  expect(await isAskedAfterConnect()).toBe(false);

  simulator.faults.reply({ command: 'FIELDCAL', answer: 'ERROR' });
  // The start is refused, so no rotation has run, and a calibration entered by hand must not raise
  // the question.
  await inFastTime(expect(store.startFieldCalibration()).rejects.toThrow('ERROR'));
  await inFastTime(store.instrument!.setMagnetometerCalibration({ hardIronX: 0.25 })); // by the user
  expect(await isAskedAfterConnect()).toBe(false);
});

test('distinguishes an estimation during a measurement from a calibration, even if it was running before the connection', async () => {
  connected = await connectToSimulator();
  const { store, connection, simulator } = connected;
  const turn = useFieldCalibrationStore();
  // Makes the plain measurement below estimate the calibration. No rotation is started in this
  // test, so isAfterEstimation must end up true although the application connected in the middle
  // of the measurement.
  await inFastTime(store.instrument!.setAhrs({ mode: 1 }));
  await inFastTime(store.start());
  simulator.dropLinks();
  await pass(1000);
  await inFastTime(connection.connect('network'));
  await pass(5000);
  await inFastTime(store.stop());
  expect([store.showSaveCalibrationDialog, turn.isAfterEstimation]).toEqual([true, true]);
});

test('the question closes when its instrument disconnects, and is asked again unless the instrument has restarted', async () => {
  connected = await connectToSimulator({ hardIron: { x: 0.12, y: -0.08, z: 0.05 } });
  const { store, connection, simulator } = connected;
  const turn = useFieldCalibrationStore();
  await inFastTime(store.instrument!.setAhrs({ mode: 1 }));
  await inFastTime(store.start());
  await pass(5000);
  await inFastTime(store.stop());

  const isAskedAfterLoss = async () => {
    simulator.dropLinks();
    // Long enough for the loss to be noticed. Since the question is closed at this point, a true
    // returned below means that it was asked again.
    await pass(10);
    expect(store.showSaveCalibrationDialog).toBe(false);
    await pass(1000);
    await inFastTime(connection.connect('network'));
    return store.showSaveCalibrationDialog;
  };
  // The array is evaluated from left to right, so isAfterEstimation is read after the
  // reconnection, when the store has taken it from the note of this instrument.
  expect([await isAskedAfterLoss(), turn.isAfterEstimation]).toEqual([true, true]);
  const { talvane } = simulator;
  // Stands for a restart while disconnected, after which there is no longer an unsaved calibration
  // to ask about.
  talvane.settings = talvane.settings.afterRestart(talvane.firmware.running);
  expect(await isAskedAfterLoss()).toBe(false);
});

test('the question closes when another program starts a measurement, and is asked again after it', async () => {
  connected = await connectToSimulator({ turn: 'all', hardIron: { x: 0.12, y: -0.08, z: 0.05 } });
  const { store, simulator } = connected;
  const turn = useFieldCalibrationStore();
  await inFastTime(store.instrument!.setMagnetometerCalibration({ hardIronX: 0.25 }));
  await inFastTime(store.startFieldCalibration());
  await pass(5000);
  await inFastTime(store.stop());
  // A function, so that the same three values can be read again after the other program's
  // measurement.
  const told = () => [turn.isAfterEstimation, turn.calibrationBefore, turn.calibrationAfter];
  const before = told();
  expect([store.showSaveCalibrationDialog, turn.calibrationBefore?.hardIronX]).toEqual([true, 0.25]);

  const { changeCount } = store;
  const other = await connectOtherClient(simulator.port);
  other.send('START');
  await pass(3000);
  expect([store.isStreaming, store.showSaveCalibrationDialog]).toEqual([true, false]);
  expect(store.changeCount).toBeGreaterThan(changeCount); // closes all other questions about the instrument
  other.send('STOP');
  await pass(8000);
  expect(store.showSaveCalibrationDialog).toBe(true);
  // The other measurement sets isAfterEstimation to true and readBefore to the calibration now in
  // use. When the question opens again, the store clears readBefore and goes back to the note of
  // the rotation, so isAfterEstimation is false and hardIronX before is 0.25 again.
  expect(told()).toEqual(before);
  other.close();
});
