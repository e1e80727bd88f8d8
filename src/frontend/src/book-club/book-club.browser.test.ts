/*
 * Walks through the Book Club in a real browser against a test server, from the empty shelf to the
 * deletion of its only book. The book is not made through the interface: the test writes it with
 * the store's own functions into the server's profile directory and then reloads the page. The
 * steps build on one another, so their order matters.
 */
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import * as store from '#desktop/utils/knowledge/book-club/book-club-store.js';

const server = await startTestServer();
const root = server.profileDir;

test('a book is found on the shelf, read through, exported and deleted', async () => {
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  const openShelf = async () => {
    await page.getByRole('button', { name: 'Content', exact: true }).click();
    await page.getByRole('menuitem', { name: 'Book Club' }).click();
  };
  // The empty shelf has to be seen before the book is written below.
  await openShelf();
  await page.getByText(/^Start one in the Book tab of Kestrelbay Mobile/).waitFor();

  await store.upsertBook(root, {
    id: 'sea',
    title: 'The Sea Road',
    author: 'A. Lind',
    status: 'reading',
    pagesRead: 2,
    recognition: { recognizes: 'yes', note: 'a voyage.' },
    pipeline: { reflectionModel: 'claude-sonnet-5' },
    usage: { inputTokens: 1500, outputTokens: 20, calls: 1 },
  });
  // A real JPEG is needed, because the browser has to decode it: the width of 320 is checked
  // further down, and a picture that failed to load would report 0.
  const picture = await sharp({ create: { width: 320, height: 200, channels: 3, background: 'teal' } })
    .jpeg()
    .toBuffer();
  await store.savePageImage(root, 'sea', 2, picture.toString('base64'));
  // The pages differ only in number and in the day they name. `servedBy` differs from `model` on
  // purpose, so that the page shows both names with an arrow between them.
  for (const seq of [1, 2]) {
    await store.appendPageLine(root, 'sea', {
      id: `p${seq}`,
      seq,
      model: 'claude-sonnet-5',
      servedBy: 'claude-haiku-4-5',
      reflection: {
        factual: [`They sail on day ${seq}`],
        noticing: ['The wind is never named'],
        interpretation: 'Leaving is a way of staying.',
        memorable_quotes: ['Salt keeps.'],
      },
    });
  }
  await store.applyWorldModel(root, 'sea', {
    rev: 1,
    characters: { Una: 'steers the boat' },
    threads: [{ id: 't', text: 'The missing map' }],
    themes: ['exile'],
    open_questions: [{ id: 'q', text: 'Who lit the fire?' }],
  });
  const messages = [
    { role: 'user', content: 'Why do they leave?' },
    { role: 'assistant', content: 'Because the map is gone.' },
  ];
  await store.appendDiscussionMessages(root, 'sea', 'd1', { msgIdx: 0, messages, pageAtStart: 2 });

  // The store was filled behind the interface's back, so the page is loaded again to fetch the new
  // state.
  await page.reload();
  await openShelf();
  await button(
    'The Sea Road A. Lind Leaving is a way of staying. 2 pages read · reading · recognized',
  ).click();
  // 1500 input tokens become "1.5k", while 20 stays as it is, being below 1000.
  await page.getByText('2 pages · reading · Claude Sonnet 5 · 1.5k in / 20 out over 1 call').waitFor();
  await page
    .getByText('Lumora recognized this work at the outset — "a voyage". It reads blind anyway.')
    .waitFor();
  // The open page shows no preview, hence the bare "Page 2". The closed one reads "Page 1They sail
  // on day 1", as the texts of the two spans are joined without a space.
  const pages = page.getByRole('list', { name: 'Pages' });
  await expect
    .poll(() => pages.getByRole('button', { name: /^Page/ }).allTextContents())
    .toEqual(['Page 2', 'Page 1They sail on day 1']);
  // The latest one is open.
  const image = page.getByRole('img', { name: 'Illustration of page 2' });
  await expect.poll(() => image.evaluate((element: HTMLImageElement) => element.naturalWidth)).toBe(320);
  await page.getByText('Claude Sonnet 5 → Claude Haiku 4.5').waitFor();
  await button(/^Page 1/).click();
  // Opening page 1 closes page 2, which takes its picture out of the document.
  await image.waitFor({ state: 'detached' });

  await page.getByRole('tab', { name: 'World model' }).click();
  for (const text of ['steers the boat', 'The missing map', 'exile', 'Open questions (1)']) {
    await page.getByText(text).waitFor();
  }
  await page.getByRole('tab', { name: 'Discussions' }).click();
  // The `.*` leaves room for the time of the chat, which differs from run to run.
  await button(/^Chat from page 2 Why do they leave\? .* 2 messages$/).click();
  await page.getByText('Because the map is gone.').waitFor();
  await button('All discussions').click();

  // The wait starts before the click, since a download that began earlier than the listening would
  // be missed.
  const download = page.waitForEvent('download');
  await button('Export').click();
  expect((await download).suggestedFilename()).toBe('the-sea-road-book-club-export.json');

  await page.getByText('It is among your downloads: the-sea-road-book-club-export.json').waitFor();

  // Escape withdraws the question, so Delete has to be clicked a second time before the book can
  // be deleted for good.
  await button('Delete').click();
  await page.keyboard.press('Escape');
  await button('Delete').click();
  await button('Delete for good').click();
  await page.getByText(/^No books yet/).waitFor();
});
