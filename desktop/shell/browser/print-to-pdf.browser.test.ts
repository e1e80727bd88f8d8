/*
 * Prints a short letter with an installed browser and reads the PDF's bytes, while a local server
 * notes any request. The image points at that server and the script would add a second page, so
 * one page and no request show that neither took effect.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, test, vi } from 'vitest';
import { findBrowser } from './find-browser.js';
import { printToPdf } from './print-to-pdf.js';

const onRequest = vi.fn((_req, res) => res.end());
const server = createServer(onRequest);
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
afterAll(() => server.close());

test('prints what is written, and neither runs nor fetches anything', async () => {
  const outside = `http://127.0.0.1:${(server.address() as AddressInfo).port}/image.png`;
  const html = `<h1>Letter</h1><img src="${outside}">
    <script>document.write('<p style="break-before: page">Second page</p>')</script>`;
  const pdf = Buffer.from(await printToPdf(findBrowser()!, html, { pageSize: 'Letter' })).toString('latin1');
  expect(pdf).toMatch(/^%PDF/);
  // PDF points, 72 to the inch: 8.5 by 11 inches make 612 by 792.
  expect(pdf).toContain('/MediaBox [0 0 612 792]');
  expect(pdf.match(/\/Type \/Page\b(?!s)/g)).toHaveLength(1);
  expect(onRequest).not.toHaveBeenCalled();
});
