import type { Duplex } from 'node:stream';
import type { WebSocket } from 'ws';
import { createKey, isSame } from './access';
import { refusedCode } from './line';

/** More than the keys that a page can have, and what it says right after them. */
const strangerBytes = 4096;

/**
 * Lets a browser's tab onto the bridge. A cookie would go to whatever answers at another port of the same name, so
 * the page keeps the key in the storage of its own address and shows it in its first message.
 */
export class TabAccess {
  readonly #key = createKey();
  /** Stands in the printed address, and can be exchanged for the key once. */
  readonly invitation = createKey();
  #isInvitationUsed = false;

  /** Nothing is served before the page has shown a key that is right. It gets the one to keep. */
  admit(socket: WebSocket, connection: Duplex, serve: () => void): void {
    socket.on('error', () => {}); // ends with "close"
    let bytesLeft = strangerBytes;
    const count = (bytes: Buffer) => {
      bytesLeft -= bytes.length;
      if (bytesLeft < 0) connection.destroy(); // any program on this machine can send this much
    };
    connection.on('data', count);
    socket.once('message', (data) => {
      const isAllowed = String(data)
        .split(' ')
        .some((key) => isSame(key, this.#key) || this.#useInvitation(key));
      if (!isAllowed) {
        socket.close(refusedCode);
        return;
      }
      bytesLeft = Infinity; // for what came together with the key
      connection.off('data', count);
      socket.send(this.#key);
      serve();
    });
  }

  #useInvitation(key: string): boolean {
    if (this.#isInvitationUsed || !isSame(key, this.invitation)) return false;
    this.#isInvitationUsed = true;
    return true;
  }
}
