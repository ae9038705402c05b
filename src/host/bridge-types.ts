// Everything that the page sees of the host process. Both sides import this file; it holds types only.
//
// The objects stand in the page's global scope. A plain browser tab has no host, and none of them: read them
// as `globalThis.socketBridge?.…`, never as a bare name.

/** What the page has to know of its host. It is there exactly when the page runs in the desktop program. */
export interface HostFacts {
  /** The system draws the window's title bar and buttons; the page then draws none of its own. */
  readonly hasSystemFrame: boolean;
  /**
   * The system's way to close the window can be refused without a word: a page that cancels "beforeunload"
   * stays, asks the user by itself, and closes the window with its action.
   */
  readonly canRefuseToClose: boolean;
  readonly isMacOs: boolean;
}

/** `prepareClose`: the window will close once the page has ended its work. */
export type WindowAction =
  'minimize' | 'maximize' | 'fullscreen' | 'toggle' | 'prepareClose' | 'close' | 'reload';

/** Each call only asks the host to act, and returns true at once. */
export type WindowBridge = Readonly<Record<WindowAction, () => boolean>>;

interface UrlBridge {
  /** Opens an http, https or mailto address with the system's own program; false for any other. */
  openURL(address: string): boolean;
}

/** Called once the operation is done, or with the error that ended it. */
export type Completion = (error?: Error) => void;

export interface TcpSocketEvents {
  data: [chunk: Uint8Array];
  /** The peer closed its side. */
  end: [];
  close: [];
  error: [error: Error];
}

export interface TcpSocket {
  on<Name extends keyof TcpSocketEvents>(
    event: Name,
    listener: (...values: TcpSocketEvents[Name]) => void,
  ): void;
  off<Name extends keyof TcpSocketEvents>(
    event: Name,
    listener: (...values: TcpSocketEvents[Name]) => void,
  ): void;
  /** The completion tells of success only; a failure arrives as "error". */
  connect(port: number, host: string, completion?: () => void): void;
  write(bytes: Uint8Array, completion?: Completion): void;
  setKeepAlive(flag: boolean): void;
  /** No "data" until `resume`. The sender is slowed down meanwhile, and nothing is lost. */
  pause(): void;
  resume(): void;
  destroy(): void;
}

export interface UdpSocketEvents {
  message: [bytes: Uint8Array, sender: { readonly address: string; readonly port: number }];
  close: [];
  error: [error: Error];
}

export interface UdpSocket {
  on<Name extends keyof UdpSocketEvents>(
    event: Name,
    listener: (...values: UdpSocketEvents[Name]) => void,
  ): void;
  off<Name extends keyof UdpSocketEvents>(
    event: Name,
    listener: (...values: UdpSocketEvents[Name]) => void,
  ): void;
  connect(port: number, host: string, completion?: () => void): void;
  send(bytes: Uint8Array, completion?: Completion): void;
  /** Releases the peer and the port. */
  disconnect(): void;
}

export interface SocketBridge {
  readonly tcpSocket: { getSocket(): TcpSocket };
  readonly udpSocket: { getSocket(): UdpSocket };
}

/** The log stores it unchanged. */
export interface OsDescription {
  /** Node's name of the platform: "linux", "darwin", "win32"... */
  readonly platform: string;
  /** "Debian GNU/Linux 12 (bookworm)", "Windows 11 Pro"... */
  readonly name: string;
  readonly release: string;
  readonly architecture: string;
}

interface OsBridge {
  getOs(): Promise<OsDescription>;
}

export interface StoredLogin {
  /** Null when none is kept. */
  readonly login: string | null;
  /** False where it is kept for this run only: the system has no key store, or the user left it locked. */
  readonly isLasting: boolean;
}

/** Keeps the instrument's login, as one text, in the system's own key store. */
export interface LoginBridge {
  read(): Promise<StoredLogin>;
  write(login: string): Promise<StoredLogin>;
  /** Fails when the key store still holds it. */
  forget(): Promise<void>;
}

/** An entry of the list from which the page's user chooses a serial port. */
export interface SerialPortEntry {
  readonly portId: string;
  readonly portName: string;
  readonly displayName?: string;
  /** Of the USB device. */
  readonly serialNumber?: string;
}

export interface HostMessages {
  /** A port request of `navigator.serial` waits for the user's choice. */
  'uart-list': [ports: SerialPortEntry[]];
  /**
   * The host has ended, and every socket and port with it. The page is replaced by a text when `files` is settled, and
   * shows the sentence that `files` may return.
   */
  'host-ended': [waitFor: (files: Promise<string | undefined>) => void];
}

export type PageMessage =
  /** The choice; the empty text for no port. */
  [channel: 'uart-selected', portId: string] | [channel: 'windowActions', action: WindowAction];

export interface EventBridge {
  /** Returns a function that removes the listener again. */
  on<Channel extends keyof HostMessages>(
    channel: Channel,
    listener: (event: { readonly channel: Channel }, ...values: HostMessages[Channel]) => void,
  ): () => void;
  send(...message: PageMessage): void;
}

export interface DevSerialPortEvents {
  data: [chunk: Uint8Array];
  /** Any failure, a failure to open the port included. */
  error: [error: Error];
}

interface DevSerialPort {
  on<Name extends keyof DevSerialPortEvents>(
    event: Name,
    listener: (...values: DevSerialPortEvents[Name]) => void,
  ): void;
  close(): void;
}

export interface DevSerialPortBridge {
  getSerialPort(path: string, baudRate: number | string): DevSerialPort;
}

// The serial service has the shape of the Web Serial API, as far as the page uses it. `navigator.serial` is the
// host's service in the desktop program and the browser's own elsewhere; some browsers have none.

export interface SerialOptions {
  baudRate: number;
  dataBits?: 7 | 8;
  stopBits?: 1 | 2;
  parity?: 'none' | 'even' | 'odd';
  /** In bytes. More bytes than this unread, and `readable` fails with a "BufferOverrunError". */
  bufferSize?: number;
  flowControl?: 'none' | 'hardware';
}

export interface SerialPortInfo {
  usbVendorId?: number;
  usbProductId?: number;
  /** Only the host's service tells it. */
  serialNumber?: string;
}

export interface SerialPort extends EventTarget {
  /** Null while the port is closed. After an error that the port survives, a new stream stands here. */
  readonly readable: ReadableStream<Uint8Array> | null;
  readonly writable: WritableStream<Uint8Array> | null;
  open(options: SerialOptions): Promise<void>;
  /** Fails while a reader or writer still holds one of the streams. */
  close(): Promise<void>;
  getInfo(): SerialPortInfo;
}

export interface SerialService extends EventTarget {
  /** Fails with a "NotFoundError" when no port is chosen. */
  requestPort(): Promise<SerialPort>;
  /** The ports that the user has already chosen. */
  getPorts(): Promise<SerialPort[]>;
  /** A device was unplugged; the event's target is its port. */
  ondisconnect: ((event: Event) => void) | null;
}

// `var`, since only `var` declares a property of the global scope.
declare global {
  var hostFacts: HostFacts | undefined;
  var hostWindow: WindowBridge | undefined;
  /** @deprecated The same object under its former name. Use `hostWindow`. */
  var windowBridge: WindowBridge | undefined;
  var urlBridge: UrlBridge | undefined;
  var socketBridge: SocketBridge | undefined;
  var osBridge: OsBridge | undefined;
  var loginBridge: LoginBridge | undefined;
  var eventBridge: EventBridge | undefined;
  var devSerialPortBridge: DevSerialPortBridge | undefined;
  interface Navigator {
    readonly serial?: SerialService;
  }
}
