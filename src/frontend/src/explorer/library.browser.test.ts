import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';

const server = await startTestServer();
const folder = join(server.profileDir, 'memories', 'Kestrelbay', 'memos');
await mkdir(folder, { recursive: true });
const memo = (id: string, content: string, tags: string[]) => ({
  id,
  type: 'memo',
  content,
  tags,
  timestamp: new Date(2026, 3, 20, 12).toISOString(),
});
const MEMOS = [
  memo('m1', '## - Tides\nThe tide turns at **five** in the afternoon.', ['project:boats']),
  memo('m2', '* Bread with rye\nIt has to rest for twelve hours.', ['kitchen']),
];
const edge = { fromId: 'm1', toId: 'c1', reason: 'consolidated_summary' };
await writeFile(
  join(folder, '2026.jsonl'),
  [
    ...MEMOS,
    { id: 'c1', type: 'conversation', content: 'When does the tide turn in the afternoon?', tags: [] },
    { id: 'e1', type: 'related_edge', content: JSON.stringify(edge), tags: [] },
  ]
    .map((entry) => `${JSON.stringify(entry)}\n`)
    .join(''),
);
await server.post('/ingest-document', {
  content: 'Keep the anchor clean, and keep the chain dry.',
  sourceName: 'Boat manual.txt',
  contentNature: 'reference',
});

const page = await openInterface({ shell: server.host.shell, url: server.url });
async function openScreen(menu: string, name: string) {
  await page.getByRole('button', { name: menu, exact: true }).click();
  await page.getByRole('menuitem', { name, exact: true }).click();
}

test('a document shows its layers, in which words are found', async () => {
  await openScreen('Library', 'Documents');
  await page.getByRole('button', { name: 'Boat manual.txt' }).click();
  await page.getByRole('heading', { name: 'Complete Document (9 words)' }).waitFor();
  await page.getByText('Click to search within this content...').click();
  await page.getByPlaceholder('Find...').fill('keep');
  await page.getByText('1 / 2').waitFor();
  expect(await page.locator('mark').allInnerTexts()).toEqual(['Keep', 'keep']);
});

test('a document that was found opens on its own screen', async () => {
  const content = 'A sourdough needs rye, water and salt, and a night to rest.';
  await server.post('/ingest-document', { content, sourceName: 'Bread.txt', contentNature: 'reference' });
  await openScreen('Context', 'Explorer');
  await page.getByRole('searchbox').fill('sourdough');
  await page.keyboard.press('Enter');
  const result = page.getByRole('listitem').filter({ hasText: 'Bread.txt' });
  await result.getByRole('button', { name: 'Open', exact: true }).click();
  await page.getByRole('heading', { name: 'Bread.txt' }).waitFor();
});

test('memos are listed by their first line, and found by their tags and their text', async () => {
  await openScreen('Library', 'Memos');
  const memos = page.getByRole('grid', { name: 'Memos' }).getByRole('row');
  await expect.poll(() => memos.count()).toBe(2);
  const search = page.getByRole('searchbox', { name: 'Search memos' });
  for (const words of ['kitch', 'Twelve hours']) {
    await search.fill(words);
    await expect
      .poll(() => memos.allInnerTexts())
      .toEqual([expect.stringMatching(/^Bread with rye[\s\S]*global/)]);
    await search.fill('');
    await expect.poll(() => memos.count()).toBe(2);
  }
});

test('a memo that was found tells what it sums up, and opens on its own screen', async () => {
  await openScreen('Context', 'Explorer');
  await page.getByRole('searchbox').fill('tide turns');
  await page.keyboard.press('Enter');
  const result = page
    .getByRole('list', { name: 'Search results' })
    .getByRole('listitem')
    .filter({ hasText: 'five' });
  await result.getByRole('button', { name: 'Show source conversations' }).click();
  await result.getByText('1 source conversation').waitFor();
  await result.getByRole('button', { name: /^conversation/ }).click();
  await page.getByRole('article').getByText('in the afternoon?').waitFor();
  await result.getByRole('button', { name: 'Open', exact: true }).click();
  await page.getByRole('article').getByRole('heading', { name: 'Tides' }).waitFor();
});
