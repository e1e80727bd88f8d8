/*
 * Writes the HTML into a temporary folder, has a headless browser open it by its file address, and
 * returns the PDF that the browser sends back as base64. Request interception and the ban on
 * scripts are in force before the navigation starts, and only the request for the document itself
 * goes through. The browser's profile lies in the same folder, so the browser is closed first and
 * the folder removed afterwards, also when printing fails.
 */
import { mkdtemp, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { rm } from '#base/files/rename-and-remove.js';
import type { ShellPdfOptions } from '../desktop-shell.js';
import { closeBrowser, launchBrowser } from './launch-browser.js';

/**
 * In inches, the unit of `paperWidth` and `paperHeight` in `Page.printToPDF`.
 */
const PAGE_SIZES = { A4: { width: 8.27, height: 11.69 }, Letter: { width: 8.5, height: 11 } };

/** Prints a document in a browser that nobody sees. Its scripts do not run, and it can fetch nothing. */
export async function printToPdf(
  browserPath: string,
  html: string,
  options: ShellPdfOptions = {},
): Promise<Uint8Array> {
  const folder = await mkdtemp(join(tmpdir(), 'kestrelbay-print-'));
  try {
    const file = join(folder, 'page.html');
    await writeFile(file, html, { mode: 0o600 });
    // Without `await`, the `finally` block would delete the page and the profile while the browser
    // still uses them.
    return await print(browserPath, join(folder, 'profile'), pathToFileURL(file).href, options);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

async function print(
  browserPath: string,
  profileDir: string,
  url: string,
  options: ShellPdfOptions,
): Promise<Uint8Array> {
  const browser = await launchBrowser({ browserPath, profileDir, flags: ['--headless=new', 'about:blank'] });
  const { pipe, sessionId } = browser;
  const send = (method: string, params = {}) => pipe.send(method, params, sessionId);
  try {
    // Listens before the navigation starts, as the event could otherwise fire unheard.
    const loaded = new Promise((resolve) => pipe.on('Page.loadEventFired', resolve));
    pipe.on('Fetch.requestPaused', ({ requestId, request }) => {
      const isOwnPage = (request as { url: string }).url === url;
      const answer = isOwnPage ? send('Fetch.continueRequest', { requestId }) : refuse(requestId);
      // Nobody awaits this answer, and a rejection left unhandled ends a Node process by default.
      answer.catch(() => {});
    });
    const refuse = (requestId: unknown) =>
      send('Fetch.failRequest', { requestId, errorReason: 'AccessDenied' });
    await Promise.all([
      send('Page.enable'),
      send('Fetch.enable'),
      send('Emulation.setScriptExecutionDisabled', { value: true }),
    ]);
    const { errorText } = await send('Page.navigate', { url });
    if (errorText) throw new Error(`The document did not load: ${errorText}`);
    // A browser that ends before the load event would otherwise keep the caller waiting forever.
    await Promise.race([loaded, pipe.closed]);
    const { data } = await send('Page.printToPDF', readPrintOptions(options));
    return Buffer.from(String(data), 'base64');
  } finally {
    await closeBrowser(browser);
  }
}

function readPrintOptions({
  pageSize = 'A4',
  landscape = false,
  printBackground = false,
  marginsInches,
}: ShellPdfOptions) {
  const { width, height } = PAGE_SIZES[pageSize];
  // Without margins this stays undefined, and spreading it below adds no keys, so the browser's
  // own defaults apply.
  const margins = marginsInches && {
    marginTop: marginsInches.top,
    marginBottom: marginsInches.bottom,
    marginLeft: marginsInches.left,
    marginRight: marginsInches.right,
  };
  return { paperWidth: width, paperHeight: height, landscape, printBackground, ...margins };
}
