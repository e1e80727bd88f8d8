/*
 * Drives the Local Models screen in a real browser against a test server, with files written
 * straight into the server's model folder. Server and folder are shared by all tests here, so what
 * one leaves behind is there for the next, and their order matters. Results are checked on the
 * page and, where it counts, also on disk or through the server's answers.
 */
import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { hasSmallModel, linkSmallModel, startOnOneThread } from '#desktop/testing/small-model.js';
import { createLocalInference } from '#desktop/utils/models/local-models/local-inference.js';

const server = await startTestServer({
  serviceLoaders: {
    // Replaces just the way the runtime is started; the inference service around it is the one the
    // application uses.
    localInference: async () => ({
      createLocalInference: (debugLog, modelsDir) =>
        createLocalInference(debugLog, modelsDir, { startRuntime: startOnOneThread }),
    }),
  },
});
const modelsDir = join(server.host.dataRoot, 'local-models');
await mkdir(modelsDir, { recursive: true });
// Must happen before the first page opens, as the first test expects the model in the list.
if (hasSmallModel) await linkSmallModel(modelsDir);

async function openLocalModels() {
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  await page.getByRole('button', { name: 'Tools', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Local Models' }).click();
  return page;
}

// Needs the folder to hold this one model: "Load" has to match a single button, and the empty-list
// text comes after deleting it. The projector test leaves a model file behind, so it has to run
// later.
test.skipIf(!hasSmallModel)('a model is loaded, answers without any key, and goes again', async () => {
  const page = await openLocalModels();
  await page.getByRole('button', { name: 'Load', exact: true }).click();
  await page.getByText('Active', { exact: true }).waitFor();

  const answer = await server.request('/local-chat/stream', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ messages: [{ role: 'user', content: 'What is the capital of France?' }] }),
  });
  // So small a model often finds no end, so its first words must do.
  const words = answer.body!.getReader();
  // Reads a single chunk of the stream, which is enough to show that an answer has begun; what it
  // says is not judged.
  expect(new TextDecoder().decode((await words.read()).value)).toContain('"type":"assistantText"');
  // Ends the stream early, so that the answer is not still being written when the model is
  // deleted.
  await words.cancel();

  await page.getByRole('button', { name: 'Delete model' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('No models downloaded yet.').waitFor();
  // Deleting a loaded model must also clear its "Active" badge. The count is polled because the
  // page may catch up a moment later.
  await expect.poll(() => page.getByText('Active', { exact: true }).count()).toBe(0);
});

test('what is left of a download is shown until the user deletes it', async () => {
  await writeFile(join(modelsDir, 'owl.gguf.part'), Buffer.alloc(3 * 1024 ** 2, 1));
  const page = await openLocalModels();
  await page.getByText('owl', { exact: true }).waitFor();
  await page.getByRole('button', { name: 'Delete unfinished download' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('owl', { exact: true }).waitFor({ state: 'detached' });
  expect(await readdir(modelsDir)).not.toContain('owl.gguf.part');
});

test('a model that came without its vision projector can still get it', async () => {
  const model = join(modelsDir, 'hf_unsloth_Qwen3-VL-8B-Instruct.Q4_K_M.gguf');
  // An empty file will do: the screen matches it with the recommended entry by its name, and no
  // test loads it.
  await writeFile(model, '');
  const page = await openLocalModels();
  await page.getByRole('button', { name: 'Download projector of Qwen3-VL 8B' }).waitFor();
  // The projector's name is the model's full file name, ending included, plus ".mmproj.gguf". The
  // page learns of the new file through Refresh.
  await writeFile(`${model}.mmproj.gguf`, '');
  await page.getByRole('button', { name: 'Refresh' }).click();
  await page.getByText('Already downloaded').waitFor();
});

test('who takes every tool away has given none', async () => {
  const readTools = async () => (await server.request('/local-models/tools')).text();
  await expect.poll(() => readTools()).toContain('"enabled":true');
  const page = await openLocalModels();
  await page.getByRole('button', { name: 'Tool Access' }).click();
  const count = page.getByText(/^\d+ \/ 20 tools enabled$/);
  // Clicks one tool off at a time. With 12 enabled, `left` runs from 11 down to 0, and waiting for
  // each count keeps the next click from hitting a checkbox that has not changed yet.
  for (let left = Number.parseInt(await count.innerText(), 10) - 1; left >= 0; left -= 1) {
    await page.getByRole('checkbox', { checked: true, disabled: false }).first().click();
    await page.getByText(`${left} / 20 tools enabled`, { exact: true }).waitFor();
  }
  // Asks the server rather than the page, since an empty choice must be stored as none and not be
  // read as the default.
  await expect.poll(() => readTools()).not.toContain('"enabled":true');
});
