/*
 * Runs the real closer and the real window actions against mocked stores, a mocked question and a
 * fake window bridge. Each mocked step adds its name to one shared list, so a single comparison
 * checks both which steps ran and their order. An empty list means that the window stayed open and
 * no work was stopped.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createAppCloser } from './app-closer';
import { createWindowActions } from './window-actions';

const { steps, connection, losses, answer } = vi.hoisted(() => ({
  steps: [] as string[],
  connection: { isConnected: true },
  losses: [] as string[],
  answer: vi.fn<(ask: () => { message: string }) => Promise<boolean>>(),
}));

vi.mock('../../shared/confirm', () => ({ confirm: answer }));
vi.mock('../../../device', () => ({ useConnectionStore: () => connection }));
vi.mock('../../../core', () => ({ sleep: async (ms: number) => void steps.push(`wait ${ms}`) }));
vi.mock('../../../app', () => ({
  useAppStore: () => ({ logUnmount: async () => void steps.push('log') }),
  endAllWork: async () => void steps.push('end all work'),
  workLostOnClose: () => losses,
}));

/**
 * The new length of the list is above 0, so close returns true. There is no prepareClose here,
 * which the closer has to tolerate.
 */
const bridge = { close: () => steps.push('close') > 0, minimize: () => undefined };
// The lists are emptied in place, because the mocks keep references to these same arrays.
beforeEach(() => {
  steps.length = 0;
  connection.isConnected = true;
  losses.length = 0;
  vi.stubGlobal('hostWindow', bridge);
});
afterEach(() => vi.unstubAllGlobals());

it.each<[string, () => void, string[]]>([
  [
    'without an instrument, unasked',
    () => (connection.isConnected = false),
    ['end all work', 'log', 'close'],
  ],
  ['not when the user stays', () => answer.mockResolvedValueOnce(false), []],
  [
    'after the disconnect, when the user agrees',
    () => answer.mockResolvedValueOnce(true),
    ['end all work', 'wait 1000', 'log', 'close'],
  ],
  [
    'not unasked while work runs without an instrument',
    () => {
      connection.isConnected = false;
      losses.push('A file is being converted.');
      // Agrees to close only if the message leaves out the running work. The expected empty list
      // therefore proves that the question named it.
      answer.mockImplementationOnce(async (ask) => !ask().message.includes(losses[0]!));
    },
    [],
  ],
])('the application closes %s', async (_when, prepare, expected) => {
  prepare();
  await createAppCloser().closeApp();
  expect(steps).toEqual(expected);
});

it('works with an older host, and warns about it once', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const { close, minimize } = createWindowActions();
  vi.stubGlobal('hostWindow', undefined);
  // Neither bridge exists at this point, so the call throws and no warning is used up.
  expect(close).toThrow('The window bridge is not set up');
  vi.stubGlobal('windowBridge', bridge);
  // The bridge's minimize returns undefined, which counts as success, since only false means a
  // refusal.
  expect([close(), minimize()]).toEqual([true, true]);
  expect(warn).toHaveBeenCalledTimes(1);
});
