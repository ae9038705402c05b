/*
 * Drives a simulated instrument over network connections and a serial line, and checks its replies
 * and state. `start` replaces the shared `instrument` and returns a connected `Client`, whose
 * buffer lets a test wait for a certain end of a reply. Sockets and file handles are collected in
 * shared lists, which the hook after each test empties before it stops the instrument. One test
 * does without the network and passes `Settings` straight to `recordDive`.
 */
import { once } from 'node:events';
import { open, type FileHandle } from 'node:fs/promises';
import { connect, type Socket } from 'node:net';
import { crc32 } from 'node:zlib';
import { afterEach, describe, expect, it } from 'vitest';
import { joinBytes, uint32, wrapped } from './bytes';
import { recordDive } from './dive/record-dive';
import { parseFirmwareVersion } from './firmware-version';
import { buildFirmwareImage, startInstrument, type Instrument, type InstrumentOptions } from './index';
import { Settings } from './settings';

/** A client that only sends and receives bytes. */
class Client {
  private received = Buffer.alloc(0);
  /**
   * Replaced by `until` while it waits. Until then it does nothing, so early data is just
   * buffered.
   */
  private wake: () => void = () => undefined;
  readonly closed: Promise<unknown>;

  constructor(readonly socket: Socket) {
    // Registered at once, so that a close is not missed if it happens before a test awaits it.
    this.closed = once(socket, 'close');
    socket.on('data', (bytes) => {
      this.received = Buffer.concat([this.received, bytes]);
      this.wake();
    });
  }

  /** Waits for `end`, and returns the bytes received up to and including it. */
  async until(end: string): Promise<Buffer> {
    // Searches before it waits, because the end may have arrived with earlier data. Nothing is
    // awaited between the search and the new `wake`, so no data can slip in unnoticed. Bytes after
    // the end stay buffered for the next call.
    for (;;) {
      const at = this.received.indexOf(end, 0, 'latin1');
      if (at >= 0) {
        const part = this.received.subarray(0, at + end.length);
        this.received = this.received.subarray(at + end.length);
        return part;
      }
      await new Promise<void>((resolve) => (this.wake = resolve));
    }
  }

  /**
   * `line` may hold several commands separated by line ends. `end` must then cover the last reply,
   * or the later replies stay in the buffer and are taken for the answer to the next question.
   */
  async ask(line: string, end = 'OK\r\n'): Promise<string> {
    this.socket.write(`${line}\r\n`);
    return (await this.until(end)).toString('latin1');
  }

  get rest(): Buffer {
    return this.received;
  }
}

let instrument: Instrument;
const handles: FileHandle[] = [];
const sockets: Socket[] = [];

/**
 * The default port is read at each call, so it belongs to the instrument that runs now. The socket
 * is listed before it connects, so that a failed attempt is cleaned up too.
 */
async function client(port = instrument.port): Promise<Client> {
  const socket = connect(port, '127.0.0.1');
  sockets.push(socket);
  await once(socket, 'connect');
  return new Client(socket);
}

/**
 * Without a login, tests can send commands at once. A test that needs one overrides it through
 * `options`.
 */
async function start(options: InstrumentOptions = {}): Promise<Client> {
  instrument = await startInstrument({ login: null, ...options });
  return client();
}

afterEach(async () => {
  // `splice(0)` returns all entries and empties the list, so the next test starts with none.
  sockets.splice(0).forEach((socket) => socket.destroy());
  await Promise.all(handles.splice(0).map((handle) => handle.close()));
  await instrument.stop();
});

describe('the simulated instrument', () => {
  it('asks for the login until it is correct', async () => {
    const wire = await start({ login: 'word:secret' });
    expect(await wire.ask('', 'password:\r\n')).toContain('Please enter password');
    await wire.ask('word\r\nwrong', 'password:\r\n');
    await wire.ask('word\r\nsecret');
    expect(await wire.ask('ID')).toBe('"Talvane1000",300000\r\nOK\r\n');
    // The three login attempts left no trace in the list of commands.
    expect(instrument.commands).toEqual(['ID']);
  });

  // The expected answer is also the end that `ask` waits for. Extra bytes before it fail the
  // comparison, but a wrong answer shows up as a timeout.
  it.each([
    ['GETBT,PL,MODE', '0,"AUTO"\r\nOK\r\n'],
    ['GETALTILIM,PL,DS', "([-20;0];-100),('OFF';'ON';'CMD';'DATA')\r\nOK\r\n"],
    ['$PKRV,GETALTI,PL*45', '$PKRV,GETALTI,PL=0*48\r\n$PKRV,OK*37\r\n'],
    ['SETETH,PASSWORD="Mixed@Case,1"\r\nGETETH,PASSWORD', 'OK\r\n"Mixed@Case,1"\r\nOK\r\n'],
    ['SETBT,MODE="NORMAL",PL=-50\r\nGETBT,MODE', 'ERROR\r\n"AUTO"\r\nOK\r\n'],
    ['SETBT,PL=-50\r\nGETERROR,LIM', 'ERROR\r\n"([-20;0];-100)"\r\nOK\r\n'],
    ['SETAHRS,FREQ=20\r\nRESTORE,CONFIG\r\nGETAHRS,FREQ', 'OK\r\nOK\r\n10\r\nOK\r\n'],
    ['SETAHRS,FREQ=20\r\nSAVE,MISSION\r\nRESTORE\r\nGETAHRS,FREQ', 'OK\r\nOK\r\nOK\r\n10\r\nOK\r\n'],
    [
      'SETBT,MODE="CRAWLER"\r\nSAVE,CONFIG\r\nGETMISSION,RANGE,BD\r\nRESTORE\r\nGETMISSION,RANGE,BD',
      'OK\r\nOK\r\n5,0.2\r\nOK\r\nOK\r\n50,0.1\r\nOK\r\n',
    ],
    ['SETMISSION,RANGE=20\r\nSETBT,MODE="FAST_ACQ"\r\nGETMISSION,RANGE', 'OK\r\nOK\r\n50\r\nOK\r\n'],
    ['STOP', 'ERROR\r\n'],
  ])('answers %j', async (lines, answer) => {
    const wire = await start();
    expect(await wire.ask(lines, answer)).toBe(answer);
  });

  it('supports what its firmware supports', async () => {
    const wire = await start({ firmware: '4.2' });
    expect(await wire.ask('GETBT')).toBe('"AUTO",5,"ON",0,"MAX","ON",180\r\nOK\r\n');
    // An error reply has no "OK", so these questions wait for the first line end instead.
    expect(await wire.ask('GETUSBL', '\r\n')).toBe('ERROR\r\n');
    expect(await wire.ask('SETBT,VR=7', '\r\n')).toBe('ERROR\r\n');
  });

  it('measures at the configured rates, and sends to the configured ports', async () => {
    const wire = await start({ manualTime: new Date('2024-05-06T07:08:09Z') });
    const data = await client(instrument.dataPort);
    // Switched off so that their records don't mix with those of AHRS on the data port.
    for (const group of ['NAV', 'IMU', 'MAG', 'FASTPRESSURE', 'BT', 'ALTI', 'CURPROF', 'ADCP']) {
      await wire.ask(`SET${group},DS="OFF"`);
    }
    await wire.ask('SETAHRS,FREQ=5,DS="DATA"');
    await wire.ask('START');
    instrument.advance(2000);
    await wire.ask('STOP');
    // In latin1 each byte is one character, so the three marker bytes can be searched as text. The
    // text splits into one more piece than there are markers, hence the - 1.
    const ahrsRecords = data.rest.toString('latin1').split('\xa5\x0a\xd2').length - 1;
    // 2000 ms at 5 per second make 10 records, and the one at time 0 makes 11.
    expect(ahrsRecords).toBe(11); // one of them at the very start
    expect(wire.rest.length).toBe(0);
    // The start is 07:08:09 UTC of the manual time in seconds, and the end is 2 seconds later.
    expect(instrument.talvane.recorder.files[0]).toMatchObject({ start: 1714979289, end: 1714979291 });
  });

  it('sends the records of every group that has a data stream', () => {
    const settings = new Settings(parseFirmwareVersion('5.0'));
    const sent = new Set<unknown>();
    // Byte 2 of a record is its type, which is compared with the `DF` values of the settings. A
    // failure lists the types that were never sent.
    recordDive({ settings, serialNumber: 1, start: 0, seconds: 3 }, (record) => sent.add(record[2]));
    const named = settings.keywords.flatMap((keyword) => settings.value(keyword, 'DF') ?? []);
    expect(named.filter((id) => !sent.has(id))).toEqual([]);
  });

  it('sends a part of a recording with its checksum', async () => {
    const wire = await start({ files: 1 });
    const { sensor } = instrument.talvane.recorder.files[0]!;
    // SA=1000 and LEN=2000 in the command below select bytes 1000 up to, but not including, 3000.
    const part = sensor.subarray(1000, 3000);
    const checksum = crc32(part).toString(16).toUpperCase().padStart(8, '0');
    const expected = Buffer.concat([Buffer.from('2000\r\n'), part, Buffer.from(`\r\n${checksum}\r\nOK\r\n`)]);
    wire.socket.write('DOWNLOAD,FID=1,SA=1000,LEN=2000,SRC=0,CRC=1\r\n');
    // Waits for the checksum as well, since the data itself may contain "OK" and a line end.
    expect(await wire.until(`${checksum}\r\nOK\r\n`)).toEqual(expected);
  });

  it('accepts firmware, runs it on trial, and returns to the old version without a confirmation', async () => {
    const wire = await start({ restartMs: 1 });
    const image = buildFirmwareImage('5.1.0-7', 5000);
    await wire.ask('UPLOAD', 'ACK\r\n');
    // The length and the image are right, but 1 stands where the checksum belongs, so the upload
    // must fail. The same image is then accepted through `wrapped`.
    wire.socket.write(joinBytes([uint32(image.length), image, uint32(1)]));
    await wire.until('FAIL\r\n');
    await wire.ask('UPLOAD', 'ACK\r\n');
    wire.socket.write(wrapped(image));
    await wire.until('OK\r\n');
    expect(await wire.ask('FWUPDATE')).toBe('ACK\r\nOK\r\n');
    await wire.closed;
    expect(instrument.talvane.firmware.running).toMatchObject({ minor: 1, build: 7 });
    // Nothing confirms the new firmware before this second restart, so `fallBack` restores
    // 5.0.0-123.
    const again = await reconnect();
    await again.ask('REBOOT');
    await again.closed;
    expect(instrument.talvane.firmware.running).toMatchObject({ minor: 0, build: 123 });
  });

  it('simulates the chosen faults', async () => {
    const wire = await start();
    const { faults } = instrument;
    faults.pieceSize = 1;
    faults.reply({ command: 'GETBT', answer: 'CRITICAL SYSTEM ERROR', times: 1 });
    expect(await wire.ask('GETBT', '\r\n')).toBe('CRITICAL SYSTEM ERROR\r\n');
    // The prepared answer was used up by the first GETBT, so this one gets the normal reply.
    expect(await wire.ask('GETBT,PL')).toBe('0\r\nOK\r\n');
    faults.reply({ command: 'ID', cutAfterBytes: 5 });
    wire.socket.write('ID\r\n');
    await wire.closed;
    // The cut reply is five bytes long, counting the quotation mark.
    expect(wire.rest.toString()).toBe('"Talv');
    faults.clear();
    faults.tooManyConnections = true;
    const refused = await client();
    await refused.until('Too many connections\r\n');
    await refused.closed;
  });

  it('also has a serial line, where it sends a boot message after a restart', async () => {
    await start({ serial: true, restartMs: 1 });
    const line = await open(instrument.serialPath, 'r+');
    handles.push(line);
    await line.write('@@@@@@S7Y%!D');
    // A read may return just a part of the text, so pieces are joined until the end fits. The 256
    // byte buffer starts as zeros, and removing these leaves the bytes that were read.
    const read = async (end: string) => {
      let text = '';
      while (!text.endsWith(end))
        text += (await line.read(Buffer.alloc(256), 0, 256, null)).buffer.toString().replaceAll('\0', '');
      return text;
    };
    expect(await read('OK\r\n')).toBe('OK\r\n');
    await line.write('REBOOT\r\n');
    expect(await read('Version 5.0.0-123\r\n')).toContain('KORVEL AS\r\nKorvel Talvane1000\r\n');
  });
});

/** The ports open again shortly after the connections have closed. */
async function reconnect(): Promise<Client> {
  // `once` rejects when the socket reports an error, so a refused connection leads to another
  // attempt. `setImmediate` lets the event loop turn in between, which the instrument in this same
  // process needs to open its ports.
  for (;;) {
    try {
      return await client();
    } catch {
      await new Promise(setImmediate);
    }
  }
}
