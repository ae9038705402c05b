import { firstOf } from './instrument-session';

const compatibleInstrumentNames = ['talvane1000', 'talvane1000 - qzv', 'meravo xrt1000'];

/** Whether the reply to ID comes from an instrument that this application supports. */
export function isCompatibleInstrument(reply: unknown): boolean {
  const identity = firstOf(reply) as { instrumentName?: unknown; serialNumber?: unknown } | null | undefined;
  const { instrumentName, serialNumber } = identity ?? {};
  if (typeof instrumentName !== 'string' || typeof serialNumber !== 'number') return false;
  const model = instrumentName
    .trim()
    .toLowerCase()
    .replace(/^korvel\s+/, '');
  return compatibleInstrumentNames.includes(model) && Number.isInteger(serialNumber) && serialNumber >= 0;
}
