import type { InstrumentServices } from '../types';

let provided: InstrumentServices | undefined;

/** Called once at start-up by the instrument code, which this folder must not import. */
export function provideInstrumentServices<Instrument extends object>(
  services: InstrumentServices<Instrument>,
): void {
  provided = services as unknown as InstrumentServices;
}

export function instrumentServices(): InstrumentServices {
  if (!provided) throw new Error('The instrument side has not been started');
  return provided;
}
