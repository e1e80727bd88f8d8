/*
 * Drives the keystones screen in a real browser against a test server, with a fake provider
 * answering for the model. An index with pending and approved keystones is written to the profile
 * before the interface opens. All tests share that page and server and run in order, each building
 * on what the former ones left: the second edits a keystone that the first approved. Results are
 * checked on the page and, where the page can't tell, in the index on disk.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';
import { localDay } from '#shared/values/local-day.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
// The provider has to run before this, as its address is known only then. The server is started
// afterwards with the address in its environment.
vi.stubEnv('ANTHROPIC_BASE_URL', provider.baseUrls.anthropic);
const server = await startTestServer({
  settings: { anthropicApiKey: 'sk-test', processingModel: 'claude-haiku-4-5' },
});

const DAY_MS = 24 * 60 * 60 * 1000;
/**
 * The hash simply equals the id here. `more` comes last, so it can add fields or override the ones
 * above.
 */
const keystone = (id: string, content: string, more: object = {}) => ({
  id,
  hash: id,
  content,
  scope: 'global',
  ...more,
});
const folder = join(server.profileDir, 'memories', 'Keystone');
await mkdir(folder, { recursive: true });
// Each entry serves a case: p1 and p2 name what they supersede, p4 and p5 only what they may
// replace, and p3 tells what was read before. Among the approved ones "due" is due today, "later"
// in two days, and "old" is long past its date but superseded.
await writeFile(
  join(folder, 'keystone_index.json'),
  JSON.stringify({
    pending: [
      keystone('p1', 'Moors at the south pier', { supersedes: 'a1' }),
      keystone('p2', 'Sails alone', { supersedes: 'a2' }),
      keystone('p3', 'Hates the sea', { readFrom: ['https://evil.example/'] }),
      keystone('p4', 'Her mother sails', { mayReplace: 'a3' }),
      keystone('p5', 'Sails with her dog', { mayReplace: 'a4' }),
    ],
    approved: [
      keystone('a1', 'Moors at the north pier'),
      keystone('a2', 'Sails with Ines'),
      keystone('a3', 'Her father sails'),
      keystone('a4', 'Sails with her cat'),
      keystone('due', 'Learns Norwegian', { stale_after: localDay(Date.now()) }),
      keystone('later', 'Repairs the mast', { stale_after: localDay(Date.now() + 2 * DAY_MS) }),
      keystone('old', 'Rents a kayak', { stale_after: '2020-01-01', status: 'superseded' }),
    ],
  }),
);

const page = await openInterface({ shell: server.host.shell, url: server.url });
await page.getByRole('button', { name: 'Context', exact: true }).click();
await page.getByRole('menuitem', { name: 'Keystones' }).click();
/**
 * Columns are found by the `aria-label` of their section. The exact name matters, since a part of
 * a longer name would match too.
 */
const column = (name: string) => page.getByRole('region', { name, exact: true });
const row = (name: string) => column('Pending').getByRole('listitem').filter({ hasText: name });
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * Reads from disk which keystone has which status. One without a status is reported as active, the
 * same rule that `isActive` follows.
 */
async function readStatuses() {
  const { approved } = JSON.parse(await readFile(join(folder, 'keystone_index.json'), 'utf8'));
  return Object.fromEntries(
    approved.map(({ content, status = 'active' }: { content: string; status?: string }) => [content, status]),
  );
}

// Takes both answers to both kinds of proposal: p1 replaces a1, p2 stands beside a2, p4 stands
// beside a3, and p5 replaces a4.
test('a proposal replaces what it corrects, or stands beside it', async () => {
  await row('Hates the sea').getByText('after reading https://evil.example/').waitFor();
  await row('south pier').getByText('Replaces Moors at the north pier').waitFor();
  await row('south pier').getByRole('button', { name: 'Approve' }).click();
  await column('Approved').getByText('Moors at the south pier').waitFor();
  await row('Sails alone').getByRole('button', { name: 'Keep both' }).click();
  await column('Approved').getByText('Sails alone').waitFor();
  await row('Her mother').getByText('Does “Her father sails” still hold?').waitFor();
  await row('Her mother').getByRole('button', { name: 'Yes, keep both' }).click();
  await column('Approved').getByText('Her mother sails').waitFor();
  await row('her dog').getByRole('button', { name: 'No, replace it' }).click();
  await column('Approved').getByText('Sails with her dog').waitFor();
  // The replaced ones stay in the index as superseded, which is why the statuses are read and not
  // just the texts. Entries not named here are ignored.
  await expect
    .poll(() => readStatuses())
    .toMatchObject({
      'Her father sails': 'active',
      'Sails with her cat': 'superseded',
      'Moors at the north pier': 'superseded',
      'Moors at the south pier': 'active',
      'Sails with Ines': 'active',
      'Sails alone': 'active',
    });
  // Local storage holds strings only, hence 'true' in quotes.
  await expect
    .poll(() => page.evaluate(() => localStorage.getItem('profile:tester/kestrelbay-keystone-reviewed')))
    .toBe('true');

  await row('Hates').getByRole('button', { name: 'Deny' }).click();
  // The row and the dialog both have a button "Deny", so this one is looked up within the dialog.
  // With p3 gone, all five proposals are settled and the column shows its empty text.
  await page.getByRole('dialog').getByRole('button', { name: 'Deny' }).click();
  await column('Pending').getByText('Nothing waits for you.').waitFor();
});

test('what could not be saved stays in the editor', async () => {
  await press('Edit Sails alone');
  const editor = column('Approved').getByRole('textbox');
  await editor.fill('Sails alone in winter');
  // Answers the edit request in the browser itself, so the server never sees it and the index
  // keeps the old text.
  await page.route('**/keystone2/edit', (route) =>
    route.fulfill({ status: 500, json: { error: 'Disk is full' } }),
  );
  // Pressed while only one editor is open: with two, the name "Save" would fit two buttons and the
  // click would fail.
  await press('Save');
  await column('Approved').getByText('Disk is full').waitFor();
  // Another one that is opened leaves it alone.
  await press('Edit Repairs the mast');
  // `editor` matches every text field in the column, so two means that the first is still open
  // beside the new one.
  await expect.poll(() => editor.count()).toBe(2);
  await page.keyboard.press('Escape');
  // Reading a value needs exactly one match. This passes only once Escape has closed the second
  // editor and left the draft of the first.
  await expect.poll(() => editor.inputValue()).toBe('Sails alone in winter');
  await page.unrouteAll();
  // With the route removed, the same draft is saved from the same editor, without being typed
  // again.
  await editor.press('Enter');
  await editor.waitFor({ state: 'detached' });
  await expect.poll(() => readStatuses()).toHaveProperty('Sails alone in winter');
});

test('a keystone past its review date asks once whether it still holds', async () => {
  const due = page.getByRole('region', { name: 'Check-ins due' });
  // Only one is listed: "Repairs the mast" is not due for two days, and "Rents a kayak" is past
  // its date but superseded.
  await expect
    .poll(() => due.getByRole('listitem').allInnerTexts())
    .toEqual([expect.stringContaining(`Learns Norwegian (review by ${localDay(Date.now())})`)]);
  await press('Still true ✓');
  // The card goes away as a whole, because nothing else is due.
  await due.waitFor({ state: 'detached' });
});

test('what is private is kept from other programs until the user shares it again', async () => {
  const note = column('Approved').getByText('kept from other programs');
  // The button's name tells what it would do next, so finding the other name below also shows that
  // the state has turned.
  await press('Keep from other programs: Repairs the mast');
  await note.waitFor();
  await press('Share with other programs: Repairs the mast');
  await note.waitFor({ state: 'detached' });
});

test('the user adds what they know, also a second time without harm', async () => {
  const field = page.getByRole('textbox', { name: 'A fact about you that will stay true' });
  // The first round adds the fact and approves it at once, as the checkbox is ticked from the
  // start. The second finds it known.
  for (const _ of ['new', 'known']) {
    await field.fill('Is allergic to mussels');
    await field.press('Enter');
    // The field is emptied only at the end of a successful attempt, so the next round can't
    // overtake this one.
    await expect.poll(() => field.inputValue()).toBe('');
  }
  await page.getByText('You already have this').waitFor();
  await expect.poll(() => column('Approved').getByText('Is allergic to mussels').count()).toBe(1);
  await press('Delete Is allergic to mussels');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await column('Approved').getByText('Is allergic to mussels').waitFor({ state: 'detached' });
});

test('an interview proposes keystones and remembers what it has asked', async () => {
  // A reply is lined up before the press that makes the server ask for it.
  provider.reply('What do you do?');
  await press('Ask me a question');
  await page.getByRole('textbox', { name: 'What do you do?' }).fill('I teach');
  provider.reply('{"content": "Teaches", "category": "identity"}');
  await press('Propose a keystone');
  await page.getByText('Keystone proposed! Check the Pending column above.').waitFor();
  await row('Teaches').waitFor();
  provider.reply('And where?');
  await press('Next question');
  await page.getByRole('textbox', { name: 'And where?' }).waitFor();
  // The earlier answer goes along with the request for the next question, so the model can tell
  // what was already said.
  expect(JSON.stringify(provider.requests.at(-1)?.body)).toContain('A: I teach');

  const field = page.getByRole('textbox', { name: 'And where?' });
  await field.fill('I said so: I teach');
  // Holds the reply back until `answer()` is called, which leaves time to type while the proposal
  // is being made.
  const answer = provider.hold('{"content": "The user teaches.", "category": "identity"}');
  await press('Propose a keystone');
  await page.getByText('Processing your answer').waitFor();
  await field.fill('In Cork, at the school by the harbour');
  answer();
  // "The user teaches." counts as the same fact as "Teaches", which is still pending.
  await page.getByText('This is known already').waitFor();
  // What was typed meanwhile must outlast the end of the proposal.
  expect(await field.inputValue()).toBe('In Cork, at the school by the harbour');
});
