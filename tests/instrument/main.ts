// npm run instrument: a simulated instrument for developers who have no real one.
import { writeFile } from 'node:fs/promises';
import { createInterface } from 'node:readline';
import { parseArgs } from 'node:util';
import { addFault, FAULT_HELP } from './fault-text';
import {
  buildFirmwareBundle,
  connectOtherClient,
  recordTurn,
  startGnssReceiver,
  startInstrument,
  type GnssReceiver,
  type Instrument,
  type InstrumentOptions,
  type TurnRecording,
} from './index';

/**
 * Keep this in step with `readArguments`, which repeats several defaults, such as the ports. The
 * defaults of the host, firmware, name and login are not set there; they come from the
 * `Instrument` constructor.
 */
const HELP = `npm run instrument -- [options]

The values shown are the defaults. Values in CAPITALS have no default.

  --port 9000            TCP port for commands (0: any free port)
  --data-port 9002       TCP port for data only
  --host 127.0.0.1       address to listen on; 0.0.0.0 accepts other computers too
  --serial               also create a serial line (default: off); needs the program socat
  --baud-rate 115200     baud rate of the serial line
  --firmware 5.0         firmware version: 1.0, 4.0, 4.2, 5.0, or a full version such as 4.2.1-12
  --name Talvane1000     name of the instrument
  --serial-number 300000 serial number of the instrument
  --login pavrum         login of the command port: "user:password"; "none" for no login
  --max-connections 4    maximum number of connections to the command port
  --files 3              number of recordings on the recorder
  --large-file 0         adds a recording of this many megabytes (generated on demand)
  --clock-unset          start with a clock that was never set (default: set)
  --download-checksum crc32   checksum of downloaded files: crc32 or crc16
  --log-bytes N          size of each log in the support file, such as 5000000
  --speed 1              speed of the measurement: 2 is twice real time
  --turn HOW             rotate the instrument, for a compass calibration: "all" (about every axis) or "level"
  --hard-iron X,Y,Z      hard iron of the vehicle in gauss, such as 0.12,-0.08,0.05
  --fault FAULT          a fault to simulate, see below; can be repeated
  --gnss                 also simulate a GNSS receiver (default: off); with --serial, on a serial line too
  --gnss-port 5017       TCP port of the GNSS receiver (0: any free port)
  --help                 show this text

To write a file instead of starting an instrument:
  --make-firmware VERSION   firmware for trying an upgrade: 5.1.0-7 writes Talvane-v5.1.0-7.zip
  --make-turn FILE       recording of a rotation, for a calibration; uses --turn and --hard-iron

Faults:
${FAULT_HELP}

While the instrument is running, type:
  FAULT                  to add a fault from the list above
  clear                  to end all faults
  drop                   to close all connections
  other START            to send START, or any other command, from a second network client
  swap 300001            to connect the serial cable to a different instrument, with this serial number
  gnss silent            to stop the data of the GNSS receiver
  gnss damaged           to damage the data of the GNSS receiver
  gnss clear             to end both faults of the GNSS receiver
  gnss drop              to close all connections of the GNSS receiver`;

/**
 * Differs from the 12_3 that a simulated instrument reports at first, so an update is noticeable.
 * `updateDvl` splits it at the underscore into version 13 and minor 1.
 */
const NEW_DVL_VERSION = '13_1';
/** As large as real firmware, so that the progress of the upload is visible. */
const IMAGE_BYTES = 1024 * 1024;

/**
 * A function, so that parsing happens inside the `try` below and an unknown option ends with a
 * plain message. Numbers arrive as text and are converted in `instrumentOptions`. An option
 * without a default stays undefined if it isn't given, which lets the default further down apply.
 */
const readArguments = () =>
  parseArgs({
    options: {
      port: { type: 'string', default: '9000' },
      'data-port': { type: 'string', default: '9002' },
      host: { type: 'string' },
      serial: { type: 'boolean' },
      'baud-rate': { type: 'string', default: '115200' },
      firmware: { type: 'string' },
      name: { type: 'string' },
      'serial-number': { type: 'string', default: '300000' },
      login: { type: 'string' },
      'max-connections': { type: 'string', default: '4' },
      files: { type: 'string', default: '3' },
      'large-file': { type: 'string', default: '0' },
      'clock-unset': { type: 'boolean' },
      'download-checksum': { type: 'string', default: 'crc32' },
      'log-bytes': { type: 'string', default: '0' },
      speed: { type: 'string', default: '1' },
      fault: { type: 'string', multiple: true, default: [] },
      gnss: { type: 'boolean' },
      'gnss-port': { type: 'string', default: '5017' },
      turn: { type: 'string' },
      'hard-iron': { type: 'string' },
      'make-firmware': { type: 'string' },
      'make-turn': { type: 'string' },
      help: { type: 'boolean' },
    },
  }).values;

/**
 * Derived from the parser, so a new option appears here by itself.
 */
type Values = ReturnType<typeof readArguments>;

// The first match wins: help, then the two options that write a file, and an instrument starts
// only without them. `run` returns once everything is started; the open ports then keep the
// process alive.
try {
  const values = readArguments();
  if (values.help) console.log(HELP);
  else if (values['make-firmware']) await makeFirmware(values['make-firmware']);
  else if (values['make-turn']) await writeFile(values['make-turn'], recordTurn(turnOptions(values)));
  else await run(values);
} catch (error) {
  console.error((error as Error).message);
  process.exit(1);
}

/**
 * Starts the instrument and, if asked, the receiver, then connects typed lines and signals to
 * them. Errors thrown before it returns end the program with exit code 1; later ones have to be
 * handled where they occur.
 */
async function run(values: Values): Promise<void> {
  const instrument = await startInstrument(instrumentOptions(values));
  // An unknown fault throws here and ends the program, while one typed later is just reported by
  // `handleInput`.
  values.fault.forEach((fault) => addFault(instrument.faults, fault));
  // The ports are read from the instrument, because the option may have been 0 for any free port.
  console.log(`Commands on port ${instrument.port}, data only on port ${instrument.dataPort}`);
  if (values.serial) console.log(`Serial line ${instrument.serialPath} at ${values['baud-rate']} baud`);
  const receiver = values.gnss ? await runReceiver(values) : undefined;
  console.log('Press Ctrl+C to stop. Use --help for all options.');

  /** Instruments to which the serial cable was moved. The last one has the cable now. */
  const others: Instrument[] = [];
  // The first instrument still holds the chosen ports, so the new one takes free ones. It gets no
  // serial line of its own, because it is about to receive the existing one.
  const swap = async (serialNumber: number) => {
    const other = await startInstrument({
      ...instrumentOptions(values),
      port: 0,
      dataPort: 0,
      serial: false,
      serialNumber,
    });
    // The cable moves on from its last holder: after "swap 300001" and "swap 300002" it has gone
    // from the first instrument to 300001 and from there to 300002. The new instrument joins the
    // list only afterwards; otherwise `at(-1)` would be the new one itself.
    (others.at(-1) ?? instrument).moveSerialLineTo(other);
    others.push(other);
    console.log(`The serial cable is now connected to instrument ${serialNumber}`);
  };

  // The patterns are tried in turn, and a line that fits none goes to `handleInput` as a fault or
  // a simple command. "swap" without a number ends up there too.
  const input = createInterface({ input: process.stdin }).on('line', (line) => {
    const [, serialNumber] = /^swap (\d+)/.exec(line) ?? [];
    if (serialNumber) {
      // Nobody awaits the swap, so its failure is printed here. Otherwise the unhandled rejection
      // would end the whole program.
      void swap(Number(serialNumber)).catch((error: Error) => console.log(error.message));
      return;
    }
    const [, action] = /^gnss (\w+)/.exec(line) ?? [];
    const [, command] = /^other (.+)/.exec(line) ?? [];
    // Without `--gnss` there is no receiver, and a "gnss" line is treated like any other text.
    if (action && receiver) controlReceiver(receiver, action);
    else if (command) void sendAsOther(instrument, values.login, command);
    else handleInput(instrument, line.trim());
  });
  // Closes the input first, so that no new command arrives while things stop. `others` is read at
  // this moment and so includes instruments added by a swap. The process exits only after all of
  // them have stopped.
  const end = () => {
    input.close();
    void Promise.all([instrument, receiver, ...others].map((each) => each?.stop())).then(() =>
      process.exit(),
    );
  };
  // With a handler in place, Node.js no longer exits by itself on these signals, so `end` has to
  // do it.
  process.on('SIGINT', end);
  process.on('SIGTERM', end);
}

/**
 * `serial` is passed as a boolean, so the receiver uses its own 38400 baud; `--baud-rate` applies
 * to the instrument alone.
 */
async function runReceiver(values: Values): Promise<GnssReceiver> {
  const receiver = await startGnssReceiver({
    port: Number(values['gnss-port']),
    host: values.host,
    serial: values.serial,
  });
  console.log(`GNSS receiver on port ${receiver.port}`);
  if (values.serial) console.log(`GNSS receiver on serial line ${receiver.serialPath} at 38400 baud`);
  return receiver;
}

/**
 * The two flags are independent and last until "clear". The receiver reads them at its next round,
 * so the connections stay open. After "drop" its timer goes on, and clients can connect again.
 */
function controlReceiver(receiver: GnssReceiver, action: string): void {
  if (action === 'drop') receiver.dropLinks();
  else if (action === 'silent') receiver.isSilent = true;
  else if (action === 'damaged') receiver.isDamaged = true;
  else if (action === 'clear') receiver.isSilent = receiver.isDamaged = false;
  else console.log(`Unknown command for the GNSS receiver: ${action}`);
}

/**
 * Opens a new connection for each typed command. "none" must become null here just as in
 * `instrumentOptions`, so that both ends agree that there is no login.
 */
async function sendAsOther({ port }: Instrument, login: string | undefined, command: string): Promise<void> {
  const other = await connectOtherClient(port, login === 'none' ? null : login);
  other.send(command);
  // Stays connected for a second after sending instead of closing at once.
  setTimeout(() => other.close(), 1000);
}

async function makeFirmware(version: string): Promise<void> {
  const file = `Talvane-v${version}.zip`;
  // The size applies to both images, so the archive holds two of 1 MiB each before compression,
  // and a short text.
  await writeFile(file, buildFirmwareBundle(version, NEW_DVL_VERSION, IMAGE_BYTES));
  console.log(file);
}

/**
 * Used for the live instrument and for `--make-turn` alike. "0.12,-0.08,0.05" gives x, y and z,
 * and "0.1" gives x = 0.1 with y and z 0. Without the option x is undefined, and so is the whole
 * vector. A `turn` other than "level" or "all" counts as not given.
 */
function turnOptions({ turn, 'hard-iron': hardIron }: Values): TurnRecording {
  const [x, y, z] = hardIron?.split(',').map(Number) ?? [];
  return {
    turn: turn === 'level' || turn === 'all' ? turn : undefined,
    hardIron: x === undefined ? undefined : { x, y: y ?? 0, z: z ?? 0 },
  };
}

/**
 * Undefined and null differ for the login: undefined selects the factory login, null turns the
 * login off. A large file is given in megabytes of 1,000,000 bytes, so 2 means 2,000,000. A
 * checksum name other than "crc16" selects crc32.
 */
function instrumentOptions(values: Values): InstrumentOptions {
  return {
    port: Number(values.port),
    dataPort: Number(values['data-port']),
    host: values.host,
    serial: values.serial ? Number(values['baud-rate']) : false,
    firmware: values.firmware,
    name: values.name,
    serialNumber: Number(values['serial-number']),
    login: values.login === 'none' ? null : values.login,
    maxConnections: Number(values['max-connections']),
    files: Number(values.files),
    largeFile: Number(values['large-file']) * 1e6,
    clockSet: !values['clock-unset'],
    downloadChecksum: values['download-checksum'] === 'crc16' ? 'crc16' : 'crc32',
    logBytes: Number(values['log-bytes']),
    speed: Number(values.speed),
    ...turnOptions(values),
  };
}

function handleInput(instrument: Instrument, line: string): void {
  // Pressing Enter alone would otherwise be read as a fault.
  if (line === '') return;
  if (line === 'drop') instrument.dropLinks();
  else if (line === 'clear') instrument.faults.clear();
  else {
    // A typing mistake must not end a running instrument, so the message is printed and the
    // program goes on.
    try {
      addFault(instrument.faults, line);
    } catch (error) {
      console.log((error as Error).message);
    }
  }
}
