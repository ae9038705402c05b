/*
 * Hands the instrument store's functions and state to the connection services, then the current
 * connection and instrument to the log context. State goes through getters, which read the store
 * at each access: a plain property would keep the value from start-up.
 */
import { provideLogContext } from '../core';
import { createInstrumentAfterLogin } from './instrument/create-instrument';
import { createInstrument, type Instrument } from './instrument/instrument';
import { useInstrumentStore } from './instrument/instrument-store';
import { useConnectionStore } from './connection/connection-store';
import { provideInstrumentServices } from './connection/instrument-services';

/** Passes this module's implementations to the modules below it. Called once at start-up, before any other store is made. */
export function startDeviceSide(): void {
  const instrumentStore = useInstrumentStore();
  provideInstrumentServices<Instrument>({
    createInstrument: createInstrumentAfterLogin,
    createInstrumentWithoutLogin: createInstrument,
    setInstrument: instrumentStore.setInstrument,
    get identity() {
      return instrumentStore.id;
    },
    get formerSerialNumber() {
      return instrumentStore.formerSerialNumber;
    },
    get isUpdatingFirmware() {
      return instrumentStore.isUpdatingFw;
    },
  });
  // Made only after the services are provided, so its setup can already use them.
  const connectionStore = useConnectionStore();
  provideLogContext({
    get connection() {
      return connectionStore.connectionOptions;
    },
    get instrument() {
      return instrumentStore.instrument;
    },
  });
}
