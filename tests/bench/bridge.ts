// Bytes and short messages between a socket and the page: through the bridge, and over a bare WebSocket between
// the same two processes.
import { chromium, type Page } from '@playwright/test';
import { buildSync } from 'esbuild';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { createServer as createTcpServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { WebSocketServer } from 'ws';
import { AccessGuard } from '../../src/host/access';
import { serveBridge } from '../../src/host/bridge';
import { servePage } from '../../src/host/server';

const totalBytes = 50_000_000;
const rounds = 9;
const messages = 500;

/** A process of its own, as an instrument is: it sends the bytes to who connects. */
const peerProgram = `
  process.stdin.on('end', () => process.exit()).resume();
  const net = require('node:net');
  const chunk = Buffer.alloc(65536, 7);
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
buildSync({
  entryPoints: ['src/host/page/main.ts'],
  bundle: true,
  outfile: path.join(filesFolder, 'bridge.js'),
});

const peer = spawn(process.execPath, ['-e', peerProgram], { stdio: ['pipe', 'pipe', 'inherit'] });
const senderPort = Number((await once(peer.stdout, 'data'))[0]);

// Short messages come back from this process on both roads: a third one would measure the machine's load.
const echo = createTcpServer((socket) => socket.setNoDelay(true).pipe(socket)).listen(0, '127.0.0.1');
await once(echo, 'listening');
const echoPort = (echo.address() as AddressInfo).port;

const bare = new WebSocketServer({ port: 0, host: '127.0.0.1', perMessageDeflate: false });
bare.on('connection', async (socket, request) => {
  if (request.url === '/echo') return socket.on('message', (data) => socket.send(data));
  const chunk = Buffer.alloc(32768, 7); // the size that Chromium takes fastest
  for (let left = totalBytes; left > 0; left -= chunk.length) {
    const sent = new Promise((resolve) => socket.send(chunk.subarray(0, left), resolve));
    if (socket.bufferedAmount > 4_000_000) await sent;
  }
});
await once(bare, 'listening');
const barePort = (bare.address() as AddressInfo).port;

const server = createServer();
await once(server.listen(0, '127.0.0.1'), 'listening');
const guard = new AccessGuard(`localhost:${(server.address() as AddressInfo).port}`);
const description = {
  facts: { hasSystemFrame: true, canRefuseToClose: true, isMacOs: false },
  os: { platform: '', name: '', release: '', architecture: '' },
};
servePage(server, { guard, filesFolder, description, serveBridge });

const browser = await chromium.launch({ executablePath: process.env.TALVANE_BROWSER ?? '/usr/bin/chromium' });
const page = await browser.newPage({ bypassCSP: true });
await page.goto(`${guard.origin}/?key=${guard.key}`);

const ratios: number[] = [];
for (let round = 0; round < rounds; round += 1) {
  const bareTime = await receiveBare(page);
  const bridgeTime = await receiveThroughBridge(page);
  ratios.push(bareTime / bridgeTime);
  console.log(`bare ${speed(bareTime)}, bridge ${speed(bridgeTime)}`);
}
report(
  'bridge throughput, share of a bare WebSocket',
  median(ratios) * 100,
  '%',
  (share) => share >= 90,
  '>= 90',
);

const tripRatios: number[] = [];
for (let round = 0; round < rounds; round += 1) {
  const bareTrip = await echoBare(page);
  const bridgeTrip = await echoThroughBridge(page);
  tripRatios.push(bridgeTrip / bareTrip);
  console.log(`bare ${(bareTrip * 1000).toFixed(0)} µs, bridge ${(bridgeTrip * 1000).toFixed(0)} µs`);
}
report(
  'bridge round trip, times a bare WebSocket’s',
  median(tripRatios),
  '',
  (times) => times <= 1.5,
  '<= 1.5',
);

const memoryBefore = process.memoryUsage().rss;
let mostMemory = memoryBefore;
const sampler = setInterval(() => (mostMemory = Math.max(mostMemory, process.memoryUsage().rss)), 20);
await receiveThroughBridge(page, 5);
clearInterval(sampler);
const growth = (mostMemory - memoryBefore) / 1e6;
report(
  'host memory growth while the page reads slowly',
  growth,
  'MB',
  (size) => size <= 25,
  '<= 25 of 50 sent',
);

await browser.close();
peer.kill();
rmSync(filesFolder, { recursive: true });
process.exit();

function receiveBare(page: Page): Promise<number> {
  return page.evaluate(
    ([port, total]) =>
      new Promise<number>((resolve) => {
        const start = performance.now();
        const socket = new WebSocket(`ws://127.0.0.1:${port}/`);
        socket.binaryType = 'arraybuffer';
        let received = 0;
        socket.onmessage = ({ data }) => {
          received += data.byteLength;
          if (received < total) return;
          socket.close();
          resolve(performance.now() - start);
        };
      }),
    [barePort, totalBytes],
  );
}

function receiveThroughBridge(page: Page, workPerChunkMs = 0): Promise<number> {
  return page.evaluate(
    ([port, total, workMs]) =>
      new Promise<number>((resolve) => {
        const start = performance.now();
        const socket = socketBridge!.tcpSocket.getSocket();
        let received = 0;
        socket.on('data', (chunk) => {
          received += chunk.length;
          for (const end = performance.now() + workMs; performance.now() < end;);
          if (received === total) resolve(performance.now() - start);
        });
        socket.connect(port, '127.0.0.1');
      }),
    [senderPort, totalBytes, workPerChunkMs],
  );
}

function echoBare(page: Page): Promise<number> {
  return page.evaluate(
    async ([port, count]) => {
      const socket = new WebSocket(`ws://127.0.0.1:${port}/echo`);
      socket.binaryType = 'arraybuffer';
      await new Promise((resolve) => (socket.onopen = resolve));
      const start = performance.now();
      for (let index = 0; index < count; index += 1) {
        const answer = new Promise((resolve) => (socket.onmessage = resolve));
        socket.send(new Uint8Array(16));
        await answer;
      }
      socket.close();
      return (performance.now() - start) / count;
    },
    [barePort, messages],
  );
}

function echoThroughBridge(page: Page): Promise<number> {
  return page.evaluate(
    async ([port, count]) => {
      const socket = socketBridge!.tcpSocket.getSocket();
      await new Promise<void>((resolve) => socket.connect(port, '127.0.0.1', resolve));
      let answered = () => {};
      socket.on('data', () => answered());
      const start = performance.now();
      for (let index = 0; index < count; index += 1) {
        const answer = new Promise<void>((resolve) => (answered = resolve));
        socket.write(new Uint8Array(16));
        await answer;
      }
      socket.destroy();
      return (performance.now() - start) / count;
    },
    [echoPort, messages],
  );
}

function speed(milliseconds: number): string {
  return `${(totalBytes / 1000 / milliseconds).toFixed(0)} MB/s`;
}

function median(values: number[]): number {
  return values.toSorted((first, second) => first - second)[Math.floor(values.length / 2)];
}

function report(name: string, value: number, unit: string, isGood: (value: number) => boolean, goal: string) {
  console.log(`${name}: ${value.toFixed(2)} ${unit} (goal ${goal})`);
  if (!isGood(value)) process.exitCode = 1;
}
