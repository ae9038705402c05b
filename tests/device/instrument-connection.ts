import { startInstrument, type InstrumentOptions } from '../instrument';
import { inFastTime, startApplication, useFastTime } from './application';

/** A pseudo-terminal needs real time: this many times less than a line. */
export const SERIAL_PACE = 5;

/** The application's device side, connected to a simulated instrument of its own: over TCP, or its serial line. */
export async function connectToSimulator(options: InstrumentOptions = {}) {
  useFastTime();
  const simulator = await startInstrument(options);
  const application = startApplication({ dataPort: simulator.dataPort });
  const { connection, instrument: store, notices, advice } = application;
  connection.ipFormat = 'ipAddress';
  connection.ipAddress = '127.0.0.1';
  connection.port = simulator.port;
  if (options.serial) {
    process.env.TALVANE_SERIAL_PORTS = simulator.serialPath;
    await inFastTime(connection.getPortList(), SERIAL_PACE);
    connection.serialPortInfo = connection.portList.find(({ id }) => id === simulator.serialPath)!;
    await inFastTime(connection.connect('serial'), SERIAL_PACE);
  } else await inFastTime(connection.connect('network'));
  notices.length = 0;
  advice.length = 0;
  return {
    simulator,
    store,
    connection,
    /** What the user was shown since the connect. */
    notices,
    advice,
    instrument: store.instrument!,
    async stop() {
      await inFastTime(application.stop());
      await inFastTime(simulator.stop());
    },
  };
}

export type Connected = Awaited<ReturnType<typeof connectToSimulator>>;
