import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { Router } from 'express';
import { expect, test } from 'vitest';
import { createActivityLog } from '../utils/system/activity-log/activity-log.js';
import type { MemoryPipeline } from './service-modules.js';
import { startTestServer } from './test-server.js';

/** Answers in place of the chat routes, so that a test sees which requests are handed to it. */
const memoryPipeline: MemoryPipeline = {
  injectMemoryContext: (_req, res) => void res.json({ isInjected: true }),
  observabilityRouter: Router().get('/memory/context-bundle', (_req, res) => void res.json({ bundle: {} })),
  tellMemories: async () => {},
  buildContextBundle: () => Promise.reject(new Error('Nobody asks for it here')),
  saveConversationTurn: async () => {},
  cleanup: () => {},
};

const api = await startTestServer({
  settings: { projectsPath: '/somewhere/else', preferredModel: 'local:kestrel.gguf' },
  serviceLoaders: {
    memoryPipeline: async () => ({ createMemoryPipeline: () => memoryPipeline }),
    ocr: async () => {
      throw new Error('The module is damaged');
    },
  },
});
const { host, profileDir } = api;

test('anybody can see that the server is there, and nothing else', async () => {
  expect((await fetch(`${api.url}/api/health`)).status).toBe(200);
  expect((await fetch(`${api.url}/api/usage/list`)).status).toBe(401);
  // Refused before anything reads the broken body.
  const upload = { method: 'POST', headers: { 'content-type': 'application/json' }, body: '{' };
  expect((await fetch(`${api.url}/api/settings`, upload)).status).toBe(401);
  expect(await api.get('/usage/list')).toMatchObject({ status: 200 });
  expect(await api.get('/no-such-route')).toMatchObject({ status: 404 });
});

test('the profile keeps its files in its own folder, whatever the settings named before', () => {
  const { projectsPath, memoryPath } = host.settings.getSettings();
  expect([projectsPath, memoryPath]).toEqual([join(profileDir, 'projects'), join(profileDir, 'memories')]);
});

test('local programs find the port and the token, and other accounts do not', async () => {
  const logsDir = join(host.dataRoot, 'logs');
  await expect.poll(() => readFile(join(logsDir, 'server-port'), 'utf8')).toBe(new URL(api.url).port);
  await expect.poll(() => readFile(join(logsDir, 'server-auth'), 'utf8')).toBe(api.token);
  expect((await stat(join(logsDir, 'server-auth'))).mode & 0o077).toBe(0);
});

test.each([
  { method: 'POST', path: '/chat', isInjected: true },
  { method: 'POST', path: '/local-chat/stream', isInjected: true },
  { method: 'POST', path: '/chat/continue', isInjected: false },
  { method: 'GET', path: '/chat/stream', isInjected: false },
])('$method $path gets memories: $isInjected', async ({ method, path, isInjected }) => {
  const response = await api.request(path, { method });
  expect((await response.text()).includes('isInjected')).toBe(isInjected);
});

test('what programs ask for is recorded, what the user does is not', async () => {
  await api.request('/usage/list?limit=5', { headers: { 'x-kestrelbay-actor': 'llm-agent' } });
  await api.get('/usage/list');
  await api.post('/journal/append', { text: 'private' });
  await api.get('/journal/append');

  const entries = await createActivityLog({
    getProfileDir: () => join(profileDir, 'profile'),
  }).listActivity();
  expect(entries.reverse()).toEqual([
    {
      timestamp: expect.any(String),
      actor: 'llm-agent',
      source: 'unknown',
      clientId: null,
      method: 'GET',
      path: '/api/usage/list',
      query: { limit: '5' },
      statusCode: 200,
      latencyMs: expect.any(Number),
    },
    expect.objectContaining({ actor: 'untagged', source: 'direct-http', path: '/api/journal/append' }),
  ]);
});

test('the payload inspector is empty before the first chat', async () => {
  const { body } = await api.get('/payload-inspector');
  expect(body).toEqual({ memory: null, request: null, timestamp: null });
});

test('no picture can be taken while there is no window', async () => {
  expect(await api.get('/screenshot')).toEqual({ status: 503, body: { error: 'No window available' } });
});

test('a frame gets its document without the token, which a navigation cannot carry', async () => {
  const { body } = await api.post('/preview/stage', { html: '<p>Hello</p>' });
  expect(await (await fetch(`${api.url}${body.url}`)).text()).toBe('<p>Hello</p>');
});
