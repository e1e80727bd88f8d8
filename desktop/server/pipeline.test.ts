import { Router } from 'express';
import multer from 'multer';
import { afterEach, expect, test, vi } from 'vitest';
import { type FailureAnswer, onFailure, Refusal } from '../utils/system/http/refusal.js';
import { startTestServer } from './test-server.js';

const MIB = 1024 * 1024;

const router = Router();
router.post('/echo', (req, res) => void res.json({ size: JSON.stringify(req.body).length }));
router.get('/broken/:title', async () => {
  throw new Error('No page is called "My diary"');
});
router.get('/full', onFailure({ error: 'Failed to save page' }), async () => {
  throw Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
});
router.get('/cut', async (_req, res) => {
  res.write('The first half');
  throw new Error('The second half is lost');
});
router.post('/upload', multer({ limits: { fileSize: 4 } }).single('file'), (_req, res) => void res.json({}));
const api = await startTestServer(router);
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
});
const ownOrigin = api.url.replace('127.0.0.1', 'localhost');

test.each([
  { origin: ownOrigin, status: 204, granted: ownOrigin },
  { origin: 'http://localhost:5173', status: 401, granted: null },
  { origin: 'https://example.org', status: 401, granted: null },
])('a preflight from $origin is answered $status', async ({ origin, status, granted }) => {
  const response = await fetch(`${api.url}/api/echo`, { method: 'OPTIONS', headers: { origin } });
  expect(response.status).toBe(status);
  expect(response.headers.get('access-control-allow-origin')).toBe(granted);
});

test('a call without the token is refused before its body is read', async () => {
  const response = await fetch(`${api.url}/api/echo`, { method: 'POST', body: 'no JSON {' });
  expect(response.status).toBe(401);
});

test.each([
  { bytes: 50 * MIB, status: 200 },
  { bytes: 50 * MIB + 1, status: 413 },
])('a body of $bytes bytes is answered $status', async ({ bytes, status }) => {
  const headers = { 'content-type': 'application/json' };
  const response = await api.request('/echo', { method: 'POST', headers, body: '[]'.padEnd(bytes) });
  expect(response.status).toBe(status);
});

test.each([
  { field: 'file', status: 413, error: 'File exceeds the upload size limit.' },
  { field: 'other', status: 400, error: 'Upload rejected (LIMIT_UNEXPECTED_FILE).' },
])('an upload as "$field" is answered $status', async ({ field, status, error }) => {
  const body = new FormData();
  body.set(field, new Blob(['too long']), 'notes.txt');
  const response = await api.request('/upload', { method: 'POST', body });
  expect({ status: response.status, body: await response.json() }).toEqual({ status, body: { error } });
});

test('a full disk is told in words that help', async () => {
  const error = 'The disk is full. Make room on it, then try again.';
  expect(await api.get('/full')).toEqual({ status: 507, body: { error } });
});

test('browsers keep no copy of an answer', async () => {
  expect((await api.request('/full')).headers.get('cache-control')).toBe('no-store');
});

test('an answer that breaks off does not pass for a whole one', async () => {
  const response = await api.request('/cut');
  await expect(response.text()).rejects.toThrow('terminated');
});

const LOST = new Error('The page is lost');

test.each<[string, FailureAnswer, Error, number, object]>([
  ['the reason itself', {}, LOST, 500, { error: 'The page is lost' }],
  [
    'a refusal with its status and all that it tells',
    { error: 'Failed to save page' },
    new Refusal(409, 'Already open', { pageId: 'a' }),
    409,
    { error: 'Already open', pageId: 'a' },
  ],
  [
    'what has failed, and why beside it',
    { error: 'Failed to save page' },
    LOST,
    500,
    { error: 'Failed to save page', details: 'The page is lost' },
  ],
  [
    'what has failed and why in one, with a status of its own',
    { error: 'notes unavailable:', status: 502 },
    LOST,
    502,
    { error: 'notes unavailable: The page is lost' },
  ],
  ['that it was no success', { success: false }, LOST, 500, { success: false, error: 'The page is lost' }],
  [
    'the same of a refusal',
    { success: false },
    new Refusal(404, 'No such page'),
    404,
    { success: false, error: 'No such page' },
  ],
  [
    // The interface would take it for its own lost access.
    "a provider's refusal as a failure of this server",
    {},
    Object.assign(new Error('Wrong key'), { status: 401 }),
    500,
    { error: 'Wrong key' },
  ],
])('a failure tells %s', async (_what, expected, error, status, body) => {
  const notes = Router().use('/notes', onFailure(expected));
  notes.get('/notes/:id', async () => {
    throw error;
  });
  expect(await (await startTestServer(notes)).get('/notes/a')).toEqual({ status, body });
});

test('what nobody has foreseen leaves a trace, which quotes the user on a developer’s own terminal only', async () => {
  const printed = vi.spyOn(console, 'error').mockImplementation(() => {});
  const inDevelopment = await startTestServer(router, { isDev: true });
  const headers = { 'content-type': 'application/json' };
  const malformed = await inDevelopment.request('/echo', { method: 'POST', headers, body: '{' });
  expect(malformed.status).toBe(400);
  await inDevelopment.get('/broken/Divorce');
  expect(printed.mock.calls).toEqual([
    ['GET /broken/:title', expect.objectContaining({ message: 'No page is called "My diary"' })],
  ]);

  printed.mockClear();
  await api.get('/broken/Divorce');
  expect(printed).not.toHaveBeenCalled();
  vi.stubEnv('KESTRELBAY_DEV_LOGS', 'true');
  await api.get('/broken/Divorce');
  expect(printed.mock.calls).toEqual([
    [expect.stringMatching(/^GET \/broken\/:title\n +at .*pipeline\.test\.ts/)],
  ]);
  expect(String(printed.mock.calls)).not.toMatch(/diary|Divorce/);
});
