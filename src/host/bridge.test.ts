/*
 * Exercises the page's socket and serial objects against real peers on this machine: a TCP server,
 * a UDP socket and a pair of pseudo-terminals made by `socat`, which must be installed. Before
 * each test, `connectBridge` supplies a new multiplexer, on which the tests create the page's
 * objects; `disconnect` ends the connection afterwards. Most tests register their listeners before
 * they trigger an event, since a promise created later would miss it and the test would hang.
 */
import { spawn, type ChildProcess } from 'node:child_process';
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { createServer, type AddressInfo, type Server, type Socket } from 'node:net';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { connectBridge } from '../../tests/bridge';
import type { SerialPortEntry, TcpSocket } from './bridge-types';
import { ChannelMultiplexer, type PageChannel } from './channel-multiplexer';
import { createDevSerialPortBridge } from './page/dev-serial-port';
import { createSerialService } from './page/serial';
import { createSocketBridge } from './page/sockets';

/**
 * The values step by 7, and each block of 256 bytes is shifted by one: index 0 gives 0, index 1
 * gives 7, index 256 gives 1. Swapped or missing blocks therefore show up in a comparison,
 * although the pattern repeats after 65,536 bytes.
 */
function bytesOf(length: number): Uint8Array {
  return Uint8Array.from({ length }, (_, index) => (index * 7 + (index >> 8)) & 255);
}

let multiplexer: ChannelMultiplexer;
let disconnect: () => void;
beforeEach(() => ({ multiplexer, disconnect } = connectBridge()));
// Also runs after the test that has already called `disconnect` itself, so a second call must do
// no harm.
afterEach(() => void disconnect());

describe('TCP sockets', () => {
  let server: Server;
  let peer: Promise<Socket>;
  let port: number;
  let socket: TcpSocket;

  beforeEach(async () => {
    server = createServer().listen(0, '127.0.0.1');
    // Port 0 lets the system choose a free port, which is known only once the server listens.
    await once(server, 'listening');
    port = (server.address() as AddressInfo).port;
    // Waits for one connection only. A test that connects twice must create this promise again.
    peer = once(server, 'connection').then(([accepted]) => accepted as Socket);
    socket = createSocketBridge(multiplexer).tcpSocket.getSocket();
  });
  afterEach(() => void server.close());

  // Never settles if the connection fails, since the completion is called only on success; the
  // test then times out.
  const connect = () => new Promise<void>((resolve) => socket.connect(port, '127.0.0.1', resolve));

  it('transfers data in both directions, complete and in order', async () => {
    await connect();
    const sent = bytesOf(9_000_000);
    void peer.then((accepted) => accepted.pipe(accepted));
    const written = new Promise((resolve) => socket.write(sent, resolve));
    const received: Uint8Array[] = [];
    let length = 0;
    await new Promise<void>((resolve) => {
      socket.on('data', (chunk) => {
        received.push(chunk);
        length += chunk.length;
        // With `>=`, surplus bytes end the wait and fail the comparison below, instead of leaving
        // the test hanging.
        if (length >= sent.length) resolve();
      });
    });
    expect(await written).toBeUndefined();
    expect(Buffer.compare(Buffer.concat(received), sent)).toBe(0);
  });

  it('slows the sender down while the page reads nothing, and loses no data', async () => {
    const total = 60_000_000;
    const chunk = bytesOf(100_000);
    let length = 0;
    await connect();
    socket.pause();
    socket.on('data', (bytes) => (length += bytes.length));
    const ended = new Promise<void>((resolve) => socket.on('end', resolve));
    const sender = await peer;
    // Ignores the result of `write`, so that Node queues whatever the connection does not accept
    // and `writableLength` shows how much is left.
    for (let sent = 0; sent < total; sent += chunk.length) sender.write(chunk);
    sender.end();

    // Some bytes are in the system's buffers and in the bridge's window. The sender still has the rest.
    let unsent = Infinity;
    // The left operand is read before the assignment on the right, so this compares the previous
    // poll with the current one. Two equal values, 100 ms apart, mean that the flow has stopped.
    await vi.waitUntil(() => unsent === (unsent = sender.writableLength), { interval: 100 });
    // More than 30 MB must still be with the sender: the bridge may not collect the data in its
    // own memory.
    expect(unsent).toBeGreaterThan(total / 2);
    expect(length).toBe(0);

    socket.resume();
    await ended;
    expect(length).toBe(total);
  });

  it('reports that the peer has ended the connection, and then fails to write', async () => {
    await connect();
    const events: string[] = [];
    for (const name of ['data', 'end', 'error'] as const) socket.on(name, () => events.push(name));
    const write = () => new Promise((resolve) => socket.write(bytesOf(3), resolve));
    // Writes from inside the "end" listener, before "close". The write further down covers the
    // time after "close". Both must report the error through their completion.
    const lastWrite = new Promise((resolve) => socket.on('end', () => resolve(write())));
    const closed = new Promise<void>((resolve) => socket.on('close', resolve));
    (await peer).end('bye');
    await closed;
    expect(events).toEqual(['data', 'end']);
    expect(await lastWrite).toBeInstanceOf(Error);
    expect(await write()).toBeInstanceOf(Error);
  });

  it('raises no events after it was destroyed, even if it was paused and the peer had disconnected', async () => {
    await connect();
    const events: string[] = [];
    for (const name of ['data', 'end'] as const) socket.on(name, () => events.push(name));
    const closed = new Promise<void>((resolve) => socket.on('close', resolve));
    socket.pause();
    (await peer).end('bye');
    // A paused socket raises no "end", so the test sends single bytes until a write fails. Only
    // then is it certain that the host has noticed the disconnection.
    await vi.waitUntil(
      async () => (await new Promise((resolve) => socket.write(bytesOf(1), resolve))) !== undefined,
    );
    socket.destroy();
    await closed;
    // Must not release the "data" and "end" that were held back during the pause.
    socket.resume();
    expect(events).toEqual([]);
  });

  it('delivers all data to a page that reads late, even if the peer has disconnected', async () => {
    await connect();
    const sender = await peer;
    let length = 0;
    const first = new Promise<void>((resolve) => {
      socket.on('data', (bytes) => {
        length += bytes.length;
        resolve();
      });
    });
    sender.write(bytesOf(50_000));
    // Proves that data is flowing before the pause, so the pause interrupts a running transfer.
    await first;
    socket.pause();
    // The last chunk that the host reads fills the window.
    sender.end(bytesOf(64 * 65_536)).resume();
    // The real connection is now gone while the page is still paused, so the remaining bytes can
    // come only from the bridge.
    await once(sender, 'close');
    const closed = new Promise<void>((resolve) => socket.on('close', resolve));
    socket.resume();
    // "close" has to come after the last data: the length is checked immediately, and must be
    // 50,000 + 4,194,304.
    await closed;
    expect(length).toBe(50_000 + 64 * 65_536);
  });

  it('closes the real connection when the page destroys the socket or disconnects', async () => {
    await connect();
    const firstEnd = once(await peer, 'close');
    socket.destroy();
    await firstEnd;

    peer = once(server, 'connection').then(([accepted]) => accepted as Socket);
    socket = createSocketBridge(multiplexer).tcpSocket.getSocket();
    await connect();
    const secondEnd = once(await peer, 'close');
    disconnect();
    await secondEnd;
  });

  // The ports are functions because the table is built before `beforeEach` has set `port`.
  it.each([
    ['a port without a server', () => port, 'ECONNREFUSED'],
    ['a port number out of range', () => 70000, 'ERR_SOCKET_BAD_PORT'],
  ])('reports %s as an error', async (_case, getPort, code) => {
    const refused = getPort();
    // Frees the port, so that the first case finds nobody listening there.
    server.close();
    const error = new Promise((resolve) => socket.on('error', resolve));
    const closed = new Promise<void>((resolve) => socket.on('close', resolve));
    socket.connect(refused, '127.0.0.1');
    expect(await error).toMatchObject({ code });
    await closed;
  });
});

it('continues after a message that it cannot handle', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  // The cast gets a name past the type check that no service has.
  multiplexer.open('no such service' as never);
  const socket = createSocketBridge(multiplexer).tcpSocket.getSocket();
  await new Promise((resolve) => {
    socket.on('error', resolve);
    // Port 70000 is invalid, so an error comes back without any network. Its arrival shows that
    // later messages are still handled.
    socket.connect(70000, '127.0.0.1');
  });
  // Exactly one: the unknown service is logged, while the invalid port is reported to the socket
  // only.
  expect(error).toHaveBeenCalledOnce();
  error.mockRestore();
});

it('releases the bytes that it has sent', async () => {
  // The flag affects only contexts created after it, hence the new context from which `gc` is
  // taken.
  setFlagsFromString('--expose_gc');
  const collectGarbage = runInNewContext('gc') as () => void;
  const channel = new ChannelMultiplexer(() => {}).open('tcp');
  // No variable may hold the array itself, or it could never be collected.
  const sent = new WeakRef(bytesOf(10));
  channel.send(sent.deref()!);
  // `deref` keeps its target alive until the current job ends, so the collection can succeed only
  // in a later poll.
  await vi.waitUntil(() => {
    collectGarbage();
    return !sent.deref();
  });
});

it('exchanges datagrams with a UDP peer', async () => {
  const peer = createSocket('udp4').bind(0, '127.0.0.1');
  await once(peer, 'listening');
  peer.on('message', (bytes, sender) => peer.send(bytes.reverse(), sender.port, sender.address));

  const socket = createSocketBridge(multiplexer).udpSocket.getSocket();
  await new Promise<void>((resolve) => socket.connect(peer.address().port, 'localhost', resolve));
  // Below the 65,507 bytes that a UDP datagram can carry over IPv4, so it must arrive as one
  // message.
  const datagram = bytesOf(50_000);
  const answer = new Promise((resolve) => {
    socket.on('message', (bytes, sender) => resolve([[...bytes], sender.address]));
  });
  socket.send(datagram);
  expect(await answer).toEqual([[...datagram].reverse(), '127.0.0.1']);

  socket.disconnect();
  expect(await new Promise((resolve) => socket.send(Uint8Array.of(1), resolve))).toBeInstanceOf(Error);
  peer.close();
});

describe('serial ports', () => {
  /** Paths of the two ends of one serial line. */
  let paths: string[];
  let cable: ChildProcess;
  let host: PageChannel<'host'>;

  beforeEach(async () => {
    // Creates two linked pseudo-terminals. `raw` and `echo=0` keep the terminal layer from
    // changing or returning bytes, and `-d -d` makes `socat` print the paths to stderr.
    cable = spawn('socat', ['-d', '-d', 'pty,raw,echo=0', 'pty,raw,echo=0'], {
      stdio: ['ignore', 'ignore', 'pipe'],
    });
    let output = '';
    cable.stderr!.on('data', (text) => (output += text));
    await vi.waitUntil(() => output.includes('starting data transfer loop'));
    paths = [...output.matchAll(/PTY is (\S+)/g)].map(([, path]) => path);
    vi.stubEnv('TALVANE_SERIAL_PORTS', paths.join(','));
    host = multiplexer.open('host');
  });
  afterEach(() => {
    vi.unstubAllEnvs();
    cable.kill();
  });

  // Replaces the previous handler, so only one call can wait at a time. Call it before the list
  // can arrive.
  const nextList = () =>
    new Promise<SerialPortEntry[]>((resolve) => {
      host.onMessage = (message) => message[0] === 'uart-list' && resolve(message[1]);
    });

  // The request stays pending until the choice is posted, so it is awaited last.
  async function choosePort(path: string) {
    const service = createSerialService(multiplexer);
    const request = service.requestPort();
    expect((await nextList()).map(({ portId }) => portId)).toContain(path);
    host.post(['uart-selected', path]);
    return { service, port: await request };
  }

  it('transfers data in both directions through the chosen port, and then frees the port', async () => {
    const { port: first } = await choosePort(paths[0]);
    const { port: second } = await choosePort(paths[1]);
    // The second round shows that closed ports can be opened again.
    for (let round = 0; round < 2; round += 1) {
      await Promise.all([first.open({ baudRate: 115200 }), second.open({ baudRate: 115200 })]);
      await expect(first.open({ baudRate: 9600 })).rejects.toThrow('The port is already open');
      const sent = bytesOf(20_000);
      const writer = first.writable!.getWriter();
      const written = writer.write(sent).then(() => writer.close());
      const reader = second.readable!.getReader();
      const received: number[] = [];
      while (received.length < sent.length) received.push(...(await reader.read()).value!);
      expect(received).toEqual([...sent]);
      await written;

      await expect(second.close()).rejects.toThrow(TypeError); // a reader still locks the stream
      // Cancelling alone keeps the lock; `close` succeeds only after `releaseLock`.
      await reader.cancel();
      reader.releaseLock();
      await Promise.all([first.close(), second.close()]);
      // Passes only if both are null: a remaining `readable` would itself be the result.
      expect(first.readable ?? second.writable).toBeNull();
    }
  });

  it('rejects a port request that a newer request replaces, or for which no port is chosen', async () => {
    const service = createSerialService(multiplexer);
    const requests = [service.requestPort(), service.requestPort(), service.requestPort()];
    const outcomes = Promise.allSettled(requests);
    await nextList();
    await nextList();
    await nextList();
    host.post(['uart-selected', paths[0]]);
    host.post(['uart-selected', paths[1]]);
    // The newest request wins, whichever list the choice was made from.
    expect((await outcomes).map(({ status }) => status)).toEqual(['rejected', 'rejected', 'fulfilled']);

    const replaced = service.requestPort();
    await nextList();
    const chosen = service.requestPort();
    // Chosen from the first request's list, before the second request has a list.
    host.post(['uart-selected', paths[0]]);
    await expect(replaced).rejects.toMatchObject({ name: 'NotFoundError' });
    expect((await chosen).getInfo()).toBeDefined();
    // Takes the list of the second request, so that it is not mistaken for that of the next one.
    await nextList();

    const refused = service.requestPort();
    await nextList();
    host.post(['uart-selected', '']);
    await expect(refused).rejects.toMatchObject({ name: 'NotFoundError' });
  });

  it('reports a device that was unplugged', async () => {
    const { service, port } = await choosePort(paths[0]);
    await port.open({ baudRate: 9600 });
    const disconnected = new Promise<Event>((resolve) => (service.ondisconnect = resolve));
    const reader = port.readable!.getReader();
    // Ending `socat` removes both terminals, which acts like pulling the plug.
    cable.kill();
    expect((await disconnected).target).toBe(port);
    await expect(reader.read()).rejects.toMatchObject({ name: 'NetworkError' });
    await expect(port.open({ baudRate: 9600 })).rejects.toThrow('Failed to open serial port');
  });

  it('reports a buffer overrun to the reader, and continues', async () => {
    const { port: sender } = await choosePort(paths[0]);
    const { port } = await choosePort(paths[1]);
    await Promise.all([sender.open({ baudRate: 9600 }), port.open({ baudRate: 9600, bufferSize: 1000 })]);
    const writer = sender.writable!.getWriter();
    const arrivals = vi.spyOn(multiplexer, 'receive');
    // Sends 10,000 zeros, ten times the receiver's buffer, while nobody reads.
    for (let round = 0; round < 20; round += 1) await writer.write(new Uint8Array(500));
    // A reader that started earlier might be fast enough to prevent the overrun.
    await vi.waitUntil(() => arrivals.mock.calls.some(([message]) => String(message).includes('overrun')));

    const errors: string[] = [];
    const readTo = async (last: number) => {
      // After an overrun, `readable` is a new stream, so the loop fetches it again.
      while (port.readable) {
        try {
          for await (const chunk of port.readable) if (chunk.at(-1) === last) return;
        } catch (error) {
          errors.push((error as Error).name);
          // Sent after each error as an end mark. If another overrun swallows it, that error sends
          // the next one.
          void writer.write(Uint8Array.of(last));
        }
      }
    };
    await readTo(42);
    // The number of overruns depends on timing, so only their name is checked, and that there was
    // at least one.
    expect(new Set(errors)).toEqual(new Set(['BufferOverrunError']));
  });

  it('reports a port that cannot be opened as an error of the developer port', async () => {
    const port = createDevSerialPortBridge(multiplexer).getSerialPort('/dev/no-such-port', '38400');
    // The port is returned before it is open, so a failure can arrive only as an event.
    const error = await new Promise<Error>((resolve) => port.on('error', resolve));
    expect(error.message).toContain('/dev/no-such-port');
  });
});
