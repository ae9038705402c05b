import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SerialOptions, SerialPort } from '../../../host/bridge-types';
import { identifyPlatform } from './identify-platform';
import { createSerialConnector } from './serial-connector';
import { createUartConnector } from './uart-connector';

const bytesOf = (text: string) => new TextEncoder().encode(text);

/** A port like that of the serial API: its streams only exist while it is open. */
class FakePort extends EventTarget implements SerialPort {
  readable: ReadableStream<Uint8Array> | null = null;
  writable: WritableStream<Uint8Array> | null = null;
  readonly openings: SerialOptions[] = [];
  /** The errors with which the next calls of `open` fail. */
  readonly openFailures: Error[] = [];
  written = '';
  /** The instrument's answer to what is written, at one baud rate. */
  answerAt = 0;
  answer = '';

  getInfo = () => ({});

  async open(options: SerialOptions): Promise<void> {
    const failure = this.openFailures.shift();
    if (failure) throw failure;
    if (this.readable) throw new DOMException('The port is already open.', 'InvalidStateError');
    this.openings.push(options);
    let controller: ReadableStreamDefaultController<Uint8Array>;
    this.readable = new ReadableStream({ start: (created) => void (controller = created) });
    this.writable = new WritableStream({
      write: (bytes) => {
        this.written += new TextDecoder().decode(bytes);
        if (options.baudRate === this.answerAt) controller.enqueue(bytesOf(this.answer));
      },
    });
  }

  async close(): Promise<void> {
    if (this.readable?.locked || this.writable?.locked) throw new TypeError('Cannot cancel a locked stream');
    this.readable = this.writable = null;
  }

  unplug(): void {
    this.readable = this.writable = null;
    this.dispatchEvent(new Event('disconnect'));
  }
}

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

const later = (ms: number) => vi.advanceTimersByTimeAsync(ms);

describe.each([
  ['instrument', createUartConnector],
  ['GNSS receiver', createSerialConnector],
])('serial connection of the %s', (_what, createConnector) => {
  it('opens the port at 115200 baud with a buffer of 8 MiB, and releases it when it is closed', async () => {
    const port = new FakePort();
    const { connection, connectOptions } = await createConnector(true).connect(port, {});
    expect(port.openings).toMatchObject([{ baudRate: 115200, bufferSize: 8388608 }]);
    expect(connectOptions).toMatchObject({ baudRate: 115200 });
    const reader = connection.readable.getReader();
    // The listener releases the streams. The port can only be closed after that.
    connection.setDisconnectListener(() => void setTimeout(() => reader.releaseLock(), 100));
    const closing = Promise.all([connection.disconnect(), connection.disconnect()]);
    await later(5000);
    await closing;
    expect(port.readable).toBe(null);
    expect(() => connection.readable).toThrow('Readable is not accessible');
  });

  it('reports that its own port was unplugged, but ignores other ports', async () => {
    const [own, other] = [new FakePort(), new FakePort()];
    const onEnd = vi.fn();
    const { connection } = await createConnector(true).connect(own, {});
    await createConnector(true).connect(other, {});
    connection.setDisconnectListener(onEnd);
    other.unplug();
    await later(5000);
    expect(onEnd).not.toHaveBeenCalled();
    own.unplug();
    await later(5000);
    expect(onEnd).toHaveBeenCalledOnce();
  });

  it('if the same port is opened twice, the last call gets it', async () => {
    const port = new FakePort();
    const connector = createConnector(true);
    const first = connector.connect(port, {}).catch((error: Error) => error.message);
    const second = connector.connect(port, {});
    await later(5000);
    await first;
    expect((await second).connection.readable).toBe(port.readable);
  });

  it('opens the same port again, with other options', async () => {
    const port = new FakePort();
    const { connection } = await createConnector(true).connect(port, { baudRate: 9600 });
    const again = connection.reconnect();
    await later(5000);
    const changed = (await again).changeConnectOptions({ baudRate: 38400 });
    await later(5000);
    await changed;
    expect(port.openings.map(({ baudRate }) => baudRate)).toEqual([9600, 9600, 38400]);
  });
});

describe('search for the baud rate', () => {
  it('tries the given rate first and stops at the rate at which the instrument answers', async () => {
    const port = new FakePort();
    port.answerAt = 19200;
    port.answer = 'ERROR\r\n';
    const steps: string[] = [];
    const opening = createUartConnector(true).connect(port, {
      autoBaud: true,
      baudRate: 38400,
      cb: (rate, status, { current, of }) => void steps.push(`${rate} ${status} ${current}/${of}`),
    });
    await later(60_000);
    expect((await opening).connectOptions.baudRate).toBe(19200);
    expect(steps).toEqual([
      '38400 SCANNING 1/10',
      '38400 FAILED 1/10',
      '9600 SCANNING 2/10',
      '9600 FAILED 2/10',
      '19200 SCANNING 3/10',
      '19200 SUCCESS 0/0',
    ]);
  });

  it('fails if the instrument answers at no rate', async () => {
    const opening = createSerialConnector(true).connect(new FakePort(), { autoBaud: true });
    const failure = expect(opening).rejects.toThrow('Did not find any response for any baud rate');
    await later(200_000);
    await failure;
  });
});

describe('opening a busy port', () => {
  const busy = () => new DOMException('Failed to open serial port.', 'NetworkError');

  it('is repeated until the port is free', async () => {
    const port = new FakePort();
    port.openFailures.push(busy(), busy());
    const opening = createSerialConnector(true).connect(port, {});
    await later(300);
    await opening;
    expect(port.openings).toHaveLength(1);
  });

  it('fails after 15 attempts and 21.1 seconds', async () => {
    const port = new FakePort();
    port.openFailures.push(...Array.from({ length: 20 }, busy));
    const start = Date.now();
    const end = createSerialConnector(true)
      .connect(port, {})
      .catch(() => Date.now() - start);
    await later(30_000);
    expect(await end).toBe(21_100);
    expect(port.openFailures).toHaveLength(5);
  });

  it('ends when the user disconnects, and does not resume when another port is opened', async () => {
    const port = new FakePort();
    port.openFailures.push(busy());
    const connector = createSerialConnector(true);
    const opening = expect(connector.connect(port, {})).rejects.toThrow('Failed to open port');
    await later(10);
    await connector.disconnect();
    const next = connector.connect(new FakePort(), {});
    await later(1000);
    await opening;
    await next;
    expect(port.openings).toHaveLength(0);
  });
});

describe('identifying the device at the other end', () => {
  it.each([
    ['a text', ['noise ERR', 'OR'], 'qv3hs'],
    ['the start-up banner', ['KORVEL AS\r\n'], 'qv3hs'],
    ['an acknowledgement in two pieces', ['\x06', '\x06'], 'ostrima'],
    ['a refusal in bytes', ['\x0f\x0f'], 'ostrima'],
    ['a line that is almost silent', ['a', 'b', '', '', '', ''], 'unknown'],
    ['silence', [], 'unknown'],
  ])('recognizes %s', async (_what, pieces, devicePlatform) => {
    const reader = new ReadableStream<Uint8Array>({
      start: (controller) => pieces.forEach((piece) => controller.enqueue(bytesOf(piece))),
    }).getReader();
    const identity = identifyPlatform(reader, new WritableStream<Uint8Array>().getWriter());
    await later(12_000);
    expect(await identity).toEqual({ devicePlatform });
  });
});
