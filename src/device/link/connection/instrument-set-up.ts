import type { Ref } from 'vue';
import {
  errorText,
  genericLog,
  isErrorOfKind,
  isNotConnected,
  LogMap,
  setTelemetryInstrumentId,
} from '../../../core';
import type { CredentialsProvider, Device, LoginCredentials } from '../../types';
import { connectionClosedError, FOREIGN_DEVICE, notConnectedError } from '../errors';
import { instrumentServices } from './instrument-services';
import type { LinkState } from './link-state';
import { adviceFor, reportConnectFailure, type InstrumentDescriptor } from './opened-link';

interface Context {
  device: Device;
  link: LinkState;
  isCommandLineOnly: Readonly<Ref<boolean>>;
  getCredentials: CredentialsProvider;
}

/** Sets up what stands at the other end of a link that was just taken, and tells the user what came of it. */
export function createInstrumentSetUp({ device, link, isCommandLineOnly, getCredentials }: Context) {
  let lastCredentials: LoginCredentials | undefined;

  /** An instrument on the network answers an empty line with its prompt, if it wants a login first. */
  function startTerminal({ type }: InstrumentDescriptor): void {
    device.start();
    if (type === 'NETWORK') void device.executeStringCommand('\r\n').catch(() => {}); // a lost link is told by itself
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
      login ? async () => login : getCredentials,
    );
    lastCredentials = credentials;
    return instrument;
  }

  async function giveUp(connection: InstrumentDescriptor, error: unknown, signal: AbortSignal) {
    if (!signal.aborted) {
      // A closed link has many symptoms; the user wants to hear the cause.
      const wasClosed =
        isNotConnected(error) || (!device.isConnected && isErrorOfKind(error, 'NotCompatibleError'));
      const reason = wasClosed ? connectionClosedError() : error;
      await reportConnectFailure(
        reason,
        `Failed to connect instrument. ${reason}`,
        adviceFor(reason, connection.type),
      );
    }
    await connection.disconnectAll();
    if (link.connection.value !== connection) return; // somebody else has taken over
    link.forget();
    await instrumentServices().setInstrument(null);
  }

  /** The link stays open: the user may look at the cable first, and closes it then. */
  async function keepForeignLink(error: unknown): Promise<void> {
    link.isForeign.value = true;
    await reportConnectFailure(error, errorText(error));
    await instrumentServices().setInstrument(null);
  }

  /** @param isBack it was connected before, and gets the login that it took then */
  return async (connection: InstrumentDescriptor, signal: AbortSignal, isBack = false): Promise<void> => {
    const isTerminal = isCommandLineOnly.value;
    try {
      if (isTerminal) startTerminal(connection);
      else await instrumentServices().setInstrument(await createInstrument(isBack));
      if (!device.isConnected) throw notConnectedError();
    } catch (error) {
      const isForeign = isErrorOfKind(error, FOREIGN_DEVICE) && device.isConnected && !signal.aborted;
      await (isForeign ? keepForeignLink(error) : giveUp(connection, error, signal));
      return;
    }
    setTelemetryInstrumentId(instrumentServices().identity.serialNumberString6);
    await genericLog('Connected', {
      code: LogMap.INSTRUMENT_CONNECT_OK,
      notifyUser: true,
      notifyOptions: {
        message: isTerminal ? 'Instrument connected for command line only' : 'Instrument connected',
        topic: 'connection',
      },
    });
  };
}
