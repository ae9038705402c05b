import type { WindowAction } from './bridge-types';
import {
  endBrowser,
  killLater,
  startControlledBrowser,
  waitForEnd,
  type ControlledBrowserOptions,
} from './browser';
import { openAddress } from './services/links';

type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

interface Target {
  targetId: string;
  url: string;
}

interface WindowOptions extends ControlledBrowserOptions {
  cookie: { name: string; value: string };
  onOpen: () => void;
}

/** Even a slow browser answers within this time after it has requested the page. */
const answerTimeoutMs = 3000;

/** The application's only window. */
export class ApplicationWindow {
  /**
   * Settled when the window is closed and its browser has ended, for whatever reason. Fails if the browser has
   * shown no window. If the browser had to be ended because it can't be controlled, returns the name of the policy
   * that probably forbids it.
   */
  readonly closed: Promise<string | undefined>;
  readonly #cookie: object;
  readonly #hasKey: Promise<void>;
  #reportKey = () => {};
  readonly #onOpen: () => void;
  readonly #browser: ReturnType<typeof startControlledBrowser>;
  #page: Target | undefined;
  #session = '';
  #windowId = 0;
  #isLoading = true;
  #isClosing = false;
  #isReloading = false;
  #isVisible = false;
  #forbiddingPolicy: string | undefined;

  constructor(options: WindowOptions) {
    const { address, cookie, onOpen } = options;
    this.#cookie = { ...cookie, domain: address.hostname, path: '/', httpOnly: true, sameSite: 'Strict' };
    this.#hasKey = new Promise((resolve) => (this.#reportKey = resolve));
    this.#onOpen = onOpen;
    this.#browser = startControlledBrowser(options);
    this.closed = this.#waitForEnd();
    this.#browser.devtools.onEvent = (method, params) => this.#handleEvent(method, params);
    void this.#send('Target.setDiscoverTargets', { discover: true, filter: [{ type: 'page' }] });
  }

  /** Called when the browser requests the page. Returns when the browser has received the page's key. */
  waitForKey(): Promise<void> {
    this.#isVisible = true;
    const check = () => {
      if (this.#browser.devtools.isSilent) this.#giveUp('RemoteDebuggingAllowed');
    };
    setTimeout(check, answerTimeoutMs).unref();
    return this.#hasKey;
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

  /** Returns false if the window is closing, so that a new start opens its own. */
  show(): boolean {
    if (!this.#isClosing) void this.#bringToFront();
    return !this.#isClosing;
  }

  async #bringToFront(): Promise<void> {
    if (!this.#page) return;
    if ((await this.#getState()) === 'minimized') await this.#setState('normal');
    await this.#send('Target.activateTarget', { targetId: this.#page.targetId });
  }

  /** Ends the browser properly, so that it saves the data that the page has stored. */
  end(): void {
    this.#isClosing = true;
    if (this.#browser.devtools.isSilent) {
      endBrowser(this.#browser.process);
      return;
    }
    void this.#send('Browser.close');
    killLater(this.#browser.process);
  }

  /** Ends the browser because it can't be controlled. */
  #giveUp(policy: string): void {
    if (this.#isClosing || this.#forbiddingPolicy) return;
    this.#forbiddingPolicy = policy;
    this.#browser.devtools.onEvent = () => {};
    endBrowser(this.#browser.process);
  }

  async #waitForEnd(): Promise<string | undefined> {
    await waitForEnd(this.#browser.process, () => this.#isVisible || this.#isClosing);
    return this.#isClosing ? undefined : this.#forbiddingPolicy;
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
      this.#isVisible = true;
      void this.#setUp(page);
    } else if (!page.url.startsWith('devtools:')) {
      // The browser can open other windows by itself, for example with keyboard shortcuts.
      void this.#send('Target.closeTarget', { targetId: page.targetId });
      // macOS opens a link in any process of the default browser, so `open` could return the link to this one.
      openAddress(page.url, process.platform === 'darwin' ? [this.#browser.process.spawnfile] : undefined);
    }
  }

  async #setUp({ targetId }: Target): Promise<void> {
    try {
      const { windowId } = await this.#send<{ windowId: number }>('Browser.getWindowForTarget', { targetId });
      this.#windowId = windowId;
      const attached = { targetId, flatten: true };
      this.#session = (await this.#send<{ sessionId: string }>('Target.attachToTarget', attached)).sessionId;
      // In guest or incognito mode, which a policy can force, the page doesn't use the cookies of the profile.
      await this.#sendToPage('Network.setCookie', this.#cookie);
      this.#reportKey();
    } catch {
      this.#giveUp('DeveloperToolsAvailability');
      return;
    }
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
