import { Router } from 'express';
import multer from 'multer';
import { expect, test } from 'vitest';
import { startTestServer } from './test-server.js';

const MIB = 1024 * 1024;

const router = Router();
router.post('/echo', (req, res) => void res.json({ size: JSON.stringify(req.body).length }));
router.get('/broken', async () => {
  throw new Error('The disk is full');
});
router.get('/full', async () => {
  throw Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
});
router.post('/upload', multer({ limits: { fileSize: 4 } }).single('file'), (_req, res) => void res.json({}));
const api = await startTestServer(router);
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

test('an unexpected failure is answered in the same shape as all others', async () => {
  expect(await api.get('/broken')).toEqual({ status: 500, body: { error: 'The disk is full' } });
});
