import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '../server/test-server.js';
import { linkSmallModel } from '../testing/small-model.js';
const { post, get, host } = await startTestServer({ settings: { lumoraLocalBaseModel: 'small.gguf' } });
test('local', async () => {
  const dir = join(host.dataRoot, 'local-models');
  await mkdir(dir, { recursive: true });
  await linkSmallModel(dir);
  console.log(JSON.stringify((await get('/glimmerwork/providers')).body));
  const start = Date.now();
  const answer = await post('/glimmerwork/generate', { provider: 'local' });
  console.log('ANSWER', Date.now() - start, JSON.stringify(answer));
  expect(1).toBe(1);
});
