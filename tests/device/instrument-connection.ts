import { startInstrument, type Instrument, type InstrumentOptions } from '../instrument';
import { expectErrors } from '../expected-errors';
import { inFastTime, startApplication, useFastTime } from './application';

/** A pseudo-terminal needs real time, but this many times less than a serial line. */
export const SERIAL_PACE = 5;

/** Connects the application's device code to a new simulated instrument, over TCP or a serial line. */
export async function connectToSimulator(options: InstrumentOptions = {}) {
  useFastTime();
  const simulator = await startInstrument(options);
  expectItsFaults(simulator);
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
    /** The notices since connecting. */
    notices,
    advice,
    instrument: store.instrument!,
    async stop() {
      await inFastTime(application.stop());
      await inFastTime(simulator.stop());
    },
  };
}

/** Expects errors in the log for commands whose answer the test has changed, or whose connection it has cut. */
export function expectItsFaults({ faults, talvane }: Instrument): void {
  expectErrors(
    (error) => faults.faultyCommands.has(/^(\w+) failed/.exec(error)?.[1] ?? ''),
    // The oldest firmware supports neither GETFW nor GETNAV.
    ...(talvane.firmware.running.major === 1 ? ['GETFW failed', 'GETNAV failed'] : []),
    /^\w+ failed (NotConnectedError|Error: The connection is closed)/,
  );
}

export type Connected = Awaited<ReturnType<typeof connectToSimulator>>;
