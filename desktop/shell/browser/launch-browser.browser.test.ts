/*
 * Starts an installed browser on a small local server and judges it mostly by the requests its
 * page sends, which collect in `asked`. Both tests share the server and one profile folder, so
 * what a browser stores is there for the next one.
 */
import { mkdtemp, readFile, rm, symlink } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { findBrowser } from './find-browser.js';
import { closeBrowser, launchBrowser } from './launch-browser.js';

const profileDir = await mkdtemp(join(tmpdir(), 'kestrelbay-browser-'));
const asked: string[] = [];
const server = createServer((req, res) => {
  asked.push(req.url!);
  // Each load reports the stored value in a request path, and the value is written only as the
  // page goes away.
  res.setHeader('Content-Type', 'text/html').end(`<!doctype html><title>Notes</title><script>
    fetch('/kept/' + localStorage.getItem('kept'));
    addEventListener('pagehide', () => localStorage.setItem('kept', 'to-the-last'));
  </script><form action="/sent"><input id="project" name="project"></form>`);
});
// Port 0 lets the system pick a free one, which `address()` knows only after listening has begun.
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;

afterAll(async () => {
  server.closeAllConnections();
  server.close();
  await rm(profileDir, { recursive: true, maxRetries: 5 });
});

test('a page keeps what it writes as the application quits', async () => {
  // The browser was killed before the computer got its present name, and would ask the user about that.
  await symlink('former-name-4711', join(profileDir, 'SingletonLock'));
  // The first start finds nothing stored and asks for `/kept/null`; the second asks for
  // `/kept/to-the-last` only if the write at closing reached the profile.
  for (const expected of ['null', 'to-the-last']) {
    const flags = ['--headless=new', `--app=${url}`];
    const browser = await launchBrowser({ browserPath: findBrowser()!, profileDir, flags });
    await vi.waitFor(() => expect(asked).toContain(`/kept/${expected}`));
    await closeBrowser(browser);
  }
});

test('what one person types is kept for nobody else', async () => {
  const flags = ['--headless=new', `--app=${url}`];
  const browser = await launchBrowser({ browserPath: findBrowser()!, profileDir, flags });
  const send = (method: string, params = {}) => browser.pipe.send(method, params, browser.sessionId);
  // Typed characters go to the focused field, so this repeats until the page has loaded and the
  // field exists.
  await vi.waitFor(async () => {
    const { result } = await send('Runtime.evaluate', { expression: 'project.focus(); project.id' });
    expect(result).toMatchObject({ value: 'project' });
  });
  // The final `\r` submits the form, whose default GET puts the text into the address, with the
  // space as `+`.
  for (const text of 'Ostby clinic\r') await send('Input.dispatchKeyEvent', { type: 'char', text });
  await vi.waitFor(() => expect(asked).toContain('/sent?project=Ostby+clinic'));
  await closeBrowser(browser);
  // The file is binary; latin1 turns every byte into one character, so plain text in it can be
  // searched for.
  expect(await readFile(join(profileDir, 'Default/Web Data'), 'latin1')).not.toContain('Ostby');
});
