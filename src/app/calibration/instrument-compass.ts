import {
  createInstrumentCommands,
  useInstrumentStore,
  withinLimits,
  type Instrument,
  type InstrumentConfig,
} from '../../device';
import { reportCommandFailure } from '../command-failure';
import { busyReason } from '../work/running-work';
import { roundedIron } from './calibration-script';
import { ironOf, type CompassSettings, type Iron } from './file-settings';

const hardIronNames = ['hardIronX', 'hardIronY', 'hardIronZ'] as const;
const softIronNames = [
  'magnetometerMatrix11',
  'magnetometerMatrix12',
  'magnetometerMatrix13',
  'magnetometerMatrix21',
  'magnetometerMatrix22',
  'magnetometerMatrix23',
  'magnetometerMatrix31',
  'magnetometerMatrix32',
  'magnetometerMatrix33',
] as const;

export const hasInstrument = (): boolean => useInstrumentStore().hasLiveInstrument;

/** A calibration from a file doesn't wait longer for an instrument that has stopped responding. */
const READ_TIMEOUT_MS = 3000;

/**
 * Reads the settings that `compassOfInstrument` returns: a typed command or another program may have changed them. Reports a
 * failure; the last known settings then stay in use.
 */
export async function readCompass(): Promise<void> {
  const { instrument, isStreaming, runInQueue } = useInstrumentStore();
  if (!instrument || !hasInstrument() || isStreaming || busyReason()) return;
  try {
    await runInQueue(async () => {
      const options = { timeout: READ_TIMEOUT_MS };
      await instrument.confirmSettings('magnetometerCalibration', options);
      await instrument.confirmSettings('instrument', options);
    });
  } catch (error) {
    await reportCommandFailure(error, 'The compass calibration could not be read from the instrument');
  }
}

/** Returns the last known settings, or undefined if they were never read. A value that the instrument omitted is NaN. */
export function compassOfInstrument({ config }: Instrument): CompassSettings | undefined {
  const { magnetometerCalibration: iron, instrument: mounting } = config;
  if (!iron) return undefined;
  const valueOf = (name: keyof typeof iron) => iron[name] ?? NaN;
  return {
    rotXY: mounting?.alignmentOffsetXY ?? 0,
    rotXZ: mounting?.alignmentOffsetXZ ?? 0,
    rotYZ: mounting?.alignmentOffsetYZ ?? 0,
    iron: ironOf(hardIronNames.map(valueOf), softIronNames.map(valueOf)),
  };
}

/** Returns the value to send. A value that the calibration has not changed keeps all its decimals. */
function sentValue(
  name: (typeof hardIronNames | typeof softIronNames)[number],
  value: number,
  now: InstrumentConfig['magnetometerCalibration'],
): number {
  const rounded = roundedIron(value);
  const known = now?.[name];
  const isSame = known !== undefined && roundedIron(known) === rounded;
  return isSame ? withinLimits('magnetometerCalibration', name, known) : rounded;
}

/** Sends a calibration to the connected instrument and saves it there. Returns false after a failure, which is reported. */
export async function sendCalibration(
  { hardIron, softIron }: Iron,
  ahrsMode: 0 | 1 | 2 | undefined,
): Promise<boolean> {
  const commands = createInstrumentCommands();
  const names = [...hardIronNames, ...softIronNames];
  const values = [...hardIron, ...softIron.flat()];
  const { runInQueue, connectionType, instrument } = useInstrumentStore();
  const now = instrument?.config.magnetometerCalibration;
  const settings = Object.fromEntries(names.map((name, at) => [name, sentValue(name, values[at], now)]));
  const changesAhrs = ahrsMode !== undefined;
  return runInQueue(async () => {
    const areSent = [
      await commands.sendSettings('magnetometerCalibration', settings),
      changesAhrs ? await commands.sendSettings('ahrs', { mode: ahrsMode }) : true,
    ].every(Boolean);
    // A serial line may have changed values on their way, and these must not be saved.
    if (!areSent && connectionType === 'UART') return false;
    const isSaved = await commands.save({
      ...(changesAhrs && { config: true }),
      magnetometerCalibration: true,
    });
    return areSent && isSaved !== undefined;
  });
}
