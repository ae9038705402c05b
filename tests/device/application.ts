import 'fake-indexeddb/auto';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createPinia, setActivePinia } from 'pinia';
import { vi } from 'vitest';
import type { AppLogger, LogOptions } from '../../src/core';
import { publishLogger } from '../../src/core/log/log';
import { startDeviceSide, useConnectionStore } from '../../src/device';
import { useInstrumentStore } from '../../src/device/instrument/instrument-store';
import type { SocketBridge } from '../../src/host/bridge-types';
import { createSerialService } from '../../src/host/page/serial';
import { createSocketBridge } from '../../src/host/page/sockets';
import { connectBridge } from '../bridge';

// The toolkit's build for browsers wants a window as soon as it is loaded.
vi.mock('quasar', () => ({ Loading: { show() {}, hide() {} } }));

const DATA_PORT = 9002;

/** The data port is the same on every instrument; each test has one of its own. */
function withDataPort({ tcpSocket, udpSocket }: SocketBridge, dataPort: number): SocketBridge {
  const getSocket = () => {
    const socket = tcpSocket.getSocket();
    const { connect } = socket;
    socket.connect = (port, ...rest) => connect(port === DATA_PORT ? dataPort : port, ...rest);
    return socket;
  };
  return { tcpSocket: { getSocket }, udpSocket };
}

function createStorage() {
  const saved = new Map<string, string>();
  return {
    getItem: (key: string) => saved.get(key) ?? null,
    setItem: (key: string, value: string) => void saved.set(key, value),
    removeItem: (key: string) => void saved.delete(key),
  };
}

/** The page's global scope as the desktop program makes it, served by the host's own services. */
function connectHost(dataPort: number): () => void {
  const { multiplexer, disconnect } = connectBridge();
  const host = multiplexer.open('host');
  const listeners = new Set<(event: { channel: 'uart-list' }, ports: never) => void>();
  host.onMessage = ([name, ports]) => {
    if (name === 'uart-list') for (const listener of listeners) listener({ channel: name }, ports as never);
  };
  const globals = {
    hostFacts: { hasSystemFrame: true, canRefuseToClose: true, isMacOs: false },
    socketBridge: withDataPort(createSocketBridge(multiplexer), dataPort),
    eventBridge: {
      on(_channel: string, listener: never) {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
      send: (...message: never) => host.post(message),
    },
    navigator: { serial: createSerialService(multiplexer) },
    localStorage: createStorage(),
    sessionStorage: createStorage(),
  };
  for (const [name, value] of Object.entries(globals)) {
    Object.defineProperty(globalThis, name, { value, configurable: true, writable: true });
  }
  return disconnect;
}

/** Collects what the user is shown, and beside it what the user is told to do about it. */
function collectNotices(): { notices: string[]; advice: string[] } {
  const notices: string[] = [];
  const advice: string[] = [];
  const note = (text: string, { notifyUser, notifyOptions }: LogOptions = {}) => {
    if (!notifyUser) return;
    notices.push(notifyOptions?.message ?? text);
    if (notifyOptions?.caption) advice.push(notifyOptions.caption);
  };
  publishLogger({
    logUUID: '-1',
    genericLog: async (message, options) => note(message, options),
    genericError: async (error, options) =>
      note(error instanceof Error ? error.message : String(error), options),
    genericInsight() {},
  } as Partial<AppLogger> as AppLogger);
  return { notices, advice };
}

const realSetImmediate = setImmediate;
const realSetTimeout = setTimeout;

/** Timers that `inFastTime` turns. */
export function useFastTime(): void {
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
  });
}

/**
 * Runs the work on a clock that moves whenever sockets have had their turn, so that an instrument's pauses pass at
 * once. A pseudo-terminal is another process and needs real time: with `pace`, that many times less.
 */
export async function inFastTime<T>(work: Promise<T>, pace?: number): Promise<T> {
  let isDone = false;
  const end = () => (isDone = true);
  work.then(end, end);
  const neighbour = pace ? startNeighbour() : undefined;
  while (!isDone) {
    if (neighbour) await neighbour.hasHadItsTurn();
    else await new Promise<void>((resolve) => realSetImmediate(resolve));
    await vi.advanceTimersByTimeAsync(pace ?? 1);
  }
  neighbour?.end();
  return work;
}

/** On a busy machine other processes wait long for their turn, the pseudo-terminal's as long as this one. */
function startNeighbour() {
  const { stdin, stdout } = spawn('cat', { stdio: ['pipe', 'pipe', 'ignore'] });
  return {
    async hasHadItsTurn() {
      const answer = once(stdout, 'data');
      stdin.write('.');
      await Promise.all([answer, new Promise<void>((resolve) => realSetTimeout(resolve, 1))]);
    },
    end: () => void stdin.end(),
  };
}

/** The device side of the application as the page runs it, without a screen. */
export function startApplication({ dataPort = DATA_PORT } = {}) {
  const disconnectHost = connectHost(dataPort);
  const { notices, advice } = collectNotices();
  setActivePinia(createPinia());
  startDeviceSide();
  const connection = useConnectionStore();
  return {
    notices,
    advice,
    connection,
    device: connection.device,
    instrument: useInstrumentStore(),
    async stop() {
      await connection.disconnect();
      disconnectHost();
    },
  };
}

export type Application = ReturnType<typeof startApplication>;
