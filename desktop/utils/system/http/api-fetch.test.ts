import { createServer, type IncomingHttpHeaders, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, test } from 'vitest';
import { AUTH_HEADER } from '../../../security/api-auth.js';
import { createApiFetch } from './api-fetch.js';

type Received = { url?: string; headers: IncomingHttpHeaders; body: string };
const received: Received[] = [];
const server: Server = createServer(async (req, res) => {
  let body = '';
  for await (const chunk of req) body += chunk;
  received.push({ url: req.url, headers: req.headers, body });
  if (req.url === '/api/away') res.writeHead(302, { location: 'https://outside.example/' });
  res.end('answer');
});
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
afterAll(() => server.close());
const { port } = server.address() as AddressInfo;
const apiFetch = createApiFetch({ getPort: () => port, getToken: () => 'the-token' });

test.each([
  '/api/chat?fast=1',
  `http://127.0.0.1:${port}/api/chat?fast=1`,
  `http://localhost:${port}/api/chat?fast=1`,
])('calls %s with the token', async (address) => {
  const response = await apiFetch(address, { method: 'POST', body: 'text', headers: { 'x-mine': 'kept' } });
  expect(await response.text()).toBe('answer');
  expect(received.pop()).toMatchObject({
    url: '/api/chat?fast=1',
    body: 'text',
    // By the address, since another program may answer to the name.
    headers: { [AUTH_HEADER]: 'the-token', 'x-mine': 'kept', host: `127.0.0.1:${port}` },
  });
});

test.each([
  'https://outside.example/api/chat',
  '//outside.example/api/chat',
  `http://outside.example:${port}/api/chat`,
  `http://localhost:${port}@outside.example/`,
  `http://user:secret@localhost:${port}/api/chat`,
  `http://localhost:${port + 1}/api/chat`,
  `https://localhost:${port}/api/chat`,
  'file:///etc/hosts',
])('refuses %s', async (address) => {
  await expect(apiFetch(address)).rejects.toThrow("only this application's own API");
});

test('a path that looks like a host stays on our server', async () => {
  await apiFetch(`http://127.0.0.1:${port}//outside.example/api`);
  expect(received.pop()?.url).toBe('//outside.example/api');
});

test('sends forms as forms and follows no redirect', async () => {
  const form = new FormData();
  form.set('file', new Blob(['content']), 'note.txt');
  const response = await apiFetch('/api/away', { method: 'POST', body: form });
  expect(response.status).toBe(302);
  expect(received.pop()).toMatchObject({
    headers: { 'content-type': expect.stringMatching(/^multipart\/form-data; boundary=/) },
    body: expect.stringContaining('filename="note.txt"'),
  });
});

test('a call can be given up', async () => {
  await expect(apiFetch('/api/chat', { signal: AbortSignal.abort() })).rejects.toThrow(/abort/i);
});

test('without a listening server nothing is sent', async () => {
  const unbound = createApiFetch({ getPort: () => null });
  await expect(unbound('/api/chat')).rejects.toThrow('not listening');
});
