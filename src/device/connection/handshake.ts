import { concatByteList, errorOfKind, isPrintableByte, sleep, withTimeout } from '../../core';
import type { CredentialsProvider, Device, LoginCredentials } from '../types';
import { connectionClosedError, foreignDeviceError, LOGIN_REFUSED, TOO_MANY_CONNECTIONS } from '../errors';
import type { FirstData } from './first-data';

export const HandshakeState = {
  TOO_MANY_CONNECTIONS: 'TOO_MANY_CONNECTIONS',
  WAITING_LOGIN: 'WAITING_LOGIN',
  COMMAND_LINE: 'COMMAND_LINE',
  STREAMING: 'STREAMING',
} as const;
export type HandshakeState = (typeof HandshakeState)[keyof typeof HandshakeState];

const LISTEN_MS = 1000;
/** Some USB converters send a few bytes of noise when the port is opened. */
const MAX_NOISE_BYTES = 8;
/** Pause between two login lines, which the instrument needs to process the first. */
const PAUSE_AFTER_LINE_MS = 250;

const ignore = () => {};

/** Returns everything that the instrument sends within a second. */
async function listenForHandshake(device: Device): Promise<Uint8Array> {
  const reader = device.getMainReadStream().readStream.getReader();
  const end = performance.now() + LISTEN_MS;
  const chunks: Uint8Array[] = [];
  try {
    // On the network, an instrument answers an empty line with its prompt. If it refuses the connection, it may already have
    // closed it, but its message can still be read.
    if (device.connectionType === 'NETWORK') await device.executeStringCommand('\r\n').catch(ignore);
    while (performance.now() < end) {
      const { done, value } = await withTimeout(end - performance.now(), reader.read());
      if (done) break;
      chunks.push(value);
    }
  } catch {
    // the second is over
  }
  reader.cancel('done with reader').catch(ignore);
  return concatByteList(chunks);
}

/** An instrument that sends nothing is ready for commands. */
export function classifyHandshake(bytes: Uint8Array): HandshakeState {
  const text = new TextDecoder().decode(bytes).toLowerCase();
  if (text.includes('too many connections')) return HandshakeState.TOO_MANY_CONNECTIONS;
  if (text.includes('please enter password')) return HandshakeState.WAITING_LOGIN;
  return bytes.every(isPrintableByte) ? HandshakeState.COMMAND_LINE : HandshakeState.STREAMING;
}

/**
 * Noise, damaged text and the rest of a log look like the data of a measurement. Only a record proves that the
 * instrument is measuring. Without one, the instrument is asked like one that sends nothing.
 * @param firstData finds out whether the data has record headers
 */
async function listenOnSerial(device: Device, firstData?: FirstData): Promise<HandshakeState> {
  const { linkCount } = device;
  const bytes = await listenForHandshake(device);
  const mayMeasure = bytes.length > MAX_NOISE_BYTES && classifyHandshake(bytes) === HandshakeState.STREAMING;
  const isForeign = mayMeasure && (await firstData?.isForeign());
  if (!device.isConnected || device.linkCount !== linkCount) throw connectionClosedError();
  if (isForeign) throw foreignDeviceError();
  return mayMeasure && firstData?.hasRecord ? HandshakeState.STREAMING : HandshakeState.COMMAND_LINE;
}

async function listenOnNetwork(device: Device): Promise<HandshakeState> {
  const state = classifyHandshake(await listenForHandshake(device));
  if (state === HandshakeState.TOO_MANY_CONNECTIONS) {
    await device.disconnect();
    throw errorOfKind(TOO_MANY_CONNECTIONS, 'Too many connections');
  }
  return state;
}

async function login(device: Device, { username, password }: LoginCredentials): Promise<HandshakeState> {
  for (const line of [username, password]) {
    await device.executeStringCommand(`${line}\r\n`, { secret: true });
    await sleep(PAUSE_AFTER_LINE_MS);
  }
  const state = await listenOnNetwork(device);
  if (state === HandshakeState.WAITING_LOGIN) {
    throw errorOfKind(LOGIN_REFUSED, 'The instrument did not accept the login');
  }
  return state;
}

/**
 * Finds out what the instrument of a new connection is doing, and logs in if it asks for a login.
 * @param firstData the check of a serial line: data without a record header is not treated as a measurement
 * @returns the login that was sent, if any
 */
export async function loginAndDetectMode(
  device: Device,
  credentialsProvider: CredentialsProvider,
  firstData?: FirstData,
): Promise<LoginCredentials | undefined> {
  const { connectionType } = device;
  if (connectionType === 'FILE') throw new Error('Device of type file is not supported as instrument');
  if (connectionType !== 'UART' && connectionType !== 'NETWORK') throw new Error('Unknown connection type');

  device.start();
  let credentials: LoginCredentials | undefined;
  let state: HandshakeState;
  if (connectionType === 'UART') {
    state = await listenOnSerial(device, firstData);
  } else {
    state = await listenOnNetwork(device);
    if (state === HandshakeState.WAITING_LOGIN) {
      credentials = await credentialsProvider();
      state = await login(device, credentials);
    }
  }
  if (!device.isConnected) throw connectionClosedError();
  device.activity.follow(state === HandshakeState.STREAMING ? 'standard' : null);
  return credentials;
}
