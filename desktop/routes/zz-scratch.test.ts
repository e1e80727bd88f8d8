/*
 * Sends one chat request to a test server with a small local model and prints how the streamed
 * answer arrives; it has no expectations, so its result is read from the console.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'vitest';
import { startTestServer } from '../server/test-server.js';
import { linkSmallModel } from '../testing/small-model.js';
const { request, host } = await startTestServer({ settings: { lumoraLocalBaseModel: 'small.gguf' } });
test('local', async () => {
  const dir = join(host.dataRoot, 'local-models');
  await mkdir(dir, { recursive: true });
  await linkSmallModel(dir);
  const start = Date.now();
  const r = await request('/local-chat/stream', { method: 'POST', headers: { 'content-type': 'application/json' }, signal: AbortSignal.timeout(90000), body: JSON.stringify({ messages: [{ role: 'system', content: 'You are an artist.' }, { role: 'user', content: 'Write a tiny svg.' }], toolMode: 'none', skipMemoryBundle: true }) });
  const reader = r.body!.getReader();
  let n = 0;
  // Prints the first five chunks, each with the milliseconds since the request and cut to 200
  // characters, while `n` counts on to the end. A read that breaks off, for example at the 90
  // second limit, is printed and the total still follows.
  try { for (;;) { const { done, value } = await reader.read(); if (done) break; if (n++ < 5) console.log(Date.now() - start, new TextDecoder().decode(value).slice(0, 200)); } } catch (e) { console.log(String(e)); }
  console.log('pieces', n, Date.now() - start);
});
