import type { Page } from '@playwright/test';
import { recordTurn, startInstrument } from '../instrument';
import { connect, expect, expectErrors, smallWindow, test } from './application';

const hardIron = { x: 0.12, y: -0.08, z: 0.05 };
const button = (page: Page, name: string) =>
  page.locator('.k-page, .q-dialog').getByRole('button', { name, exact: true });

test('the compass can be calibrated from a recorded turn, and by the instrument itself', async ({
  hostedPage: page,
}) => {
  expectErrors(page, 'RefusedError');
  const instrument = await startInstrument({ turn: 'all', hardIron });
  await connect(page, instrument.port);
  await page.setViewportSize(smallWindow);

  await page.getByRole('link', { name: 'Offline calibration' }).click();
  const turn = { name: 'turn.talvane', mimeType: '', buffer: Buffer.from(recordTurn({ hardIron })) };
  await page.locator('input[type=file]').setInputFiles(turn);
  await button(page, 'Load dataset').click();
  await button(page, 'Start calibration').click();
  await expect(page.getByText('The rotation was good')).toBeVisible();
  await button(page, 'Back').click();
  for (let click = 2; click <= 3; click++) {
    await page.mouse.down(); // in the same place
    await page.mouse.up();
  }
  await button(page, 'Load dataset').click();
  await button(page, 'Start calibration').click();
  await expect(page.getByText('The rotation was good')).toBeVisible();
  await expect(page.locator('.result-charts canvas:visible').first()).toBeVisible();
  await expect(page.locator('#Norm3DChart')).toBeInViewport({ ratio: 0.99 });
  await button(page, 'Save').click();
  const isSaved = instrument.nextCommand(/^SAVE,MAGCAL/);
  await button(page, 'Save to instrument').click();
  await isSaved;
  await expect(page.getByText('Commands saved to instrument')).toBeVisible();
  expect(instrument.talvane.settings.number('MAGCAL', 'HX')).toBeCloseTo(hardIron.x, 3);
  await button(page, 'Save to file').hover();
  await expect(page.locator('.q-tooltip')).toBeVisible();
  await expect(page.locator('.q-dialog')).not.toContainText('Cancel'); // saved commands can't be canceled
  await page.keyboard.press('Escape');
  await expect(page.locator('.q-dialog')).toBeHidden();

  await page.getByText('Instrument', { exact: true }).click();
  await page.getByRole('link', { name: 'Online Calibration' }).click();
  const mode = page.locator('.field-layout', { hasText: 'Field calibration mode' });
  const commandLine = page.getByRole('button', { name: 'Command line tool' });
  await commandLine.click();
  await page.getByLabel('Issue a command').fill('SETFIELDCAL,MODE=1');
  await page.keyboard.press('Enter');
  await expect(mode).toContainText('Hard iron estimation'); // otherwise, the start would undo the change
  await commandLine.click();
  await mode.getByRole('combobox').click();
  await page.getByRole('option', { name: 'Hard iron estimation' }).click();
  await button(page, 'Start').click();
  await expect(page.getByText('Keep rotating')).toBeVisible();
  await expect(page.locator('#\\33 DChart')).toBeInViewport({ ratio: 0.99 });
  await expect(page.getByText(/Directions covered\s*[1-9]/)).toBeVisible();
  await page.reload();
  await connect(page, instrument.port);
  await page.goto(new URL('#/onlineCalibration', page.url()).href);
  await expect(mode).toContainText('Hard iron estimation');
  await expect(page.getByText(/Directions covered\s*at least/)).toBeVisible();
  await button(page, 'Stop').click();
  await expect(page.locator('.q-dialog')).toContainText(/Hard iron X, Y, Z\s*0\.120 {2}-0\.080 {2}0\.050/);
  await expect(page.locator('.q-dialog')).not.toContainText('Directions covered');
  await expect(mode).toContainText('Hard iron estimation');
  instrument.faults.reply({ command: 'SAVE', answer: 'ERROR', times: 1 });
  await page.getByText('Save calibration').click();
  await expect(page.getByText('Failed to save parameters')).toBeVisible();
  await page.getByText('Save calibration').click(); // the user can try again
  await expect.poll(() => instrument.commands.at(-1)).toBe('SAVE,MAGCAL');
  await expect(page.getByText('Save calibration')).toBeHidden();
  await instrument.stop();
});
