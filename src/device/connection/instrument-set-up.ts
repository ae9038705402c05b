import type { Ref } from 'vue';
import {
  errorText,
  genericLog,
  isErrorOfKind,
  isNotConnected,
  isTimeout,
  LogMap,
  setTelemetryInstrumentId,
  withTimeout,
} from '../../core';
import type { Device, LoginCredentials } from '../types';
import {
  connectionClosedError,
  differentInstrumentError,
  FOREIGN_DEVICE,
  notConnectedError,
} from '../errors';
import { instrumentServices } from './instrument-services';
import type { LinkState } from './link-state';
import { adviceFor, reportConnectFailure, type InstrumentDescriptor } from './opened-link';
import type { usePersistentConnectionStore } from './persistent-connection-store';

/** A device that has sent nothing for this time may have finished sending. */
const SILENCE_MS = 3000;

interface Context {
  device: Device;
  link: LinkState;
  settings: ReturnType<typeof usePersistentConnectionStore>;
  isCommandLineOnly: Readonly<Ref<boolean>>;
}

/** Waits until no data has arrived for this time. Returns false if the connection has closed. */
async function awaitSilence(device: Device, silenceMs: number): Promise<boolean> {
  const reader = device.getMainReadStream().readStream.getReader();
  try {
    while (!(await withTimeout(silenceMs, reader.read())).done);
    return false;
  } catch (error) {
    return isTimeout(error);
  } finally {
    reader.cancel().catch(() => {});
  }
}

/** Sets up the instrument of a new connection, and notifies the user of the result. */
export function createInstrumentSetUp({ device, link, settings, isCommandLineOnly }: Context) {
  let lastCredentials: LoginCredentials | undefined;

  /** On the network, an empty line makes the instrument show its login prompt, if it needs a login. */
  function startTerminal({ type }: InstrumentDescriptor): void {
    device.start();
    if (type === 'NETWORK') void device.executeStringCommand('\r\n').catch(() => {}); // link-loss.ts reports a closed link
  }

  async function createInstrument(isBack: boolean): Promise<object> {
    const services = instrumentServices();
    if (link.portType.value === 'data') {
      device.start();
      device.activity.follow('standard', false);
      return services.createInstrumentWithoutLogin(device);
    }
    const login = isBack ? lastCredentials : undefined;
    const { instrument, credentials } = await services.createInstrument(
      device,
      login ? async () => login : settings.getCredentials,
    );
    lastCredentials = credentials;
    return instrument;
  }

  async function giveUp(connection: InstrumentDescriptor, error: unknown, signal: AbortSignal) {
    if (!signal.aborted) {
      // A closed connection causes various errors, but the user needs to know the cause.
      const wasClosed =
        isNotConnected(error) || (!device.isConnected && isErrorOfKind(error, 'NotCompatibleError'));
      const reason = wasClosed ? connectionClosedError() : error;
      await reportConnectFailure(
        reason,
        `Failed to connect instrument. ${reason}`,
        adviceFor(reason, connection.type, settings.wasTransparent),
      );
    }
    await connection.disconnectAll();
    if (link.connection.value !== connection) return; // another connection has been opened in the meantime
    link.forget();
    await instrumentServices().setInstrument(null);
  }

  /** Keeps the connection open until the user disconnects, or until the device falls silent. */
  async function keepForeignLink(connection: InstrumentDescriptor, error: unknown): Promise<void> {
    if (link.isForeign.value) return; // this has been reported
    link.isForeign.value = true;
    void tryAgainInSilence(connection);
    await reportConnectFailure(
      error,
      errorText(error),
      adviceFor(error, connection.type, settings.wasTransparent),
    );
    await instrumentServices().setInstrument(null);
  }

  /**
   * An instrument that is still sending a log, which was requested before the port was opened, looks like another device.
   * Each attempt requires a longer silence than the one before, because another device may also pause.
   */
  async function tryAgainInSilence(connection: InstrumentDescriptor): Promise<void> {
    const isForeign = () =>
      device.isConnected && link.connection.value === connection && link.isForeign.value;
    for (let silenceMs = SILENCE_MS; isForeign(); silenceMs *= 2) {
      const isSilent = await awaitSilence(device, silenceMs);
      if (!isSilent || !isForeign() || link.phase.value !== 'open') return;
      await link.attempt('connecting', (signal) => setUpInstrument(connection, signal));
    }
  }

  function connectedNotice(isBack: boolean) {
    if (isCommandLineOnly.value) return { message: 'Instrument connected for command line only' };
    const { identity, formerSerialNumber: former } = instrumentServices();
    const { serialNumber: found } = identity;
    const isOther = isBack && former !== undefined && found > 0 && found !== former;
    if (!isOther) return { message: 'Instrument connected' };
    return { message: differentInstrumentError(former, found).message, color: 'warning' };
  }

  /**
   * @param isBack the instrument was connected before, and gets the login that it accepted then. If a different instrument
   *   has responded, the notice says so.
   */
  async function setUpInstrument(
    connection: InstrumentDescriptor,
    signal: AbortSignal,
    isBack = false,
  ): Promise<void> {
    const isTerminal = isCommandLineOnly.value;
    try {
      if (isTerminal) startTerminal(connection);
      else await instrumentServices().setInstrument(await createInstrument(isBack));
      if (!device.isConnected) throw notConnectedError();
      link.isForeign.value = false;
      if (!isTerminal) settings.wasTransparent = false;
    } catch (error) {
      const isForeign = isErrorOfKind(error, FOREIGN_DEVICE) && device.isConnected && !signal.aborted;
      await (isForeign ? keepForeignLink(connection, error) : giveUp(connection, error, signal));
      return;
    }
    setTelemetryInstrumentId(instrumentServices().identity.serialNumberString6);
    await genericLog('Connected', {
      code: LogMap.INSTRUMENT_CONNECT_OK,
      notifyUser: true,
      notifyOptions: { ...connectedNotice(isBack), topic: 'connection' },
    });
  }

  return setUpInstrument;
}
