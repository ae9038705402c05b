import { expect, test, type Page } from '@playwright/test';
import type { ChartTheme, ChartXY, DataSet, LineSeries } from '../../src/charts/kit';
import { bundleForPage } from '../bundle';

declare const chart: ChartXY;
declare const data: DataSet;
declare const stockThemeDark: ChartTheme;

const BLUE = [0, 0, 255, 255];

/** A chart of 600 by 400 pixels that shows 0 to 100 on both axes, with a thick blue line at 50. */
test.beforeEach(async ({ page }) => {
  const program = await bundleForPage(`
        import { createDataSet, noInteractions, sharedChartKit, stockThemeDark } from './src/charts/kit';
        const container = document.getElementById('chart');
        const chart = sharedChartKit().createChartXY(container);
        const data = createDataSet({ x: Float64Array, y: Float64Array });
        data.setSamples({ x: [-1000, 1000], y: [50, 50] });
        chart.addLineSeries({ data, mapping: { x: 'x', y: 'y' }, stroke: { color: '#0000ff', width: 5 } });
        for (const axis of [chart.axisX, chart.axisY]) axis.setInterval({ start: 0, end: 100 });
        Object.assign(globalThis, { chart, data, noInteractions, stockThemeDark });`);
  await page.setContent('<body><div><div id="chart" style="width:600px;height:400px"></div></div></body>');
  await page.addScriptTag({ content: program });
  await expect.poll(() => colorAt(page, 30, 50)).toEqual(BLUE);
});

/** The color on the series' canvas, at a position in axis values. */
function colorAt(page: Page, x: number, y: number): Promise<number[]> {
  return page.evaluate(
    ([x, y]) => {
      const { clientX, clientY } = chart.toClient({ x: x!, y: y! });
      const { left, top } = chart.container.getBoundingClientRect();
      const canvas = chart.container.querySelector('canvas')!;
      return [...canvas.getContext('2d')!.getImageData(clientX - left, clientY - top, 1, 1).data];
    },
    [x, y],
  );
}

async function drag(page: Page, from: [number, number], to: [number, number]): Promise<void> {
  const [start, end] = await page.evaluate(
    (places) => places.map(([x, y]) => chart.toClient({ x: x!, y: y! })),
    [from, to],
  );
  await page.mouse.move(start!.clientX, start!.clientY);
  await page.mouse.down();
  await page.mouse.move(end!.clientX, end!.clientY, { steps: 4 });
  await page.mouse.up();
}

test('the mouse pans, zooms and fits a chart, and drags its markers', async ({ page }) => {
  const interval = () => page.evaluate(() => ({ ...chart.axisX.interval }));
  await drag(page, [60, 20], [40, 20]);
  expect((await interval()).start).toBeCloseTo(20, 0);
  await page.mouse.wheel(0, 300);
  await expect.poll(async () => (await interval()).end - (await interval()).start).toBeGreaterThan(130);
  await page.mouse.dblclick(300, 100);
  expect(await interval()).toEqual({ start: -1000, end: 1000 });

  await page.evaluate(() => {
    chart.axisX.setInterval({ start: 0, end: 100 });
    chart.configure({ interactions: { pan: 'none' } });
    Object.assign(globalThis, { band: chart.axisX.addBand({ start: 20, end: 40 }) });
  });
  await drag(page, [30, 50], [50, 50]);
  const moved = await page.evaluate(
    () => (globalThis as unknown as { band: { interval: object } }).band.interval,
  );
  expect(moved).toEqual({ start: expect.closeTo(40, 0), end: expect.closeTo(60, 0) });

  await page.setViewportSize({ width: 400, height: 600 }); // narrower than the chart
  await page.mouse.wheel(100, 5);
  await expect.poll(() => page.evaluate(() => scrollX)).toBeGreaterThan(50);
  expect(await interval()).toEqual({ start: 0, end: 100 });

  await page.evaluate(() => {
    const { parentElement: scrolled } = chart.container;
    scrolled!.style.cssText = 'height: 200px; overflow: auto';
  });
  await page.mouse.wheel(0, 100);
  await expect.poll(() => page.evaluate(() => chart.container.parentElement!.scrollTop)).toBeGreaterThan(50);
  expect(await interval()).toEqual({ start: 0, end: 100 });
  await page.keyboard.down('Control');
  await page.mouse.wheel(0, 100);
  await expect.poll(async () => (await interval()).end).toBeGreaterThan(105);
});

test.describe('on a touch screen', () => {
  test.use({ hasTouch: true });

  /** Moves fingers that start side by side in the middle of the chart, each by its own number of pixels. */
  async function stroke(page: Page, ...fingers: { x?: number; y?: number }[]): Promise<void> {
    const session = await page.context().newCDPSession(page);
    for (let step = 0; step <= 10; step++) {
      const touchPoints = fingers.map(({ x = 0, y = 0 }, id) => ({
        x: 300 + 60 * id + (x * step) / 10,
        y: 150 + (y * step) / 10,
        id,
      }));
      await session.send('Input.dispatchTouchEvent', {
        type: step ? 'touchMove' : 'touchStart',
        touchPoints,
      });
    }
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  }
  const view = (page: Page) =>
    page.evaluate(() => ({
      x: Math.round(chart.axisX.interval.start),
      y: Math.round(chart.axisY.interval.start),
      scrolled: chart.container.parentElement!.scrollTop,
    }));

  test('a finger moves a chart, and two fingers do not move it against each other', async ({ page }) => {
    await stroke(page, { y: -100 });
    await expect.poll(() => view(page)).toEqual({ x: 0, y: expect.closeTo(-27, -1), scrolled: 0 });
    const { y } = await view(page);
    await stroke(page, { x: -100 }, { x: 100 });
    await expect.poll(() => view(page)).toEqual({ x: expect.closeTo(18, -1), y, scrolled: 0 });
  });

  test('a vertical stroke over a chart scrolls the page, and a sideways one moves the chart', async ({
    page,
  }) => {
    await page.evaluate(
      () => (chart.container.parentElement!.style.cssText = 'height: 300px; overflow: auto'),
    );
    await stroke(page, { y: -140 });
    await expect.poll(() => view(page)).toEqual({ x: 0, y: 0, scrolled: 100 }); // as far as possible
    await stroke(page, { x: -100, y: 10 });
    await expect.poll(() => view(page)).toMatchObject({ x: expect.closeTo(18, -1), scrolled: 100 });
  });
});

test('a hidden chart draws nothing, and shows its newest data when it is visible again', async ({ page }) => {
  const canvasCalls = await page.evaluate(async () => {
    const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    chart.container.style.display = 'none';
    for (let frame = 0; frame < 5; frame++) await nextFrame();
    let calls = 0;
    const clear = CanvasRenderingContext2D.prototype.clearRect;
    CanvasRenderingContext2D.prototype.clearRect = function (...area) {
      calls++;
      clear.apply(this, area);
    };
    for (let value = 0; value < 5; value++) {
      data.setSamples({ x: [-1000, 1000], y: [value, value] });
      await nextFrame();
    }
    data.setSamples({ x: [-1000, 1000], y: [80, 80] });
    const whileHidden = calls;
    chart.container.style.display = 'block';
    return whileHidden;
  });
  expect(canvasCalls).toBe(0);
  await expect.poll(() => colorAt(page, 30, 80)).toEqual(BLUE);
  expect(await colorAt(page, 30, 50)).not.toEqual(BLUE);
});

test('a chart fills its container at every size', async ({ page }) => {
  await page.evaluate(() => (chart.container.style.width = '300px'));
  await expect.poll(() => page.evaluate(() => chart.layout.width)).toBe(300);
  await expect.poll(() => colorAt(page, 99, 50)).toEqual(BLUE);
});

test('a chart without new data stays sharp when its window moves to a monitor with another scaling', async ({
  page,
}) => {
  const session = await page.context().newCDPSession(page);
  // Without a new size of the window, the browser would not report the emulated scaling to the page.
  const metrics = { width: 1000, height: 700, deviceScaleFactor: 2, mobile: false };
  await session.send('Emulation.setDeviceMetricsOverride', metrics);
  await expect.poll(() => page.evaluate(() => chart.container.querySelector('canvas')!.width)).toBe(1200);
});

test('a sample between two gaps is visible, in a profile too', async ({ page }) => {
  const show = (x: number[], y: number[]) => page.evaluate((samples) => data.setSamples(samples), { x, y });
  await show([60, 70, 80], [NaN, 20, NaN]);
  await expect.poll(() => colorAt(page, 70, 20)).toEqual(BLUE);
  await show([NaN, 40, NaN], [60, 70, 80]);
  await expect.poll(() => colorAt(page, 40, 70)).toEqual(BLUE);
});

test('an angle that passes north draws no line across the chart', async ({ page }) => {
  await page.evaluate(() => data.setSamples({ x: [0, 100], y: [-60, 160] }));
  await expect.poll(() => colorAt(page, 50, 50)).toEqual(BLUE);
  await page.evaluate(() => (chart.series[0] as LineSeries).configure({ isAngle: true }));
  await expect.poll(() => colorAt(page, 50, 50)).not.toEqual(BLUE);
});

test('a chart without new data is redrawn in a new theme', async ({ page }) => {
  await page.evaluate(() => chart.setTheme(stockThemeDark));
  await expect.poll(() => colorAt(page, 33, 83)).toEqual([0x17, 0x20, 0x29, 255]);
  expect(await colorAt(page, 30, 50)).toEqual(BLUE);
});

test('a chart without new data shows the times of a new time zone', async ({ page }) => {
  const browser = await page.context().newCDPSession(page);
  await browser.send('Emulation.setTimezoneOverride', { timezoneId: 'Asia/Kolkata' });
  const picture = () => page.evaluate(() => chart.container.querySelector('canvas')!.toDataURL());
  const before = await picture();
  await page.evaluate(() => chart.axisX.configure({ ticks: { kind: 'dateTime' } }));
  await expect.poll(picture).not.toBe(before);
  const inKolkata = await picture();
  await browser.send('Emulation.setTimezoneOverride', { timezoneId: 'UTC' });
  await page.evaluate(() => dispatchEvent(new Event('timezonechange')));
  await expect.poll(picture).not.toBe(inKolkata);
});
