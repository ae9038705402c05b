// The one line between host and page. Many channels share it: one for each socket, port and request.
// Both ends use this file; it needs neither Node nor a browser.
//
// A frame is: its kind (1 byte), its channel (4 bytes, little-endian), its payload.

import type { PageMessage, SerialOptions, SerialPortEntry } from './bridge-types';

/** What is said on a channel of each kind. Bytes travel beside these messages, in frames of their own. */
export interface Channels {
  host: {
    fromPage: PageMessage | ['openURL', string];
    fromHost: ['uart-list', SerialPortEntry[]] | ['reload'];
  };
  tcp: {
    fromPage: ['connect', number, string] | ['setKeepAlive', boolean];
    fromHost: ['connect'] | ['end'];
  };
  udp: {
    fromPage: ['connect', number, string];
    fromHost: ['connect', { address: string; port: number }];
  };
  serial: {
    fromPage: ['open', string, SerialOptions] | ['close'];
    fromHost: ['open'] | ['overrun'];
  };
  portRequest: {
    fromPage: never;
    fromHost: ['chosen', SerialPortEntry | null];
  };
}
export type ChannelKind = keyof Channels;
export type PageChannel<Kind extends ChannelKind> = Channel<
  Channels[Kind]['fromPage'],
  Channels[Kind]['fromHost']
>;
export type HostChannel<Kind extends ChannelKind> = Channel<
  Channels[Kind]['fromHost'],
  Channels[Kind]['fromPage']
>;

const frameKinds = { open: 0, message: 1, data: 2, dataToConfirm: 3, taken: 4, close: 5 } as const;
type FrameKind = (typeof frameKinds)[keyof typeof frameKinds];
type Transmit = (kind: FrameKind, channel: number, payload?: Uint8Array) => void;

const headerBytes = 5;
/** Chromium takes messages of this size about twice as fast as larger ones. */
const greatestPayloadBytes = 32 * 1024;
/** Bytes that one channel may have on the way, unless it says otherwise. */
const defaultWindowBytes = 4 * 1024 * 1024;

const encoder = new TextEncoder();
const decoder = new TextDecoder();

interface Piece {
  bytes: Uint8Array;
  done?: (error?: Error) => void;
  /** The other side tells when it has taken this piece, and with it all before. */
  isToConfirm?: boolean;
}

export class Channel<Sent, Received> {
  onMessage: (message: Received) => void = () => {};
  /** `taken` lets the other side send more. */
  onData: (bytes: Uint8Array, taken: () => void) => void = (_bytes, taken) => taken();
  /** The other side has taken enough: `isFull` is false again. */
  onDrain: () => void = () => {};
  /** The other side ended the channel, or the line broke. */
  onClose: (error?: Error) => void = () => {};
  windowBytes = defaultWindowBytes;

  #isClosed = false;
  #untakenBytes = 0;
  #unconfirmableBytes = 0;
  readonly #untaken: Piece[] = [];
  readonly #waiting: Piece[] = [];
  readonly #id: number;
  readonly #transmit: Transmit;

  constructor(id: number, transmit: Transmit) {
    this.#id = id;
    this.#transmit = transmit;
  }

  get isClosed(): boolean {
    return this.#isClosed;
  }

  get isFull(): boolean {
    return this.#untakenBytes >= this.windowBytes;
  }

  post(message: Sent): void {
    if (!this.#isClosed) this.#transmit(frameKinds.message, this.#id, toPayload(message));
  }

  /** Sends as much as the window allows, and the rest as the other side takes it. */
  send(bytes: Uint8Array, done?: (error?: Error) => void): void {
    if (this.#isClosed) {
      done?.(new Error('The connection is closed'));
      return;
    }
    let start = 0;
    for (; bytes.length - start > greatestPayloadBytes; start += greatestPayloadBytes) {
      this.#waiting.push({ bytes: bytes.subarray(start, start + greatestPayloadBytes) });
    }
    this.#waiting.push({ bytes: start === 0 ? bytes : bytes.subarray(start), done });
    this.#sendWaiting();
  }

  close(error?: Error): void {
    if (this.#isClosed) return;
    this.#transmit(frameKinds.close, this.#id, error && toPayload(describeError(error)));
    this.#end(error);
  }

  /** For the line alone: a frame for this channel. */
  receive(kind: FrameKind, payload: Uint8Array): void {
    if (kind === frameKinds.message) this.onMessage(fromPayload(payload) as Received);
    else if (kind === frameKinds.data) this.onData(payload, () => {});
    else if (kind === frameKinds.dataToConfirm) this.onData(payload, () => this.#tellTaken());
    else if (kind === frameKinds.taken) this.#handleTaken();
    else if (kind === frameKinds.close) this.break(payload.length > 0 ? readError(payload) : undefined);
  }

  /** For the line alone: the channel ended without this side's doing. */
  break(error?: Error): void {
    this.#end(error);
    this.onClose(error);
  }

  #tellTaken(): void {
    if (!this.#isClosed) this.#transmit(frameKinds.taken, this.#id);
  }

  #handleTaken(): void {
    const wasFull = this.isFull;
    const count = this.#untaken.findIndex(({ isToConfirm }) => isToConfirm) + 1;
    for (const piece of this.#untaken.splice(0, count)) {
      this.#untakenBytes -= piece.bytes.length;
      piece.done?.();
    }
    this.#sendWaiting();
    if (wasFull && !this.isFull) this.onDrain();
  }

  #sendWaiting(): void {
    while (this.#waiting.length > 0 && !this.isFull) {
      const piece = this.#waiting.shift()!;
      this.#untaken.push(piece);
      this.#untakenBytes += piece.bytes.length;
      this.#unconfirmableBytes += piece.bytes.length;
      // Seldom enough to cost nothing, and often enough that the window never fills without an answer to come.
      piece.isToConfirm = piece.done !== undefined || this.#unconfirmableBytes >= this.windowBytes / 4;
      if (piece.isToConfirm) this.#unconfirmableBytes = 0;
      this.#transmit(piece.isToConfirm ? frameKinds.dataToConfirm : frameKinds.data, this.#id, piece.bytes);
    }
  }

  #end(error = new Error('The connection is closed')): void {
    this.#isClosed = true;
    for (const piece of [...this.#untaken.splice(0), ...this.#waiting.splice(0)]) piece.done?.(error);
  }
}

type AnyChannel = Channel<unknown, unknown>;
type TransmitFrame = (frame: Uint8Array<ArrayBuffer>) => void;

export class Line {
  readonly #channels = new Map<number, AnyChannel>();
  readonly #transmitFrame: TransmitFrame;
  readonly #accept: (kind: ChannelKind, channel: AnyChannel) => void;
  #lastId = 0;

  /** `accept` gets the channels that the other side opens. */
  constructor(
    transmitFrame: TransmitFrame,
    accept: (kind: ChannelKind, channel: AnyChannel) => void = () => {},
  ) {
    this.#transmitFrame = transmitFrame;
    this.#accept = accept;
  }

  open<Kind extends ChannelKind>(kind: Kind): PageChannel<Kind> {
    const id = ++this.#lastId;
    this.#transmit(frameKinds.open, id, toPayload(kind));
    return this.#addChannel(id) as unknown as PageChannel<Kind>;
  }

  receive(frame: Uint8Array): void {
    const kind = frame[0] as FrameKind;
    const id = new DataView(frame.buffer, frame.byteOffset).getUint32(1, true);
    const payload = frame.subarray(headerBytes);
    if (kind === frameKinds.open) {
      this.#accept(fromPayload(payload) as ChannelKind, this.#addChannel(id));
      return;
    }
    // A frame may still be on its way when this side closes its channel: there is no channel then.
    const channel = this.#channels.get(id);
    if (kind === frameKinds.close) this.#channels.delete(id);
    channel?.receive(kind, payload);
  }

  /** The line is gone, and every channel with it. */
  break(error?: Error): void {
    const channels = [...this.#channels.values()];
    this.#channels.clear();
    for (const channel of channels) channel.break(error);
  }

  #addChannel(id: number): AnyChannel {
    const channel: AnyChannel = new Channel(id, this.#transmit);
    this.#channels.set(id, channel);
    return channel;
  }

  readonly #transmit: Transmit = (kind, id, payload) => {
    if (kind === frameKinds.close) this.#channels.delete(id);
    const frame = new Uint8Array(headerBytes + (payload?.length ?? 0));
    frame[0] = kind;
    new DataView(frame.buffer).setUint32(1, id, true);
    if (payload) frame.set(payload, headerBytes);
    this.#transmitFrame(frame);
  };
}

function toPayload(value: unknown): Uint8Array {
  return encoder.encode(JSON.stringify(value));
}

function fromPayload(payload: Uint8Array): unknown {
  return JSON.parse(decoder.decode(payload));
}

function describeError(error: Error & { code?: string }) {
  return { message: error.message, code: error.code };
}

function readError(payload: Uint8Array): Error {
  const { message, code } = fromPayload(payload) as ReturnType<typeof describeError>;
  return Object.assign(new Error(message), { code });
}
