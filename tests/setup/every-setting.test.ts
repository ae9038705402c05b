// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest';
import { BoundedNumber, settingsKeys, settingsTables, useAppStore, type Setting } from '../../src/app';
import { inFastTime } from '../device/application';
import { openSetup, type OpenSetup } from './setup-connection';

/**
 * Each test opens its own connection, since the firmware differs. `change` uses it as well, so it
 * must be open before a setting is changed.
 */
let open: OpenSetup;
afterEach(() => open.stop());

type Tab = keyof typeof settingsTables;

/** Returns all settings that the firmware supports, with their fields. */
function settingsOf({ setup }: OpenSetup) {
  return (Object.keys(settingsTables) as Tab[]).flatMap((tab) =>
    Object.entries<Setting>(settingsTables[tab]).flatMap(([name, { options, parameters }]) => {
      // A setting counts if at least one of its parameters can be sent and is known to this
      // firmware.
      const isSent = parameters.some(({ path, toWire }) => toWire && setup.hasParameter(path));
      return isSent ? [{ name, options, fields: setup[tab] as unknown as Record<string, unknown> }] : [];
    }),
  );
}

/** Selects the next choice that the firmware supports, or another value within the limits. */
function change({ name, options, fields }: ReturnType<typeof settingsOf>[number]): void {
  const field = fields[name];
  if (field instanceof BoundedNumber) {
    const { value, min = 0, max = 0 } = field;
    // Takes the middle of the limits, or the maximum if the field is there already: with limits of
    // 0 and 50, 10 becomes 25, but 25 becomes 50.
    field.value = (min + max) / 2;
    if (field.value === value) field.value = max;
  } else if (typeof field === 'boolean') {
    fields[name] = !field;
  } else {
    const { dataStreamOptions } = open.setup.configuration;
    // The choices for data streams come from the open setup and not from the table. A setting
    // without any choices gets the one fixed text.
    const choices: readonly unknown[] = (name.endsWith('DataStream') ? dataStreamOptions : options) ?? [
      '10.0.0.7',
    ];
    // The last of three choices has index 2 and is followed by 3 % 3 = 0, the first. A value that
    // is not among the choices has index -1, which also leads to the first. A single choice stays
    // selected.
    fields[name] = choices[(choices.indexOf(field) + 1) % choices.length];
  }
}

const readFields = (settings: ReturnType<typeof settingsOf>) =>
  Object.fromEntries(
    settings.map(({ name, fields }) => {
      // A `BoundedNumber` is changed in place, so its number is copied; otherwise the values from
      // before the change would change too.
      const field = fields[name];
      return [name, field instanceof BoundedNumber ? field.value : field];
    }),
  );

test.each(['1.0', '4.0', '4.2', '5.0'])(
  'firmware %s keeps every setting over a restart',
  async (firmware) => {
    open = await openSetup({ firmware });
    useAppStore().showAdvanced = true;
    const settings = settingsOf(open);
    const before = readFields(settings);

    open.setup.mission.measuredSoundSpeed = false;
    settings.forEach(change);
    const changed = readFields(settings);
    const unchanged = Object.keys(changed).filter((name) => changed[name] === before[name]);
    expect(unchanged).toEqual(['magnetometerSampleFrequency']); // this setting has only one value
    expect(await open.set()).toEqual({ success: true });
    expect(open.synchronizer.hasUnsavedSetupChanges.value).toBe(false);

    open.restart();
    // Fills the fields from the restarted instrument, so that they show what it has kept and not
    // what was entered.
    await inFastTime(open.synchronizer.mission.getDeviceValues());
    await inFastTime(open.synchronizer.configuration.getDeviceValues());
    await inFastTime(open.synchronizer.communication.getDeviceValues());
    expect(readFields(settings)).toEqual(changed);
  },
);

test('every changed group is read again before the first command, since another program may have changed it', async () => {
  open = await openSetup();
  useAppStore().showAdvanced = true;
  settingsOf(open).forEach(change);
  expect(await open.set()).toEqual({ success: true });
  const commands = open.takeCommands();
  const first = commands.findIndex((line) => line.startsWith('SET'));
  // `SETMISSION,SA=7` becomes `MISSION`; lines with other commands are dropped.
  const sent = commands.flatMap((line) => /^SET(\w+)/.exec(line)?.[1] ?? []);
  expect(sent).toHaveLength(settingsKeys.filter(open.setup.takesPart).length);
  // Before the first SET, there must be exactly one GET for each group that is sent, and no other
  // command. Sorting leaves the order within the two lists open.
  expect(commands.slice(0, first).toSorted()).toEqual(sent.map((group) => `GET${group}`).toSorted());
});
