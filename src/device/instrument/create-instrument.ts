import { loginAndDetectMode } from '../link/connection/handshake';
import type { CredentialsProvider, Device, LoginCredentials } from '../types';
import { createInstrument, type Instrument } from './instrument';

/** Logs in on a new command link. The credentials are those that were sent, if any were asked for. */
export async function createInstrumentAfterLogin(
  device: Device,
  credentialsProvider: CredentialsProvider,
): Promise<{ instrument: Instrument; credentials?: LoginCredentials }> {
  const credentials = await loginAndDetectMode(device, credentialsProvider);
  return { instrument: createInstrument(device), credentials };
}
