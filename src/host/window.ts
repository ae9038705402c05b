import type { WindowAction } from './bridge-types';
import { startBrowser, type BrowserOptions } from './browser';
import { openAddress } from './services/links';

type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

interface Target {
  targetId: string;
  url: string;
}

interface WindowOptions extends BrowserOptions {
  cookie: { name: string; value: string };
  onOpen: () => void;
}

/** The browser is killed if it has not ended after this time. */
const endTimeoutMs = 5000;

const adviceOnNoWindow =
  process.platform === 'win32'
    ? 'Start the application from a terminal without administrator rights, or set TALVANE_BROWSER to another browser.'
    : 'Set TALVANE_BROWSER to another browser.';

/** The application's only window. */
export class ApplicationWindow {
  /** Settled when the window is closed and its browser has ended, for whatever reason. */
  readonly closed: Promise<void>;
  /** Settled when the browser has received the page's key. */
  readonly hasKey: Promise<void>;
  readonly #onOpen: () => void;
  readonly #browser: ReturnType<typeof startBrowser>;
  #page: Target | undefined;
  #session = '';
  #windowId = 0;
  #isLoading = true;
  #isClosing = false;
  #isReloading = false;

  constructor(options: WindowOptions) {
    this.#onOpen = options.onOpen;
    this.#browser = startBrowser(options);
    this.closed = this.#waitForEnd(options.program);
    this.#browser.devtools.onEvent = (method, params) => this.#handleEvent(method, params);
    this.hasKey = this.#giveKey(options);
    void this.#send('Target.setDiscoverTargets', { discover: true, filter: [{ type: 'page' }] });
  }

  /** True if the window is about to close or has closed: a new start must not show it. */
  get isClosing(): boolean {
    return this.#isClosing;
  }

  /** Actions that the window doesn't allow are ignored. */
  perform(action: WindowAction): Promise<void> {
    return this.#perform(action).catch(() => {});
  }

  async #perform(action: WindowAction): Promise<void> {
    if (!this.#page) return;
    if (action === 'prepareClose' || action === 'close') this.#isClosing = true;
    if (action === 'close') await this.#send('Target.closeTarget', { targetId: this.#page.targetId });
    else if (action === 'reload') await this.#reload();
    else if (action === 'minimize') await this.#setState('minimized');
    else if (action === 'maximize') await this.#setState('maximized');
    else if (action === 'fullscreen') await this.#setState('fullscreen');
    else if (action === 'toggle') {
      await this.#setState((await this.#getState()) === 'maximized' ? 'normal' : 'maximized');
    }
  }

  async bringToFront(): Promise<void> {
    if (!this.#page) return;
    if ((await this.#getState()) === 'minimized') await this.#setState('normal');
    await this.#send('Target.activateTarget', { targetId: this.#page.targetId });
  }

  /** Ends the browser properly, so that it saves the data that the page has stored. */
  end(): void {
    this.#isClosing = true;
    void this.#send('Browser.close');
    setTimeout(() => this.#browser.process.kill('SIGKILL'), endTimeoutMs).unref();
  }

  #waitForEnd(program: string): Promise<void> {
    const browser = this.#browser.process;
    let complaint = '';
    browser.stderr!.setEncoding('utf8').on('data', (text: string) => {
      if (!this.#page) complaint += text;
    });
    return new Promise((resolve, reject) => {
      browser.on('error', reject);
      browser.on('close', () => {
        if (this.#page) resolve();
        else
          reject(
            new Error(`${program} closed without opening the window. ${adviceOnNoWindow}\n${complaint}`),
          );
      });
    });
  }

  async #giveKey({ cookie, address }: WindowOptions): Promise<void> {
    const details = { domain: address.hostname, path: '/', httpOnly: true, sameSite: 'Strict' };
    await this.#send('Storage.setCookies', { cookies: [{ ...cookie, ...details }] });
  }

  #handleEvent(method: string, params: { targetInfo: Target; type: string } & Target): void {
    if (method === 'Target.targetCreated') this.#handleNewPage(params.targetInfo);
    else if (method === 'Target.targetDestroyed' && params.targetId === this.#page?.targetId) this.end();
    else if (method === 'Page.frameStartedLoading') this.#isLoading = true;
    else if (method === 'Page.frameStoppedLoading') this.#isLoading = false;
    else if (method === 'Page.frameNavigated') this.#isReloading = false;
    else if (method === 'Page.javascriptDialogOpening' && params.type === 'beforeunload') {
      // The page stays open and asks the user in its own words. Only a reload continues: the page requested it.
      const answer = { accept: this.#isReloading };
      this.#sendToPage('Page.handleJavaScriptDialog', answer).catch(() => {}); // the dialog may already be closed
    }
  }

  #handleNewPage(page: Target): void {
    if (!this.#page) {
      this.#page = page;
      void this.#setUp(page);
    } else if (!page.url.startsWith('devtools:')) {
      // The browser can open other windows by itself, for example with keyboard shortcuts.
      void this.#send('Target.closeTarget', { targetId: page.targetId });
      openAddress(page.url);
    }
  }

  async #setUp({ targetId }: Target): Promise<void> {
    const { windowId } = await this.#send<{ windowId: number }>('Browser.getWindowForTarget', { targetId });
    this.#windowId = windowId;
    const attached = { targetId, flatten: true };
    this.#session = (await this.#send<{ sessionId: string }>('Target.attachToTarget', attached)).sessionId;
    this.#onOpen();
    await this.#sendToPage('Page.enable');
    // The page counts as visible even while it is minimized, and so keeps its speed.
    await this.#sendToPage('Emulation.setFocusEmulationEnabled', { enabled: true });
  }

  async #reload(): Promise<void> {
    console.log(`Reloading the page, which ${this.#isLoading ? 'is still loading' : 'has loaded'}`);
    this.#isReloading = true;
    await this.#sendToPage('Page.stopLoading');
    await this.#sendToPage('Page.reload');
  }

  async #getState(): Promise<WindowState> {
    const { bounds } = await this.#send<{ bounds: { windowState: WindowState } }>('Browser.getWindowBounds', {
      windowId: this.#windowId,
    });
    return bounds.windowState;
  }

  async #setState(windowState: WindowState): Promise<void> {
    await this.#send('Browser.setWindowBounds', { windowId: this.#windowId, bounds: { windowState } });
  }

  #send<Result>(method: string, params?: object): Promise<Result> {
    return this.#browser.devtools.send(method, params);
  }

  #sendToPage(method: string, params?: object): Promise<unknown> {
    return this.#browser.devtools.send(method, params, this.#session);
  }
}
