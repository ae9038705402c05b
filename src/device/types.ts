import type { ComputedRef, Ref } from 'vue';
import type { InstrumentCommand } from '../protocol';
import type { RecordFrame, RecordStream } from '../records';

/** The bytes of records or commands in a stream. */
export type Bytes = Uint8Array<ArrayBuffer>;

/** An open connection, as every connector returns it. */
export interface StreamConnection {
  readonly readable: ReadableStream<Uint8Array>;
  readonly writable: WritableStream<Uint8Array>;
  /** Opens the same connection again. The returned object replaces this one. */
  reconnect(signal?: AbortSignal): Promise<StreamConnection>;
  disconnect(): Promise<void>;
  /**
   * Sets the only listener. It is called once after the connection has closed for any reason, and after all data that had
   * arrived has been read.
   */
  setDisconnectListener(listener: () => unknown): void;
  removeDisconnectListener(): void;
}

/**
 * A copy of all received data, which can be read at its own pace. The reader cancels `readStream` at the end, and must not
 * change or transfer a chunk: other readers get the same bytes.
 */
export interface CopyReader {
  readonly uuid: string;
  readonly readStream: ReadableStream<Bytes>;
}

/** The writing end of a connection, for callers that exchange data themselves. */
export interface MainWriter {
  write(bytes: Uint8Array, lockId?: number): Promise<void>;
  /** Waits until the connection is free. Returns the id for `write` and `releaseLock`. */
  acquireLock(): Promise<number>;
  releaseLock(lockId: number): true;
}

export type ConnectionType = 'NETWORK' | 'UART' | 'FILE';
export type ConnectionMedium = 'serial' | 'network';
/** The instrument's command port, or the port that carries its data stream only. */
export type PortType = 'command' | 'data';

interface NetworkConnectOptions {
  host: string;
  useUdpData: false;
  isTalvane: true;
}

interface UartConnectOptions {
  baudRate: number;
  portName: string;
  portId: string;
  portType: 422;
}

interface FileConnectOptions {
  filePath: string;
}

interface Closable {
  /** Closes everything that was opened for this descriptor. */
  disconnectAll(): Promise<void>;
}

export interface NetworkDescriptor extends Closable {
  type: 'NETWORK';
  connectOptions: NetworkConnectOptions;
  commandConnection: StreamConnection;
  // Not used yet: no connector opens these two.
  dataConnection?: StreamConnection;
  secConnection?: StreamConnection;
}

export interface UartDescriptor extends Closable {
  type: 'UART';
  connectOptions: UartConnectOptions;
  commandConnection: StreamConnection;
}

export interface FileDescriptor extends Closable {
  type: 'FILE';
  connectOptions: FileConnectOptions;
  fileConnection: ReadableStream<Uint8Array>;
  /** Opens the same file again, to play it from its beginning. */
  reopen?(): ReadableStream<Uint8Array> | Promise<ReadableStream<Uint8Array>>;
}

export type ConnectionDescriptor = NetworkDescriptor | UartDescriptor | FileDescriptor;

export interface CommandOptions {
  /** Milliseconds of silence after which the reply parser gives up. */
  timeout?: number;
  /** Pause before the command on a serial line in ms, if it differs from the usual pause. */
  waitBefore?: number;
  /** A write lock that the caller already holds. */
  existingLockId?: number;
  /** See `ConversationOptions.isUnlogged`. */
  isUnlogged?: boolean;
  /** Ends the wait for the answer. */
  signal?: AbortSignal;
}

export interface TextCommandOptions extends CommandOptions {
  /** The whole text is secret: logs, notices and echo copies show asterisks instead. */
  secret?: boolean;
  /**
   * The reply is a text of any length, which is returned completely. Only a line that consists of OK or ERROR
   * ends it.
   */
  wholeReply?: boolean;
  /** Called when the text is written, after any wait for other work. */
  onSend?: () => void;
}

export interface ConversationOptions {
  /** Maximum time that a read or a write waits for the instrument. The default is 4000 ms. */
  silenceMs?: number;
  /** Cancels the conversation: the current operation and all later ones fail as canceled. */
  signal?: AbortSignal;
  /** A write lock that the caller already holds. */
  existingLockId?: number;
  /** Pause before the conversation. What arrives during the pause is not read: it can't be the answer. */
  restMs?: number;
  /** The answer contains no records: arriving records belong to a measurement. */
  isText?: boolean;
  /** The command log doesn't show the conversation, except for data that arrived in place of an answer. */
  isUnlogged?: boolean;
  /** Doesn't wait for late answers to earlier questions, although one of them can be mistaken for its own answer. */
  isUrgent?: boolean;
  /** Maximum time to wait for late answers to earlier questions. The default is `silenceMs`, but at most 5000 ms. */
  lateAnswerMs?: number;
  /** The instrument can be a different one of the same kind. */
  isAnyNumber?: boolean;
}

/**
 * The connection, reserved for one exchange. Only one read can run at a time, but a send can run beside it. A failed read
 * consumes nothing: the received data can still be read.
 */
export interface Conversation {
  /** The `existingLockId` for commands of the protocol within this conversation. */
  readonly lockId: number;
  /** Sends a text unchanged. Logs show asterisks in place of passwords, or of the whole text if it is secret. */
  send(data: string | Uint8Array, isSecret?: boolean): Promise<void>;
  /** Returns the next line without its CR LF. */
  readLine(): Promise<string>;
  /** Returns this many bytes in one array. */
  readBytes(count: number): Promise<Bytes>;
  /**
   * Returns the received data: at least one byte, and at most `most` bytes. For data that is too long to be kept. A slow
   * reader slows down the instrument, and no data is lost.
   */
  readSome(most?: number): Promise<Bytes>;
}

export interface AckResult {
  success: boolean;
  textResponse: string;
}

/** The kinds of measurements. */
export type StreamingMode = 'standard' | 'spectrum' | 'noiseTest' | 'fieldCalibration';

/** The reactive state of the current connection. */
export interface DeviceState {
  isConnected: boolean;
  connectionType: ConnectionType | null;
  /** The instrument reported a critical system error and wants a new connection. */
  reconnectRequired: boolean;
  /** The running measurement; null if the instrument is not measuring. Only the device's `activity` changes it. */
  mode: StreamingMode | null;
  /** No records have arrived for longer than usual. `ofData`: the instrument still responds; `ofAll`: it doesn't. */
  silence: 'ofData' | 'ofAll' | null;
  /** True from the accepted command, or the boot message, until the instrument accepts the next command. */
  isRestarting: boolean;
  /** Transparent mode: every line that is written goes to a unit inside the instrument. */
  isTransparent: boolean;
  /** Counts restarts on a serial line that the application has not caused: a restart doesn't close a serial connection. */
  unexpectedRestarts: number;
  isRecording: boolean;
  /** A recording has stopped, but its file is still being completed: until then, the file is empty. */
  isSavingRecording: boolean;
  /** The last connection was lost during a recording, which stopped it. */
  endedRecording: boolean;
  /** The file of the last recording contains all recorded data. */
  isRecordingSaved: boolean;
  /** Name and size of that file; empty until it is complete, or if data is missing. */
  recordingFile: string;
}

/** Flags that are derived from `mode`. */
export interface StreamingFlags {
  isStreaming: boolean;
  isStreamingSpectrum: boolean;
  isStreamingNoiseTest: boolean;
  isFieldCalibrating: boolean;
}

export type DeviceStateRefs = { readonly [Field in keyof DeviceState]: Ref<DeviceState[Field]> } & {
  readonly [Flag in keyof StreamingFlags]: ComputedRef<boolean>;
};

type PerReader = { mainReader: number; secReader?: number; dataReader?: number };

export interface ConnectionStats {
  bytesRead: PerReader;
  bytesDiscarded: PerReader;
  listeners: PerReader;
  bytesWritten: { mainWriter: number };
}

/** The reply is `true` if the command succeeded without returning a value. */
export type CommandReply<Value, Multiple extends boolean> = Multiple extends true ? Value[] : Value | true;

/** Splits the data stream into frames. */
export type FrameSplitter = Pick<RecordStream<RecordFrame>, 'cut' | 'finish' | 'bytesPassedOver'>;

/** The data pump delivers frames, and at most one error, which ends it. */
export type PumpEvent = { data: RecordFrame; error?: undefined } | { error: unknown; data?: undefined };

/** Returns the record's time in ms since 1970, or undefined if it has none. */
export type PumpCallback = (event: PumpEvent) => number | undefined;

/** A writable file from a file dialog. */
export interface RecordingFile {
  /** The file's handle: after a crash, the rescued data can be saved to the same file. */
  readonly handle?: FileSystemFileHandle;
  write(bytes: Bytes): Promise<void>;
  close(): Promise<void>;
}

interface ScriptOptions {
  /** Wait for an OK after each line, or only for some time. */
  waitFor?: 'ack' | 'time';
  waitPeriod?: number;
}

/** Follows what the instrument is doing. The result is in the device's state. */
export interface DeviceActivity {
  /** Starts following the instrument of a new connection, which was in this mode. */
  follow(mode: StreamingMode | null, canAsk?: boolean): void;
  /**
   * Called with the mode that follows from the newest records. If the measurement was started here, the mode only changes
   * if that measurement's records are missing: if only other classes, given in `classNames`, have arrived for seconds.
   */
  noteRecords(mode: StreamingMode, classNames?: ReadonlySet<string>): void;
  /** Records of the running measurement arrive. */
  readonly isDataArriving: boolean;
  /** Asks the instrument what it is doing. Updates the state, and notifies the user of a change. */
  ask(isChangeTold?: boolean): Promise<'takesCommands' | 'measures' | 'isForeign' | 'isSilent'>;
  /** Runs work during which the application itself restarts the instrument. */
  whileRestarting<T>(work: () => Promise<T>): Promise<T>;
}

/** Dispatches no events yet. */
export interface Device extends Pick<EventTarget, 'addEventListener' | 'removeEventListener'> {
  readonly state: DeviceStateRefs;
  readonly activity: DeviceActivity;
  readonly isConnected: boolean;
  readonly connectionType: ConnectionType | null;
  readonly isRecording: boolean;
  readonly isStreaming: boolean;
  /** Counts the connections. Objects that belong to one connection are of no use for the next one. */
  readonly linkCount: number;
  readonly connectionStats: ComputedRef<ConnectionStats | null>;

  setConnection(descriptor: ConnectionDescriptor): Promise<void>;
  start(): void;
  disconnect(): Promise<true>;

  executeCommand<Value, Multiple extends boolean>(
    command: InstrumentCommand<Value, Multiple>,
    options?: CommandOptions,
  ): Promise<CommandReply<Value, Multiple>>;
  /** Writes the text unchanged: the caller appends CR LF. */
  executeStringCommand(text: string, options?: TextCommandOptions): Promise<void>;
  executeStringCommandWaitAck(text: string, options?: TextCommandOptions): Promise<AckResult>;
  runScript(script: string, options?: ScriptOptions): Promise<void>;
  /**
   * Runs an exchange of any kind while all other code waits. When `talk` has ended, the lock and the stream are free again in
   * any case, and the next command gets its own answer. Fails with an error for `isTimeout`, `isNotConnected` or
   * `isCancelled`, or with the error that `talk` throws.
   */
  converse<T>(talk: (conversation: Conversation) => Promise<T>, options?: ConversationOptions): Promise<T>;
  /**
   * Sets the serial number of this connection's instrument. From now on, late answers are recognized.
   * @param isOutOfStep the answers so far may belong to earlier questions
   */
  setSerialNumber(serialNumber: number, isOutOfStep: boolean): void;
  /** Asks whether the instrument of this connection still answers. */
  isResponding(lockId?: number): Promise<boolean>;
  writeBinary(bytes: Uint8Array, lockId?: number): Promise<true>;
  formatNMEAString(command: string): string;

  getMainReadStream(): CopyReader;
  /** A copy for the command log, without the data of unlogged exchanges. */
  getLoggedReadStream(): CopyReader;
  /** Not used yet. */
  getMainWriter(): MainWriter;
  /** A copy of everything written to the command link, with secrets as asterisks. */
  getEchoWriter(): CopyReader;

  /** Resolves when the pump has ended. */
  startDataParser(stage: FrameSplitter, callback: PumpCallback): Promise<void>;
  endDataParser(): void;
  /** Pauses or resumes the playback of a file. */
  pausePlayback(isPaused: boolean): void;
  stop(): Promise<true>;
  startRecorder(file: RecordingFile, onlyWhileStreaming?: boolean): void;
  /** Resolves when the file is complete and closed. */
  stopRecorder(): Promise<void>;
}

/** The two lines that answer the instrument's password prompt. */
export interface LoginCredentials {
  username: string;
  password: string;
}

export type CredentialsProvider = () => Promise<LoginCredentials>;

export interface FirmwareVersion {
  fwString: string;
  fwMajorVersion: number;
  fwMinorVersion: number;
  fwPatchVersion: number;
  fwBuildVersion: number;
  fwHash: string;
  fwDvlVersion: number;
  fwDvlMinorVersion: number;
  fwDvlBootVersion: number;
  fwDvlFpgaVersion: number;
  fwExtraVersion?: string;
}

export interface HardwareVersion {
  boardDigitalRevision: string;
  boardAnalogRevision: string;
  boardIMUVariant?: number;
}

export interface InstrumentIdentity {
  /** NaN until it is known. */
  serialNumber: number;
  /** Zero-padded to 4 digits. */
  serialNumberString4: string;
  /** Zero-padded to 6 digits. */
  serialNumberString6: string;
  instrumentName: string;
}

/**
 * The functions that the connection store needs from the instrument code, which provides them at start-up
 * (`provideInstrumentServices`). `Instrument` is opaque here.
 */
export interface InstrumentServices<Instrument extends object = object> {
  /** Logs in, finds out what the instrument is doing, and creates its object. */
  createInstrument(
    device: Device,
    credentialsProvider: CredentialsProvider,
  ): Promise<{ instrument: Instrument; credentials?: LoginCredentials }>;
  /** Creates the object for a connection without a login: a data port or a file. */
  createInstrumentWithoutLogin(device: Device): Instrument;
  /** Sets the application's current instrument; null after a disconnect. */
  setInstrument(instrument: Instrument | null): Promise<void>;
  /** The identity of the current instrument, with placeholders until it is known. */
  readonly identity: InstrumentIdentity;
  /** Of the instrument before the current one; undefined if unknown, or if the user has been notified of the change. */
  readonly formerSerialNumber: number | undefined;
  /** A firmware upgrade itself reports what a lost connection means for it. */
  readonly isUpdatingFirmware: boolean;
}
