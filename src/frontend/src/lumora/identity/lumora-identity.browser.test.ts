import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { startTestServer } from '../../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../../desktop/testing/browser.js';

const server = await startTestServer();
const at = (day: number) => new Date(2026, 2, day, 23, 30).toISOString();
const keystone = (id: string, content: string, more = {}) => ({ id, content, category: 'values', ...more });

await Promise.all(
  Object.entries({
    'self-notes.json': {
      anthropic: [
        { content: `He asks for the tides first. ${'Then he packs. '.repeat(40)}`, timestamp: at(1) },
        { content: 'He sails on Sundays.', timestamp: at(2), authorModel: 'claude-opus-5' },
      ],
      lumora: [{ content: 'All of us know the boat.', timestamp: at(3), sourceGenera: ['anthropic', 'xai'] }],
    },
    'side-quest-asides.json': [{ aside: 'The chart was upside down.', genus: 'xai', timestamp: at(4) }],
    'memories/Lumora/keystones.json': {
      approved: [
        keystone('k1', 'I answer the question first.', { approvedAt: at(1), reaffirmedCount: 2 }),
        keystone('k2', 'I like long answers.', { status: 'retired' }),
      ],
      pending: [
        keystone('p1', 'I count the days aloud.', { reason: 'Seen twice' }),
        keystone('p2', '', { proposalType: 'merge', targetIds: ['k1', 'gone'], newContent: 'I answer.' }),
      ],
      denied: [],
    },
    'memories/Lumora/global-chats/gc_1_aaaaaaaa.json': {
      id: 'gc_1_aaaaaaaa',
      title: 'The ferry to Bergen',
      createdAt: at(1),
      updatedAt: at(2),
      messages: [{ role: 'user', content: 'When does it leave?', timestamp: at(1), viewAtTime: 'home' }],
      viewsVisited: ['home', 'flows', 'notebook', 'tasks', 'memory'],
    },
  }).map(async ([path, content]) => {
    const file = join(server.profileDir, path);
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, JSON.stringify(content));
  }),
);
await writeFile(
  join(server.profileDir, 'memories/Lumora/revisions.jsonl'),
  `${JSON.stringify({ type: 'refine', appliedAt: at(5), oldContent: 'I answer.', newContent: 'I answer first.', targetCategory: 'values', reason: 'Clearer' })}\n`,
);

const page = await openInterface({ shell: server.host.shell, url: server.url });
await openScreen(page);
const tab = (name: RegExp) => page.getByRole('tab', { name }).click();

test('shots', async () => {
  await page.getByRole('img', { name: '4 notes · 2 keystones · 4 events' }).waitFor();
  await page.waitForSelector('figure canvas');
  await new Promise((r) => setTimeout(r, 4000));
  for (const width of [1440, 900]) {
    await page.setViewportSize({ width, height: 900 });
    for (const name of [/^Identity/, /^Timeline/, /^Keystones/, /^Reflections/, /^Revisions/, /^Chats/]) {
      await tab(name);
      await new Promise((r) => setTimeout(r, 1500));
      await page.screenshot({ path: `/tmp/18-identity/${width}-${name.source.slice(1)}.png` });
    }
  }
  await writeFile('/tmp/18-identity/galaxy.glb', await readFile(join(server.profileDir, 'lumora-galaxy.glb')));
});

async function openScreen(page: Page) {
  await page.getByRole('button', { name: 'Context', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Lumora' }).click();
}
