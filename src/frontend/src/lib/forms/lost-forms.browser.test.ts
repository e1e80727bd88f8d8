/*
 * Checks when the user is told that a text they were writing has lost its place, and when not.
 * Changes sent through `server` play somebody elsewhere, and clicks in the page are the user's
 * own: the first kind has to bring up the notice, the second must not. One server and one page
 * serve all tests, so they run in order, and what one leaves behind is there for the next.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
const page = await openInterface({ shell: server.host.shell, url: server.url });
const lost = page.getByRole('dialog', { name: 'Your text was not saved' });
const field = page.getByRole('textbox', { name: 'Idea', exact: true });

async function open(view: string): Promise<void> {
  // After a reload the interface may not be up yet, and an event that is sent before anybody
  // listens is lost.
  await page.getByRole('navigation', { name: 'Main' }).waitFor();
  await page.evaluate((view) => {
    window.dispatchEvent(new CustomEvent('kestrelbay:switch-view', { detail: { view } }));
  }, view);
}

/** Begins to rewrite a new idea, and gives its address. */
async function beginToWrite(summary: string): Promise<string> {
  // The idea is made on the server, then opened in the page. The changed text is left unsaved in
  // the field, and the address returned lets a test change the same idea from outside.
  const { body } = await server.post('/ideas', { summary });
  await open('ideas');
  await page.getByRole('button', { name: summary, exact: true }).click();
  await field.fill(`${summary} with a bell`);
  return `/ideas/${body.idea.id}`;
}

/**
 * Discarding also clears the way for the next test, which shares this page and would otherwise
 * find the dialog still open.
 */
async function expectLost(text: string): Promise<void> {
  await lost.getByText(text).waitFor();
  await lost.getByRole('button', { name: 'Discard' }).click();
  await lost.waitFor({ state: 'detached' });
}

test('what the user is writing outlives an idea that is put away elsewhere', async () => {
  // The inner call runs first, so the text is already entered when the request to
  // `/ideas/<id>/built` goes out.
  await server.post(`${await beginToWrite('Tide clock')}/built`, {});
  await expectLost('Tide clock with a bell');
});

test('it is also there where the idea was put away before the window came back to it', async () => {
  const idea = await beginToWrite('Raft');
  await open('settings');
  // After the reload only the kept copy of the text is left. The idea is put away before its list
  // is opened again, so the form never sees it vanish and has to be found lost on return.
  await page.reload();
  await server.post(`${idea}/built`, {});
  await open('ideas');
  await expectLost('Raft with a bell');
});

test('a save that comes after the idea was deleted elsewhere loses no text', async () => {
  const idea = await beginToWrite('Kite');
  // Holds the page's save until the idea is deleted, so the save is sure to come too late. The
  // deletion is sent by the test itself and does not pass through this route; the pattern contains
  // the id, so other ideas are untouched.
  await page.route(`**/api${idea}`, async (route) => {
    await server.delete(idea);
    await route.continue();
  });
  await field.press('Enter');
  await expectLost('Kite with a bell');
});

test('whoever looks at other ideas meanwhile has lost nothing', async () => {
  await beginToWrite('Song book');
  const statuses = page.getByRole('radiogroup', { name: 'Status:' });
  await statuses.getByText('Shelved').click();
  await page.getByText('No ideas in this view.').waitFor();
  // Longer than a form may be gone before it counts as lost.
  await page.waitForTimeout(1500);
  // `count()` answers at once and does not wait for a dialog, which is why the pause has to come
  // before it.
  expect(await lost.count()).toBe(0);
  await statuses.getByText('Open').click();
  await expect.poll(() => field.inputValue()).toBe('Song book with a bell');
});

// Goes on from the test before, which leaves the editor of "Song book" open with unsaved text;
// `field` finds the row by it.
test('whoever deletes what they were rewriting is not told of it', async () => {
  await page.getByRole('listitem').filter({ has: field }).getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await field.waitFor({ state: 'detached' });
  await page.waitForTimeout(1500);
  expect(await lost.count()).toBe(0);
});

test('the last to-do on Home stays while it is rewritten and others arrive', async () => {
  // "Buoy 1" is made first, so it is the oldest when "Paint" arrives. Its editor must stay on the
  // card with its text, and no notice may appear.
  for (let count = 1; count <= 5; count++) await server.post('/todos', { text: `Buoy ${count}` });
  await open('home');
  const card = page.getByRole('region', { name: 'Open To-Dos' });
  await card.getByText('Buoy 1', { exact: true }).click();
  await card.getByRole('textbox', { name: 'To-do', exact: true }).fill('Buoy 1 with a bell');
  await server.post('/todos', { text: 'Paint' });
  await card.getByText('Paint').waitFor();
  await page.waitForTimeout(1500);
  expect(await lost.count()).toBe(0);
  expect(await card.getByRole('textbox', { name: 'To-do', exact: true }).inputValue()).toBe(
    'Buoy 1 with a bell',
  );
});

test('what the user writes outlives a to-do that is still listed, but done elsewhere', async () => {
  const { body } = await server.post('/todos', { text: 'Oil the winch' });
  await open('todos');
  // With "All" chosen, a finished to-do remains in the list. The notice must therefore come from
  // its being done, not from its row vanishing.
  await page.getByRole('radiogroup', { name: 'Status:' }).getByText('All').click();
  await page.getByText('Oil the winch', { exact: true }).click();
  // The text for "Buoy 1" was never saved, so more than one field may bear this name; `first()`
  // takes the topmost.
  await page.getByRole('textbox', { name: 'To-do', exact: true }).first().fill('Oil the old winch');
  await server.post(`/todos/${body.todo.id}/complete`, {});
  await expectLost('Oil the old winch');
});

test('whoever takes back that they have put something away goes on writing in it', async () => {
  await server.post('/todos', { text: 'Tar the ropes', source: 'mined' });
  await open('todos');
  // A source that no earlier test has used keeps their to-dos out of the list, so the locators
  // below match one row.
  await page.getByRole('radiogroup', { name: 'Source:' }).getByText('Mined').click();
  await page.getByRole('radiogroup', { name: 'Status:' }).getByText('Open').click();
  await page.getByRole('button', { name: 'Tar the ropes' }).click();
  const writing = page.getByRole('textbox', { name: 'To-do', exact: true });
  await writing.fill('Tar the ropes and the nets');
  await page.getByRole('listitem').getByRole('button', { name: 'Dismiss' }).click();
  await writing.waitFor({ state: 'detached' });
  // Longer than a form may be gone before it counts as lost.
  await page.waitForTimeout(1500);
  // The text has to survive the dismissal without counting as lost, and return with the to-do.
  // Enter then saves it, so that no begun form is left for the next test.
  await page.getByRole('button', { name: 'Take back' }).click();
  await expect.poll(() => writing.inputValue()).toBe('Tar the ropes and the nets');
  await writing.press('Enter');
  await writing.waitFor({ state: 'detached' });
});

test('whoever dismisses what they were rewriting among others is not told of it', async () => {
  await server.post('/todos', { text: 'Scrape the hull', source: 'extracted' });
  await open('todos');
  await page.getByRole('radiogroup', { name: 'Source:' }).getByText('Extracted').click();
  await page.getByRole('radiogroup', { name: 'Status:' }).getByText('Open').click();
  const row = page.getByRole('listitem');
  await row.getByRole('button', { name: 'Edit' }).click();
  await row.getByRole('textbox', { name: 'To-do', exact: true }).fill('Scrape the whole hull');
  // Dismisses through the selection and its question instead of the row's own button; this way too
  // has to count as the user's own doing.
  await row.getByRole('checkbox').click();
  await page.getByRole('button', { name: 'Dismiss selected' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Dismiss' }).click();
  await row.waitFor({ state: 'detached' });
  await page.waitForTimeout(1500);
  expect(await lost.count()).toBe(0);
});
