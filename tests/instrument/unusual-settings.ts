import { isAtLeast, type FirmwareVersion } from './firmware-version';
import { SETTINGS, type Parameter, type Value } from './settings-table';
import type { Talvane } from './talvane';

/** Returns a valid value that is easily damaged: a number with many decimals, or the last choice. */
function unusualValue(
  { range, values = [], valuesSince = {}, initial }: Parameter,
  running: FirmwareVersion,
) {
  if (range) {
    const [from, to] = range;
    // The instrument calculates in single precision: it can report 0.0999999 for its own limit of 0.1.
    return Number.isInteger(from) ? Number((from + (to - from) * 0.12345678).toPrecision(7)) : from - 1e-7;
  }
  const supported = values.filter((value) => isAtLeast(running, valuesSince[value] ?? '1.0.0'));
  return supported.at(-1) ?? initial;
}

/** Gives the instrument unusual but valid values in every settings group, in use and saved. */
export function presetUnusualSettings({ settings, firmware: { running } }: Talvane): void {
  for (const { keyword, parameters } of SETTINGS) {
    const changeable = parameters.filter(
      ({ argument, fixedBefore = '1.0.0' }) =>
        settings.value(keyword, argument) !== undefined && isAtLeast(running, fixedBefore),
    );
    const values = changeable.map((parameter) => [parameter.argument, unusualValue(parameter, running)]);
    settings.preset(keyword, Object.fromEntries(values));
  }
}

/** Returns all settings in use and all saved settings, with names such as "BT.MODE", as the instrument sends them. */
export function listSettings({ settings, firmware }: Talvane) {
  const list = (from: typeof settings): Record<string, Value> =>
    Object.fromEntries(
      from.keywords.flatMap((keyword) =>
        from.get(keyword, []).items.map(([name, value]) => [`${keyword}.${name}`, value]),
      ),
    );
  return { inUse: list(settings), saved: list(settings.afterRestart(firmware.running)) };
}
