import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createAppCloser } from './app-closer';
import { createWindowActions } from './window-actions';

const { steps, connection, work, answer } = vi.hoisted(() => {
  const steps: string[] = [];
  const connection = {
    isConnected: true,
    device: { isRecording: true },
    disconnect: async () => {
      steps.push('disconnect');
      connection.isConnected = false;
    },
  };
  const work: { running?: string } = {};
  return { steps, connection, work, answer: vi.fn<(question: { message: string }) => Promise<boolean>>() };
});

vi.mock('../../shared/confirm', () => ({ confirm: answer }));
vi.mock('../../../device', () => ({ useConnectionStore: () => connection }));
vi.mock('../../../core', () => ({
  sleep: async (ms: number) => void steps.push(`wait ${ms}`),
  withTimeout: (_ms: number, operation: Promise<void>) => operation,
}));
vi.mock('../../../app', () => ({
  useAppStore: () => ({ logUnmount: async () => void steps.push('log') }),
  useRecorderStore: () => ({ endOfDownload: async () => void steps.push('save the download') }),
  runningWork: () => work.running && { text: work.running },
  useGnssLink: () => ({ disconnect: async () => void steps.push('complete the GNSS file') }),
}));

const bridge = { close: () => steps.push('close') > 0, minimize: () => undefined };
beforeEach(() => {
  steps.length = 0;
  connection.isConnected = true;
  work.running = undefined;
  vi.stubGlobal('hostWindow', bridge);
});
afterEach(() => vi.unstubAllGlobals());

it.each<[string, () => void, string[]]>([
  [
    'without an instrument, unasked',
    () => (connection.isConnected = false),
    ['complete the GNSS file', 'save the download', 'log', 'close'],
  ],
  ['not when the user stays', () => answer.mockResolvedValueOnce(false), []],
  [
    'after the disconnect, when the user agrees',
    () => answer.mockResolvedValueOnce(true),
    ['complete the GNSS file', 'disconnect', 'save the download', 'wait 1000', 'log', 'close'],
  ],
  [
    'not unasked while an upgraded instrument restarts',
    () => {
      connection.isConnected = false;
      work.running = 'The firmware is being upgraded';
      answer.mockImplementationOnce(async ({ message }) => !message.includes(work.running!));
    },
    [],
  ],
  [
    'with what a download has brought, when the instrument went while the user thought',
    () =>
      answer.mockImplementationOnce(async () => {
        connection.isConnected = false;
        return true;
      }),
    ['complete the GNSS file', 'save the download', 'log', 'close'],
  ],
])('the application closes %s', async (_when, prepare, expected) => {
  prepare();
  await createAppCloser().closeApp();
  expect(steps).toEqual(expected);
});

it('speaks to a host of before, and warns of it once', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const { close, minimize } = createWindowActions();
  vi.stubGlobal('hostWindow', undefined);
  expect(close).toThrow('The window bridge is not set up');
  vi.stubGlobal('windowBridge', bridge);
  expect([close(), minimize()]).toEqual([true, true]);
  expect(warn).toHaveBeenCalledTimes(1);
});
