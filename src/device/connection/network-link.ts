/*
 * Opens the network link to an instrument, and reopens it after a restart. Opening resolves the
 * host from the chosen address format, stores it in the settings, checks them, and then makes a
 * limited number of attempts. Reopening starts from the previous connection and goes on until it
 * succeeds or the signal is aborted. In both cases, undefined means that there is no link to use.
 */
import { LogMap, reportFailure, sleep } from '../../core';
import type { PortType, StreamConnection } from '../types';
import { createNetworkConnector } from '../link/network/network-connector';
import { requireSocketBridge } from '../link/network/sockets';
import { hostNameFromSerial } from './host-names';
import { createCloser, reportConnectFailure, type OpenedLink } from './opened-link';
import type { usePersistentConnectionStore } from './persistent-connection-store';

const DATA_PORT = 9002;
const MAX_ATTEMPTS = 5;
const RECONNECT_INTERVAL_MS = 2000;

type Settings = ReturnType<typeof usePersistentConnectionStore>;

function hostOf({ ipFormat, ipAddress, networkHostName, serialNumber }: Settings): string {
  const hosts = {
    ipAddress: () => ipAddress,
    hostname: () => networkHostName,
    serialNumber: () => hostNameFromSerial(serialNumber),
  };
  return hosts[ipFormat]();
}

/** The value of a cleared field is null. */
function requireSettings({ networkHostName, ip, port, username }: Settings): void {
  if (!networkHostName) throw new Error('No network host name found');
  if (!ip) throw new Error('ip cant be null');
  if (port === null) throw new Error('port cant be null');
  if (username === null) throw new Error('username cant be null');
}

/** @param port can be any text that the user typed, such as "9.000" */
export function unreachableAdvice(host: string, port: number | string): string {
  // Number("9.000") is 9, which is within the range, so it is the digit test that rejects this
  // text. 65536 passes the digit test and fails the upper limit.
  const isPort = /^\d+$/.test(String(port)) && Number(port) >= 1 && Number(port) <= 65535;
  if (!isPort) return `"${port}" is not a port number. Enter a number from 1 to 65535, such as 9000.`;
  return `No response from an instrument at ${host}, port ${port}. Check the address, the cable and the power supply.`;
}

async function connectWithAttempts(
  host: string,
  port: number,
  signal: AbortSignal,
): Promise<StreamConnection | undefined> {
  const connector = createNetworkConnector('tcp');
  for (let attempt = 1; attempt <= MAX_ATTEMPTS; attempt++) {
    try {
      return await connector.connect(host, port, signal);
    } catch (error) {
      // After a cancel, a rejected attempt ends the loop at once, without the report that follows
      // five failures.
      if (signal.aborted) return undefined;
      console.log(`Attempt ${attempt} to connect failed`, error);
    }
  }
  await reportConnectFailure(
    'Retry connect failed',
    'Retry connect failed. Aborting connection.',
    unreachableAdvice(host, port),
  );
  return undefined;
}

/** Returns undefined if the user canceled, or if the failure has been reported. */
export async function openNetworkLink(
  settings: Settings,
  portType: PortType,
  signal: AbortSignal,
): Promise<OpenedLink | undefined> {
  try {
    requireSocketBridge();
    // Must come before requireSettings, which checks the resolved host as `ip`.
    settings.ip = hostOf(settings);
    requireSettings(settings);
  } catch (error) {
    await reportFailure(error, {
      code: LogMap.COMMAND_ERROR,
      message: 'Error when connecting NETWORK',
      advice: 'Fill in all fields on the Connection page.',
    });
    return undefined;
  }
  const { ip: host } = settings;
  // The configured port does not apply to a data link. For other links, requireSettings has
  // already ruled out null.
  const port = portType === 'data' ? DATA_PORT : settings.port;
  const connection = await connectWithAttempts(host, port, signal);
  if (!connection) return undefined;
  const connectOptions = { host, useUdpData: false, isTalvane: true } as const;
  return {
    descriptor: {
      type: 'NETWORK',
      connectOptions: { ...connectOptions },
      commandConnection: connection,
      disconnectAll: createCloser(connection),
    },
    usage: {
      name: 'Connected',
      properties: { type: 'NETWORK', ip: host, port, portType, networkOptions: connectOptions },
    },
    reportFailure: (error) => reportConnectFailure(error, 'Error when connecting to network device'),
  };
}

/** Waits for a restarting instrument: tries until the connection opens and stays open, or the user cancels. */
export async function reopenNetworkLink(
  previous: StreamConnection,
  signal: AbortSignal,
): Promise<StreamConnection | undefined> {
  while (!signal.aborted) {
    let connection: StreamConnection | undefined;
    try {
      const opened = await previous.reconnect(signal);
      connection = opened;
      // During its start, an instrument can accept a connection and close it again.
      opened.setDisconnectListener(() => (connection = undefined));
    } catch (error) {
      if (!signal.aborted) console.log('Reconnect failed. Retrying..', error);
    }
    // The pause has two uses. After a failure it spaces the attempts; after a success it gives the
    // instrument two seconds in which a close resets `connection` to undefined, so that the loop
    // tries again.
    await sleep(RECONNECT_INTERVAL_MS);
    connection?.removeDisconnectListener();
    // A cancel during the pause can leave an open connection that no caller would receive, so it
    // is closed here. The loop condition then ends the loop.
    if (connection && signal.aborted) await connection.disconnect();
    else if (connection) return connection;
  }
  return undefined;
}
