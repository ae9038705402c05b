import { joinBytes } from '../bytes';
import type { Clock } from '../clock';
import type { Faults } from '../faults';

/** The connection to one client, over a port or the serial line. */
export interface Link {
  readonly kind: 'command' | 'data' | 'serial';
  write(bytes: Uint8Array): void;
  /** Number of written bytes that the system has not accepted yet. */
  readonly waiting: number;
  /** Data that was written before still arrives. */
  close(): void;
  onData(listener: (bytes: Uint8Array) => void): void;
  onClose(listener: () => void): void;
}

/** The instrument's end of a serial cable. After `unplug`, the client is connected to a different instrument. */
export class Plug implements Link {
  readonly kind: Link['kind'];
  private isPlugged = true;

  constructor(readonly cable: Link) {
    this.kind = cable.kind;
  }

  get waiting(): number {
    return this.cable.waiting;
  }

  write(bytes: Uint8Array): void {
    if (this.isPlugged) this.cable.write(bytes);
  }

  close(): void {
    if (this.isPlugged) this.cable.close();
  }

  onData(listener: (bytes: Uint8Array) => void): void {
    this.cable.onData((bytes) => {
      if (this.isPlugged) listener(bytes);
    });
  }

  onClose(listener: () => void): void {
    this.cable.onClose(listener);
  }

  unplug(): void {
    this.isPlugged = false;
  }
}

/** At a limited speed, data is sent in pieces of at most this size, and at least ten times a second. */
const PACED_PIECE_BYTES = 16 * 1024;
const pacedPiece = (bytesPerSecond: number) => Math.min(PACED_PIECE_BYTES, Math.ceil(bytesPerSecond / 10));

/** Delays written data, sends it in pieces, or closes the connection early, depending on the faults. */
export class FaultyLink implements Link {
  readonly kind: Link['kind'];
  private readonly late: Uint8Array[] = [];
  private readonly heldUp: Uint8Array[] = [];
  private readonly pieces: Uint8Array[] = [];
  /** Data that is waiting for the next delivery. */
  private readonly collected: Uint8Array[] = [];
  private isClosing = false;
  private hasEnded = false;
  /** Time until which the line is busy with earlier data. */
  private busyUntil = 0;

  constructor(
    private readonly link: Link,
    private readonly faults: Faults,
    private readonly clock: Clock,
  ) {
    this.kind = link.kind;
    faults.onRelease(() => {
      for (const part of this.heldUp.splice(0)) this.pass(part);
    });
  }

  get waiting(): number {
    return [...this.late, ...this.pieces, ...this.collected].reduce(
      (sum, { length }) => sum + length,
      this.link.waiting,
    );
  }

  write(bytes: Uint8Array): void {
    if (this.isClosing || bytes.length === 0) return;
    const { delayMs } = this.faults;
    if (delayMs === 0 && this.late.length === 0) {
      this.cut(bytes);
      return;
    }
    if (delayMs === Infinity) return;
    // Each timer sends the oldest data, so a changed delay doesn't change the order.
    this.late.push(bytes);
    this.clock.after(delayMs, () => {
      this.cut(this.late.shift()!);
      this.endIfDone();
    });
  }

  close(): void {
    this.isClosing = true;
    this.endIfDone();
  }

  onData(listener: (bytes: Uint8Array) => void): void {
    this.link.onData(listener);
  }

  onClose(listener: () => void): void {
    this.link.onClose(listener);
  }

  private cut(bytes: Uint8Array): void {
    const { bytesPerSecond } = this.faults;
    const pieceSize = this.faults.pieceSize || (bytesPerSecond > 0 ? pacedPiece(bytesPerSecond) : 0);
    if (pieceSize === 0 && this.pieces.length === 0) {
      this.pass(bytes);
      return;
    }
    const isIdle = this.pieces.length === 0;
    const size = pieceSize || bytes.length;
    for (let at = 0; at < bytes.length; at += size) this.pieces.push(bytes.subarray(at, at + size));
    if (isIdle) {
      this.busyUntil = this.clock.now();
      this.awaitPiece();
    }
  }

  /**
   * Sends one piece per turn of the event loop, because the system would join faster ones. At a limited
   * speed, each piece waits until the line is free.
   */
  private awaitPiece(): void {
    const { bytesPerSecond } = this.faults;
    if (bytesPerSecond > 0) this.busyUntil += (this.pieces[0]!.length / bytesPerSecond) * 1000;
    const waitMs = this.busyUntil - this.clock.now();
    if (bytesPerSecond > 0 && waitMs > 0) this.clock.after(waitMs, () => this.passPiece());
    else setImmediate(() => this.passPiece());
  }

  private passPiece(): void {
    const piece = this.pieces.shift();
    if (piece) this.pass(piece);
    if (this.pieces.length > 0) this.awaitPiece();
    this.endIfDone();
  }

  private pass(bytes: Uint8Array): void {
    if (this.hasEnded) return;
    if (this.faults.isHeldUp) {
      this.heldUp.push(bytes);
      return;
    }
    const left = this.faults.cutAfterBytes;
    if (left === null || bytes.length < left) {
      if (left !== null) this.faults.cutAfterBytes = left - bytes.length;
      this.collect(bytes);
      return;
    }
    this.faults.cutAfterBytes = null;
    this.collect(bytes.subarray(0, left));
    this.end();
  }

  private collect(bytes: Uint8Array): void {
    const { deliveryIntervalMs } = this.faults;
    if (deliveryIntervalMs === 0 && this.collected.length === 0) {
      this.link.write(bytes);
      return;
    }
    this.collected.push(bytes);
    if (this.collected.length === 1) this.clock.after(deliveryIntervalMs, () => this.deliver());
  }

  private deliver(): void {
    if (this.collected.length > 0) this.link.write(joinBytes(this.collected.splice(0)));
  }

  private endIfDone(): void {
    if (this.isClosing && this.late.length === 0 && this.pieces.length === 0) this.end();
  }

  private end(): void {
    if (this.hasEnded) return;
    this.hasEnded = true;
    this.isClosing = true;
    this.deliver();
    this.link.close();
  }
}
