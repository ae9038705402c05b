// The interface between the page and the host process. Both sides import this file, which contains only types.
//
// The objects are in the page's global scope. They are undefined in a plain browser tab, which has no host: read
// them as `globalThis.socketBridge?.…`, never as a bare name.

/** Facts about the host that the page needs. Undefined if the page has no host. */
export interface HostFacts {
  /** The system draws the window's title bar and buttons, so the page draws none. */
  readonly hasSystemFrame: boolean;
  /** The page is in the application's own window. If false, the page is in a browser tab. */
  readonly hasOwnWindow: boolean;
  /**
   * The page can cancel "beforeunload" without a dialog of the browser: the window stays open, the page asks
   * the user, and then closes the window with the action `close`.
   */
  readonly canRefuseToClose: boolean;
  readonly isMacOs: boolean;
}

/** `prepareClose` announces that the window will close as soon as the page has finished its work. */
export type WindowAction =
  'minimize' | 'maximize' | 'fullscreen' | 'toggle' | 'prepareClose' | 'close' | 'reload';

/** Each call only sends a request to the host, and returns true immediately. */
export type WindowBridge = Readonly<Record<WindowAction, () => boolean>>;

interface UrlBridge {
  /** Opens an http, https or mailto address in the system's default program. Returns false for other addresses. */
  openURL(address: string): boolean;
}

/** Called when the operation has ended, with an error if the operation failed. */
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
  /** `completion` is called only on success. A failure raises "error". */
  connect(port: number, host: string, completion?: () => void): void;
  write(bytes: Uint8Array, completion?: Completion): void;
  setKeepAlive(flag: boolean): void;
  /** Stops "data" until `resume` is called. In the meantime, the sender is slowed down, and no data is lost. */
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

/** Stored in the log unchanged. */
export interface OsDescription {
  /** Name of the platform in Node: "linux", "darwin", "win32"... */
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
  /** Null if no login is stored. */
  readonly login: string | null;
  /** False if the login is stored for this run only: the system has no key store, or the user left it locked. */
  readonly isPersistent: boolean;
}

/** Stores the instrument's login, as one text, in the system's key store. */
export interface LoginBridge {
  read(): Promise<StoredLogin>;
  write(login: string): Promise<StoredLogin>;
  /** Fails if the login is still in the key store. */
  forget(): Promise<void>;
}

/** Entry of the list from which the user chooses a serial port. */
export interface SerialPortEntry {
  readonly portId: string;
  readonly portName: string;
  readonly displayName?: string;
  /** Serial number of the USB device. */
  readonly serialNumber?: string;
}

export interface HostMessages {
  /** A port request of `navigator.serial` is waiting for the user's choice. */
  'uart-list': [ports: SerialPortEntry[]];
  /**
   * The host has ended, and with it every socket and port. When `files` is settled, the page is replaced by a
   * text, which includes the sentence that `files` may return.
   */
  'host-ended': [waitFor: (files: Promise<string | undefined>) => void];
}

export type PageMessage =
  /** The chosen port, or an empty text for no port. */
  [channel: 'uart-selected', portId: string] | [channel: 'windowActions', action: WindowAction];

export interface EventBridge {
  /** Returns a function that removes the listener. */
  on<Channel extends keyof HostMessages>(
    channel: Channel,
    listener: (event: { readonly channel: Channel }, ...values: HostMessages[Channel]) => void,
  ): () => void;
  send(...message: PageMessage): void;
}

export interface DevSerialPortEvents {
  data: [chunk: Uint8Array];
  /** Any failure, including a failure to open the port. */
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

// The serial service has the interface of the Web Serial API, as far as the page uses it. `navigator.serial`
// is the host's service or, without a host, the browser's own. Some browsers have none.

export interface SerialOptions {
  baudRate: number;
  dataBits?: 7 | 8;
  stopBits?: 1 | 2;
  parity?: 'none' | 'even' | 'odd';
  /** In bytes. If more bytes than this are unread, `readable` fails with a "BufferOverrunError". */
  bufferSize?: number;
  flowControl?: 'none' | 'hardware';
}

export interface SerialPortInfo {
  usbVendorId?: number;
  usbProductId?: number;
  /** Provided only by the host's service. */
  serialNumber?: string;
}

export interface SerialPort extends EventTarget {
  /** Null while the port is closed. After an error that leaves the port open, this is a new stream. */
  readonly readable: ReadableStream<Uint8Array> | null;
  readonly writable: WritableStream<Uint8Array> | null;
  open(options: SerialOptions): Promise<void>;
  /** Fails while a reader or writer locks one of the streams. */
  close(): Promise<void>;
  getInfo(): SerialPortInfo;
}

export interface SerialService extends EventTarget {
  /** Fails with a "NotFoundError" if no port is chosen. */
  requestPort(): Promise<SerialPort>;
  /** The ports that the user has already chosen. */
  getPorts(): Promise<SerialPort[]>;
  /** Called when a device has been unplugged. The event's target is the device's port. */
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
