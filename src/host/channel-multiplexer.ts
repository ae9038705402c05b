// The only connection between host and page. Many channels share it: one for each socket, port and request.
// Both ends use this file, so it needs neither Node nor a browser.
//
// Messages are sent as text, and data as binary frames without a header: a frame belongs to the channel that the
// last "bytes" notice named. So data is never copied, and the frames have the size that browsers receive fastest.

import type { Completion, StoredLogin, PageMessage, SerialOptions, SerialPortEntry } from './bridge-types';

/** Messages of each kind of channel. Data is not part of them, but sent in binary frames. */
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
  login: {
    fromPage: ['read'] | ['write', string] | ['forget'];
    fromHost: ['stored', StoredLogin];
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

type Notice =
  | ['open', id: number, kind: ChannelKind]
  | ['message', id: number, message: unknown]
  /**
   * The next frames belong to this channel, until another notice names a different one. `isToConfirm` is
   * about the first frame.
   */
  | ['bytes', id: number, isToConfirm: boolean]
  /** Confirms the oldest frame that is to be confirmed, and with it all earlier frames. */
  | ['taken', id: number]
  | ['close', id: number, error: { message: string; code?: string } | null];

/** Close code of the WebSocket for a page that has no valid key. */
export const refusedCode = 4403;

type Bytes = Uint8Array<ArrayBuffer>;
type Transmit = (message: string | Bytes) => void;

/** Chromium receives messages of exactly this size about twice as fast as larger ones. */
const usualPieceBytes = 32 * 1024;
/** Maximum number of unconfirmed bytes on a channel, unless the channel sets another `windowBytes`. */
const defaultWindowBytes = 16 * 1024 * 1024;

interface Piece {
  bytes: Uint8Array;
  done?: Completion;
}

/** Pieces that are confirmed together. Their bytes are not kept: those of many short pieces would fill the memory. */
interface Batch {
  length: number;
  done?: Completion;
}

class Channel<Sent, Received> {
  onMessage: (message: Received) => void = nothing;
  /** The listener calls `taken` when it has processed the bytes, so that the other side can send more. */
  onData: (bytes: Uint8Array, taken: () => void) => void = (_bytes, taken) => taken();
  /** The other side has confirmed enough data: `isFull` is false again. */
  onDrain: () => void = nothing;
  /** The other side closed the channel, or the connection was lost. */
  onClose: (error?: Error) => void = nothing;
  windowBytes = defaultWindowBytes;
  /** Longer data is cut into pieces of this size. */
  pieceBytes = usualPieceBytes;

  #isClosed = false;
  #untakenBytes = 0;
  #unconfirmableBytes = 0;
  readonly #untaken: Batch[] = [];
  readonly #waiting: Piece[] = [];
  readonly #id: number;
  readonly #multiplexer: ChannelMultiplexer;

  constructor(id: number, multiplexer: ChannelMultiplexer) {
    this.#id = id;
    this.#multiplexer = multiplexer;
  }

  get isClosed(): boolean {
    return this.#isClosed;
  }

  get isFull(): boolean {
    return this.#untakenBytes >= this.windowBytes;
  }

  post(message: Sent): void {
    if (!this.#isClosed) this.#multiplexer.send(['message', this.#id, message]);
  }

  /** Sends immediately. The caller must pause its source while the channel is full. */
  send(bytes: Uint8Array): void {
    if (this.#isClosed) return;
    for (const piece of this.#cut(bytes)) this.#sendPiece(piece);
  }

  /** Sends as much as the window allows, and the rest when the other side has confirmed earlier data. */
  write(bytes: Uint8Array, done?: Completion): void {
    if (this.#isClosed) {
      done?.(new Error('The connection is closed'));
      return;
    }
    const pieces = this.#cut(bytes);
    pieces.at(-1)!.done = done;
    this.#waiting.push(...pieces);
    this.#sendWaiting();
  }

  close(error?: Error): void {
    if (this.#isClosed) return;
    this.#multiplexer.send(['close', this.#id, error ? describeError(error) : null]);
    this.#end(error);
  }

  /** Only for the multiplexer. */
  receive(bytes: Uint8Array, isToConfirm: boolean): void {
    this.onData(bytes, isToConfirm ? this.#confirm : nothing);
  }

  /** Only for the multiplexer: the other side closed the channel, or the connection was lost. */
  abort(error?: Error): void {
    this.#end(error);
    this.onClose(error);
  }

  /** Only for the multiplexer. */
  handleTaken(): void {
    const wasFull = this.isFull;
    const { length, done } = this.#untaken.shift()!;
    this.#untakenBytes -= length;
    done?.();
    this.#sendWaiting();
    if (wasFull && !this.isFull) this.onDrain();
  }

  readonly #confirm = (): void => {
    if (!this.#isClosed) this.#multiplexer.send(['taken', this.#id]);
  };

  #sendWaiting(): void {
    while (this.#waiting.length > 0 && !this.isFull) this.#sendPiece(this.#waiting.shift()!);
  }

  #sendPiece({ bytes, done }: Piece): void {
    this.#untakenBytes += bytes.length;
    this.#unconfirmableBytes += bytes.length;
    // Rare enough to cost nothing, and frequent enough that a full window is always about to be confirmed.
    const isToConfirm = done !== undefined || this.#unconfirmableBytes >= this.windowBytes / 4;
    if (isToConfirm) {
      this.#untaken.push({ length: this.#unconfirmableBytes, done });
      this.#unconfirmableBytes = 0;
    }
    this.#multiplexer.sendBytes(this.#id, bytes, isToConfirm);
  }

  #cut(bytes: Uint8Array): Piece[] {
    if (bytes.length <= this.pieceBytes) return [{ bytes }];
    const count = Math.ceil(bytes.length / this.pieceBytes);
    return Array.from({ length: count }, (_, index) => {
      const start = index * this.pieceBytes;
      return { bytes: bytes.subarray(start, start + this.pieceBytes) };
    });
  }

  #end(error = new Error('The connection is closed')): void {
    this.#isClosed = true;
    for (const { done } of [...this.#untaken.splice(0), ...this.#waiting.splice(0)]) done?.(error);
  }
}

function nothing(): void {}

type AnyChannel = Channel<unknown, unknown>;

export class ChannelMultiplexer {
  readonly #channels = new Map<number, AnyChannel>();
  readonly #transmit: Transmit;
  readonly #accept: (kind: ChannelKind, channel: AnyChannel) => void;
  #lastId = 0;
  /** The channels whose bytes are being sent and received. */
  #sending = 0;
  #receiving = { id: 0, isToConfirm: false };

  /** @param accept called with each channel that the other side opens */
  constructor(transmit: Transmit, accept: (kind: ChannelKind, channel: AnyChannel) => void = () => {}) {
    this.#transmit = transmit;
    this.#accept = accept;
  }

  open<Kind extends ChannelKind>(kind: Kind): PageChannel<Kind> {
    const id = ++this.#lastId;
    this.send(['open', id, kind]);
    return this.#addChannel(id) as unknown as PageChannel<Kind>;
  }

  receive(message: string | Uint8Array): void {
    if (typeof message === 'string') {
      this.#handle(JSON.parse(message) as Notice);
      return;
    }
    const { id, isToConfirm } = this.#receiving;
    this.#receiving.isToConfirm = false;
    this.#channels.get(id)?.receive(message, isToConfirm);
  }

  /** Closes every channel, because the connection is lost. */
  abort(error?: Error): void {
    const channels = [...this.#channels.values()];
    this.#channels.clear();
    for (const channel of channels) channel.abort(error);
  }

  /** Only for the channels. */
  send(notice: Notice): void {
    if (notice[0] === 'close') this.#channels.delete(notice[1]);
    this.#transmit(JSON.stringify(notice));
  }

  /** Only for the channels. */
  sendBytes(id: number, bytes: Uint8Array, isToConfirm: boolean): void {
    if (isToConfirm || id !== this.#sending) this.send(['bytes', id, isToConfirm]);
    this.#sending = id;
    this.#transmit(bytes as Bytes);
  }

  /** Notices may still arrive for a channel that this side has just closed. They are ignored. */
  #handle([name, id, detail]: Notice): void {
    const channel = this.#channels.get(id);
    if (name === 'open') this.#accept(detail, this.#addChannel(id));
    else if (name === 'message') channel?.onMessage(detail);
    else if (name === 'bytes') this.#receiving = { id, isToConfirm: detail };
    else if (name === 'taken') channel?.handleTaken();
    else {
      this.#channels.delete(id);
      channel?.abort(detail ? Object.assign(new Error(detail.message), { code: detail.code }) : undefined);
    }
  }

  #addChannel(id: number): AnyChannel {
    const channel: AnyChannel = new Channel(id, this);
    this.#channels.set(id, channel);
    return channel;
  }
}

function describeError(error: Error & { code?: string }) {
  return { message: error.message, code: error.code };
}
