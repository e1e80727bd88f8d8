/*
 * Runs the review of pending keystones against a fake provider and checks which model answered and
 * what it was told. The order matters: the provider starts first, its variables enter the
 * environment, and then the server starts with them in place.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../../testing/fake-provider.js';

const provider = await startFakeProvider();
Object.assign(process.env, provider.env);
afterAll(async () => {
  // Removes the variables again, so that later code in the same process does not turn to a stopped
  // provider.
  for (const name of Object.keys(provider.env)) delete process.env[name];
  await provider.stop();
});

const { post, get, profileDir } = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-opus-5' },
});

test('the model that speaks as Lumora decides, without what is remembered of the user', async () => {
  const folder = join(profileDir, 'memories', 'Lumora');
  await mkdir(folder, { recursive: true });
  const pending = [{ id: 'p', content: 'I hum.' }];
  await writeFile(join(folder, 'keystones.json'), JSON.stringify({ pending }));

  provider.reply('[{"pending": "P1", "disposition": "APPROVE", "reason": "True"}]');
  const { body } = await post('/lumora/keystones/review-pending');
  expect(body).toMatchObject({ ran: true, approved: 1, model: 'claude-opus-5' });
  // Every other request is told the day, and with it all that memory holds.
  expect(JSON.stringify(provider.requests.at(-1)?.body)).not.toContain('Today is');
  // The approved keystone must also reach the chat context, which shows that the verdict was
  // stored and not merely reported.
  expect((await get('/lumora/identity/chat-context')).body.lumoraKeystones).toEqual(['I hum.']);
});
