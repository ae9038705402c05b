import type { ComputedRef, Ref } from 'vue';
import type { InstrumentCommand } from '../protocol';
import type { RecordFrame, RecordStream } from '../records';

export type { InstrumentConfig } from './instrument/settings-types';

/** A record's or command's bytes on their way through streams. */
export type Bytes = Uint8Array<ArrayBuffer>;

/** What every connector returns: one open link. */
export interface StreamConnection {
  readonly readable: ReadableStream<Uint8Array>;
  readonly writable: WritableStream<Uint8Array>;
  /** Opens the same link again; the connection it returns replaces this one. */
  reconnect(signal?: AbortSignal): Promise<StreamConnection>;
  disconnect(): Promise<void>;
  /**
   * The one listener is called once when the link has closed, whoever closed it, and when everything that had
   * arrived could be read.
   */
  setDisconnectListener(listener: () => unknown): void;
  removeDisconnectListener(): void;
}

/**
 * Everything that a link delivers, at a pace of its own. Whoever takes it cancels `readStream` when done, and changes
 * or transfers no chunk: others read the same bytes.
 */
export interface CopyReader {
  readonly uuid: string;
  readonly readStream: ReadableStream<Bytes>;
}

/** The writing end of a link, for callers that run exchanges of their own. */
export interface MainWriter {
  write(bytes: Uint8Array, lockId?: number): Promise<void>;
  /** Waits until the link is free and returns the id that `write` and `releaseLock` ask for. */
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
  /** Closes whatever the maker of the descriptor opened. */
  disconnectAll(): Promise<void>;
}

export interface NetworkDescriptor extends Closable {
  type: 'NETWORK';
  connectOptions: NetworkConnectOptions;
  commandConnection: StreamConnection;
  // No connector opens these two yet.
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
  /** The same file from its beginning, to be played again. */
  reopen?(): ReadableStream<Uint8Array> | Promise<ReadableStream<Uint8Array>>;
}

export type ConnectionDescriptor = NetworkDescriptor | UartDescriptor | FileDescriptor;

export interface CommandOptions {
  /** Milliseconds of silence after which the reply parser gives up. */
  timeout?: number;
  /** Milliseconds that a serial line rests before the command, where it is not the usual time. */
  waitBefore?: number;
  /** A write lock that the caller already holds. */
  existingLockId?: number;
  /** As in a conversation's options. */
  isUnlogged?: boolean;
  /** As in a conversation's options. */
  leavesLateAnswer?: boolean;
}

export interface TextCommandOptions extends CommandOptions {
  /** The whole text is a secret: logs, notices and echo copies show asterisks in its place. */
  secret?: boolean;
  /**
   * The reply is a text of any length: all of it is returned, and only a line that is OK or ERROR and nothing
   * else ends it.
   */
  wholeReply?: boolean;
}

export interface ConversationOptions {
  /** How long a read or a write may wait for the instrument: 4000 ms unless told otherwise. */
  silenceMs?: number;
  /** Gives the conversation up: whatever waits fails as cancelled, and so does all that follows. */
  signal?: AbortSignal;
  /** A write lock that the caller already holds. */
  existingLockId?: number;
  /** No records belong to the answer: those that come are a measurement's. */
  isText?: boolean;
  /**
   * The end of the answer, when it's another than a line with OK, ERROR or FAIL: at most 64 bytes, each of them a
   * character. What still comes of an answer that was given up is read off up to there, or to 5 s of silence.
   */
  answerEnd?: RegExp;
  /** The command log shows nothing of it, but what has come in place of an answer. */
  isUnlogged?: boolean;
  /** After a timeout the link is free immediately: the next conversation finds its own answer behind a late one. */
  leavesLateAnswer?: boolean;
  /** No more bytes belong to the answer. What follows is other data, and isn't read off. */
  maxReplyLength?: () => number;
}

/**
 * The link, held for one exchange. One read at a time, and a send may run beside it. A read that fails takes
 * nothing: what has come can still be read.
 */
export interface Conversation {
  /** For commands of the protocol within the conversation: their `existingLockId`. */
  readonly lockId: number;
  /** A text goes out as it stands. Whoever reads along sees its passwords, or all of a secret, as asterisks. */
  send(data: string | Uint8Array, isSecret?: boolean): Promise<void>;
  /** The next line, without its CR LF. */
  readLine(): Promise<string>;
  /** So many bytes in one piece. */
  readBytes(count: number): Promise<Bytes>;
  /**
   * What has come: at least one byte, and `most` at the most. For what is too long to be kept. A reader that takes
   * its time slows the instrument down and loses nothing.
   */
  readSome(most?: number): Promise<Bytes>;
}

export interface AckResult {
  success: boolean;
  textResponse: string;
}

/** What an instrument can be measuring. */
export type StreamingMode = 'standard' | 'spectrum' | 'noiseTest' | 'fieldCalibration';

/** The observable state of the link in use. */
export interface DeviceState {
  isConnected: boolean;
  connectionType: ConnectionType | null;
  /** The instrument reported a critical system error and wants a new connection. */
  reconnectRequired: boolean;
  /** What the instrument measures; null while it does not measure. Only the device's `activity` writes it. */
  mode: StreamingMode | null;
  /** No record has come for longer than usual: the instrument still answers, or it does not. */
  silence: 'ofData' | 'ofAll' | null;
  /** From the accepted command, or the first boot text, to the moment when it takes the next command. */
  isRestarting: boolean;
  /** Transparent mode: every line that is written goes to a unit inside the instrument. */
  isTransparent: boolean;
  /** Counts the restarts on a serial line, where they drop no link, that no work of the application has brought about. */
  restarts: number;
  isRecording: boolean;
  /** A recording has ended, and its file is not complete yet: until then it is empty. */
  isSavingRecording: boolean;
  /** A recording ran when the last link ended, and has ended with it. */
  endedRecording: boolean;
  /** The file of the recording that was ended last holds all that it recorded. */
  isRecordingSaved: boolean;
}

/** What `mode` says, by the names that are asked for. */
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

/** A reply without a value is plain success. */
export type CommandReply<Value, Multiple extends boolean> = Multiple extends true ? Value[] : Value | true;

/** Cuts the data stream into frames. */
export type RecordStage = Pick<RecordStream<RecordFrame>, 'cut' | 'finish' | 'bytesPassedOver'>;

/** What the data pump hands to its consumer: a frame, or once the failure that ended it. */
export type PumpEvent = { data: RecordFrame; error?: undefined } | { error: unknown; data?: undefined };

/** Returns the record's time in ms since 1970, or nothing when it has none. */
export type PumpCallback = (event: PumpEvent) => number | undefined;

/** The writable file that a file dialog gives. */
export interface RecordingFile {
  /** Where it stands, so that what is rescued after a crash can be saved there. */
  readonly handle?: FileSystemFileHandle;
  write(bytes: Bytes): Promise<void>;
  close(): Promise<void>;
}

interface ScriptOptions {
  /** What to wait for after each line: its OK, or just a while. */
  waitFor?: 'ack' | 'time';
  waitPeriod?: number;
}

/** What the instrument does, as it shows. Everybody reads it in the device's state. */
export interface DeviceActivity {
  /** The instrument behind a new link was found like this, and is followed from now on. */
  follow(mode: StreamingMode | null, canAsk?: boolean): void;
  /**
   * The newest records tell this mode. Where the measurement was started here it counts only when the records of that
   * one stay away: when others have come for seconds, whose classes are given.
   */
  noteRecords(mode: StreamingMode, classNames?: ReadonlySet<string>): void;
  /** Asks the instrument, where something leaves a doubt. The state follows, and the user is told of a change. */
  ask(isChangeTold?: boolean): Promise<'takesCommands' | 'measures' | 'isForeign' | 'isSilent'>;
  /** For a restart that the application itself brings about, with all that belongs to it. */
  whileRestarting<T>(work: () => Promise<T>): Promise<T>;
}

/** It tells no events yet. */
export interface Device extends Pick<EventTarget, 'addEventListener' | 'removeEventListener'> {
  readonly state: DeviceStateRefs;
  readonly activity: DeviceActivity;
  readonly isConnected: boolean;
  readonly connectionType: ConnectionType | null;
  readonly isRecording: boolean;
  readonly isStreaming: boolean;
  /** How many links there have been: what belongs to one is of no use for the next. */
  readonly linkCount: number;
  readonly connectionStats: ComputedRef<ConnectionStats | null>;

  setConnection(descriptor: ConnectionDescriptor): Promise<void>;
  start(): void;
  disconnect(): Promise<true>;

  executeCommand<Value, Multiple extends boolean>(
    command: InstrumentCommand<Value, Multiple>,
    options?: CommandOptions,
  ): Promise<CommandReply<Value, Multiple>>;
  /** Writes the text as it stands: callers append CR LF. */
  executeStringCommand(text: string, options?: TextCommandOptions): Promise<void>;
  executeStringCommandWaitAck(text: string, options?: TextCommandOptions): Promise<AckResult>;
  runScript(script: string, options?: ScriptOptions): Promise<void>;
  /**
   * Runs an exchange of any kind while everybody else waits. It ends with `talk`: lock and stream are free again
   * whatever happens, and the next command gets its own answer. Fails as `isTimeout`, `isNotConnected` or
   * `isCancelled` tell, or with what `talk` throws.
   */
  converse<T>(talk: (conversation: Conversation) => Promise<T>, options?: ConversationOptions): Promise<T>;
  writeBinary(bytes: Uint8Array, lockId?: number): Promise<true>;
  formatNMEAString(command: string): string;

  getMainReadStream(): CopyReader;
  /** The same for the command log, without what is kept out of it. */
  getLoggedReadStream(): CopyReader;
  /** Nothing uses it yet. */
  getMainWriter(): MainWriter;
  /** A copy of everything written to the command link, with secrets as asterisks. */
  getEchoWriter(): CopyReader;

  /** Settles when the pump ends. */
  startDataParser(stage: RecordStage, callback: PumpCallback): Promise<void>;
  endDataParser(): void;
  /** A file that is played waits where it is. */
  pausePlayback(isPaused: boolean): void;
  stop(): Promise<true>;
  startRecorder(file: RecordingFile, onlyWhileStreaming?: boolean): void;
  /** Settles when the file is complete and closed. */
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
 * What the connection store asks of the instrument side, which hands itself in at start-up
 * (`provideInstrumentServices`). `Instrument` is opaque here.
 */
export interface InstrumentServices<Instrument extends object = object> {
  /** Logs in, finds out what the instrument is doing and builds its object. */
  createInstrument(
    device: Device,
    credentialsProvider: CredentialsProvider,
  ): Promise<{ instrument: Instrument; credentials?: LoginCredentials }>;
  /** Builds the object for a link without login: a data port or a file. */
  createInstrumentWithoutLogin(device: Device): Instrument;
  /** Makes it the application's current instrument; null when the link is gone. */
  setInstrument(instrument: Instrument | null): Promise<void>;
  /** Identity of the current instrument, with placeholders until it is known. */
  readonly identity: InstrumentIdentity;
  /** A firmware upgrade tells by itself what a lost link means for it. */
  readonly isUpdatingFirmware: boolean;
}
