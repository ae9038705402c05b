import { startInstrument, type InstrumentOptions } from '../instrument';
import { inFastTime, startApplication, useFastTime } from './application';

/** The application's device side, connected over TCP to a simulated instrument of its own. */
export async function connectToSimulator(options: InstrumentOptions = {}) {
  useFastTime();
  const simulator = await startInstrument(options);
  const application = startApplication({ dataPort: simulator.dataPort });
  const { connection, instrument: store, notices } = application;
  connection.ipFormat = 'ipAddress';
  connection.ipAddress = '127.0.0.1';
  connection.port = simulator.port;
  await inFastTime(connection.connect('network'));
  notices.length = 0;
  return {
    simulator,
    store,
    connection,
    /** What the user was shown since the connect. */
    notices,
    instrument: store.instrument!,
    async stop() {
      await inFastTime(application.stop());
      await inFastTime(simulator.stop());
    },
  };
}

export type Connected = Awaited<ReturnType<typeof connectToSimulator>>;
