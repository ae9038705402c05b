/*
 * Checks how the emitter delivers events while listeners emit again, remove themselves or throw.
 */
import { expect, it, vi } from 'vitest';
import { Emitter } from './emitter';

it('delivers the newest state last to every listener, even if a listener changes it again', () => {
  const emitter = new Emitter<{ state: number }>();
  const seen: number[] = [];
  emitter.on('state', (value) => value === 1 && emitter.emitState('state', 2));
  emitter.on('state', (value) => seen.push(value));
  emitter.emitState('state', 1);
  // The nested call delivers 2 first; the outer loop then sees a newer version and ends, so 1
  // never arrives.
  expect(seen).toEqual([2]);
});

it('calls the other listeners even if one of them throws or is removed', () => {
  // Keeps the rethrown error from surfacing as unhandled; the test runs the stored callback
  // itself.
  const report = vi.spyOn(globalThis, 'queueMicrotask').mockImplementation(() => {});
  const emitter = new Emitter<{ change: void }>();
  const last = vi.fn();
  const stop = emitter.on('change', () => {
    stop();
    throw new Error('broken');
  });
  emitter.on('change', last);
  emitter.emit('change', undefined);
  emitter.emit('change', undefined);
  expect(last).toHaveBeenCalledTimes(2);
  // The first listener removed itself before throwing, so the second event reports nothing.
  expect(report).toHaveBeenCalledTimes(1);
  expect(() => report.mock.calls[0][0]()).toThrow('broken');
  report.mockRestore();
});
