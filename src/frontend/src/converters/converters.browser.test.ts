import { appendFile, mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
const folder = join(server.profileDir, 'memories', 'Grok', 'imported');
await mkdir(folder, { recursive: true });
for (const title of ['Lakes', 'Knots', 'Tides']) {
  const tags = ['speaker:user', 'source:grok', `conversation:${title}`, `title:${title}`];
  const memory = { id: title, type: 'grok_conversation', content: `About ${title}`, tags };
  await writeFile(
    join(folder, `${title}.jsonl`),
    `${JSON.stringify({ ...memory, timestamp: '2026-10-02T08:00:00Z' })}\n`,
  );
}

test('a talk is found by what was said in it, and shows its pictures', async () => {
  const media = join(server.profileDir, 'imported-media', 'grok');
  await mkdir(media, { recursive: true });
  await writeFile(join(media, 'map.svg'), '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"/>');
  const tags = ['speaker:assistant', 'source:grok', 'conversation:Lakes', 'title:Lakes'];
  const answer = { id: 'answer', type: 'grok_conversation', content: 'Row to the jetty', tags };
  const data = { imageRefs: [{ id: 'map.svg', width: 40, height: 30 }] };
  const line = JSON.stringify({ ...answer, timestamp: '2026-10-02T08:01:00Z', data });
  await appendFile(join(folder, 'Lakes.jsonl'), `${line}\n`);
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  // The store knows what it has imported itself, and not what was written beside it.
  await page.route('**/api/converter/search?q=jetty', (route) =>
    route.fulfill({ json: { files: ['Grok/Lakes.jsonl'] } }),
  );
  await page.getByRole('button', { name: 'Library', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Converters' }).click();
  await page.getByRole('searchbox', { name: 'Search your chats' }).fill('jetty');
  await expect.poll(() => page.getByRole('row').count()).toBe(1);
  const picture = page.getByRole('img', { name: 'Picture, 40 × 30' });
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(40);
});

test('many conversations become projects at once, and those that fail are named', async () => {
  await server.post('/projects/create', { projectName: 'Knots' });
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  await page.route('**/api/convert-file', (route) =>
    route.request().postDataJSON().filename === 'Tides.jsonl'
      ? route.fulfill({ status: 500, json: { error: 'The disk is full' } })
      : route.continue(),
  );
  await page.getByRole('button', { name: 'Library', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Converters' }).click();
  await page.getByLabel('Select all').check();
  await page.getByRole('button', { name: 'Add 3 to my projects' }).click();
  await page.getByText('Tides: The disk is full').waitFor();
  const rows = page.getByRole('row');
  await expect.poll(() => rows.filter({ hasText: 'in your projects' }).count()).toBe(2);

  await rows.filter({ hasText: 'Lakes' }).click();
  await page.getByText('About Lakes').waitFor();
  await page.getByRole('button', { name: 'Continue here' }).click();
  // As a chat, with the place for the next message.
  await page.getByRole('textbox', { name: /^Message/ }).waitFor();
  const conversation = page.getByRole('region', { name: 'Conversation' });
  await conversation.getByText('About Lakes').waitFor();
  await conversation.getByRole('img', { name: 'map.svg' }).waitFor();
  const projects = (await server.get('/projects/list')).body;
  expect(projects.map(({ name }: { name: string }) => name).sort()).toEqual(['Knots', 'Knots 2', 'Lakes']);
});
