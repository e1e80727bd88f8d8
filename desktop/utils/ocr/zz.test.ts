/*
 * Starts a test server, gives it a small model file and prints what it answers to a status
 * request, a chat with an image and a runtime download, in this order. The answers are printed and
 * not compared, so the test fails when a step throws or takes too long.
 */
import { copyFile, mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
const api = await startTestServer({});
test('x', { timeout: 120000 }, async () => {
  const dir = join(api.host.dataRoot, 'local-models');
  await mkdir(dir, { recursive: true });
  // The chat request below names the model by this file name, so the two have to match.
  await copyFile('/work/shared/models/SmolLM2-135M-Instruct.Q4_1.gguf', join(dir, 'smol.gguf'));
  console.log((await api.get('/local-models/vision-runtime/status')).body);
  const data = (await readFile(join(import.meta.dirname, 'fixtures/message.png'))).toString('base64');
  const t = performance.now();
  const r = await api.request('/local-chat/stream', { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify({ model: 'smol.gguf', messages: [{ role: 'user', content: [{ type: 'text', text: 'When does the ferry leave?' }, { type: 'image', source: { type: 'base64', media_type: 'image/png', data } }] }] }) });
  console.log((await r.text()).slice(0, 3000), performance.now() - t);
  const d = await api.request('/local-models/vision-runtime/download', { method: 'POST' });
  console.log(await d.text());
  expect(1).toBe(1);
});
