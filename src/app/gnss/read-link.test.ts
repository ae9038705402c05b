import { expect, it, vi } from 'vitest';
import { readLink } from './read-link';

const stream = (byte: number, end?: Error) => {
  const bytes = [Uint8Array.of(byte)];
  return new ReadableStream<Uint8Array>({
    pull(controller) {
      const next = bytes.pop();
      if (next) controller.enqueue(next);
      else if (end) controller.error(end);
      else controller.close();
    },
  });
};

it.each([
  {
    what: 'goes on after an overrun',
    error: new DOMException('', 'BufferOverrunError'),
    read: [1, 2],
    overruns: 1,
  },
  { what: 'fails with any other error', error: new DOMException('', 'NetworkError'), read: [1], overruns: 0 },
])('$what', async ({ error, read, overruns }) => {
  const link = { readable: stream(1, error) };
  const next = stream(2);
  const received: number[] = [];
  const onBytes = (bytes: Uint8Array) => {
    received.push(...bytes);
    link.readable = next; // a port replaces its stream when the error occurs
  };
  const onOverrun = vi.fn();
  const reading = readLink(link, new AbortController().signal, { onBytes, onOverrun });
  if (overruns) await reading;
  else await expect(reading).rejects.toBe(error);
  expect(received).toEqual(read);
  expect(onOverrun).toHaveBeenCalledTimes(overruns);
});
