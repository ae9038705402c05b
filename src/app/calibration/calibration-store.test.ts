// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { inFastTime } from '../../../tests/device/application';
import { connectToSimulator, type Connected } from '../../../tests/device/instrument-connection';
import { closedPicker, stubFilePickers } from '../../../tests/file-pickers';
import { listSettings, presetUnusualSettings } from '../../../tests/instrument/unusual-settings';
import { buildImu, buildMagnetometer, recordTurn, type TurnRecording } from '../../../tests/instrument';
import { calibrateCompass, readCalibrationFile, StatusFlag } from '../../calibration';
import { useCalibrationStore } from './calibration-store';
import { calibrateInWorker, readFileInWorker } from './workers';

// The workers' tasks are plain functions, which run on this thread here.
vi.mock('./workers', () => ({ readFileInWorker: vi.fn(), calibrateInWorker: vi.fn() }));

/**
 * The disturbance that most recordings contain and that the engine has to find. A horizontal turn
 * reveals only x and y, so in those tests z comes from the initial values instead.
 */
const hardIron = { x: 0.12, y: -0.08, z: 0.05 };
let connected: Connected;
let store: ReturnType<typeof useCalibrationStore>;

beforeEach(async () => {
  connected = await connectToSimulator();
  // Drops the commands recorded while connecting, so that a test sees only those it causes.
  connected.simulator.commands.length = 0;
  // The mocks have no behaviour of their own and would return undefined. Setting it before each
  // test also lets a single test replace one answer.
  vi.mocked(readFileInWorker).mockImplementation((file, options) => readCalibrationFile(file, options));
  vi.mocked(calibrateInWorker).mockImplementation((request) => calibrateCompass(request));
  store = useCalibrationStore();
});
afterEach(() => connected.stop());

const fileOf = (bytes: Uint8Array, name = 'turn.talvane') =>
  new File([bytes as Uint8Array<ArrayBuffer>], name);

/**
 * Assigning the file starts the reading, and the dataset can be loaded only once that has
 * finished. The options of `turn` come last, so `load({ seconds: 8 })` replaces the 60 seconds.
 */
async function load(turn: TurnRecording = {}): Promise<void> {
  store.dataFile = fileOf(recordTurn({ hardIron, seconds: 60, ...turn }));
  await inFastTime(vi.waitUntil(() => store.isFileLoaded));
  store.loadDataset();
}

it('calibrates from a file, and saves the result on the instrument and in a file', async () => {
  const { disk } = stubFilePickers();
  await load();
  // `siFile` is present only if the settings during the recording are known, so its first row,
  // that of an identity matrix, shows that they were found.
  expect([store.step, store.hasDifferentId, store.calibrationConfig.siFile?.[0]]).toEqual([
    2,
    false,
    [1, 0, 0],
  ]);
  await inFastTime(store.startBatchCalibration());
  expect([store.step, store.canSaveEstimation, store.outData!.estLevel]).toEqual([3, true, 0]);
  // Rounds to three decimals, because the estimate is not exact: 0.1203 becomes 120.3, then 120,
  // then 0.12.
  const found = store.outData!.hi!.map((value) => Math.round(value * 1000) / 1000);
  expect(found).toEqual([0.12, -0.08, 0.05]);

  connected.simulator.commands.length = 0;
  await inFastTime(store.saveCalibrationToInstrument());
  // The default mode estimates hard iron only, so the soft iron terms keep their initial values of
  // 1 and 0.
  expect(connected.simulator.commands).toEqual([
    expect.stringMatching(/^SETMAGCAL,HX=0\.1\d*,HY=-0\.0\d*,HZ=0\.\d+,M11=1,M12=0,.*M33=1$/),
    'SAVE,MAGCAL',
  ]);
  await store.saveCalibrationToFile();
  expect([store.hasSavedToInstrument, store.hasSavedToFile]).toEqual([true, true]);
  const [[name, file]] = [...disk];
  expect(name).toMatch(/^Calibration Talvane1000 SN300000 \d{8}T\d{6}UTC\.cfg$/);
  // The file must contain exactly the script that the page shows.
  expect(await file.text()).toBe(store.commandScript);

  // A different mode changes the script, and the new script has not been saved.
  store.addAhrsCommand = true;
  // The flags are read below without waiting for an update, which works only because the watcher
  // of the script is synchronous.
  store.ahrsMode = 2;
  expect([store.hasSavedToInstrument, store.hasSavedToFile]).toEqual([false, false]);
  expect(store.commandScript.split('\r\n').slice(-2)).toEqual(['SETAHRS,MODE=2', 'SAVE,CONFIG,MAGCAL']);
  connected.simulator.commands.length = 0;
  await inFastTime(store.saveCalibrationToInstrument());
  // Skips the first command, SETMAGCAL, which was checked above. With an AHRS mode, the
  // configuration has to be saved as well as the calibration.
  expect(connected.simulator.commands.slice(1)).toEqual(['SETAHRS,MODE=2', 'SAVE,CONFIG,MAGCAL']);
  expect(connected.notices).toEqual([]);
});

it.each([
  ['no AHRS mode that estimates after a good calibration', 0],
  ['the one that estimates hard iron after a doubtful one', 1],
])('recommends %s', async (_what, mode) => {
  await load();
  // A real calibration supplies a complete result, in which only the flag is changed. It calls the
  // engine directly, so it doesn't use up the prepared answer of the worker below.
  const { outData } = await calibrateCompass({ inData: store.inData!, config: store.calibrationConfig });
  outData!.status[StatusFlag.largeHeadingError] = mode;
  vi.mocked(calibrateInWorker).mockResolvedValueOnce({ outData, failures: [] });
  await inFastTime(store.startBatchCalibration());
  expect([store.recommendedAhrsMode, store.ahrsMode]).toEqual([mode, mode]);
});

// The settings give the instrument a tilted mounting and initial hard iron values that are close
// to the true ones, but not equal to them.
it('calibrates a mounted instrument from a horizontal rotation, using the longest part without a clock change', async () => {
  const settings = { INST: { ROTYZ: 6, ROTXZ: -4 }, MAGCAL: { HX: 0.1, HY: -0.1, HZ: 0.05 } };
  const turn = recordTurn({ hardIron, turn: 'level', seconds: 90, settings });
  const start = new Date('2024-06-12T07:00:00Z');
  // This part has its own start time, so the clock jumps where the two parts meet. With 5 seconds
  // against 90, it is the one that must be left out.
  const earlier = recordTurn({ turn: 'level', seconds: 5, start, settings });
  store.dataFile = new File([turn, earlier] as Uint8Array<ArrayBuffer>[], 'turn.talvane');
  await inFastTime(vi.waitUntil(() => store.isFileLoaded));
  expect(Math.round(store.selectorDuration / 1000)).toBe(90);
  expect(store.otherClockCount).toBeGreaterThan(300);
  store.loadDataset();
  await inFastTime(store.startBatchCalibration());
  const [x, y, z] = store.outData!.hi!;
  // x and y have moved from their initial 0.1 and -0.1 to the true values. z is compared without
  // rounding, because it must be exactly the HZ of the settings.
  expect([x.toFixed(3), y.toFixed(3), z]).toEqual(['0.120', '-0.080', 0.05]);
  expect(store.outData!.info).toEqual([expect.stringContaining('used level')]);
});

// Each command of the sequence is refused in turn, as a calibration counts as saved only if all of
// them succeed.
it.each(['SETMAGCAL', 'SETAHRS', 'SAVE'])(
  'does not count as saved if the instrument refuses %s',
  async (command) => {
    await load();
    await inFastTime(store.startBatchCalibration());
    // Without this, SETAHRS would not be sent, and its refusal could not be tested.
    store.addAhrsCommand = true;
    connected.simulator.faults.reply({ command, answer: 'ERROR' });
    await inFastTime(store.saveCalibrationToInstrument());
    expect(store.hasSavedToInstrument).toBe(false);
    expect(connected.notices).toHaveLength(1);
  },
);

it('a failed calibration cannot be saved, and shows the reason', async () => {
  // Eight seconds are too short for an estimate. The run still ends at the step with the results,
  // so that the user can read why it failed.
  await load({ seconds: 8, turn: 'level' });
  await inFastTime(store.startBatchCalibration());
  expect(store.calibrationSummary).toMatch(/^Calibration failed/);
  expect([store.canSaveEstimation, store.commandScript, store.step]).toEqual([false, '', 3]);
  // Only the table stays open, because there is nothing for the charts to show.
  expect([store.showDataTable, store.showPointChart, store.showNormChart]).toEqual([true, false, false]);
});

it.each([
  ['the user cancels', () => store.storesReset()],
  ['the user goes back', () => store.stopCalibrating()],
  ['another file is chosen', () => (store.dataFile = fileOf(recordTurn({ seconds: 5 }), 'other.talvane'))],
])('the result is discarded when %s', async (_what, leave) => {
  await load();
  // Not awaited yet: the user has to leave while the calibration is still running.
  const run = store.startBatchCalibration();
  expect(store.isCalibrating).toBe(true);
  leave();
  // Lets the abandoned run finish, to prove that its late result is not taken over.
  await inFastTime(run);
  // The ways of leaving need not end at the same step, so only the step with the results is ruled
  // out.
  expect([store.isCalibrating, store.outData, store.step === 3]).toEqual([false, undefined, false]);
});

it('a file that is chosen while another one is being read replaces it', async () => {
  store.dataFile = fileOf(recordTurn({ seconds: 60 }));
  // Assigned before the first reading can finish. The duration of 5000 ms and the serial number 7
  // below can come only from this file.
  store.dataFile = fileOf(recordTurn({ seconds: 5, serialNumber: 7 }), 'other.talvane');
  await inFastTime(vi.waitUntil(() => store.isFileLoaded));
  expect([store.selectorDuration, store.fileSettings.serialNumber]).toEqual([5000, 7]);
  expect(store.hasDifferentId).toBe(true);
  // Without an instrument there is nothing to compare the file with, so the serial numbers no
  // longer count as different.
  await inFastTime(connected.connection.disconnect());
  expect(store.hasDifferentId).toBe(false);
});

it('reports a file without samples, and a file that cannot be read', async () => {
  // A readable file without magnetometer data. `isFileLoaded` stays false for it, so the test has
  // to wait for a different sign that the reading has ended.
  store.dataFile = fileOf(buildImu());
  await inFastTime(vi.waitUntil(() => !store.hasMagnetometerData));
  expect([store.isFileLoaded, store.progressStatus]).toEqual([false, 'No data in file']);

  // Rejects this one reading only. The content of the file below doesn't matter, as it is never
  // parsed.
  vi.mocked(readFileInWorker).mockRejectedValueOnce(new DOMException('', 'NotReadableError'));
  store.dataFile = fileOf(new Uint8Array(1));
  await inFastTime(vi.waitUntil(() => connected.notices.length > 0));
  expect(connected.notices).toEqual(['Failed to read file']);
  // The file is deselected after the failure, so the page is back in its initial state.
  expect([store.dataFile, store.progressStatus]).toEqual([undefined, 'No file selected']);
});

it('the initial values come from their source, and values that the user enters are kept', async () => {
  await inFastTime(connected.instrument.setMagnetometerCalibration({ hardIronX: 0.25 }));
  await load();
  store.sourceFieldcalParams = 'Instrument';
  expect(store.calibrationConfig.hiInit).toEqual([0.25, 0, 0]);
  store.sourceFieldcalParams = 'User input';
  // Writes through the configuration into the user's own values, because the configuration hands
  // out the object of the source. With a copy, 0.5 would be lost at the next change of source.
  store.calibrationConfig.hiInit[1] = 0.5;
  store.sourceFieldcalParams = 'Nominal';
  expect(store.calibrationConfig.hiInit).toEqual([0, 0, 0]);
  store.sourceFieldcalParams = 'User input';
  expect(store.calibrationConfig.hiInit).toEqual([0, 0.5, 0]);
});

/** Returns a recording that was started in the middle of a measurement. */
function withoutConfiguration(recording: Uint8Array): Uint8Array {
  // The recording can be a view into a larger buffer, so its offset is needed to read from its own
  // first byte.
  const header = new DataView(recording.buffer, recording.byteOffset);
  // The two numbers add up to the length of the first record, which holds the configuration. If
  // they were 10 and 300, the result would start at byte 310. It shares its memory with the
  // recording.
  return recording.subarray(header.getUint8(1) + header.getUint16(4, true));
}

it('a file without settings is assumed to come from the connected instrument', async () => {
  const { instrument } = connected;
  await inFastTime(
    instrument.setMagnetometerCalibration({ hardIronX: 0.1, hardIronY: -0.1, hardIronZ: 0.05 }),
  );
  // Set before the file is opened, so that the 2 degrees belong to the settings that are assumed
  // for the recording.
  await inFastTime(instrument.setInstrument({ alignmentOffsetXZ: 2 }));
  store.dataFile = fileOf(withoutConfiguration(recordTurn({ hardIron, turn: 'level', seconds: 90 })));
  await inFastTime(vi.waitUntil(() => store.isFileLoaded));
  store.loadDataset();
  expect([store.sourceFieldcalParams, store.hasStringConfig, store.hasDifferentId]).toEqual([
    'Instrument',
    false,
    false,
  ]);
  expect(store.calibrationConfig).toMatchObject({ hiInit: [0.1, -0.1, 0.05], rotXZ: 2 });
  await inFastTime(store.startBatchCalibration());
  // z is the instrument's own 0.05, so saving would not alter the vertical terms.
  expect([store.outData!.hi![2], store.replacesVerticalTerms]).toEqual([0.05, false]);

  // The calibration that is saved now was not in use during the recording.
  const before = store.outData!.stdDegErrorFile;
  // Saving changes the instrument's settings, but those from when the file was opened are kept for
  // the comparison, so the error of the file must stay the same.
  await inFastTime(store.saveCalibrationToInstrument());
  await inFastTime(store.startBatchCalibration());
  expect(store.outData!.stdDegErrorFile).toBe(before);

  // Nominal values start with z at 0, while the instrument has 0.05. A horizontal turn can't
  // correct that, so saving would now replace the vertical terms.
  store.sourceFieldcalParams = 'Nominal';
  await inFastTime(store.startBatchCalibration());
  expect([store.outData!.hi![2], store.replacesVerticalTerms]).toEqual([0, true]);
});

it('a file without settings that contains a different serial number does not come from the connected instrument', async () => {
  // One higher than the serial number of the simulator, 300000.
  store.dataFile = fileOf(withoutConfiguration(recordTurn({ seconds: 5, serialNumber: 300001 })));
  await inFastTime(vi.waitUntil(() => store.isFileLoaded));
  expect([store.hasDifferentId, store.recordedWith, store.usualSource]).toEqual([true, undefined, 'Nominal']);
  await inFastTime(connected.connection.disconnect());
  // Disconnecting makes the serial numbers incomparable, but it also removes the instrument's
  // settings, so the file must not gain any.
  expect([store.hasDifferentId, store.recordedWith]).toEqual([false, undefined]);
});

it('follows settings that another program changes while the page is open', async () => {
  const { settings } = connected.simulator.talvane;
  const recording = recordTurn({ hardIron, turn: 'level', seconds: 90 });
  // Changes the simulator directly, without a command from the application. The new value can
  // reach the store only if the instrument is read again when a file is opened.
  settings.preset('INST', { ROTXZ: 2 });
  store.dataFile = fileOf(withoutConfiguration(recording));
  await inFastTime(vi.waitUntil(() => store.isFileLoaded));
  store.loadDataset();
  expect(store.calibrationConfig.rotXZ).toBe(2);

  // Changed after the file was loaded, so the 0.05 below shows that starting a calibration reads
  // the compass again.
  settings.preset('MAGCAL', { HZ: 0.05 });
  await inFastTime(store.startBatchCalibration());
  expect([store.outData!.hi![2], store.replacesVerticalTerms]).toEqual([0.05, false]);

  // The result was based on 0.05. Once 0.06 has been read, saving would overwrite it, so the
  // vertical terms count as replaced.
  settings.preset('MAGCAL', { HZ: 0.06 });
  await inFastTime(store.readCompass()); // when the user opens the dialog for saving
  expect(store.replacesVerticalTerms).toBe(true);
});

it('changes no setting that it has not calibrated, not even in the last decimal', async () => {
  const { talvane } = connected.simulator;
  presetUnusualSettings(talvane);
  talvane.settings.preset('INST', { ROTXY: 0, ROTYZ: 0, ROTXZ: 0 }); // as in the recording
  const before = listSettings(talvane);
  const recording = recordTurn({ hardIron, turn: 'level', seconds: 90 });
  store.dataFile = fileOf(withoutConfiguration(recording));
  await inFastTime(vi.waitUntil(() => store.isFileLoaded));
  store.loadDataset();
  await inFastTime(store.startBatchCalibration());
  expect(listSettings(talvane)).toEqual(before); // nothing is borrowed: the user can cancel at any time
  await inFastTime(store.saveCalibrationToInstrument());
  const { inUse, saved } = listSettings(talvane);
  // Compares each setting by name, so a difference in the last decimal is found too.
  const changed = Object.keys(inUse).filter((name) => inUse[name] !== before.inUse[name]);
  // Only the two terms that a horizontal turn can determine have changed, and the saved settings
  // equal those in use.
  expect([changed, saved]).toEqual([['MAGCAL.HX', 'MAGCAL.HY'], inUse]);
});

it('a chosen source of initial values is kept after a lost connection', async () => {
  store.dataFile = fileOf(withoutConfiguration(recordTurn({ seconds: 5 })));
  await inFastTime(vi.waitUntil(() => store.isFileLoaded));
  expect(store.sourceFieldcalParams).toBe('Instrument');
  // Differs from the usual source, "Instrument", so it is stored as the user's choice. Only a
  // change of the loaded file or a reset clears it.
  store.sourceFieldcalParams = 'Nominal';
  // While disconnected, the usual source is "Nominal" as well. The check after reconnecting shows
  // that the choice was not mistaken for the default.
  await inFastTime(connected.connection.disconnect());
  await inFastTime(connected.connection.connect('network'));
  expect([store.usualSource, store.sourceFieldcalParams]).toEqual(['Instrument', 'Nominal']);
});

it('an instrument that sends only a part of its calibration does not prevent the calibration of a file', async () => {
  const { instrument, simulator } = connected;
  simulator.faults.reply({ command: 'GETMAGCAL', answer: 'ERROR' });
  await inFastTime(instrument.refreshAll());
  // Supplies a single value, while the query for the others has failed. The set has gaps, so the
  // usual source must be "Nominal".
  await inFastTime(instrument.setMagnetometerCalibration({ hardIronX: 0.1 }));
  store.dataFile = fileOf(withoutConfiguration(recordTurn({ hardIron, seconds: 60 })));
  await inFastTime(vi.waitUntil(() => store.isFileLoaded));
  store.loadDataset();
  await inFastTime(store.startBatchCalibration());
  expect([store.sourceFieldcalParams, store.canSaveEstimation]).toEqual(['Nominal', true]);
});

it('without a configuration and an instrument, the previous calibration is unknown', async () => {
  await inFastTime(connected.connection.disconnect());
  // Removes what disconnecting may have reported, because the notices are compared as a whole
  // below.
  connected.notices.length = 0;
  // Contains magnetometer data only, which is enough to load it, but the user is told that the INS
  // or AHRS data is missing.
  store.dataFile = fileOf(buildMagnetometer());
  await inFastTime(vi.waitUntil(() => store.isFileLoaded));
  expect([store.sourceFieldcalParams, store.recordedWith]).toEqual(['Nominal', undefined]);
  store.loadDataset();
  expect(connected.notices).toEqual(['No INS or AHRS data in data file']);

  store.dataFile = fileOf(withoutConfiguration(recordTurn({ hardIron, seconds: 60 })));
  await inFastTime(vi.waitUntil(() => store.isFileLoaded));
  store.loadDataset();
  await inFastTime(store.startBatchCalibration());
  // With no known previous calibration, there is no error to compare the new one with.
  expect([store.canSaveEstimation, store.outData!.stdDegErrorFile]).toEqual([true, undefined]);
  // A full 3D estimate determines the vertical terms itself, so the warning doesn't apply, even
  // though the previous values are unknown.
  expect(store.replacesVerticalTerms).toBe(false);

  store.dataFile = fileOf(withoutConfiguration(recordTurn({ hardIron, turn: 'level', seconds: 90 })));
  await inFastTime(vi.waitUntil(() => store.isFileLoaded));
  store.loadDataset();
  await inFastTime(store.startBatchCalibration());
  // The horizontal turn leaves z at the nominal 0. As nobody knows what the instrument contains,
  // the terms count as replaced.
  expect([store.outData!.hi![2], store.replacesVerticalTerms]).toEqual([0, true]);
});

it('nothing is saved if the user closes the file picker', async () => {
  // Only the next call of the picker fails, in the way a picker does when the user closes it. That
  // is a choice and not an error, so no notice may appear.
  stubFilePickers().showSaveFilePicker.mockRejectedValueOnce(closedPicker());
  await load();
  await inFastTime(store.startBatchCalibration());
  await store.saveCalibrationToFile();
  expect([store.hasSavedToFile, connected.notices]).toEqual([false, []]);
});
