/*
 * Starts the application with its host on a desktop of its own and checks the window from inside
 * and outside. A test usually calls `start`, gets the page with `findPage`, acts through the
 * bridges that the page offers, and waits for `ended`. The state of the window comes from the
 * browser's debugging protocol, and leftovers are found by looking for browser processes. Several
 * tests start the application twice on the same desktop, where the order of the two starts and the
 * closing is what matters.
 */
import type { Page } from '@playwright/test';
import { readFile, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { expect, test as base } from './application';
import { Desktop } from './desktop';

interface Fixtures {
  desktop: Desktop;
  /** Has a small screen and no window manager, so windows can be larger than the screen. */
  smallDesktop: Desktop;
}

/**
 * Playwright opens a desktop only for a test that names it. The code after `use` runs when the
 * test is over, even if it failed.
 */
const test = base.extend<Fixtures>({
  desktop: async ({}, use) => {
    const desktop = await Desktop.open();
    await use(desktop);
    await desktop.close();
  },
  smallDesktop: async ({}, use) => {
    const desktop = await Desktop.open({ size: '1280x720', hasWindowManager: false });
    await use(desktop);
    await desktop.close();
  },
});

/**
 * Asks the browser, because a page can't read whether its window is minimized or maximized. Polls
 * call this repeatedly, so each call detaches its session again.
 */
async function readWindow(page: Page) {
  const session = await page.context().newCDPSession(page);
  const { bounds } = await session.send('Browser.getWindowForTarget');
  await session.detach();
  return bounds.windowState;
}

test('the window has the right size, does what the page requests, and leaves nothing behind', async ({
  desktop,
}) => {
  const application = await desktop.start();
  const page = await application.findPage();
  await expect.poll(() => page.evaluate(() => [innerWidth, innerHeight])).toEqual([1200, 800]);
  // The 3D views need WebGL. Other tests don't show whether the application's own browser has it without a graphics card.
  const hasWebGL = () => page.evaluate(() => Boolean(document.createElement('canvas').getContext('webgl2')));
  expect(await hasWebGL()).toBe(true);

  // Each step starts from the state that the previous one left: the first toggle maximizes, the
  // second restores.
  const steps = [
    ['toggle', 'maximized'],
    ['toggle', 'normal'],
    ['maximize', 'maximized'],
    ['minimize', 'minimized'],
  ] as const;
  for (const [action, state] of steps) {
    // The name is passed as an argument, because the function runs in the page and can't see the
    // variables of the test.
    await page.evaluate((name) => windowBridge![name](), action);
    await expect.poll(() => readWindow(page)).toBe(state);
  }
  // The window is minimized here, yet the page must count as visible, since browsers slow down the
  // timers of hidden pages.
  expect(await page.evaluate(() => document.visibilityState)).toBe('visible');

  // The second start ends by itself and brings back the window of the first.
  const secondStart = await desktop.start();
  await secondStart.ended;
  await expect.poll(() => readWindow(page)).not.toBe('minimized');

  // The second request must leave the window in full screen, not toggle it back.
  for (let round = 0; round < 2; round += 1) {
    await page.evaluate(() => windowBridge!.fullscreen());
    await expect.poll(() => readWindow(page)).toBe('fullscreen');
  }

  await page.evaluate(() => {
    // A mark on the global object is lost with its document, so its absence proves that the page
    // was loaded again.
    Object.assign(globalThis, { isOld: true });
    // Asks the browser to confirm before leaving, which must not stop the reload. The listener
    // goes with the old document, so it doesn't affect the later close.
    addEventListener('beforeunload', (event) => event.preventDefault());
  });
  await page.mouse.click(600, 5); // a page that was never clicked can't keep its window open
  await page.evaluate(() => windowBridge!.reload());
  // Waits for `hostFacts` too, because the bridge is needed again right after this.
  await page.waitForFunction(() => !('isOld' in globalThis) && 'hostFacts' in globalThis);

  await page.evaluate(() => windowBridge!.close());
  await application.ended;
  expect(await application.findBrowserProcesses()).toEqual([]);
});

test('a window that is too high for the screen becomes as high as the screen', async ({ smallDesktop }) => {
  const application = await smallDesktop.start();
  const page = await application.findPage();
  // The width of 1200 fits into 1280 and stays. The height of 800 exceeds 720, so it is cut to
  // 720, with the window starting at the top edge.
  await expect.poll(() => page.evaluate(() => [innerWidth, innerHeight, screenY])).toEqual([1200, 720, 0]);
  application.host.kill();
  await application.ended;
});

test('a browser that the host may not control shows the application anyway', async ({ desktop }) => {
  desktop.isControlForbidden = true;
  const application = await desktop.start();
  // The first browser is ended, so the test must not connect to it.
  await application.waitForOutput('The application is open');
  const page = await application.findPage();
  // The page has to know that it can't hold its window open here. With a controlled browser the
  // same fact is true, as the incognito test checks.
  expect(await page.evaluate(() => hostFacts!.canRefuseToClose)).toBe(false);
  await expect.poll(() => page.evaluate(() => [innerWidth, innerHeight])).toEqual([1200, 800]);
  await page.evaluate(() => Object.assign(globalThis, { isOld: true }));
  await page.evaluate(() => windowBridge!.reload());
  await page.waitForFunction(() => !('isOld' in globalThis) && 'hostFacts' in globalThis);
  // Closing the page is enough: the host must notice it, end with code 0 and leave no browser
  // behind.
  await page.close();
  await application.ended;
  expect(application.host.exitCode).toBe(0);
  expect(await application.findBrowserProcesses()).toEqual([]);
});

test('a plain window that was closed can be opened again while another window of its browser is open', async ({
  desktop,
}) => {
  desktop.isControlForbidden = true;
  const first = await desktop.start();
  await first.waitForOutput('The application is open');
  const page = await first.findPage();
  // This extra page keeps the browser running, so the end of the browser can't tell the host that
  // its window is gone.
  await page.context().newPage();
  await page.close();
  const second = await desktop.start();
  await second.waitForOutput('The application is open');
  await second.findPage();
  // Awaited only after the second window is open, so the first host may still be running when the
  // second starts.
  await first.ended;
  second.host.kill();
  await second.ended;
});

test('the application works in a browser whose policy forces incognito mode', async ({ desktop }) => {
  desktop.browserOption = '--incognito';
  const application = await desktop.start();
  const page = await application.findPage();
  expect(await page.evaluate(() => hostFacts!.canRefuseToClose)).toBe(true);
  await page.evaluate(() => windowBridge!.close());
  await application.ended;
});

test('a start while the window is closing opens a new window', async ({ desktop }) => {
  const closing = await desktop.start();
  const page = await closing.findPage();
  await page.evaluate(() => hostWindow!.prepareClose()); // the page is still finishing its work
  // This start falls between the two halves of closing. It must get a window of its own instead of
  // being handed to the one that is about to go.
  const second = await desktop.start();
  await page.evaluate(() => hostWindow!.close());
  await closing.ended;
  await second.findPage();
  second.host.kill();
  await second.ended;
});

test('data that the page has saved survives a killed host and a restart', async ({ desktop }) => {
  const application = await desktop.start();
  const page = await application.findPage();
  await page.evaluate(async () => {
    localStorage.setItem('setting', 'kept');
    const request = indexedDB.open('database', 1);
    await new Promise((resolve) => (request.onsuccess = resolve));
  });
  // SIGKILL gives the host no chance to clean up, so the browser has to end without being told.
  application.host.kill('SIGKILL');
  // Without this wait, the restart could meet the old browser while it is still running.
  await expect.poll(() => application.findBrowserProcesses()).toEqual([]);

  const restarted = await desktop.start();
  const saved = await (
    await restarted.findPage()
  ).evaluate(async () => {
    const databases = await indexedDB.databases();
    return [localStorage.getItem('setting'), ...databases.map(({ name }) => name)];
  });
  // The application may have databases of its own, so others are allowed in the list.
  expect(saved).toEqual(expect.arrayContaining(['kept', 'database']));

  // Now the browser is killed instead of the host, which must end as well, along with the
  // remaining browser processes.
  const [browser] = await restarted.findBrowserProcesses('--app=');
  process.kill(browser!, 'SIGKILL');
  await restarted.ended;
  await expect.poll(() => restarted.findBrowserProcesses()).toEqual([]);
});

test("links to other websites open in the system's browser, and the page stays open", async ({ desktop }) => {
  const opened = path.join(desktop.folder, 'opened');
  // The file exists from the start, because reading it would fail until the first link was opened.
  await writeFile(opened, '');
  // Takes the place of the system's command and appends each address to `opened` instead of
  // showing it.
  await writeFile(path.join(desktop.folder, 'xdg-open'), `#!/bin/sh\necho "$@" >> "${opened}"\n`, {
    mode: 0o755,
  });
  const application = await desktop.start();
  const page = await application.findPage();

  const results = await page.evaluate(() => {
    const open = (address: string) => urlBridge!.openURL(address);
    return [
      'https://site.example/1',
      'mailto:help@site.example',
      'file:///bin/sh',
      '/bin/sh',
      'x-app:run',
    ].map(open);
  });
  // Web and mail addresses are accepted. Files, bare paths and unknown schemes are refused.
  expect(results).toEqual([true, true, false, false, false]);

  await page.evaluate(() => {
    document.body.innerHTML = `
      <a id="plain" href="https://site.example/2">plain</a>
      <a id="blank" href="https://site.example/3" target="_blank">blank</a>
      <a id="program" href="x-app:run">program</a>`;
  });
  for (const link of ['#plain', '#blank', '#program']) {
    await page.locator(link).evaluate((element) => (element as HTMLElement).click());
  }
  // `void` drops the window that `open` returns, which has no use outside the page.
  await page.evaluate(() => void open('https://site.example/4'));
  await page.evaluate(() => void (location.href = 'https://site.example/5'));
  // Sorted, because the order in which the separate processes write isn't fixed. The exact list
  // also shows that no refused address got through.
  await expect
    .poll(() => readFile(opened, 'utf8').then((text) => text.trim().split('\n').sort()))
    .toEqual([
      'https://site.example/1',
      'https://site.example/2',
      'https://site.example/3',
      'https://site.example/4',
      'https://site.example/5',
      'mailto:help@site.example',
    ]);
  expect(page.url()).toBe('http://talvane.localhost/#/');
  // The link was put in by the test, so it would be missing if the page had been loaded again.
  await expect(page.locator('#plain')).toBeAttached();
  expect(page.context().pages()).toHaveLength(1);
  await page.evaluate(() => windowBridge!.close());
  await application.ended;
});
