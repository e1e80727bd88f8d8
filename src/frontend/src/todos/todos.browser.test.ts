/*
 * Drives the to-do view in a real browser against a test server that is started once for all the
 * tests. The tests share the server, the page and the chosen filters, and they build on each
 * other: a to-do added in one is marked, counted or expected in later ones. They must therefore
 * run in the written order, and a new to-do or a changed status early on shifts the counts checked
 * near the end.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
/**
 * Posts straight to the server, past the page, as another device would. It returns the id, so that
 * a test can later act on the same to-do from outside.
 */
const add = async (text: string, source = 'manual'): Promise<string> =>
  (await server.post('/todos', { text, source })).body.todo.id;
// The line break is there for the edit test, which checks that it survives in the field.
await add('Call the harbour\nbefore noon');
const elsewhere = await add('Noted, then done on the phone', 'extracted');
await add('Noted by mistake', 'extracted');
await add('Noted rightly', 'extracted');

const page = await openInterface({ shell: server.host.shell, url: server.url });
await page.getByRole('button', { name: 'Tasks', exact: true }).click();
await page.getByRole('menuitem', { name: 'To-Dos' }).click();
const row = (text: string) => page.getByRole('listitem').filter({ hasText: text });
/**
 * Matches only the start of the label, because a status option can carry its count behind the
 * word.
 */
const filter = (group: string, value: string) =>
  page
    .getByRole('radiogroup', { name: group })
    .getByText(new RegExp(`^${value}`))
    .click();
const question = page.getByRole('dialog');

test('what is done leaves the open ones, and can come back', async () => {
  const field = page.getByRole('textbox', { name: 'New to-do' });
  await field.fill('  Buy rope ');
  await field.press('Enter');
  await row('Buy rope').getByRole('button', { name: 'Mark done' }).click();
  await row('Buy rope').waitFor({ state: 'detached' });
  // Polled, since the field need not be empty at the moment the row has gone.
  await expect.poll(() => field.inputValue()).toBe('');

  await filter('Status:', 'Done');
  // The filter still stands on 'Done', so reopening the one to-do there leaves that view empty.
  await row('Buy rope').getByRole('button', { name: 'Reopen' }).click();
  await page.getByText('No to-dos in this view.').waitFor();
  await filter('Status:', 'Open');
  await row('Buy rope').waitFor();
});

test('what was marked by mistake is taken back at once', async () => {
  await row('Buy rope').getByRole('button', { name: 'Mark done' }).click();
  await row('Buy rope').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Take back' }).click();
  await row('Buy rope').waitFor();
});

test('what a phone or an agent adds appears by itself', async () => {
  await add('Noted on the way', 'mobile');
  await row('Noted on the way').waitFor();
});

test('an edit that is refused keeps what was typed', async () => {
  await page.route('**/api/todos/*', (route) => route.fulfill({ status: 500, json: {} }));
  await row('Call the harbour').getByRole('button', { name: 'Edit' }).click();
  const field = page.getByRole('textbox', { name: 'To-do', exact: true });
  await field.fill((await field.inputValue()).replace('harbour', 'harbour master'));
  await field.press('Enter');
  await page.getByText('Save failed: 500').waitFor();
  await expect.poll(() => field.inputValue()).toBe('Call the harbour master\nbefore noon');
  // With the route gone, the same typed text is sent again by Enter, without being filled in anew.
  await page.unrouteAll();
  await field.press('Enter');
  await row('harbour master').waitFor();
  await field.waitFor({ state: 'detached' });
});

test('the keyboard goes on from the to-do, or from the next one where that is gone', async () => {
  await row('Noted rightly').getByRole('button', { name: 'Delete' }).press('Enter');
  await question.getByRole('button', { name: 'Cancel' }).press('Enter');
  // Waits for the list item itself to hold the focus, not a button within it.
  await row('Noted rightly').and(page.locator(':focus')).waitFor();
  const next = page.getByRole('listitem').filter({ hasText: 'Noted by mistake' });
  await row('Noted rightly').getByRole('button', { name: 'Mark done' }).press('Enter');
  await next.and(page.locator(':focus')).waitFor();
  // Takes back the mark just set, so this to-do is open again for the sweep below.
  await page.keyboard.press('Control+z');
  await row('Noted rightly').waitFor();
});

test('a sweep dismisses what was ticked, and nothing that has left the list', async () => {
  await filter('Source:', 'Extracted');
  // One row is ticked by a click on its text and the other by its checkbox, which covers both
  // ways.
  await row('on the phone').getByText('Noted, then').click();
  await row('by mistake').getByRole('checkbox').check();
  await page.getByText('Sweep mode — 2 selected').waitFor();
  // Completed behind the page's back. After the refresh it is missing from the open list, so its
  // tick is dropped and the count falls from 2 to 1.
  await server.post(`/todos/${elsewhere}/complete`, {});
  await page.getByRole('button', { name: 'Refresh' }).click();
  await page.getByText('Sweep mode — 1 selected').waitFor();

  await page.getByRole('button', { name: 'Dismiss selected' }).click();
  await question.getByText('Dismiss 1 item(s)?').waitFor();
  await question.getByRole('button', { name: 'Dismiss', exact: true }).click();
  await row('by mistake').waitFor({ state: 'detached' });
  await row('Noted rightly').waitFor();
  // Open are the harbour master, the rope, the one noted on the way and the one noted rightly.
  // Done is the one completed elsewhere, dismissed the one noted by mistake.
  expect((await server.get('/todos/stats')).body).toMatchObject({ open: 4, done: 1, dismissed: 1 });
});

test('counts that cannot be read do not look like none', async () => {
  await page.route('**/api/todos/stats*', (route) => route.fulfill({ status: 500, json: {} }));
  await page.getByRole('button', { name: 'Refresh' }).click();
  const statuses = page.getByRole('radiogroup', { name: 'Status:' });
  // Without stats the labels stand bare. A zero behind them would claim that there are no to-dos.
  await expect.poll(() => statuses.textContent()).toBe('Status:OpenDoneDismissedAll');
  await row('Noted rightly').waitFor();
});
