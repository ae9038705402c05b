import type { ShallowRef } from 'vue';
import type {
  ConnectionDescriptor,
  ConnectionStats,
  FileDescriptor,
  NetworkDescriptor,
  UartDescriptor,
} from '../types';
import { notConnectedError } from '../errors';
import { LateAnswers } from './late-answers';
import { createLockedWriter, type LockedWriter } from './locked-writer';
import { createStreamFanout, type StreamFanout } from './stream-fanout';

export interface InstrumentLink {
  readonly type: 'NETWORK' | 'UART';
  readonly connection: NetworkDescriptor | UartDescriptor;
  readonly mainWriter: LockedWriter;
  readonly mainReader: StreamFanout;
  /** A separate data stream and a second command channel, on network links that have them. */
  readonly dataReader?: StreamFanout;
  readonly secReader?: StreamFanout;
  readonly secWriter?: LockedWriter;
  /** The readers have been started. */
  isStarted: boolean;
  /** Exchanges under way whose answers may hold records: a download, or the memory read back. */
  dataExchanges: number;
  readonly lateAnswers: LateAnswers;
}

/** Is notified immediately of all data in both directions of a command link. */
export interface LinkObserver {
  onReceived(chunk: Uint8Array): void;
  onSent(bytes: Uint8Array): void;
  /** False while the instrument restarts, or while a unit inside it gets each line. */
  readonly isListening: boolean;
}

export interface FileLink {
  readonly type: 'FILE';
  readonly connection: FileDescriptor;
  /** Returns the file's content from its beginning: first the descriptor's own stream, later new streams. */
  openFile(): Promise<ReadableStream<Uint8Array>>;
}

/** The current link with its readers and writers. */
export type DeviceLink = InstrumentLink | FileLink;

/** @param onClosed called when the link closes by itself */
export function openLink(
  connection: ConnectionDescriptor,
  onClosed: () => void,
  observer?: LinkObserver,
): DeviceLink {
  if (connection.type === 'FILE') {
    let unread: ReadableStream<Uint8Array> | undefined = connection.fileConnection;
    return {
      type: 'FILE',
      connection,
      async openFile() {
        const stream = unread ?? (await connection.reopen?.());
        if (!stream) throw new Error('The file can be played only once');
        unread = undefined;
        return stream;
      },
    };
  }
  const { commandConnection: main } = connection;
  const { dataConnection: data, secConnection: sec } =
    connection.type === 'NETWORK' ? connection : { dataConnection: undefined, secConnection: undefined };
  const link: InstrumentLink = {
    type: connection.type,
    connection,
    mainWriter: createLockedWriter(
      () => main.writable,
      (bytes) => observer?.onSent(bytes),
    ),
    mainReader: createStreamFanout(
      () => main.readable,
      onClosed,
      (chunk) => observer?.onReceived(chunk),
    ),
    ...(data && { dataReader: createStreamFanout(() => data.readable, onClosed) }),
    ...(sec && {
      secWriter: createLockedWriter(() => sec.writable),
      secReader: createStreamFanout(() => sec.readable, onClosed),
    }),
    isStarted: false,
    dataExchanges: 0,
    lateAnswers: new LateAnswers(connection.type === 'UART', () => observer?.isListening !== false),
  };
  for (const stream of [main, data, sec]) stream?.setDisconnectListener(onClosed);
  return link;
}

function readersOf(link: InstrumentLink): StreamFanout[] {
  return [link.mainReader, link.dataReader, link.secReader].filter((reader) => reader !== undefined);
}

export function startReaders(link: DeviceLink): void {
  if (link.type === 'FILE' || link.isStarted) return;
  link.isStarted = true;
  for (const reader of readersOf(link)) reader.start();
}

/** Releases the link's streams, and closes everything that its descriptor has opened. */
export async function closeLink(link: DeviceLink): Promise<void> {
  if (link.type !== 'FILE') {
    const readers = readersOf(link);
    for (const reader of readers) reader.dispose(true);
    link.secWriter?.dispose();
    link.mainWriter.dispose();
    await Promise.all(readers.map((reader) => reader.stopped)); // a serial port can only be closed after its streams have been released
  }
  await link.connection.disconnectAll();
}

/** The current link; null if there is none. */
export type CurrentLink = Readonly<ShallowRef<DeviceLink | null>>;

/** Returns the current link. Throws an error with the given text if there is none. */
export function requireLink(current: CurrentLink, failure: string): DeviceLink {
  if (!current.value) throw notConnectedError(failure);
  return current.value;
}

/** Like `requireLink`, but only accepts the link of an instrument. */
export function requireInstrumentLink(current: CurrentLink, failure: string): InstrumentLink {
  const link = requireLink(current, failure);
  if (link.type === 'FILE') throw new Error('Not possible with a file connection');
  return link;
}

/** Returns the reader of the data stream. */
export function dataReaderOf(link: InstrumentLink): StreamFanout {
  return link.dataReader ?? link.mainReader;
}

export function statsOf(link: DeviceLink | null): ConnectionStats | null {
  if (!link || link.type === 'FILE') return null;
  const { mainReader, secReader, dataReader, mainWriter } = link;
  const absent = link.type === 'NETWORK' ? 0 : undefined;
  const perReader = (value: (reader: StreamFanout) => number) => ({
    mainReader: value(mainReader),
    secReader: secReader ? value(secReader) : absent,
    dataReader: dataReader ? value(dataReader) : absent,
  });
  return {
    bytesRead: perReader((reader) => reader.bytesRead.value),
    bytesDiscarded: perReader((reader) => reader.bytesDiscarded.value),
    listeners: perReader((reader) => reader.numListeners.value),
    bytesWritten: { mainWriter: mainWriter.bytesWritten.value },
  };
}
