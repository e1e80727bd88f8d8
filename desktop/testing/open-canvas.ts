import type { Page } from 'playwright-core';
import { openPage } from './browser.js';
import { type CanvasOptions, showCanvas } from './show-canvas.js';

/** The canvas by itself in a real browser, for tests. */
export async function openCanvas(options: CanvasOptions = {}): Promise<Page> {
  const page = await openPage();
  await showCanvas(page, options);
  return page;
}
