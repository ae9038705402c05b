import { chromium, type Page } from '@playwright/test';
import { bundleForPage } from '../../bundle';

/** Bundles a program of this folder and runs it in an empty page of the installed Chromium. */
export async function openPage(program: string): Promise<{ page: Page; close: () => Promise<void> }> {
  const content = await bundleForPage(`tests/bench/pages/${program}`);
  const browser = await chromium.launch({
    executablePath: process.env.TALVANE_BROWSER,
  });
  const page = await browser.newPage({ viewport: { width: 1300, height: 900 } });
  // The page needs an address of its own, because a page without an address has no database.
  const address = 'http://bench.localhost/';
  const body = '<!doctype html><body style="margin:0"></body>';
  await page.route(address, (route) => route.fulfill({ contentType: 'text/html', body }));
  await page.goto(address);
  await page.addScriptTag({ content });
  return { page, close: () => browser.close() };
}
