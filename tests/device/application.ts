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

// The browser build of the UI toolkit needs a window when it is loaded.
vi.mock('quasar', () => ({ Loading: { show() {}, hide() {} } }));

const DATA_PORT = 9002;

/** Redirects the data port, which is the same on every instrument, to the port of the test. */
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

/** Sets up the page's global scope as in the desktop application, with the real services of the host. */
function connectHost(dataPort: number): () => void {
  const { multiplexer, disconnect } = connectBridge();
  const host = multiplexer.open('host');
  const listeners = new Set<(event: { channel: 'uart-list' }, ports: never) => void>();
  host.onMessage = ([name, ports]) => {
    if (name === 'uart-list') for (const listener of listeners) listener({ channel: name }, ports as never);
  };
  const globals = {
    hostFacts: { hasSystemFrame: true, hasOwnWindow: true, canRefuseToClose: true, isMacOs: false },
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

/** Collects the texts of all notices, and separately their advice. */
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

/** Replaces the timers by fake ones, which `inFastTime` advances. */
export function useFastTime(): void {
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
  });
}

/**
 * Runs the work with a clock that advances whenever the sockets have been served, so that the pauses of an instrument take no
 * time. A pseudo-terminal is another process and needs real time: `pace` is the factor by which its time is shortened.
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

/** Starts a process to measure how long other processes wait on a busy machine: the pseudo-terminal waits as long. */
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

/** Starts the device code of the application as in the page, but without a screen. */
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
