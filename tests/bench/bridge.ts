// Transfers data and short messages between a socket and the page: through the bridge and, for comparison,
// over a bare WebSocket between the same two processes.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { createServer as createTcpServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { WebSocketServer, type WebSocket as NodeWebSocket } from 'ws';
import { AccessGuard } from '../../src/host/access';
import { serveBridge } from '../../src/host/bridge';
import { DevtoolsPipe } from '../../src/host/devtools-pipe';
import { servePage } from '../../src/host/server';
import { report } from './report';
import { bundleForPage } from '../bundle';

const totalBytes = 100_000_000;
const tripBlocks = 50;
/**
 * The system assigns a browser's threads to good or bad processor cores, and leaves them there. Several
 * browsers even this out.
 */
const browsers = 7;
const roundsPerBrowser = 3;

/** Runs in its own process, as an instrument does, and sends the data to each client. */
const peerProgram = `
  process.stdin.on('end', () => process.exit()).resume();
  const net = require('node:net');
  const chunk = Buffer.alloc(1_000_000, 7);
  const sender = net.createServer((socket) => {
    let left = ${totalBytes};
    const send = () => {
      while (left > 0) {
        const size = Math.min(left, chunk.length);
        left -= size;
        if (!socket.write(chunk.subarray(0, size))) return;
      }
      socket.end();
    };
    socket.on('drain', send).on('error', () => {});
    send();
  }).listen(0, '127.0.0.1');
  sender.on('listening', () => console.log(sender.address().port));`;

const filesFolder = mkdtempSync(path.join(tmpdir(), 'talvane-'));
mkdirSync(path.join(filesFolder, 'page'));
writeFileSync(path.join(filesFolder, 'page/index.html'), '<!doctype html><head></head>');
writeFileSync(path.join(filesFolder, 'bridge.js'), await bundleForPage('src/host/page/main.ts'));

const peer = spawn(process.execPath, ['-e', peerProgram], { stdio: ['pipe', 'pipe', 'inherit'] });
const senderPort = Number((await once(peer.stdout, 'data'))[0]);

// Short messages are echoed by this process in both cases. With a third process, the result would depend on
// the load of the machine.
const echo = createTcpServer((socket) => socket.setNoDelay(true).pipe(socket)).listen(0, '127.0.0.1');
await once(echo, 'listening');
const echoPort = (echo.address() as AddressInfo).port;

const bare = new WebSocketServer({ port: 0, host: '127.0.0.1', perMessageDeflate: false });
bare.on('connection', (socket, request) => {
  if (request.url === '/echo') socket.on('message', (data) => socket.send(data));
  else void sendAll(socket);
});
async function sendAll(socket: NodeWebSocket): Promise<void> {
  const chunk = Buffer.alloc(32768, 7); // the size that Chromium receives fastest
  for (let left = totalBytes; left > 0; left -= chunk.length) {
    const sent = new Promise((resolve) => socket.send(chunk.subarray(0, left), resolve));
    if (socket.bufferedAmount > 4_000_000) await sent;
  }
}
await once(bare, 'listening');
const barePort = (bare.address() as AddressInfo).port;

const server = createServer();
await once(server.listen(0, '127.0.0.1'), 'listening');
const guard = new AccessGuard(`localhost:${(server.address() as AddressInfo).port}`);
const description = {
  facts: { hasSystemFrame: true, hasOwnWindow: true, canRefuseToClose: true, isMacOs: false },
  os: { platform: '', name: '', release: '', architecture: '' },
};
servePage(server, {
  guard,
  filesFolder,
  description,
  serveBridge: (socket, connection) => serveBridge(socket, { connection }),
});

let page = await openPage();
const transfers = { bare: [] as number[], bridge: [] as number[] };
const trips = { bare: [] as number[], bridge: [] as number[] };
for (let browser = 0; browser < browsers; browser += 1) {
  // Both ways take turns, so that other programs slow both of them down.
  for (let round = 0; round < roundsPerBrowser; round += 1) {
    transfers.bare.push(await receiveBare());
    transfers.bridge.push(await receiveThroughBridge());
  }
  const { bare, bridge } = await measureTrips();
  trips.bare.push(...bare);
  trips.bridge.push(...bridge);
  await page.close();
  page = await openPage();
}
console.log(`bare ${speed(median(transfers.bare))}, bridge ${speed(median(transfers.bridge))}`);
const share = (median(transfers.bare) / median(transfers.bridge)) * 100;
report('bridge throughput, share of a bare WebSocket', share, '%', { atLeast: 90 });
console.log(`bare ${microseconds(median(trips.bare))}, bridge ${microseconds(median(trips.bridge))}`);
const factor = median(trips.bridge) / median(trips.bare);
report('bridge round trip, compared with a bare WebSocket', factor, 'times', { atMost: 1.5 });

const memoryBefore = process.memoryUsage().rss;
let maxMemory = memoryBefore;
const sampler = setInterval(() => (maxMemory = Math.max(maxMemory, process.memoryUsage().rss)), 20);
await receiveThroughBridge(1);
clearInterval(sampler);
const growth = (maxMemory - memoryBefore) / 1e6;
report('host memory growth while the page reads slowly', growth, 'MB of 100 sent', { atMost: 40 });

await page.close();
peer.kill();
rmSync(filesFolder, { recursive: true, force: true, maxRetries: 5 });
process.exit();

/**
 * Uses the browser's own remote control. Playwright would observe every message of the page, and so change
 * the result.
 */
async function openPage() {
  const program = process.env.TALVANE_BROWSER!;
  const isRoot = process.getuid?.() === 0; // Chromium's sandbox doesn't work for root
  const options = ['--headless=new', '--remote-debugging-pipe', ...(isRoot ? ['--no-sandbox'] : [])];
  const browser = spawn(program, [...options, `--user-data-dir=${filesFolder}/profile`], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
  });
  const devtools = new DevtoolsPipe(browser.stdio[3] as Writable, browser.stdio[4] as Readable);
  const { targetId } = await devtools.send<{ targetId: string }>('Target.createTarget', {
    url: 'about:blank',
  });
  const attached = { targetId, flatten: true };
  const { sessionId } = await devtools.send<{ sessionId: string }>('Target.attachToTarget', attached);
  await devtools.send('Page.setBypassCSP', { enabled: true }, sessionId);
  const cookies = [{ ...guard.cookie, url: guard.origin }];
  await devtools.send('Storage.setCookies', { cookies });
  await devtools.send('Page.navigate', { url: guard.origin }, sessionId);

  async function run<Value, Argument>(
    program: (argument: Argument) => Promise<Value>,
    argument?: Argument,
  ): Promise<Value> {
    const expression = `(${program})(${JSON.stringify(argument)})`;
    const evaluation = { expression, awaitPromise: true, returnByValue: true };
    type Answer = { result: { value: Value }; exceptionDetails?: object };
    const answer = await devtools.send<Answer>('Runtime.evaluate', evaluation, sessionId);
    if (answer.exceptionDetails) throw new Error(JSON.stringify(answer.exceptionDetails));
    return answer.result.value;
  }

  async function close(): Promise<void> {
    const ended = once(browser, 'exit');
    void devtools.send('Browser.close');
    await ended;
  }

  while (!(await run(() => Promise.resolve('hostFacts' in globalThis))));
  return { run, close };
}

/** Returns the milliseconds from the first bytes to the last. */
function receiveBare(): Promise<number> {
  return page.run(
    ([port, total]) =>
      new Promise<number>((resolve) => {
        let start = 0;
        const socket = new WebSocket(`ws://127.0.0.1:${port}/`);
        socket.binaryType = 'arraybuffer';
        let received = 0;
        socket.onmessage = ({ data }) => {
          start ||= performance.now();
          received += data.byteLength;
          if (received < total) return;
          socket.close();
          resolve(performance.now() - start);
        };
      }),
    [barePort, totalBytes],
  );
}

function receiveThroughBridge(workPerChunkMs = 0): Promise<number> {
  return page.run(
    ([port, total, workMs]) =>
      new Promise<number>((resolve) => {
        let start = 0;
        const socket = socketBridge!.tcpSocket.getSocket();
        let received = 0;
        socket.on('data', (chunk) => {
          start ||= performance.now();
          received += chunk.length;
          for (const end = performance.now() + workMs; performance.now() < end;);
          if (received === total) resolve(performance.now() - start);
        });
        socket.connect(port, '127.0.0.1');
      }),
    [senderPort, totalBytes, workPerChunkMs],
  );
}

function measureTrips(): Promise<{ bare: number[]; bridge: number[] }> {
  return page.run(
    async ([barePort, echoPort, count]) => {
      let answered = () => {};
      const bare = new WebSocket(`ws://127.0.0.1:${barePort}/echo`);
      bare.binaryType = 'arraybuffer';
      bare.onmessage = () => answered();
      await new Promise((resolve) => (bare.onopen = resolve));
      const bridge = socketBridge!.tcpSocket.getSocket();
      bridge.on('data', () => answered());
      await new Promise<void>((resolve) => bridge.connect(echoPort, '127.0.0.1', resolve));

      // A browser's clock is too coarse for a single round trip.
      const tripsPerBlock = 20;
      const measure = async (send: () => void) => {
        const start = performance.now();
        for (let trip = 0; trip < tripsPerBlock; trip += 1) {
          const answer = new Promise<void>((resolve) => (answered = resolve));
          send();
          await answer;
        }
        return (performance.now() - start) / tripsPerBlock;
      };
      const trips = { bare: [] as number[], bridge: [] as number[] };
      for (let index = 0; index < count; index += 1) {
        trips.bare.push(await measure(() => bare.send(new Uint8Array(16))));
        trips.bridge.push(await measure(() => bridge.write(new Uint8Array(16))));
      }
      return trips;
    },
    [barePort, echoPort, tripBlocks],
  );
}

function speed(milliseconds: number): string {
  return `${(totalBytes / 1000 / milliseconds).toFixed(0)} MB/s`;
}

function median(values: number[]): number {
  return values.toSorted((first, second) => first - second)[Math.floor(values.length / 2)];
}

function microseconds(milliseconds: number): string {
  return `${(milliseconds * 1000).toFixed(0)} µs`;
}
