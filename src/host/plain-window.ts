import type { ChildProcess } from 'node:child_process';
import type { WebSocket } from 'ws';
import { endBrowser, startPlainBrowser, waitForEnd, type BrowserOptions } from './browser';

/** After a crash of the page, the user can reload the page within this time. */
const reloadTimeoutMs = 60_000;

/** The application's window in a browser that the host can't control. The page works as in a browser tab. */
export class PlainWindow {
  /** Settled when the window is closed and its browser has ended. Fails if the browser has shown no window. */
  readonly closed: Promise<void>;
  readonly #browser: ChildProcess;
  readonly #onOpen: () => void;
  #pageCount = 0;
  #endTimer: NodeJS.Timeout | undefined;
  #hasOpened = false;
  #isClosing = false;

  constructor(options: BrowserOptions, address: string, onOpen: () => void) {
    this.#onOpen = onOpen;
    this.#browser = startPlainBrowser(options, address);
    this.closed = waitForEnd(this.#browser, () => this.#hasOpened || this.#isClosing);
  }

  /** Must be called for each page that connects to the host. */
  addPage(page: WebSocket): void {
    if (!this.#hasOpened) this.#onOpen();
    this.#hasOpened = true;
    this.#pageCount += 1;
    clearTimeout(this.#endTimer);
    page.on('close', () => {
      this.#pageCount -= 1;
      // The browser continues while another of its windows is open and, on macOS, even without a window.
      if (this.#pageCount === 0) this.#endTimer = setTimeout(() => this.end(), reloadTimeoutMs);
    });
  }

  /**
   * Returns false if the window is closing or its page has gone, so that a new start opens its own. Only a browser that
   * the host controls can bring its window to the front.
   */
  show(): boolean {
    if (this.#hasOpened && this.#pageCount === 0) this.end();
    return !this.#isClosing;
  }

  end(): void {
    this.#isClosing = true;
    endBrowser(this.#browser);
  }
}
