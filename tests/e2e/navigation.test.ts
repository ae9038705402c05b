import type { Page } from '@playwright/test';
import { connectOtherClient, startGnssReceiver, startInstrument } from '../instrument';
import { connect, expect, expectErrors, test } from './application';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Simulates the tile server, which can't be reached at first. */
async function serveTiles(page: Page): Promise<{ isReachable: boolean }> {
  const server = { isReachable: false };
  const tile = {
    contentType: 'image/svg+xml',
    headers: { 'access-control-allow-origin': '*' },
    body: '<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256"><path fill="#f2efe9" stroke="#aad3df" d="M0 0h256v256H0z"/></svg>',
  };
  await page.route('https://tile.openstreetmap.org/**', (route) =>
    server.isReachable ? route.fulfill(tile) : route.abort(),
  );
  return server;
}

async function connectReceiver(page: Page, port: number): Promise<void> {
  await button(page, 'External GNSS').click();
  const menu = page.locator('.gnss-logger');
  await menu.getByRole('tab', { name: 'Network' }).click();
  await menu.getByLabel('IP address').fill('127.0.0.1');
  await menu.getByLabel('Port number').fill(String(port));
  await button(page, 'Connect GNSS').click();
  await expect(menu.getByText('Real Time Kinematic (4)')).toBeVisible();
  await page.keyboard.press('Escape');
}

test("the vehicle's position can be set by typing, on the map, by GNSS and on the chart", async ({
  hostedPage: page,
}) => {
  expectErrors(page, 'The receiver closed the connection', 'net::ERR_FAILED');
  const instrument = await startInstrument();
  const receiver = await startGnssReceiver({ rate: 5 });
  const tiles = await serveTiles(page);
  instrument.talvane.settings.preset('MISSION', { LAT: 9999, LONG: 9999 });
  await connect(page, instrument.port);
  /** Returns the next command that moves the vehicle. */
  const placed = async () => {
    const isPlace = (line: string) => /^(SETMISSION|UPDATEPOS)/.test(line);
    await expect.poll(() => instrument.commands.some(isPlace)).toBe(true);
    return instrument.commands.splice(0).find(isPlace)!;
  };

  await page.getByText('Dashboards').click();
  await page.getByRole('link', { name: 'INS' }).click();
  await button(page, 'Get location from map').click();
  const latitude = page.getByLabel('Latitude', { exact: true });
  const longitude = page.getByLabel('Longitude', { exact: true });
  const missionMap = page.locator('#missionMap');
  await missionMap.hover();
  const largerTiles = page.waitForRequest(/openstreetmap\.org\/2\//);
  await page.mouse.wheel(0, -300);
  await largerTiles;
  await missionMap.dragTo(missionMap, {
    sourcePosition: { x: 250, y: 200 },
    targetPosition: { x: 350, y: 200 },
    steps: 5,
  });
  await expect(longitude).toHaveValue('');
  await missionMap.click(); // at the center, where the map first showed a longitude of 0
  await expect(longitude).toHaveValue(/^-[2-7]\d/);
  await button(page, 'Cancel').click();
  await expect(latitude).toHaveValue('');

  await latitude.fill('95');
  await button(page, 'Set position').click();
  await expect(page.getByText('Use 9999 or between -90 and 90')).toBeVisible();
  await latitude.fill('59.9');
  await longitude.fill('10.75');
  await latitude.press('Enter');
  expect(await placed()).toBe('SETMISSION,LAT=59.9,LONG=10.75');

  const map = page.locator('#navigationMap');
  await expect(page.getByText('The background map is missing')).toBeVisible();
  await page.keyboard.down('Alt');
  await page.keyboard.down('Shift');
  await map.dragTo(map, { sourcePosition: { x: 50, y: 150 }, targetPosition: { x: 300, y: 150 }, steps: 5 });
  await page.keyboard.up('Shift');
  await page.keyboard.up('Alt');
  await map.click({ position: { x: 250, y: 250 } });
  await button(page, 'Set map location').click();
  expect(await placed()).toMatch(/^SETMISSION,LAT=59\.\d+,LONG=10\.7\d+$/);
  tiles.isReachable = true;
  await button(page, '+').click();
  await expect(page.getByText('The background map is missing')).toBeHidden();
  await expect(map.locator('.ol-rotate')).toHaveClass(/ol-hidden/); // a button that turns north up again

  await connectReceiver(page, receiver.port);
  await button(page, 'Play').click();
  await expect(button(page, 'Stop')).toBeEnabled();
  const vehicleArrow = 'path[fill="#000"]';
  await expect(map.locator(vehicleArrow)).toBeVisible();
  const vehicle = await map.evaluate((element, arrow) => {
    const { x, y, width, height } = element.querySelector(arrow)!.getBoundingClientRect();
    return { x: x + width / 2, y: y + height / 2 };
  }, vehicleArrow);
  await page.mouse.click(vehicle.x, vehicle.y, { delay: 300 }); // the vehicle's heading changes in the meantime
  await button(page, 'Set map location').click();
  expect(await placed()).toMatch(/^UPDATEPOS,LONG=10\.7\d+,LAT=59\.\d+$/);
  await button(page, 'Set gnss position').click();
  expect(await placed()).toMatch(/^UPDATEPOS,LAT=59\.\d+,LONG=10\.5\d+$/);

  await page.getByRole('tab', { name: 'Chart' }).click();
  await page.locator('#navigationChart').click({ position: { x: 250, y: 200 } });
  await page.getByLabel('X', { exact: true }).fill('12.5');
  await button(page, 'Set position').click();
  expect(await placed()).toMatch(/^UPDATEPOS,X=12\.5,Y=-?\d/);

  const notStreaming = page.getByText('Instrument is not streaming data');
  await expect(notStreaming).toBeHidden();
  (await connectOtherClient(instrument.port)).send('STOP');
  await expect(notStreaming).toBeVisible();
  await expect(page.locator('#navigationChart')).toBeVisible();

  await button(page, 'Settings').click();
  await page.locator('.ins-options-menu').getByText('Navigation').click();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('tab', { name: 'Map' })).toBeHidden();
  await expect(button(page, 'Settings')).toBeVisible();
  await Promise.all([instrument.stop(), receiver.stop()]);
});

test('the vehicle is pale on the map until its position is valid', async ({ hostedPage: page }) => {
  (await serveTiles(page)).isReachable = true;
  const instrument = await startInstrument();
  instrument.talvane.settings.preset('MISSION', { LAT: 9999, LONG: 9999 });
  await connect(page, instrument.port);
  await button(page, 'Play').click();
  await page.goto(new URL('#/ins', page.url()).href);
  const map = page.locator('#navigationMap');
  const vehicle = map.locator('.ol-overlay-container', { has: page.locator('path[fill="#000"]') });
  await expect(async () => {
    await page.getByRole('tab', { name: 'Map' }).click(); // the page can open the other tab until the first position arrives
    await expect(vehicle).toHaveCSS('opacity', '0.4', { timeout: 1000 });
  }).toPass();
  await map.click({ position: { x: 250, y: 250 } });
  await button(page, 'Set map location').click();
  await expect(vehicle).toHaveCSS('opacity', '1');
  await instrument.stop();
});
