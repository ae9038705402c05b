// A virtual desktop with a window manager. The application is started there in the same way as by a user.
import { chromium, type Page } from '@playwright/test';
import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { chmod, mkdtemp, readFile, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { failForErrors, withoutKeyStore } from './application';

interface DesktopOptions {
  /** Width and height in pixels. */
  size?: string;
  hasWindowManager?: boolean;
}

/** Removes an option from the arguments of a shell script. */
const dropPipe = `
  for option; do
    shift
    [ "$option" = --remote-debugging-pipe ] || set -- "$@" "$option"
  done`;

export class Desktop {
  /** The browser ignores its pipe, as if a policy had forbidden remote control. */
  isControlForbidden = false;
  /** An option that the browser gets in addition. */
  browserOption = '';

  static async open({ size = '1600x1000', hasWindowManager = true }: DesktopOptions = {}): Promise<Desktop> {
    const screen = spawnTied('Xvfb', '-displayfd', '3', '-screen', '0', `${size}x24`, '-nolisten', 'tcp');
    const [number] = await once(screen.stdio[3]!, 'data');
    const display = `:${String(number).trim()}`;
    const managers = hasWindowManager ? [spawnTied('jwm', '-display', display)] : [];
    return new Desktop(display, [...managers, screen], await mkdtemp(path.join(tmpdir(), 'talvane-')));
  }

  constructor(
    readonly display: string,
    private readonly programs: ChildProcess[],
    readonly folder: string,
  ) {}

  /** Folder in which the application stores its settings. */
  get profileFolder(): string {
    return path.join(this.folder, 'profile');
  }

  async start(command = [process.execPath, 'scripts/start.mjs']): Promise<Application> {
    const browser = path.join(this.folder, 'browser');
    // The host controls its browser over a pipe. This script also opens a port, so that the test can connect.
    await writeFile(
      browser,
      `#!/bin/sh${this.isControlForbidden ? dropPipe : ''}
      exec "${process.env.TALVANE_BROWSER}" --remote-debugging-port=0 ${this.browserOption} "$@"`,
    );
    await chmod(browser, 0o755);
    // A browser that was killed leaves its file behind.
    await rm(path.join(this.profileFolder, 'DevToolsActivePort'), { force: true });
    const env = {
      ...process.env,
      ...withoutKeyStore,
      PATH: `${this.folder}:${process.env.PATH}`,
      DISPLAY: this.display,
      XDG_SESSION_TYPE: 'x11', // otherwise, the browser would open on the user's own Wayland desktop
      WAYLAND_DISPLAY: '',
      TALVANE_BROWSER: browser,
      TALVANE_KEEP_BUILD: '1',
      TALVANE_PROFILE: this.profileFolder,
    };
    const host = spawn(command[0]!, command.slice(1), { env, stdio: ['ignore', 'pipe', 'pipe'] });
    failForErrors(host);
    return new Application(host, this.profileFolder);
  }

  async close(): Promise<void> {
    for (const program of this.programs) program.stdin!.end();
    await rm(this.folder, { recursive: true, force: true, maxRetries: 5 });
  }
}

export class Application {
  readonly ended: Promise<unknown>;

  constructor(
    readonly host: ChildProcess,
    private readonly profileFolder: string,
  ) {
    this.ended = once(host, 'exit');
  }

  /** Waits until the host prints the text. Must be called right after the start. */
  async waitForOutput(expected: string): Promise<void> {
    let output = '';
    for await (const text of this.host.stdout!.iterator({ destroyOnReturn: false })) {
      output += text;
      if (output.includes(expected)) return;
    }
    throw new Error(`The host has ended without printing "${expected}"`);
  }

  /** Returns the page in the window after it has loaded. */
  async findPage(): Promise<Page> {
    const portFile = path.join(this.profileFolder, 'DevToolsActivePort');
    const port = await waitFor(
      async () => existsSync(portFile) && (await readFile(portFile, 'utf8')).split('\n')[0],
    );
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
    const page = await waitFor(() =>
      browser
        .contexts()[0]
        .pages()
        .find((candidate) => /^http:..talvane.localhost[:/]/.test(candidate.url())),
    );
    await page.waitForFunction(() => 'hostFacts' in globalThis);
    return page;
  }

  /**
   * Returns every process of this application's browser or, with `option`, only those that were started with
   * the option.
   */
  async findBrowserProcesses(option = ''): Promise<number[]> {
    const found = [];
    for (const entry of await readdir('/proc')) {
      const command = await readFile(`/proc/${entry}/cmdline`, 'utf8').catch(() => '');
      if (command.includes(this.profileFolder) && command.includes(option)) found.push(Number(entry));
    }
    return found;
  }
}

/** The program ends when its input closes, which happens when this process ends for whatever reason. */
function spawnTied(...command: string[]): ChildProcess {
  return spawn('sh', ['-c', '"$@" & cat; kill $!', 'sh', ...command], {
    stdio: ['pipe', 'ignore', 'ignore', 'pipe'],
  });
}

async function waitFor<Value>(find: () => Value | Promise<Value>): Promise<NonNullable<Value>> {
  for (;;) {
    const value = await find();
    if (value) return value as NonNullable<Value>;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}
