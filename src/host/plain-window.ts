import type { ChildProcess } from 'node:child_process';
import type { WebSocket } from 'ws';
import { endBrowser, startPlainBrowser, waitForEnd, type BrowserOptions } from './browser';

/** A page that was reloaded connects again within this time. */
const reconnectTimeoutMs = 5000;

/** The application's window in a browser that the host can't control. The page works as in a browser tab. */
export class PlainWindow {
  /** Settled when the window is closed and its browser has ended. Fails if the browser has shown no window. */
  readonly closed: Promise<void>;
  readonly #browser: ChildProcess;
  readonly #onOpen: () => void;
  #pageCount = 0;
  #hasOpened = false;
  #isClosing = false;

  constructor(options: BrowserOptions, address: string, onOpen: () => void) {
    this.#onOpen = onOpen;
    this.#browser = startPlainBrowser(options, address);
    this.closed = waitForEnd(this.#browser, () => this.#hasOpened || this.#isClosing);
  }

  /** True if the window is about to close or has closed: a new start must not show it. */
  get isClosing(): boolean {
    return this.#isClosing;
  }

  /** Must be called for each page that connects to the host. */
  addPage(page: WebSocket): void {
    if (!this.#hasOpened) this.#onOpen();
    this.#hasOpened = true;
    this.#pageCount += 1;
    page.on('close', () => {
      this.#pageCount -= 1;
      // On macOS, the browser continues after its last window was closed.
      if (process.platform === 'darwin') setTimeout(() => this.#endWithoutPage(), reconnectTimeoutMs);
    });
  }

  /** Does nothing: only a browser that the host controls can do this. */
  bringToFront(): void {}

  end(): void {
    this.#isClosing = true;
    endBrowser(this.#browser);
  }

  #endWithoutPage(): void {
    if (this.#pageCount === 0) this.end();
  }
}
