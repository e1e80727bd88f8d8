import { mkdtemp, rm, symlink } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { findBrowser } from './find-browser.js';
import { closeBrowser, launchBrowser } from './launch-browser.js';

const profileDir = await mkdtemp(join(tmpdir(), 'kestrelbay-browser-'));
const started: string[] = [];
const server = createServer((req, res) => {
  if (req.url!.startsWith('/kept/')) started.push(req.url!.slice(6));
  res.setHeader('Content-Type', 'text/html').end(`<!doctype html><title>Notes</title><script>
    fetch('/kept/' + localStorage.getItem('kept'));
    addEventListener('pagehide', () => localStorage.setItem('kept', 'to-the-last'));
  </script>`);
});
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
  for (const expected of ['null', 'to-the-last']) {
    const flags = ['--headless=new', `--app=${url}`];
    const browser = await launchBrowser({ browserPath: findBrowser()!, profileDir, flags });
    await vi.waitFor(() => expect(started.at(-1)).toBe(expected));
    await closeBrowser(browser);
  }
});
