import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

const cookieName = 'talvane-key';

/**
 * Decides which requests come from the application's own page. Any program or web site on this machine can reach
 * the port, and behind it stand raw sockets and serial ports.
 */
export class AccessGuard {
  /** Known to the host and its own window alone; another one in each run. */
  readonly key = createKey();
  readonly #host: string;

  /** `host` is the page's own, as it stands in its address. */
  constructor(host: string) {
    this.#host = host;
  }

  get origin(): string {
    return `http://${this.#host}`;
  }

  get cookie() {
    return { name: cookieName, value: this.key };
  }

  /** The `Host` differs when another site's name leads here; the `Origin` when another site's page asks. */
  isFromOwnAddress({ headers }: IncomingMessage): boolean {
    return headers.host === this.#host && (headers.origin ?? this.origin) === this.origin;
  }

  hasKey({ headers }: IncomingMessage): boolean {
    const cookies = headers.cookie?.split('; ') ?? [];
    return cookies.some((cookie) => isSame(cookie, `${cookieName}=${this.key}`));
  }
}

export function createKey(): string {
  return randomBytes(32).toString('base64url');
}

export function isSame(text: string, secret: string): boolean {
  const [given, expected] = [Buffer.from(text), Buffer.from(secret)];
  return given.length === expected.length && timingSafeEqual(given, expected);
}
