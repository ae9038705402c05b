import { FirstData } from '../connection/first-data';
import { loginAndDetectMode } from '../connection/handshake';
import type { CredentialsProvider, Device, LoginCredentials } from '../types';
import { createInstrument, type Instrument } from './instrument';

/** Logs in on a new command link. The credentials are those that were sent, if any were asked for. */
export async function createInstrumentAfterLogin(
  device: Device,
  credentialsProvider: CredentialsProvider,
): Promise<{ instrument: Instrument; credentials?: LoginCredentials }> {
  const firstData = device.connectionType === 'UART' ? new FirstData(device) : undefined;
  const credentials = await loginAndDetectMode(device, credentialsProvider, firstData);
  return { instrument: createInstrument(device, firstData), credentials };
}
