import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Router } from 'express';
import { afterAll, expect, test } from 'vitest';
import { findInterfaceDir, serveInterface, serveInterfaceFallback } from './interface-files.js';
import { startTestServer } from './test-server.js';

const applicationDir = await mkdtemp(join(tmpdir(), 'interface-'));
afterAll(() => rm(applicationDir, { recursive: true }));
const builtDir = join(applicationDir, 'desktop', 'dist', 'frontend');
const libraryDir = join(builtDir, 'gw-lib');
await mkdir(join(applicationDir, 'dist', 'frontend'), { recursive: true });
await mkdir(join(libraryDir, 'three@0.170.0'), { recursive: true });
await writeFile(join(builtDir, 'index.html'), 'the interface');
await writeFile(join(builtDir, 'app.js'), 'its script');
await writeFile(join(libraryDir, 'three@0.170.0', 'three.js'), 'a library');

test('a folder without an entry document is no interface', () => {
  expect(findInterfaceDir(applicationDir)).toBe(builtDir);
});

const router = Router();
serveInterface(router, builtDir);
serveInterfaceFallback(router, builtDir);
const api = await startTestServer(router, { mountAt: '/' });

test.each([
  ['GET', '/', 200, 'the interface'],
  ['GET', '/chat', 200, 'the interface'],
  ['GET', '/projects/123/canvas', 200, 'the interface'],
  ['GET', '/missing.json', 200, 'the interface'],
  ['GET', '/app.js', 200, 'its script'],
  ['HEAD', '/settings', 200, ''],
  ['HEAD', '/projects/123', 404, ''],
  ['POST', '/chat', 404, expect.any(String)],
  ['GET', '/assets/gone.js', 404, expect.any(String)],
  ['GET', '/api/unknown', 404, expect.any(String)],
  ['GET', '/api/unknown/..%2F..', 404, expect.any(String)],
])('%s %s is answered %i', async (method, path, status, text) => {
  const response = await api.request(path, { method });
  expect({ status: response.status, text: await response.text() }).toEqual({ status, text });
});

test('sandboxed documents may import the libraries, and browsers keep them', async () => {
  const response = await fetch(`${api.url}/gw-lib/three@0.170.0/three.js`, { headers: { origin: 'null' } });
  expect(response.headers.get('access-control-allow-origin')).toBe('*');
  expect(response.headers.get('cache-control')).toBe('public, max-age=31536000, immutable');
});

test('a build without an interface says so', async () => {
  const withoutInterface = Router();
  serveInterface(withoutInterface, null);
  const { body } = await (await startTestServer(withoutInterface, { mountAt: '/' })).get('/');
  expect(body).toContain('Frontend files not found. Please check the build process.');
});
