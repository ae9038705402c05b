import { createServer, type Server, type Socket } from 'node:net';
import type { Link } from './link';

const CLOSE_TIMEOUT_MS = 200;

/**
 * Returns a port below those that the system assigns by itself. Otherwise, another program could get this number while the
 * port is closed for a while.
 */
const anyPort = () => 10_000 + Math.floor(20_000 * Math.random());
const isTaken = (error: unknown) => ['EADDRINUSE', 'EACCES'].includes((error as NodeJS.ErrnoException).code!);

/** A listening TCP port that can be closed for a while, and opened again with the same number. */
export class TcpPort {
  private server: Server | null = null;
  private readonly sockets = new Set<Socket>();

  constructor(
    private readonly kind: Link['kind'],
    private readonly host: string,
    /** 0 until the port is opened for the first time, if any number will do. */
    public port: number,
    private readonly onLink: (link: Link) => void,
  ) {}

  async open(): Promise<void> {
    while (this.port === 0) {
      const port = anyPort();
      try {
        this.server = await this.listen(port);
        this.port = port;
        return;
      } catch (error) {
        if (!isTaken(error)) throw error;
      }
    }
    this.server = await this.listen(this.port);
  }

  private async listen(port: number): Promise<Server> {
    const server = createServer({ noDelay: true }, (socket) => this.accept(socket));
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject);
      server.listen(port, this.host, resolve);
    });
    return server;
  }

  async close(): Promise<void> {
    const { server } = this;
    this.server = null;
    const sockets = [...this.sockets];
    sockets.forEach((socket) => socket.destroySoon());
    // A client that no longer reads must not keep the port open.
    const timer = setTimeout(() => sockets.forEach((socket) => socket.destroy()), CLOSE_TIMEOUT_MS);
    if (server) await new Promise((resolve) => server.close(resolve));
    clearTimeout(timer);
  }

  private accept(socket: Socket): void {
    this.sockets.add(socket);
    socket.on('close', () => this.sockets.delete(socket));
    // A client that disconnects without warning is not a failure of the instrument.
    socket.on('error', () => socket.destroy());
    this.onLink({
      kind: this.kind,
      write: (bytes) => {
        if (socket.writable) socket.write(bytes);
      },
      get waiting() {
        return socket.writableLength;
      },
      close: () => socket.destroySoon(),
      onData: (listener) => socket.on('data', listener),
      onClose: (listener) => socket.on('close', listener),
    });
  }
}
