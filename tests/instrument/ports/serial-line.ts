import { execFile, spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { Link } from './link';
import { TcpPort } from './tcp-port';

/** A program sets the baud rate right after opening the port, so the rate is read a moment later. */
const READ_RATE = 'sleep 0.02; stty -F "$0" speed';

/**
 * Creates a new pseudo-terminal for each program that opens the port, until our end of the standard input
 * closes. That happens even if this process is killed, so nothing is left behind.
 */
const SCRIPT = `
  (while :; do socat -t 0 -d -d "$1" "$2"; sleep 0.02; done) &
  read -r _
  rm -rf "$0"
  kill 0`;

/**
 * A serial port with a path, created by `socat`: a pseudo-terminal that is connected to one of our sockets.
 * The socket opens and closes together with the port, so the next program receives no old data.
 */
export class SerialLine {
  readonly path: string;
  private readonly socket: TcpPort;
  private terminal: ChildProcess | null = null;

  private constructor(
    private readonly folder: string,
    private readonly baudRate: number,
    public onLink: (link: Link) => void,
  ) {
    this.path = path.join(folder, 'talvane');
    this.socket = new TcpPort('serial', '127.0.0.1', 0, (link) =>
      this.onLink(rated(link, this.hasRightRate())),
    );
  }

  static async open(baudRate: number, onLink: (link: Link) => void): Promise<SerialLine> {
    const line = new SerialLine(await mkdtemp(path.join(tmpdir(), 'talvane-serial-')), baudRate, onLink);
    await line.socket.open();
    try {
      await line.attach();
    } catch (error) {
      await line.close();
      throw error;
    }
    return line;
  }

  async close(): Promise<void> {
    const { terminal } = this;
    if (terminal?.exitCode === null && terminal.signalCode === null) {
      const gone = once(terminal, 'exit');
      terminal.stdin?.end();
      await gone;
    }
    await this.socket.close();
  }

  private async attach(): Promise<void> {
    const terminalAddress = `PTY,link=${this.path},raw,echo=0,b${this.baudRate},wait-slave,pty-interval=0.01`;
    const socket = `TCP:127.0.0.1:${this.socket.port},nodelay`;
    const terminal = spawn('sh', ['-c', SCRIPT, this.folder, terminalAddress, socket], {
      detached: true, // creates a process group, which the last line of the script ends
      stdio: ['pipe', 'ignore', 'pipe'],
    });
    this.terminal = terminal;
    await new Promise<void>((resolve, reject) => {
      const fail = () => reject(new Error('A serial line needs the program socat'));
      terminal.on('error', fail); // Windows has no shell of this kind
      terminal.stderr.on('data', (text: Buffer) => {
        if (text.includes('PTY is')) resolve();
        if (text.includes('not found')) fail();
      });
    });
    // `socat` reports its terminal before the path exists.
    while (!existsSync(this.path)) await setTimeout(1);
  }

  /** If the rate can't be read, because one user has exclusive access to the port, the rate counts as right. */
  private async hasRightRate(): Promise<boolean> {
    const rate = await new Promise<string>((resolve) =>
      execFile('sh', ['-c', READ_RATE, this.path], (error, output) => resolve(error ? '' : output.trim())),
    );
    return rate === '' || rate === String(this.baudRate);
  }
}

/**
 * Holds all data back until the rate is known. At a wrong rate, the instrument understands nothing, and the
 * client receives garbage.
 */
function rated(link: Link, hasRightRate: Promise<boolean>): Link {
  const early: Uint8Array[] = [];
  let isRight: boolean | null = null;
  const pass = (bytes: Uint8Array) => link.write(isRight ? bytes : bytes.map((byte) => (byte << 1) ^ 0xe3));
  void hasRightRate.then((answer) => {
    isRight = answer;
    early.splice(0).forEach(pass);
  });
  return {
    kind: link.kind,
    get waiting() {
      return link.waiting;
    },
    write: (bytes) => (isRight === null ? early.push(bytes) : pass(bytes)),
    close: () => void hasRightRate.then(() => link.close()),
    onData: (listener) =>
      link.onData((bytes) => {
        void hasRightRate.then((answer) => {
          if (answer) listener(bytes);
        });
      }),
    onClose: (listener) => link.onClose(listener),
  };
}
