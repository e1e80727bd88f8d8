/*
 * Drives the library's screens in a real browser against a test server whose profile is filled
 * with two memos, a conversation and a document. All tests share one page and one server, so they
 * must run in the order written: each finds the documents, the open screen and the search text
 * that the ones before it left behind. Locators wait or poll, since lists and articles change some
 * time after a click.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
/**
 * The entries are written straight into the profile, in the folder of the memos, rather than
 * through the server.
 */
const folder = join(server.profileDir, 'memories', 'Kestrelbay', 'memos');
await mkdir(folder, { recursive: true });
/**
 * Months count from zero, so 3 is April. A memo's tag can still say another month, as that of `m2`
 * does.
 */
const memo = (id: string, content: string, tags: string[]) => ({
  id,
  type: 'memo',
  content,
  tags,
  timestamp: new Date(2026, 3, 20, 12).toISOString(),
});
/**
 * `m1` begins with the marks of a heading and a list, which its title "Tides" must lose. `m2`
 * begins as a point of a list and is tagged for March although its timestamp is in April: the list
 * must show March 2026.
 */
const MEMOS = [
  memo('m1', '## - Tides\nThe tide turns at **five** in the afternoon.', ['project:boats']),
  memo('m2', '* Bread with rye\nIt has to rest for twelve hours.', [
    'kitchen',
    'consolidated:2026-03:conversation',
  ]),
];
/**
 * Ties memo `m1` to conversation `c1`, which is what the tests on source conversations rely on.
 */
const edge = { fromId: 'm1', toId: 'c1', reason: 'consolidated_summary' };
// One JSON object per line. The edge is JSON within JSON, as its `content` is itself a string.
await writeFile(
  join(folder, '2026.jsonl'),
  [
    ...MEMOS,
    {
      id: 'c1',
      type: 'conversation',
      content: 'User: When does the tide turn in the afternoon?\n\nAssistant: At five.',
      timestamp: new Date(2026, 3, 19, 12).toISOString(),
      tags: ['conversation:harbour', 'title:Harbour'],
    },
    { id: 'e1', type: 'related_edge', content: JSON.stringify(edge), tags: [] },
  ]
    .map((entry) => `${JSON.stringify(entry)}\n`)
    .join(''),
);
// Nine words, with "keep" in them twice, once with a capital: the first test counts on both.
await server.post('/ingest-document', {
  content: 'Keep the anchor clean, and keep the chain dry.',
  sourceName: 'Boat manual.txt',
  contentNature: 'reference',
});

const page = await openInterface({ shell: server.host.shell, url: server.url });
/**
 * The names must match exactly, so that a longer label that contains one of them is not clicked
 * instead.
 */
async function openScreen(menu: string, name: string) {
  await page.getByRole('button', { name: menu, exact: true }).click();
  await page.getByRole('menuitem', { name, exact: true }).click();
}

test('a document is found by its text, in which the words are marked', async () => {
  await openScreen('Library', 'Documents');
  const documents = page.getByRole('grid', { name: 'Documents' }).getByRole('row');
  const searchDocuments = page.getByRole('searchbox', { name: 'Search documents' });
  await searchDocuments.fill('anchor');
  // The search marks the word in the open article too, not just in the list.
  await expect.poll(() => page.locator('article mark').allInnerTexts()).toEqual(['anchor']);
  await searchDocuments.fill('');
  await documents.filter({ hasText: 'Boat manual' }).click();
  await page.getByRole('heading', { name: 'Complete Document (9 words)' }).waitFor();
  await page.getByRole('button', { name: 'Close search' }).click();
  await page.getByText('Click to search within this content...').click();
  // Case is ignored: "keep" finds "Keep" and "keep", hence "1 / 2", and the marks keep the
  // spelling of the text.
  await page.getByPlaceholder('Find...').fill('keep');
  await page.getByText('1 / 2').waitFor();
  await expect.poll(() => page.locator('mark').allInnerTexts()).toEqual(['Keep', 'keep']);
});

test('a document gets another name, and comes back after it was deleted', async () => {
  // Goes on with the boat manual that the test before has opened.
  await page.getByRole('button', { name: 'Rename', exact: true }).click();
  await page.getByRole('textbox', { name: 'Name of the document' }).fill('Anchors and chains');
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: 'Anchors and chains' }).waitFor();
  await page.getByRole('button', { name: 'Delete this document' }).click();
  // It is the only document so far, so the list is empty until Undo brings it back, under its new
  // name.
  await page.getByText('No documents yet').waitFor();
  await page.getByRole('button', { name: 'Undo' }).click();
  await page.getByRole('heading', { name: 'Anchors and chains' }).waitFor();
});

test('documents are added where they are read', async () => {
  // Two files at once: the empty one is refused by name, and the other is still added and opened.
  await page.getByRole('button', { name: 'Add documents' }).click();
  await page
    .getByRole('dialog', { name: 'Add documents' })
    .locator('input[type=file]')
    .setInputFiles(
      [
        ['Empty.txt', ''],
        ['Lamps.txt', 'Brass lasts.'],
      ].map(([name = '', text = '']) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(text) })),
    );
  await page.getByText('Empty.txt: This file is empty').waitFor();
  await page.getByRole('article').getByRole('heading', { name: 'Lamps.txt' }).waitFor();
  await page.getByRole('article').getByText('Brass lasts.').waitFor();
});

test('a document that was found opens on its own screen, and the way back leads to the search', async () => {
  // The word "sourdough" occurs once, so exactly one mark is expected.
  const content = 'A sourdough needs rye, water and salt, and a night to rest.';
  await server.post('/ingest-document', { content, sourceName: 'Bread.txt', contentNature: 'reference' });
  await openScreen('Context', 'Explorer');
  await page.getByRole('searchbox').fill('sourdough');
  await page.keyboard.press('Enter');
  const result = page.getByRole('listitem').filter({ hasText: 'Bread.txt' });
  await result.getByRole('button', { name: 'Open', exact: true }).click();
  await page.getByRole('heading', { name: 'Bread.txt' }).waitFor();
  await expect.poll(() => page.locator('article mark').allInnerTexts()).toEqual(['sourdough']);
  await page.getByRole('button', { name: /^Back/ }).click();
  await result.waitFor();
  // Going back must restore the words as well as the results.
  await expect.poll(() => page.getByRole('searchbox').inputValue()).toBe('sourdough');
  // The same document is opened a second time, now by the keyboard alone.
  await page.getByRole('searchbox').press('ArrowDown');
  await page.keyboard.press('Enter');
  await page.getByRole('article').getByRole('heading', { name: 'Bread.txt' }).waitFor();
});

test('the next document takes the place of one that is deleted', async () => {
  await openScreen('Library', 'Documents');
  // Three documents are left by the earlier tests: the renamed manual, Lamps.txt and Bread.txt.
  // After Lamps.txt goes, it is the manual that has to open, not Bread.txt.
  await page.getByRole('row', { name: 'Lamps.txt' }).click();
  await page.getByRole('article').getByRole('heading', { name: 'Lamps.txt' }).waitFor();
  await page.getByRole('button', { name: 'Delete this document' }).click();
  await page.getByRole('article').getByRole('heading', { name: 'Anchors and chains' }).waitFor();
});

test('memos are listed by their first line, and found by their tags and their text', async () => {
  await openScreen('Library', 'Memos');
  const memos = page.getByRole('grid', { name: 'Memos' }).getByRole('row');
  // Just the two memos: the conversation and the edge lie in the same file but must not be listed.
  await expect.poll(() => memos.count()).toBe(2);
  const search = page.getByRole('searchbox', { name: 'Search memos' });
  // "kitch" is the beginning of a tag, and "Twelve hours" stands in the text with a small letter,
  // so both partial words and other capitals must find `m2`.
  for (const words of ['kitch', 'Twelve hours']) {
    await search.fill(words);
    // In order: the title without its list mark, the excerpt, the project, and the month. Without
    // a `project:` tag the project reads "global".
    await expect
      .poll(() => memos.allInnerTexts())
      .toEqual([expect.stringMatching(/^Bread with rye[\s\S]*twelve hours[\s\S]*global\s*March 2026/)]);
    // What is open is among those that were found. Its first line is a point of a list, and no title.
    await page.getByRole('article').getByRole('heading', { name: 'Memo of March 2026' }).waitFor();
    await page.getByRole('article').getByText('Bread with rye').waitFor();
    await search.fill('');
    await expect.poll(() => memos.count()).toBe(2);
  }
  // When nothing is found, the open memo closes as well.
  await search.fill('nowhere');
  await page.getByRole('article').waitFor({ state: 'detached' });
  // The next test stays on this screen and needs the whole list.
  await search.fill('');
});

test('a memo leads to the conversation that it sums up, is changed, and comes back after it was deleted', async () => {
  await page.getByRole('row', { name: 'Tides' }).click();
  // The region holds a single button, as `m1` has one source.
  await page.getByRole('region', { name: 'Made from' }).getByRole('button').click();
  await page.getByRole('article').getByText('At five.').waitFor();
  await page.getByRole('button', { name: 'Back to the memo' }).click();

  await page.getByRole('button', { name: 'Edit this memo' }).click();
  const editor = page.getByRole('textbox', { name: 'Memo', exact: true });
  // The caret has to be at the end, or the sentence would be typed into the middle of the memo.
  await editor.press('Control+End');
  await editor.pressSequentially(' Bring a lamp.');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('article').getByText('Bring a lamp.').waitFor();
  // Saving also closes the editor.
  await editor.waitFor({ state: 'detached' });

  await page.getByRole('button', { name: 'Delete this memo' }).click();
  await page.getByRole('row', { name: 'Tides' }).waitFor({ state: 'detached' });
  // A document was deleted before.
  await page.getByRole('button', { name: 'Undo' }).last().click();
  await page.getByRole('row', { name: 'Tides' }).waitFor();
});

test('a memo that was found tells what it sums up, and opens on its own screen', async () => {
  await openScreen('Context', 'Explorer');
  await page.getByRole('searchbox').fill('tide turns');
  await page.keyboard.press('Enter');
  const result = page
    .getByRole('list', { name: 'Search results' })
    .getByRole('listitem')
    .filter({ hasText: 'five' });
  await result.getByRole('button', { name: /source conversation/ }).click();
  await result.getByText('1 source conversation').waitFor();
  await result.getByRole('button', { name: /^conversation/ }).click();
  // The question mark tells the two texts apart: the memo has "in the afternoon." and only the
  // conversation asks.
  await page.getByRole('article').getByText('in the afternoon?').waitFor();
  await result.getByRole('button', { name: 'Open', exact: true }).click();
  await page.getByRole('article').getByRole('heading', { name: 'Tides' }).waitFor();
});

test('whoever wants a summary learns why there is none, before the work begins or after it', async () => {
  const reason =
    'Your conversations could not be summed up: No model is connected yet. Add a key under Tools → API Providers.';
  await openScreen('Library', 'Memos');
  // No model is connected, so the reason comes at once and no dialog has to be answered.
  await page.getByRole('button', { name: 'Sum up more' }).click();
  await page.getByText(reason).waitFor();

  // It seemed to have a key.
  const { body } = await server.get('/health/providers');
  // Only the reply that the browser sees is changed. The server still has no key, so the work can
  // begin and then fails for the same reason.
  body.providers.anthropic.hasKey = true;
  await page.route('**/api/health/providers', (route) => route.fulfill({ json: body }));
  // The page has to load its data anew to get the changed reply.
  await page.reload();
  await openScreen('Library', 'Memos');
  await page.getByRole('button', { name: 'Sum up more' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Sum up' }).click();
  await page.getByText(reason).waitFor();
});
