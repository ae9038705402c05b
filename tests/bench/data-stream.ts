// Sends records at 5 MB/s, many times the rate of an instrument, from a socket through the bridge to the
// subscribers in a real page.
import { chromium, type CDPSession, type Page } from '@playwright/test';
import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import { createServer, type AddressInfo, type Server } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { WebSocketServer } from 'ws';
import { serveBridge } from '../../src/host/bridge';
import { recordDive } from '../instrument/dive/record-dive';
import { Instrument } from '../instrument/instrument';
import { report } from './report';
import { bundleForPage } from '../bundle';

const bytesPerSecond = 5_000_000;
const seconds = 10;
const sendIntervalMs = 20;
const maxShareOfCore = 0.25;

interface Piece {
  bytes: Buffer;
  records: number;
}

/** Whole records of a dive. Each piece contains what is sent at one time. */
function preparePieces(): Piece[] {
  const { talvane } = new Instrument({ manualTime: new Date('2024-06-12T09:30:00Z') });
  const pieces: Piece[] = [];
  let records: Uint8Array[] = [];
  let length = 0;
  recordDive({ settings: talvane.settings, serialNumber: 300000, start: 0, seconds: 600 }, (record) => {
    records.push(record);
    length += record.length;
    if (length < (bytesPerSecond * sendIntervalMs) / 1000) return;
    pieces.push({ bytes: Buffer.concat(records), records: records.length });
    records = [];
    length = 0;
  });
  return pieces;
}

async function listen(server: Server): Promise<number> {
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return (server.address() as AddressInfo).port;
}

/** Sends records at the set rate to the first client, and returns the number of records. */
async function stream(instrument: Server, pieces: Piece[], begin: Promise<unknown>): Promise<number> {
  const [socket] = await once(instrument, 'connection');
  await begin;
  const start = performance.now();
  let records = 0;
  let bytes = 0;
  for (let index = 0; bytes < bytesPerSecond * seconds; index++) {
    const piece = pieces[index % pieces.length]!;
    socket.write(piece.bytes);
    records += piece.records;
    bytes += piece.bytes.length;
    await sleep(Math.max(0, start + (bytes / bytesPerSecond) * 1000 - performance.now()));
  }
  return records;
}

async function openPage(address: string): Promise<Page> {
  const program = await bundleForPage('tests/bench/pages/data-stream.ts');
  const browser = await chromium.launch({ executablePath: process.env.TALVANE_BROWSER });
  const page = await browser.newPage();
  await page.goto(address);
  await page.addScriptTag({ content: program });
  return page;
}

/** Processor time that the page's thread has used so far, in seconds. */
async function busySeconds(session: CDPSession): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics');
  return metrics.find(({ name }) => name === 'TaskDuration')!.value;
}

/** Waits until no more records arrive, and returns their number. */
async function countArrived(page: Page): Promise<number> {
  let arrived = -1;
  for (let last = -2; arrived !== last; await sleep(1000)) {
    last = arrived;
    arrived = await page.evaluate(() => bench.countRecords());
  }
  return arrived;
}

const instrument = createServer();
const host = createHttpServer((_request, response) => response.setHeader('Content-Type', 'text/html').end());
new WebSocketServer({ server: host }).on('connection', (socket) => serveBridge(socket));
const instrumentPort = await listen(instrument);
const page = await openPage(`http://127.0.0.1:${await listen(host)}`);
try {
  let begin = () => {};
  const sending = stream(instrument, preparePieces(), new Promise<void>((resolve) => (begin = resolve)));
  await page.evaluate((port) => bench.connect(port), instrumentPort);
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });

  const before = await busySeconds(session);
  begin();
  const sent = await sending;
  const arrived = await countArrived(page);
  const share = ((await busySeconds(session)) - before) / seconds;

  report('records lost', Math.abs(sent - arrived), `of ${sent}`, { atMost: 0 });
  report("time of the page's thread", share, 'of a core', { atMost: maxShareOfCore });
} finally {
  await page.context().browser()?.close();
}
process.exit();
