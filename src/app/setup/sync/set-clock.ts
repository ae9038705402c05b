import type { CommandOptions, Instrument } from '../../../device';
import { clockLeadOf, RIGHT_CLOCK_MS } from '../clock-setting';
import { useSetupStore } from '../setup-store';

const MAX_ANSWERS = 3;

const isNear = (one: number, other: number) => Math.abs(one - other) < RIGHT_CLOCK_MS;

/**
 * Reads the clock until an answer agrees with the expected time, or with the answer before it. Some instruments can't read
 * their clock, which then counts as right.
 */
async function readLead(instrument: Instrument, expected: number, options: CommandOptions): Promise<number> {
  let before = NaN;
  for (let answers = 0; answers < MAX_ANSWERS; answers++) {
    if (!(await instrument.getClock(options))) continue;
    const lead = clockLeadOf(instrument);
    if (isNear(lead, expected) || isNear(lead, before)) return lead;
    before = lead;
  }
  return Number.isNaN(before) ? expected : before;
}

/**
 * Sends the form's time. Over a serial line, a digit can change on its way, so the clock is read again and, if it is wrong,
 * set a second time.
 */
export async function setClock(instrument: Instrument, options: CommandOptions): Promise<void> {
  const { clockTime, acceptClock } = useSetupStore();
  const isSerial = instrument.device.connectionType === 'UART';
  const send = async () => {
    const time = clockTime();
    await instrument.setClock(time, options);
    const expected = clockLeadOf(instrument);
    return !time || !isSerial || isNear(await readLead(instrument, expected, options), expected);
  };
  if ((await send()) || (await send())) acceptClock();
  else
    throw new Error(
      'The serial line has damaged the time on its way to the instrument. Set the clock again.',
    );
}
