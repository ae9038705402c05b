import { createInstrumentCommands, useInstrumentStore, type Instrument } from '../../device';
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

/** Sends a calibration to the connected instrument and saves it there. Returns false after a failure, which is reported. */
export async function sendCalibration(
  { hardIron, softIron }: Iron,
  ahrsMode: 0 | 1 | 2 | undefined,
): Promise<boolean> {
  const commands = createInstrumentCommands();
  const names = [...hardIronNames, ...softIronNames];
  const values = [...hardIron, ...softIron.flat()].map(roundedIron);
  const settings = Object.fromEntries(names.map((name, at) => [name, values[at]]));
  const changesAhrs = ahrsMode !== undefined;
  const { runInQueue, connectionType } = useInstrumentStore();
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
