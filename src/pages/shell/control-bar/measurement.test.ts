import { beforeEach, expect, it, vi } from 'vitest';
import { genericLog, reportFailure } from '../../../core';
import { useMeasurement } from './measurement';
import { saveTag } from './tags';

/**
 * Hoisted, because the vi.mock() factories below run before the rest of this file and refer to it.
 */
const stores = vi.hoisted(() => ({
  app: {
    counters: { tag: 0 },
    tagHistory: [] as { tagNumber: number; tagName: string }[],
    incrementCounter: () => ++stores.app.counters.tag,
    resetCounter: () => (stores.app.counters.tag = 0),
  },
  instrument: {
    connectionType: 'NETWORK',
    isStreaming: true,
    isGeneratingValidBt: false,
    stop: vi.fn(async () => {}),
  },
  commands: { applyTag: vi.fn(), generateBottomTrack: vi.fn() },
  push: vi.fn(async () => {}),
}));

vi.mock('vue-router', () => ({ useRouter: () => ({ push: stores.push }) }));
vi.mock('../../../core', () => ({
  LogMap: { STOP_PARSING_FAILED: 1450 },
  reportFailure: vi.fn(async () => {}),
  genericLog: vi.fn(async () => {}),
  genericInsight: vi.fn(),
}));
vi.mock('../../../app', () => ({ useAppStore: () => stores.app }));
vi.mock('../../../device', () => ({
  useInstrumentStore: () => stores.instrument,
  createInstrumentCommands: () => stores.commands,
}));

beforeEach(() => {
  vi.clearAllMocks();
  stores.app.counters.tag = 0;
  stores.app.tagHistory = [];
  // Clearing the mocks removes their recorded calls but not their results, so the success has to
  // be set again after a test that changed it.
  stores.commands.applyTag.mockResolvedValue(true);
});

it('numbers the tags of each measurement from 1, including tags that fail', async () => {
  await saveTag('Mark');
  // The command gives undefined when a tag fails. This also holds for the last tag below, so only
  // the first of the three succeeds.
  stores.commands.applyTag.mockResolvedValue(undefined);
  expect(await saveTag('Error')).toBe(false);
  await useMeasurement().stop();
  await saveTag('Mark');
  expect(stores.commands.applyTag.mock.calls.flat()).toEqual(['Tag1 Mark', 'Tag2 Error', 'Tag1 Mark']);
  // The failed tag keeps its number 2 in the history. Stopping resets the counter but leaves the
  // history, so the next tag is 1 again.
  expect(stores.app.tagHistory.map(({ tagNumber }) => tagNumber)).toEqual([1, 2, 1]);
  expect(genericLog).toHaveBeenCalledTimes(1); // only the success is reported
});

it.each(['the "pipe"', 'one\r\nFORMAT', 'one\ntwo'])(
  'refuses %j, which would end the text early',
  async (text) => {
    expect(await saveTag(text)).toBe(false);
    expect(stores.commands.applyTag).not.toHaveBeenCalled();
    // The text is refused before a number is taken, so the next tag leaves no gap.
    expect([stores.app.counters.tag, stores.app.tagHistory]).toEqual([0, []]);
  },
);

it('sends a tag that only breaks a style rule', async () => {
  expect(await saveTag('ø'.repeat(60))).toBe(true);
  expect(stores.commands.applyTag).toHaveBeenCalledTimes(1);
});

it('shows the simulation as running only after the instrument has accepted it', async () => {
  const { toggleValidBt } = useMeasurement();
  stores.commands.generateBottomTrack.mockResolvedValueOnce(undefined);
  await toggleValidBt();
  expect(stores.instrument.isGeneratingValidBt).toBe(false);
  stores.commands.generateBottomTrack.mockResolvedValue(true);
  await toggleValidBt();
  expect(stores.instrument.isGeneratingValidBt).toBe(true);
  // The first attempt was not accepted and left the state off, so the second one sends `on` again
  // and not `off`.
  expect(stores.commands.generateBottomTrack.mock.calls.flat()).toEqual(['on', 'on']);
});

it('resets its state after a failed stop', async () => {
  stores.instrument.isGeneratingValidBt = true;
  stores.app.counters.tag = 3;
  // Only the next call of stop() fails. The counter and the simulation have to be reset all the
  // same.
  stores.instrument.stop.mockRejectedValueOnce(new Error('Not connected to instrument'));
  await useMeasurement().stop();
  expect(reportFailure).toHaveBeenCalledWith(
    expect.any(Error),
    expect.objectContaining({ code: 1450, message: 'Stop failed' }),
  );
  expect(stores.app.counters.tag).toBe(0);
  expect(stores.instrument.isGeneratingValidBt).toBe(false);
});

it('shows the connection page before it stops a playback', async () => {
  stores.instrument.connectionType = 'FILE';
  await useMeasurement().stop();
  expect(stores.push).toHaveBeenCalledWith({ name: 'connection' });
  // Vitest numbers the calls of all mocks in one sequence, so the order of calls to two different
  // mocks can be compared.
  expect(stores.push.mock.invocationCallOrder[0]).toBeLessThan(
    stores.instrument.stop.mock.invocationCallOrder[0],
  );
});
