import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';
import { hasSmallModel, linkSmallModel, startOnOneThread } from '../../../../desktop/testing/small-model.js';
import { createLocalInference } from '../../../../desktop/utils/models/local-models/local-inference.js';

const server = await startTestServer({
  serviceLoaders: {
    localInference: async () => ({
      createLocalInference: (debugLog, modelsDir) =>
        createLocalInference(debugLog, modelsDir, { startRuntime: startOnOneThread }),
    }),
  },
});
const modelsDir = join(server.host.dataRoot, 'local-models');
await mkdir(modelsDir, { recursive: true });
if (hasSmallModel) await linkSmallModel(modelsDir);

test.skipIf(!hasSmallModel)('a model is loaded, answers without any key, and goes again', async () => {
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  await page.getByRole('button', { name: 'Tools', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Local Models' }).click();
  await page.getByRole('button', { name: 'Load', exact: true }).click();
  await page.getByText('Active: small.gguf').waitFor();

  const answer = await server.request('/local-chat/stream', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ messages: [{ role: 'user', content: 'What is the capital of France?' }] }),
  });
  expect((await answer.text()).trim().split('\n').at(-1)).toBe('{"type":"done"}');

  await page.getByRole('button', { name: 'Delete model' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('No models downloaded yet.').waitFor();
  expect(await page.getByText('Active: small.gguf').count()).toBe(0);
});
