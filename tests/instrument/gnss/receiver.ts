import { textBytes } from '../bytes';
import type { Link } from '../ports/link';
import { SerialLine } from '../ports/serial-line';
import { TcpPort } from '../ports/tcp-port';
import { sentencesAt } from './sentences';

interface ReceiverOptions {
  /** TCP port; 0, the default: any free port. */
  port?: number;
  host?: string;
  /** Also creates a serial line, at 38400 baud or the given rate. Its path is `serialPath`. */
  serial?: boolean | number;
  /** Number of times per second that all sentences are sent. */
  rate?: number;
  site?: { latitude: number; longitude: number };
}

const BAUD_RATE = 38_400;
/** While `isDamaged` is set, one in this many sentences is damaged. */
const DAMAGED_EVERY = 7;

/** Simulates a ship's GNSS receiver. It sends to every client, and ignores what it receives. */
export class GnssReceiver {
  /** Nothing is sent, but the connections stay open. */
  isSilent = false;
  /** Some sentences lose a character. */
  isDamaged = false;
  private readonly links = new Set<Link>();
  private readonly tcp: TcpPort;
  private serial: SerialLine | undefined;
  private timer: NodeJS.Timeout | undefined;
  private sentCount = 0;

  constructor(private readonly options: ReceiverOptions) {
    const { host = '127.0.0.1', port = 0 } = options;
    this.tcp = new TcpPort('data', host, port, (link) => this.accept(link));
  }

  get port(): number {
    return this.tcp.port;
  }

  get serialPath(): string {
    if (!this.serial) throw new Error('This receiver has no serial line: start it with `serial: true`');
    return this.serial.path;
  }

  async open(): Promise<void> {
    await this.tcp.open();
    const { serial } = this.options;
    const baudRate = typeof serial === 'number' ? serial : BAUD_RATE;
    if (serial) this.serial = await SerialLine.open(baudRate, (link) => this.accept(link));
    const start = Date.now();
    this.timer = setInterval(() => this.sendRound(start), 1000 / (this.options.rate ?? 1));
  }

  async stop(): Promise<void> {
    clearInterval(this.timer);
    await Promise.all([this.tcp.close(), this.serial?.close()]);
  }

  /** Closes every connection, as if the receiver were switched off. */
  dropLinks(): void {
    this.links.forEach((link) => link.close());
  }

  send(text: string): void {
    this.links.forEach((link) => link.write(textBytes(text)));
  }

  private accept(link: Link): void {
    this.links.add(link);
    link.onClose(() => this.links.delete(link));
  }

  private sendRound(start: number): void {
    if (this.isSilent || this.links.size === 0) return;
    const { site = { latitude: 59.8512, longitude: 10.5534 } } = this.options;
    const sentences = sentencesAt(new Date(), (Date.now() - start) / 1000, site);
    const text = sentences.map((sentence) =>
      this.isDamaged && ++this.sentCount % DAMAGED_EVERY === 0 ? sentence.replace(/\d,/, ',') : sentence,
    );
    this.send(text.join(''));
  }
}

/** Starts a receiver, and returns it when clients can connect. `stop()` ends it. */
export async function startGnssReceiver(options: ReceiverOptions = {}): Promise<GnssReceiver> {
  const receiver = new GnssReceiver(options);
  await receiver.open();
  return receiver;
}
