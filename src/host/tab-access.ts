import type { Duplex } from 'node:stream';
import type { WebSocket } from 'ws';
import { createKey, equalsSecret } from './access';
import { refusedCode } from './channel-multiplexer';

/** Maximum size of what a tab may send before its key is checked: more than its keys and its first messages need. */
const maxUnverifiedBytes = 4096;

/**
 * Gives a browser tab access to the bridge. A browser would send a cookie to every port of the host name, so
 * the page stores the key for its own address only, and sends the key in its first message.
 */
export class TabAccess {
  readonly #key = createKey();
  /** Part of the printed address. Can be exchanged for the key once. */
  readonly invitation = createKey();
  #isInvitationUsed = false;

  /** Serves the page only after the page has sent a valid key. The page then receives the key to store. */
  admit(socket: WebSocket, connection: Duplex, serve: () => void): void {
    socket.on('error', () => {}); // followed by "close"
    let bytesLeft = maxUnverifiedBytes;
    const count = (bytes: Buffer) => {
      bytesLeft -= bytes.length;
      if (bytesLeft < 0) connection.destroy(); // the sender may be any program on this machine
    };
    connection.on('data', count);
    socket.once('message', (data) => {
      const isAllowed = String(data)
        .split(' ')
        .some((key) => equalsSecret(key, this.#key) || this.#useInvitation(key));
      if (!isAllowed) {
        socket.close(refusedCode);
        return;
      }
      bytesLeft = Infinity; // data that arrived together with the key is allowed
      connection.off('data', count);
      socket.send(this.#key);
      serve();
    });
  }

  #useInvitation(key: string): boolean {
    if (this.#isInvitationUsed || !equalsSecret(key, this.invitation)) return false;
    this.#isInvitationUsed = true;
    return true;
  }
}
