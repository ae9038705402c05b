import { expect, test, type Page } from '@playwright/test';
import type { createModelViewer as create } from '../../src/charts';
import type { ChartKit } from '../../src/charts/kit';
import { bundleForPage } from '../bundle';

declare const createModelViewer: typeof create;
declare const sharedChartKit: () => ChartKit;
declare const viewer: ReturnType<typeof create>;
declare const gpu: { buffers: number; contexts: WebGL2RenderingContext[] };

/** Opens a page that contains the viewer and the application's models, and counts the buffers on the GPU. */
test.beforeEach(async ({ page }) => {
  const program = await bundleForPage(`
        import { createModelViewer } from './src/charts/builders/model-viewer/create-model-viewer';
        import { sharedChartKit } from './src/charts/kit';
        const gpu = { buffers: 0, contexts: [] };
        const { prototype } = WebGL2RenderingContext;
        const { createBuffer, deleteBuffer } = prototype;
        prototype.createBuffer = function () {
          gpu.buffers++;
          if (!gpu.contexts.includes(this)) gpu.contexts.push(this);
          return createBuffer.call(this);
        };
        prototype.deleteBuffer = function (buffer) {
          if (buffer) gpu.buffers--;
          deleteBuffer.call(this, buffer);
        };
        Object.assign(globalThis, { gpu, sharedChartKit, createModelViewer, viewer: createModelViewer() });`);
  await page.route('http://viewer.localhost/**', (route) => {
    const { pathname } = new URL(route.request().url());
    return pathname === '/'
      ? route.fulfill({
          contentType: 'text/html',
          body: '<div id="view" style="width:200px;height:200px"></div><div id="other"></div>',
        })
      : route.fulfill({ path: `public${pathname}` });
  });
  await page.goto('http://viewer.localhost/');
  await page.addScriptTag({ content: program });
});

/**
 * Shows the model with an attitude. Returns how many orange and blue pixels are visible, and how far below
 * the center the orange pixels are.
 */
function lookAt(page: Page, [w, x, y, z]: readonly number[]) {
  return page.evaluate(
    async ([w, x, y, z]) => {
      viewer.setQuaternion(-y!, -z!, x!, w!);
      await new Promise(requestAnimationFrame); // runs after the viewer's own callback
      const picture = new OffscreenCanvas(200, 200).getContext('2d')!;
      picture.drawImage(document.querySelector('canvas')!, 0, 0, 200, 200);
      const { data } = picture.getImageData(0, 0, 200, 200);
      const seen = { orange: 0, blue: 0, below: 0 };
      for (let at = 0; at < data.length; at += 4) {
        const [red, green, blue] = [data[at]!, data[at + 1]!, data[at + 2]!];
        if (blue > 1.6 * red && blue > 120) seen.blue++;
        if (red > 180 && green > 90 && green < 0.8 * red && blue < 0.6 * red) {
          seen.orange++;
          seen.below += Math.floor(at / 800) - 100;
        }
      }
      return seen;
    },
    [w, x, y, z],
  );
}

test('the instrument on the screen turns like the real one', async ({ page }) => {
  await page.evaluate(async () => {
    viewer.initScene('#view');
    viewer.start();
    await viewer.loadFromFile('models/talvane.gltf', { x: Math.PI / 2, y: 0, z: Math.PI / 2 });
  });
  await page.locator('canvas').waitFor(); // the lighting is ready
  const half = Math.SQRT1_2;
  const level = await lookAt(page, [1, 0, 0, 0]);
  expect(level.orange).toBeGreaterThan(5); // the mark on the instrument's front faces the viewer
  expect(level.below).toBeGreaterThan(0);
  expect((await lookAt(page, [0, 1, 0, 0])).below).toBeLessThan(0); // rolled upside down
  expect((await lookAt(page, [0, 0, 0, 1])).orange).toBe(0); // turned away from the viewer
  const noseUp = await lookAt(page, [half, 0, half, 0]);
  expect(noseUp.blue).toBeGreaterThan(2 * level.blue); // the transducers face the viewer
});

test('viewers take turns with one context and its lighting, and discard a model that is loaded too late', async ({
  page,
}) => {
  await page.evaluate(async () => {
    viewer.initScene('#view');
    viewer.start();
    await viewer.loadFromFile('models/magnet/magnet.gltf');
  });
  await page.locator('canvas').waitFor();
  const result = await page.evaluate(async () => {
    const held = gpu.buffers;
    const late = viewer.loadFromFile('models/gear/scene.gltf');
    viewer.dispose();
    await late;
    viewer.setQuaternion(0, 0, 0, 1);
    const left = { buffers: gpu.buffers, elements: document.querySelector('#view')!.childElementCount };

    viewer.initScene('#view');
    viewer.start();
    const isShownAtOnce = document.querySelector('canvas')!.checkVisibility();
    const contextsInTurn = gpu.contexts.length;

    const another = createModelViewer();
    another.initScene('#other');
    viewer.dispose();
    another.dispose();
    const contextsLeft = gpu.contexts.filter((context) => !context.isContextLost()).length;
    return { held, left, isShownAtOnce, contextsInTurn, contextsLeft };
  });
  expect(result).toEqual({
    held: expect.any(Number),
    left: { buffers: 0, elements: 0 },
    isShownAtOnce: true,
    contextsInTurn: 1,
    contextsLeft: 1,
  });
  expect(result.held).toBeGreaterThan(0);
});

test('a 3D view shows a message if there is no WebGL', async ({ page }) => {
  await page.evaluate(async () => {
    HTMLCanvasElement.prototype.getContext = () => null;
    viewer.initScene('#view');
    viewer.start();
    await viewer.loadFromFile('models/magnet/magnet.gltf');
    viewer.setQuaternion(0, 0, 0, 1);
    viewer.onCanvasResize();
  });
  const notice = /WebGL is not available/;
  await expect(page.locator('#view')).toHaveText(notice);
  await page.evaluate(() => viewer.dispose());

  await page.evaluate(() => {
    const chart = sharedChartKit().createChart3D(document.querySelector('#other')!);
    chart.addSeries().data.appendSamples({ x: [1], y: [1], z: [1] });
  });
  await expect(page.locator('#other')).toHaveText(notice);
});
