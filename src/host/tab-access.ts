import type { WebSocket } from 'ws';
import { createKey, isSame } from './access';
import { refusedCode } from './line';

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
  admit(socket: WebSocket, serve: () => void): void {
    socket.on('error', () => {}); // ends with "close"
    socket.once('message', (data) => {
      const isAllowed = String(data)
        .split(' ')
        .some((key) => isSame(key, this.#key) || this.#useInvitation(key));
      if (!isAllowed) {
        socket.close(refusedCode);
        return;
      }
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
