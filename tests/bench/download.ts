// Downloads a recording of 1 GB from an instrument in its own process, through the bridge, to a file of a real page.
import { chromium, type Page } from '@playwright/test';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createInterface } from 'node:readline';
import { crc32 } from 'node:zlib';
import { WebSocketServer } from 'ws';
import { serveBridge } from '../../src/host/bridge';
import { LargeRecording } from '../instrument/large-recording';
import type { Bench } from './pages/download';
import { report } from './report';
import { bundleForPage } from '../bundle';

const megabyte = 1e6;
const size = 1000 * megabyte;
/** Bytes per second over a line of 100 Mbit/s. */
const slowRate = 12 * megabyte;
const slowLength = 60 * megabyte;
const rounds = 3;
const goals = { speed: 25, share: 85, memory: 200 };

const instrument = spawn(
  process.execPath,
  [
    'scripts/run-ts.mjs',
    'tests/instrument/main.ts',
    ...['--port', '0', '--data-port', '0', '--files', '0', '--large-file', String(size / megabyte)],
  ],
  { stdio: ['pipe', 'pipe', 'inherit'] },
);
const fault = (text: string) => instrument.stdin.write(`${text}\n`);

async function findPorts(): Promise<{ command: number; data: number }> {
  const [line] = await once(createInterface({ input: instrument.stdout }), 'line');
  const [command, data] = String(line).match(/\d+/g)!.map(Number);
  return { command: command!, data: data! };
}

async function openPage(): Promise<Page> {
  const host = createServer((_request, response) => response.setHeader('Content-Type', 'text/html').end());
  new WebSocketServer({ server: host }).on('connection', (socket, { socket: connection }) =>
    serveBridge(socket, { connection }),
  );
  await once(host.listen(0, '127.0.0.1'), 'listening');
  const program = await bundleForPage('tests/bench/pages/download.ts');
  const browser = await chromium.launch({ executablePath: process.env.TALVANE_BROWSER });
  const page = await browser.newPage();
  await page.goto(`http://127.0.0.1:${(host.address() as AddressInfo).port}`);
  await page.addScriptTag({ content: program });
  return page;
}

/**
 * Observes the process that runs the page, with a single program: starting a program for each value would
 * block the bridge.
 */
async function watchMemory(page: Page): Promise<{ first: number; peak: number }> {
  const session = await page.context().browser()!.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const ids = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => String(id));
  const ps = `ps -o rss= -p ${ids.join(',')}`; // fails when the browser has ended
  const script = `while sizes=$(${ps}); do echo "$sizes" | sort -n | tail -n 1; sleep 0.5; done`;
  const lines = createInterface({
    input: spawn('sh', ['-c', script], { stdio: ['pipe', 'pipe', 'inherit'] }).stdout,
  });
  const memory = { first: NaN, peak: 0 };
  lines.on('line', (line) => {
    const megabytes = (Number(line) * 1024) / megabyte;
    if (Number.isNaN(memory.first)) memory.first = megabytes;
    memory.peak = Math.max(memory.peak, megabytes);
  });
  await once(lines, 'line');
  return memory;
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!;

declare const bench: Bench;
let opened: Page | undefined;
try {
  const ports = await findPorts();
  const page = (opened = await openPage());
  await page.evaluate((found) => bench.connect(found), ports);
  const download = (length: number) =>
    page.evaluate(([part, whole]) => bench.download(part!, whole!), [length, size]);
  await download(slowLength); // warm up

  fault(`rate=${slowRate}`);
  const times = { plain: [] as number[], download: [] as number[] };
  for (let round = 0; round < rounds; round++) {
    times.plain.push(await page.evaluate((length) => bench.streamPlainly(length), slowLength));
    times.download.push(await download(slowLength));
  }
  const share = (median(times.plain) / median(times.download)) * 100;
  report('download at 12 MB/s, share of a plain stream', share, '%', { atLeast: goals.share });

  fault('clear');
  fault('damaged-parts=200');
  const memory = await watchMemory(page);
  const speed = size / megabyte / ((await download(size)) / 1000);
  report('download with damaged parts', speed, 'MB/s', { atLeast: goals.speed });
  const growth = memory.peak - memory.first;
  report('download, memory growth', growth, 'MB', { atMost: goals.memory });

  const recording = new LargeRecording(size);
  let checksum = 0;
  for (let at = 0; at < size; at += megabyte)
    checksum = crc32(recording.subarray(at, at + megabyte), checksum);
  const saved = await page.evaluate(() => bench.readChecksum());
  const isEqual = saved.length === size && saved.checksum === checksum;
  report('bytes that differ from the recording', isEqual ? 0 : NaN, 'bytes', { atMost: 0 });
} finally {
  await opened?.context().browser()?.close();
  instrument.kill(); // also ends the program that it runs
}
process.exit();
