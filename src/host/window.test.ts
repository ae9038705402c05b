/*
 * Runs ApplicationWindow with small Node scripts in place of a browser, to test how a window ends.
 * The scripts exchange JSON messages with the host, each ended by a null character, reading from
 * file descriptor 3 and writing to 4. Each test gets its own temporary folder, which holds the
 * script and also serves as the profile folder.
 */
import { readFileSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ApplicationWindow } from './window';

let folder: string;
beforeEach(async () => (folder = await mkdtemp(path.join(tmpdir(), 'talvane-'))));
afterEach(async () => {
  vi.unstubAllGlobals();
  await rm(folder, { recursive: true });
});

/** Opens a page, and refuses to let the host control it. */
const refusingBrowser = (eventsBefore: object[]) => `#!${process.execPath}
  const { createReadStream, writeSync } = require('node:fs');
  const send = (message) => writeSync(4, JSON.stringify(message) + '\\0');
  const answers = {
    'Target.setDiscoverTargets': () =>
      send({ method: 'Target.targetCreated', params: { targetInfo: { targetId: 'page', url: '' } } }),
    'Browser.getWindowForTarget': (id) => send({ id, result: { windowId: 1 } }),
    'Target.attachToTarget': (id) => {
      for (const event of ${JSON.stringify(eventsBefore)}) send(event);
      send({ id, error: { message: 'Not allowed' } });
    },
    'Browser.close': () => process.exit(),
  };
  createReadStream('', { fd: 3 }).on('data', (data) => {
    for (const text of String(data).split('\\0').slice(0, -1)) {
      const { id, method } = JSON.parse(text);
      answers[method]?.(id);
    }
  });`;

// The browser refuses control in both cases, and the events sent before the refusal make the
// difference. Without any, closed gives the name of the policy. If the page's targetDestroyed came
// first, the user has closed the window, and closed gives undefined.
it.each([
  ['a policy', 'DeveloperToolsAvailability', []],
  [
    'that the user has closed it',
    undefined,
    [{ method: 'Target.targetDestroyed', params: { targetId: 'page' } }],
  ],
])('ends a browser whose page cannot be controlled. The reason is %s', async (_reason, policy, events) => {
  const program = path.join(folder, 'browser.cjs');
  // The script is started like a program, so it needs the permission to execute. Its first line
  // names the Node that runs the tests.
  await writeFile(program, refusingBrowser(events), { mode: 0o755 });
  const address = new URL('http://talvane.localhost');
  const cookie = { name: 'key', value: '' };
  const onOpen = vi.fn();
  const window = new ApplicationWindow({ program, profileFolder: folder, address, port: 1, cookie, onOpen });
  expect(await window.closed).toBe(policy);
  expect(onOpen).not.toHaveBeenCalled();
});

it('closes a window in which macOS has opened a link, and starts the user’s own browser for the link', async () => {
  vi.stubGlobal('process', Object.create(process, { platform: { value: 'darwin' } }));
  const program = path.join(folder, 'browser.cjs');
  const opened = path.join(folder, 'opened');
  // One script plays both browsers and tells them apart by its last argument. Started with an
  // https link, it records the link and exits. Otherwise it announces two pages, the application's
  // own and a foreign one, and keeps running until it is asked to close the target whose id starts
  // with "https:".
  await writeFile(
    program,
    `#!${process.execPath}
    const { createReadStream, writeFileSync, writeSync } = require('node:fs');
    const link = process.argv.at(-1);
    if (link.startsWith('https:')) {
      writeFileSync(${JSON.stringify(opened)}, link);
      process.exit();
    }
    for (const url of ['http://talvane.localhost', 'https://site.example/']) {
      const params = { targetInfo: { targetId: url, url } };
      writeSync(4, JSON.stringify({ method: 'Target.targetCreated', params }) + '\\0');
    }
    createReadStream('', { fd: 3 }).on('data', (data) => {
      if (String(data).includes('"Target.closeTarget","params":{"targetId":"https:')) process.exit();
    });`,
    { mode: 0o755 },
  );
  const address = new URL('http://talvane.localhost');
  const cookie = { name: 'key', value: '' };
  const options = { program, profileFolder: folder, address, port: 1, cookie, onOpen() {} };
  await new ApplicationWindow(options).closed;
  // The link is recorded by a separate process, which may finish after the window has closed.
  // Until the file exists, readFileSync throws and waitFor tries again.
  await vi.waitFor(() => expect(readFileSync(opened, 'utf8')).toBe('https://site.example/'));
});
