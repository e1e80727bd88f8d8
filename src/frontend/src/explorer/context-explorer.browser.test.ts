/*
 * Drives the context explorer in a browser against a test server whose memories are written to
 * disk first. One server and one page serve all tests, so their order matters: a test may start in
 * the list that the one before it has opened, and what one deletes for good is gone for the rest.
 * Several tests therefore clear the search or close the reader when they end, and the later ones
 * reload the page to begin afresh.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
/**
 * One line of a memory file. The additions are spread last, so they replace the defaults. Months
 * count from 0, so the 3 stands for April, which the beacon label "Apr 5, 2026" relies on.
 */
const turn = (id: string, content: string, more: object = {}) =>
  `${JSON.stringify({
    id,
    type: 'conversation',
    content,
    timestamp: new Date(2026, 3, 5, 12).toISOString(),
    tags: ['source:claude', 'speaker:user'],
    ...more,
  })}\n`;
/** A conversation of the canvas, on two days. */
const talk = (id: string, day: number, question: string, answer: string) =>
  turn(id, `User: ${question}\n\nAssistant: ${answer}`, {
    timestamp: new Date(2026, 3, day, 12).toISOString(),
    tags: ['source:kestrelbay', 'conversation:pier', 'title:Pier'],
  });
/**
 * The wording counts: a later test searches for "the " and expects three matches in this text and
 * two in the question before it.
 */
const ANSWER = 'Take the early boat.\nIts skipper knows the sandbank, and the tide is with you until five.';

// Only the lamp and pier files carry a conversation tag, and only they show up in the list of
// conversations. The others are there for the map, the folders and the search.
await Promise.all(
  Object.entries({
    'Claude/imported/harbour_walk.jsonl':
      turn('c1', 'When does the tide turn for the harbour walk?') +
      turn('c2', ANSWER, { tags: ['source:claude', 'speaker:assistant', 'model:opus'] }),
    'Kestrelbay/conversations/pier.jsonl':
      talk('k1', 1, 'Who repairs the pier?', 'The port authority.') +
      talk('k2', 3, 'Which lamps last longest?', 'Those of **brass** with a gasket.'),
    'Claude/imported/lamp.jsonl': ['Which lamp is seen from the sea?', 'The green one.']
      .map((text, place) =>
        turn(`i${place}`, text, {
          type: 'imported_claude_memory',
          tags: [
            'source:claude',
            `speaker:${place ? 'assistant' : 'user'}`,
            'conversation:lamp',
            'title:A lamp',
          ],
        }),
      )
      .join(''),
    'Claude/imported/bread.jsonl': turn('c3', 'How long does a sourdough loaf have to rest?'),
    'Claude/imported/log.jsonl': Array.from({ length: 450 }, (_, day) =>
      turn(`d${day}`, `Day ${day} at sea`),
    ).join(''),
    'Claude/imported/gulls.jsonl': Array.from({ length: 260 }, (_, day) =>
      turn(`g${day}`, `Gulls cried over the harbour on day ${day}`),
    ).join(''),
    'Claude/imported/chart.png': '\x89PNG\r\n\0\0',
    'Claude/converted/old_graph.json': '{"nodes": [1], "edges": []}',
    'Lumora/self-notes/2026.jsonl': turn('n1', 'He asks for the wind first, then for the time.', {
      type: 'self_note',
      tags: [],
    }),
    'Lumora/global-chats/gc_1.json': JSON.stringify({
      title: 'The ferry to Bergen',
      messages: [{ role: 'user', content: 'When does it leave?' }],
    }),
    'Keystone/keystone_index.json': '{}',
    'Loose/note.jsonl': turn('l1', 'What lies in no folder is found by the search alone.'),
  }).map(async ([path, text]) => {
    const file = join(server.profileDir, 'memories', path);
    // Several files share a folder and are written at the same time. With the recursive option it
    // is no error if the folder exists already.
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, text);
  }),
);

/**
 * Opened only after all files are written, so the first look of the page finds them.
 */
const page = await openInterface({ shell: server.host.shell, url: server.url });
const label = (kind: string, text: string) => page.locator(`.context-${kind}-label`, { hasText: text });
const node = (name: string) => page.getByRole('treeitem', { name, exact: true });
/**
 * Without an exact match, a short name such as "Log" would also fit any row that merely contains
 * it.
 */
const file = (name: string) => page.getByRole('row', { name, exact: true });
const search = page.getByRole('searchbox', { name: 'Search your memories' });
await openExplorer();

test('past conversations are listed by day, and read on from there', async () => {
  const rows = page.getByRole('grid', { name: 'Conversations' }).getByRole('row');
  // Three rows for two conversations: the pier on April 1 and on April 3, and the lamp once.
  await expect.poll(() => rows.count()).toBe(3);
  await rows.filter({ hasText: 'Which lamps last longest?' }).click();
  const reader = page.getByRole('article');
  await reader.getByText('with a gasket').waitFor();
  // The reader starts with the chosen day alone. What was said on the day before it comes with the
  // button below.
  await expect.poll(() => reader.getByText('The port authority.').count()).toBe(0);
  await reader.getByRole('button', { name: /^Before that/ }).click();
  await reader.getByText('The port authority.').waitFor();

  await reader.getByRole('button', { name: 'Delete this conversation' }).click();
  await page.getByRole('menuitem', { name: 'Move to the archive' }).click();
  // Deleting takes the conversation with both of its days, so of three rows only the lamp is left
  // until the undo.
  await expect.poll(() => rows.count()).toBe(1);
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(() => rows.count()).toBe(3);
});

test('a word leads to the day on which it was said', async () => {
  await search.fill('brass');
  // The best result is open at once, while the keyboard stays with the search.
  const reader = page.getByRole('article');
  await reader.getByRole('heading', { name: 'Pier' }).waitFor();
  // The word stands between asterisks in the stored answer, yet the mark holds the word alone.
  await expect.poll(() => reader.locator('mark').allInnerTexts()).toEqual(['brass']);
  await reader.getByRole('button', { name: 'Close', exact: true }).click();
  await search.fill('');
});

test('what was said elsewhere is found with all of its conversation', async () => {
  // Both words stand in the question and neither in the answer, so seeing the answer in the reader
  // shows that the whole conversation was opened.
  await search.fill('lamp sea');
  const results = page.getByRole('list', { name: 'Search results' }).getByRole('button');
  // Holds on to the result by its text, which is read once here. A plain "first" would point to
  // whatever moves up after the deletion.
  const found = results.filter({ hasText: await results.first().innerText() });
  await found.click();
  const reader = page.getByRole('article');
  await reader.getByText('The green one.').waitFor();
  await reader.getByRole('button', { name: 'Continue it' }).waitFor();
  await reader.getByRole('button', { name: 'Delete this conversation' }).click();
  await page.getByRole('menuitem', { name: 'Move to the archive' }).click();
  await expect.poll(() => found.count()).toBe(0);
  await page.getByRole('button', { name: 'Undo' }).click();
  await found.click();
  await reader.getByRole('button', { name: 'Close', exact: true }).click();
  await search.fill('');
});

test('a search tells how much there is, and leads to all of it', async () => {
  await search.fill('gulls');
  // The first search brings 200 of the 260 matches. Eight pages for these and eleven for all of
  // them fit 25 results a page.
  await page.getByText('200 of 260 results').waitFor();
  const pages = page.getByRole('navigation', { name: /search results/ });
  for (let number = 2; number <= 8; number++) {
    await pages.getByRole('button', { name: /next/i }).click();
    await pages.getByText(`Page ${number} of 8`).waitFor();
  }
  await page.getByRole('button', { name: 'Find more' }).click();
  await page.getByText('260 results', { exact: true }).waitFor();
  // The user stays on page 8 while the rest is added behind it.
  await pages.getByText('Page 8 of 11').waitFor();
  await expect.poll(() => page.getByRole('button', { name: 'Find more' }).count()).toBe(0);
  await search.fill('');
});

test('a topic on the map opens its conversation', async () => {
  await label('topic', 'Pier').click();
  await page.getByRole('article').getByRole('heading', { name: 'Pier' }).waitFor();
  await page.getByRole('article').getByRole('button', { name: 'Close', exact: true }).click();
});

test('the map opens a source into its folders, and the list does so with it', async () => {
  await label('source', 'Claude').waitFor();
  await showSources();
  // Claude and Lumora make two. The file in the Loose folder exists as well, but the list must not
  // offer that folder as a source.
  await expect.poll(() => node('Claude').or(node('Lumora')).or(node('Loose')).count()).toBe(2);
  await node('Claude').click();
  await label('ray', 'imported').waitFor();
  // Closed and opened again while its folders are on their way back.
  await node('Claude').click();
  await node('Claude').click();
  // Reads the opacity that the label is meant to reach from a data attribute. Such attributes are
  // text, so it is compared with '0.9' and not with a number.
  const opacity = () => label('ray', 'imported').evaluate((element) => element.dataset.intendedOpacity);
  await expect.poll(opacity).toBe('0.9');
  await node('Claude').click();
  await label('ray', 'imported').waitFor({ state: 'detached' });

  // The empty sky leads back to the whole, and so does the Escape key.
  for (const leave of [
    () => page.locator('canvas').click({ position: { x: 5, y: 5 } }),
    () => page.keyboard.press('Escape'),
  ]) {
    await node('Claude').click();
    await expect.poll(opacity).toBe('0.9');
    await leave();
    await label('ray', 'imported').waitFor({ state: 'detached' });
  }

  await node('Claude').click();
  await expect.poll(opacity).toBe('0.9');
  // Sent straight to the element, without Playwright's checks that it stands still and is not
  // covered, which a label on a moving map may not pass.
  await label('ray', 'imported').dispatchEvent('click');
  await file('Harbour walk').waitFor();
});

test('a conversation is read turn by turn, and words are found in it', async () => {
  await file('Harbour walk').getByRole('button', { name: 'VIEW' }).click();
  const reader = page.getByRole('article');
  await reader.getByText('Opus').waitFor();
  await reader.getByText('Click to search within this content...').click();
  const field = page.getByPlaceholder('Find...');
  // Two characters are too few for a search, and the hint says so.
  await field.fill('th');
  await reader.getByText('3+ chars').waitFor();
  // The question has "the tide" and "the harbour", the answer "the early", "the sandbank" and "the
  // tide", which makes five matches.
  await field.fill('the ');
  await reader.getByText('1 / 5').waitFor();
  // Going back from the first match leads round to the last one.
  await reader.getByRole('button', { name: 'Previous match' }).click();
  await reader.getByText('5 / 5').waitFor();
  const current = reader.locator('mark.outline-sun');
  await expect.poll(() => current.count()).toBe(1);
  // The text right behind the mark tells which of the five is the current one: the last "the " is
  // followed by the end of the answer.
  await expect
    .poll(() => current.evaluate((mark) => mark.nextSibling?.textContent))
    .toBe('tide is with you until five.');
  // Going on from the last match leads round to the first again.
  await field.press('Enter');
  await reader.getByText('1 / 5').waitFor();
  await field.press('Escape');
  await expect.poll(() => reader.locator('mark').count()).toBe(0);

  // A long file comes in pages.
  await file('Log').getByRole('button', { name: 'VIEW' }).click();
  await reader.getByText('Page 1 of 3').waitFor();
  await reader.getByText('Click to search within this content...').click();
  // The match lies on the third page, so the search has to cover the whole file and turn to the
  // page by itself. It also ignores case, as the file says "Day".
  await field.fill('day 404');
  await reader.getByText('Page 3 of 3').waitFor();
  await expect.poll(() => reader.locator('mark').allInnerTexts()).toEqual(['Day 404']);
  // Of 450 turns, day 404 is on page 3 and day 200 on page 2, which fits 200 turns a page.
  await reader.getByRole('button', { name: 'Previous page' }).click();
  await reader.getByText('Day 200 at sea').waitFor();

  await file('Chart.png').getByRole('button', { name: 'VIEW' }).click();
  await reader.getByText('This file holds no text to read').waitFor();
});

test('a search leads to the memory, and a beacon to the file that it comes from', async () => {
  await search.fill('early boat');
  await search.press('Enter');
  await page.getByText(/^Found by their words/).waitFor();
  // An invented job that has failed. The list names it, and the answer for the single job adds the
  // error text that the screen must show.
  const job = { id: 'j1', type: 'embed-index', status: 'failed', progress: 0, createdAt: '' };
  await page.route('**/api/jobs', (route) => route.fulfill({ json: { jobs: [job] } }));
  await page.route('**/api/jobs/j1', (route) =>
    route.fulfill({ json: { job: { ...job, logs: [], error: 'The disk is full' } } }),
  );
  await page.getByText('could not be prepared: The disk is full').waitFor();
  // Waits for handlers that are still running, after which the job requests reach the real server
  // again.
  await page.unrouteAll({ behavior: 'wait' });
  const results = page.getByRole('list', { name: 'Search results' });
  await results.getByRole('button', { name: /^Take the early boat/ }).click();
  await expect.poll(() => page.locator('article mark').allInnerTexts()).toEqual(['early boat']);
  // It is enough that the label exists, as it need not be visible where the map stands now.
  await label('beacon', 'Apr 5, 2026').waitFor({ state: 'attached' });

  // With the focus out of the field, the key goes to the page, which closes the results and
  // empties the search.
  await search.blur();
  await page.keyboard.press('Escape');
  await results.waitFor({ state: 'detached' });
  await expect.poll(() => search.inputValue()).toBe('');
});

test('a memory is deleted where it is read', async () => {
  await search.fill('lies in no folder');
  await search.press('Enter');
  const results = page.getByRole('list', { name: 'Search results' });
  await results.getByRole('button', { name: /^What lies in no folder/ }).click();
  await page.getByRole('button', { name: 'Delete this memory' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('Nothing found').waitFor();
  // Asks the server itself, as an empty list on the screen would not prove that the memory is gone
  // there.
  expect((await server.get('/memory-search?q=no%20folder&mode=substring')).body).toEqual([]);
  await search.fill('');
});

test('an imported conversation becomes a project, which is deleted after a question', async () => {
  // Converting leaves the explorer for the canvas of the new project, so the explorer has to be
  // opened again afterwards.
  await file('Harbour walk').getByRole('button', { name: 'CONVERT' }).click();
  await page.locator('.react-flow__node').first().waitFor();
  await openExplorer();
  await showSources();
  await node('Claude').click();
  await node('converted').click();
  const remove = (name: string) => file(name).getByRole('button', { name: 'DELETE' }).click();
  // This graph was only written to disk and no project belongs to it, so the deletion ends with a
  // message and no question.
  await remove('Old graph');
  await page.getByText('Unable to find the associated project for deletion.').waitFor();

  await remove('Harbour walk');
  await page.getByText(/^Are you sure you want to delete project: '.*harbour/i).waitFor();
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await file('Harbour walk').waitFor({ state: 'detached' });
  // Deleting the converted file must take its project along.
  expect((await server.get('/projects/list')).body).toEqual([]);
});

test('a click on the sun opens what Lumora knows of herself', async () => {
  await page.reload();
  await openExplorer();
  await label('source', 'Lumora').waitFor();
  // The sun is drawn in the canvas and has no element of its own, so the click goes to the middle
  // of the canvas. The box would be null if the canvas were not visible.
  const { x, y, width, height } = (await page.locator('canvas').boundingBox())!;
  await page.mouse.click(x + width / 2, y + height / 2);
  await page.getByRole('heading', { name: 'Lumora Identity' }).waitFor();
});

test('what has a screen of its own opens there, and a chat with Lumora is read like any other', async () => {
  await openExplorer();
  await label('source', 'Keystones').waitFor();
  await showSources();
  await node('Keystones').click();
  await page.getByRole('heading', { name: 'Keystones' }).waitFor();
  await openExplorer();
  await showSources();
  await node('Lumora').click();
  await node('global-chats').click();
  await file('The ferry to Bergen').click();
  await page.getByRole('article').getByText('When does it leave?').waitFor();
});

test('where there is no 3-D, the list still holds all', async () => {
  // Takes effect with the next load, hence the reload below. It stays in force for this page, so
  // the tests after this one run without 3-D too.
  await page.addInitScript(() => {
    const getContext = HTMLCanvasElement.prototype.getContext;
    HTMLCanvasElement.prototype.getContext = function (this: HTMLCanvasElement, kind: string, ...rest: []) {
      // Other kinds of context still come from the real method, called on the same canvas.
      return kind.startsWith('webgl') ? null : getContext.call(this, kind, ...rest);
    } as typeof getContext;
  });
  await page.reload();
  await openExplorer();
  await page.getByText(/^Failed to initialize 3D scene: /).waitFor();
  await showSources();
  await node('Claude').click();
  await node('imported').click();
  await file('Bread').click();
  await page.getByText('How long does a sourdough loaf').waitFor();
});

test('a conversation that is deleted for good leaves no word behind', async () => {
  await page.reload();
  await openExplorer();
  const row = page
    .getByRole('grid', { name: 'Conversations' })
    .getByRole('row', { name: /seen from the sea/ });
  await row.click();
  await page.getByRole('button', { name: 'Delete this conversation' }).click();
  await page.getByRole('menuitem', { name: 'Delete for good…' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete for good' }).click();
  const path = join(server.profileDir, 'memories/Claude/imported/lamp.jsonl');
  // The file held two turns. Both lines are gone from it, and what stays is a file with a single
  // line break.
  await expect.poll(() => readFile(path, 'utf8')).toBe('\n');
  await page.getByText('The conversation is deleted for good.').waitFor();
  await row.waitFor({ state: 'detached' });
});

test('who continues a conversation can write at once', async () => {
  const tags = ['source:claude', 'speaker:user', 'conversation:boat', 'title:A boat'];
  // Written while the server is already running, so this also needs the new conversation to be
  // picked up without a restart. The reload makes the page ask for the list again.
  await writeFile(
    join(server.profileDir, 'memories/Claude/imported/boat.jsonl'),
    turn('b1', 'Which wood is best for a rowing boat?', { type: 'imported_claude_memory', tags }),
  );
  await page.reload();
  await openExplorer();
  await page.getByRole('row', { name: /a rowing boat/ }).click();
  await page.getByRole('button', { name: 'Continue it' }).click();
  const box = page.getByRole('main').getByRole('textbox', { name: /^Message / });
  // The focus may arrive a moment after the box, so it is polled and not checked once.
  await expect.poll(() => box.evaluate((field) => field === document.activeElement)).toBe(true);
  await page.getByRole('main').getByText('Which wood is best').first().waitFor();
});

/**
 * Both helpers are function declarations and thus hoisted, which lets the top of the module call
 * this one before the first test.
 */
async function openExplorer() {
  await page.getByRole('button', { name: 'Context', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Explorer' }).click();
}

/**
 * The tests call this after opening the explorer and before they reach for a source in the tree.
 */
async function showSources() {
  await page.getByText('Sources', { exact: true }).click();
}
