import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

const cookieName = 'talvane-key';

/**
 * Decides which requests come from the application's own page. Any program or website on this machine can
 * reach the port, and the bridge behind the port opens raw sockets and serial ports.
 */
export class AccessGuard {
  /** Known only to the host and its own window. Each run has a new key. */
  readonly key = createKey();
  readonly #host: string;

  /** @param host host name of the page, with the port if its address contains one */
  constructor(host: string) {
    this.#host = host;
  }

  get origin(): string {
    return `http://${this.#host}`;
  }

  get cookie() {
    return { name: cookieName, value: this.key };
  }

  /**
   * `Host` differs if another site's name leads to this machine, `Origin` if another site's page sends the
   * request.
   */
  isFromOwnAddress({ headers }: IncomingMessage): boolean {
    return headers.host === this.#host && (headers.origin ?? this.origin) === this.origin;
  }

  hasKey({ headers }: IncomingMessage): boolean {
    const cookies = headers.cookie?.split('; ') ?? [];
    return cookies.some((cookie) => equalsSecret(cookie, `${cookieName}=${this.key}`));
  }
}

export function createKey(): string {
  return randomBytes(32).toString('base64url');
}

export function equalsSecret(text: string, secret: string): boolean {
  const [given, expected] = [Buffer.from(text), Buffer.from(secret)];
  return given.length === expected.length && timingSafeEqual(given, expected);
}
