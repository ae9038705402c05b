/*
 * Tests the setup form against a simulated instrument, mostly through the keyboard. The tests type
 * into fields, send the form with Enter or "Set", and then compare the focus and the texts on the
 * page with the commands and settings that the instrument received. The list of commands grows
 * during a test, so it is emptied just before a step whose commands matter. "In sync with
 * instrument" marks the end of a successful transfer, and later steps wait for it.
 */
import { startInstrument } from '../instrument';
import { connect, expect, expectErrors, test } from './application';

test('changes on two tabs can be checked, corrected and sent with the keyboard alone', async ({
  hostedPage: page,
}) => {
  expectErrors(page, 'RefusedError', 'form contains errors');
  const instrument = await startInstrument();
  await connect(page, instrument.port);
  await page.goto(new URL('#/setup', page.url()).href);
  // Presses the keys one after the other without waiting for the page in between.
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };

  const salinity = page.getByLabel('Salinity');
  await salinity.focus();
  await press('Control+A', '3', '4', 'Enter');
  await expect(page.getByText('In sync with instrument')).toBeVisible();
  // The focus has to come back after sending, or the user could not go on from the same field.
  await expect(salinity).toBeFocused();
  await press('F1');
  await expect(page.getByText('Salinity value in the deployment area.')).toBeVisible();
  await press('Escape');
  await expect(salinity).toBeFocused();
  await press('Tab');
  await expect(page.getByLabel('Longitude')).toBeFocused(); // not the icon with the explanation

  await page.getByRole('tab', { name: 'Communication' }).focus();
  await press('Enter');
  await page.getByLabel('Ip method').focus();
  // Leads to the choice that appears as IPMETHOD="STATIC" in the commands below.
  await press('ArrowDown', 'ArrowDown', 'Enter');
  await page.getByLabel('Ip address').last().focus();
  await press('Control+A');
  // One part of an IPv4 address is at most 255, so 256 makes this field invalid while the user
  // moves on to another tab.
  await page.keyboard.type('10.0.0.256');

  await page.getByRole('tab', { name: 'Configuration' }).focus();
  await press('Enter');
  await page.getByLabel('Initial X current').focus();
  await press('Tab');
  await expect(page.getByLabel('Initial Y current')).toBeFocused();
  await page.getByLabel('GNSS lever arm X').focus();
  await press('Control+A');
  await page.keyboard.type('2.5');
  await press('Enter');
  // Enter was pressed on the Configuration tab, but the error is on Communication. The form has to
  // check both tabs, switch to the faulty one and focus its field.
  await expect(page.getByText('Incorrect ip format')).toBeVisible();
  await expect(page.getByLabel('Ip address').last()).toBeFocused();

  // Empties the list in place, so the instrument goes on adding to the same array.
  instrument.commands.length = 0;
  await press('Control+A');
  await page.keyboard.type('10.0.0.25');
  await press('Enter');
  await expect(page.getByText('In sync with instrument')).toBeVisible();
  await expect(page.getByLabel('Ip address').last()).toBeFocused();
  // Both groups are read again before the first one is written, and a single SAVE follows the last
  // write. The lever arm typed before the refusal is still sent, so correcting the address did not
  // lose it.
  expect(instrument.commands).toEqual([
    'GETGNSS',
    'GETETH',
    'SETGNSS,LX=2.5,LY=0,LZ=0,ROTXY=0',
    'SETETH,IPMETHOD="STATIC",IP="10.0.0.25",NETMASK="255.255.255.0",GATEWAY="192.168.1.1"',
    'SAVE,CONFIG,COMM',
  ]);

  // A valid change on one tab, followed by Enter on another: both are checked again, this time
  // without an error to jump to.
  await page.getByLabel('Gateway').last().fill('10.0.0.1');
  await page.getByRole('tab', { name: 'Configuration' }).click();
  await page.getByLabel('GNSS lever arm X').fill('2');
  await press('Enter');
  await expect(page.getByText('In sync with instrument')).toBeVisible();
  await expect(page.getByLabel('GNSS lever arm X')).toBeInViewport(); // the check of the other tab must not scroll the form
  await expect(page.getByLabel('GNSS lever arm X')).toBeFocused();

  const frequency = page.getByLabel('Internal trigger frequency', { exact: true });
  await frequency.focus();
  await press('Control+A', '4', 'Tab', 'Enter');
  // The dialog itself has the focus and not one of its buttons, so another Enter from a fast
  // typist chooses nothing. It takes a Tab to reach a button.
  await expect(page.getByRole('dialog', { name: 'Trigger frequency exceeds the range limit' })).toBeFocused();
  await press('Tab', 'Enter');
  await expect(frequency).toBeFocused(); // Tab and Enter must not lead to "Play"
  await press('Enter');
  // Polled, because the value arrives some time after the key press.
  await expect.poll(() => instrument.talvane.settings.value('MISSION', 'RANGE')).toBe(36);
  await expect(page.getByText('In sync with instrument')).toBeVisible();

  await page.getByLabel('GNSS lever arm X').fill('3');
  // Makes the instrument refuse the lever arm, so that the form ends in its error state with a
  // value that was not accepted.
  instrument.faults.reply({ command: 'SETGNSS', answer: 'ERROR' });
  const set = page.getByRole('button', { name: 'Set', exact: true });
  // Measured before the status text changes, since a longer text could push the button sideways.
  const { x } = (await set.boundingBox())!;
  await page.getByRole('region', { name: 'Trigger settings' }).scrollIntoViewIfNeeded();
  await set.click();
  await expect(page.getByText('Error syncing with instrument')).toBeVisible();
  expect((await set.boundingBox())!.x).toBe(x); // otherwise, a second click would hit "Defaults"
  await press('Tab');
  await expect(set).toBeFocused(); // never "Defaults"
  await press('Tab', 'Enter'); // "Retry"
  const question = page.getByRole('dialog', { name: 'Discard changes' });
  // "Retry" would discard the typed 3, so the question starts on "Cancel". A hasty Enter then
  // keeps the value, as the last check of this block shows.
  await expect(question.getByRole('button', { name: 'Cancel' })).toBeFocused();
  await press('Enter');
  await expect(question).toBeHidden();
  await press('Tab');
  await expect(set).toBeFocused(); // never "Defaults"
  await expect(page.getByLabel('GNSS lever arm X')).toHaveValue('3');

  await page.getByLabel('Mounting offset').fill('999');
  // Moves the view to another region, so the check below shows that the refused "Set" brings the
  // faulty field back into view.
  await page.getByRole('region', { name: 'Trigger settings' }).scrollIntoViewIfNeeded();
  await set.click();
  await expect(page.getByLabel('Mounting offset')).toBeInViewport();

  await page.getByRole('tab', { name: 'Mission' }).click();
  await page.getByRole('button', { name: 'Command line tool' }).click();
  await page.getByLabel('Issue a command').fill('SETMISSION,SA=7');
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Salinity')).toHaveValue('7'); // otherwise, the next Set would undo the change
  await instrument.stop();
});

test('confirming any field of the setup with Tab and Enter changes nothing but what was typed', async ({
  hostedPage: page,
}) => {
  expectErrors(page, 'ERR_NAME_NOT_RESOLVED'); // the maps have no background
  const instrument = await startInstrument();
  const { settings } = instrument.talvane;
  await connect(page, instrument.port);
  await page.goto(new URL('#/setup', page.url()).href);
  const press = async (...keys: string[]) => {
    for (const key of keys) {
      await page.keyboard.press(key);
      // The page is inert while it sends. Waiting after each key lets the next one meet a page
      // that is ready.
      await expect(page.locator('.setup-page')).not.toHaveAttribute('inert');
    }
  };
  // Describes each enabled field as "label: value", such as "Salinity: 34" or "Enable clock:
  // true". A text field has no ariaChecked, so its value is used. Comparing two such lists shows
  // any field that changed.
  const readFields = () =>
    page
      .locator('.cards :is(input:enabled:not(.hidden), [role="checkbox"])')
      .evaluateAll((fields) =>
        fields.map(
          (field) => `${field.ariaLabel}: ${field.ariaChecked ?? (field as HTMLInputElement).value}`,
        ),
      );
  const isInBar = () => page.locator(':focus').evaluate((element) => element.closest('.sync-bar') !== null);

  await page.getByLabel('Blanking distance').focus();
  // Tab leaves the number and lands on the check box. Enter there has to send the form and must
  // not toggle the box.
  await press('Control+A', '2', 'Tab', 'Enter');
  await expect.poll(() => settings.value('MISSION', 'BD')).toBe(2);
  const clock = page.getByRole('checkbox', { name: 'Enable clock' });
  await expect(clock).toBeFocused();
  await expect(clock).toBeChecked();

  for (const tab of ['Mission', 'Configuration', 'Communication']) {
    await page.getByRole('tab', { name: tab }).click();
    await page.locator('.cards input:enabled').first().focus();
    const fields = await readFields();
    instrument.commands.length = 0;
    // Visits the fields in tab order until the focus reaches the bar below them. If a field
    // trapped the focus, the loop would run until the test times out.
    while (!(await isInBar())) {
      await press('Enter', 'Escape'); // Escape closes a map or a list of choices
      await expect(page.locator('.q-menu, .q-dialog')).toHaveCount(0);
      await press('Tab');
    }
    expect(await readFields()).toEqual(fields);
    // "Set", which leads back to the status of the tab. A typed number was meant for a field.
    await press('Enter', 'Tab', 'Enter', 'Tab', '5', 'Tab', 'Tab', '6', 'Enter');
    await expect(page.locator('.sync-bar [role="status"]')).toBeFocused();
    // Nothing differs from the instrument, so none of these confirmations may send even a read
    // command.
    expect(instrument.commands).toEqual([]);
  }
  await instrument.stop();
});

test('what is typed while settings are sent arrives completely or not at all', async ({
  hostedPage: page,
}) => {
  const instrument = await startInstrument();
  const { settings } = instrument.talvane;
  await connect(page, instrument.port);
  await page.goto(new URL('#/setup', page.url()).href);
  const isSent = () => expect(page.getByText('In sync with instrument')).toBeVisible();
  const press = async (keys: string) => {
    for (const key of keys.split(' ')) await page.keyboard.press(key);
  };
  const range = page.getByLabel('Maximum range');
  const blankingDistance = page.getByLabel('Blanking distance');

  // Returns while the transfer is still running: the answer to SAVE takes two seconds, and the
  // page is inert meanwhile. Keys pressed right after this call therefore meet a page that can't
  // take them directly.
  const sendSlowly = async (value: string) => {
    instrument.faults.reply({ command: 'SAVE', delayMs: 2000, times: 1 }); // as over a serial line
    await range.fill(value);
    await press('Enter');
    await expect(page.locator('.setup-page')).toHaveAttribute('inert');
  };

  await sendSlowly('34');
  // This input is complete, as it ends with Enter. It has to be kept until the transfer is over,
  // then fill the next field with 2 and send it.
  await press('Tab 2 Enter');
  await expect.poll(() => settings.value('MISSION', 'BD')).toBe(2);
  await isSent();
  await expect(blankingDistance).toBeFocused();

  await sendSlowly('33');
  // No Enter ends this input, so it must be dropped as a whole. The blanking distance stays at 2
  // below and does not become 3.
  await press('Tab 3 Tab 4');
  await isSent();
  // The user goes on typing, without a look at the screen.
  instrument.commands.length = 0;
  await press('5 Tab 6 Enter Tab 7 Tab 8 Tab Enter Tab 9 Enter');
  await expect(page.locator('.sync-bar [role="status"]')).toBeFocused();
  await expect(blankingDistance).toHaveValue('2');
  expect(instrument.commands).toEqual([]);
  await instrument.stop();
});

test('after a restart, the application still knows which settings are not saved, and reports a slow clock', async ({
  hostedPage: page,
}) => {
  const instrument = await startInstrument();
  const { settings } = instrument.talvane;
  // Reads the salinity that would be left after a restart, and so tells a saved value from one
  // that is merely in effect.
  const savedSalinity = () =>
    settings.afterRestart(instrument.talvane.firmware.running).value('MISSION', 'SA');
  await connect(page, instrument.port);
  await page.getByRole('button', { name: 'Command line tool' }).click();
  // The command changes the setting without a SAVE, which leaves it in effect but unsaved.
  await page.getByLabel('Issue a command').fill('SETMISSION,SA=7');
  await page.keyboard.press('Enter');
  await expect.poll(() => settings.value('MISSION', 'SA')).toBe(7);

  // The clock is 25.5 seconds behind, given in milliseconds.
  instrument.talvane.clockOffset = -25_500;
  // The reload clears the page's variables, so the unsaved change has to be recognised without
  // them.
  await page.reload();
  const startedAt = Date.now();
  await connect(page, instrument.port);
  const connectedInMs = Date.now() - startedAt;
  await page.goto(new URL('#/setup', page.url()).href);
  await expect(page.getByText('Form has unset changes')).toBeVisible();
  const notice = await page.getByText(/clock was \d+s behind .* "Set" will correct it/).innerText();
  const seconds = Number(/was (\d+)s/.exec(notice)![1]);
  expect(seconds).toBeGreaterThanOrEqual(25);
  // The 25.5 seconds may be shown as 25 or 26, and the time spent connecting may be added. If
  // connecting took 3,000 ms, up to 29 is accepted.
  expect(seconds).toBeLessThanOrEqual(26 + connectedInMs / 1000); // the answer can be read late
  await expect(page.getByLabel('Use computer time')).toBeChecked();

  instrument.commands.length = 0;
  await page.getByRole('button', { name: 'Set', exact: true }).click();
  await expect(page.getByText('In sync with instrument')).toBeVisible();
  // "Set" has to save the salinity although the user typed nothing into the form since the reload.
  expect(savedSalinity()).toBe(7);
  expect(Math.abs(instrument.talvane.clockOffset)).toBeLessThan(2000);
  await expect(page.getByText(/clock was \d/)).toHaveCount(0);
  await expect(page.getByText("The instrument's clock was corrected.")).toBeVisible();

  await page.getByLabel('Use computer time').click();
  await expect(page.getByText('In sync with instrument')).toBeVisible();
  // Leaves the setup and returns, to show that the choice outlives the page on which it was made.
  await page.getByRole('link', { name: 'Maintenance' }).click();
  await page.getByRole('link', { name: 'Setup' }).click();
  await expect(page.getByLabel('Use computer time')).not.toBeChecked();
  await instrument.stop();
});

test('a decimal comma is accepted, even if it is typed into a number, and a text that is not one number is not sent', async ({
  hostedPage: page,
}) => {
  expectErrors(page, 'form contains errors');
  const instrument = await startInstrument();
  await connect(page, instrument.port);
  await page.goto(new URL('#/setup', page.url()).href);
  const declination = page.getByLabel('Magnetic declination');
  const error = page.locator('.q-field--error');
  await declination.fill('-15');
  // Puts the cursor between 1 and 5, so that the next two keys turn -15 into -1,25.
  await declination.press('ArrowLeft');
  await declination.press(',');
  await declination.press('2');
  await expect(declination).toHaveValue('-1,25');
  await declination.press('ArrowUp');
  // One step up adds 0.01 to -1.25. The field has to read its own comma correctly for this, and it
  // writes the result with a point.
  await expect(declination).toHaveValue('-1.24');

  const latitude = page.getByLabel('Latitude');
  const sent = () => instrument.commands.filter((line) => line.startsWith('SET'));
  // Two numbers, a sign alone, a separator without decimals, an exponent without digits, and two
  // kinds of separator. Each could be cut down to a number by a lenient parser.
  for (const text of ['59,9 10,7', '-', '1,', '1e', '1.234,5']) {
    await latitude.fill('');
    // Types key by key, so the field handles every intermediate text, which fill would skip.
    await latitude.pressSequentially(text);
    await latitude.press('Enter');
    await expect(error).toHaveText(/Enter one number/);
    await expect(latitude).toBeFocused();
    await expect(latitude).toHaveValue(text);
  }
  // The invalid text and its error have to survive a change of tabs. The last text of the loop is
  // still in the field.
  await page.getByRole('tab', { name: 'Configuration' }).click();
  await page.getByRole('tab', { name: 'Mission' }).click();
  await expect(latitude).toHaveValue('1.234,5');
  await expect(error).toBeVisible();
  expect(sent()).toEqual([]);

  await latitude.fill('59,9');
  await latitude.press('Enter');
  await expect(page.getByText('In sync with instrument')).toBeVisible();
  // The comma after the number belongs to the check: without it, LAT=59.95 would pass as well.
  expect(sent()[0]).toContain('LAT=59.9,');
  await expect(latitude).toHaveValue('59.9');
  await instrument.stop();
});
