/*
 * Drives the ideas screen in a real browser against a test server whose proposals are written to
 * disk beforehand. The tests share one server and one page and depend on their order: the first
 * turns a proposal into an idea, and the last marks that idea as built and deletes it. None of
 * them can be run alone with the same result, except where it needs nothing from the one before.
 */
import { mkdir, rmdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
/**
 * The proposals differ in id and summary alone. The confidence of 0.875 is 87.5%, which the screen
 * rounds to the 88% awaited below.
 */
const proposal = (id: string, summary: string) => ({
  id,
  summary,
  reasoning: 'You live by the sea.',
  theme: 'project',
  confidence: 0.875,
  generatedBy: 'processing',
  modelId: 'small',
  proposedAt: '2026-01-01T00:00:00.000Z',
});
await writeFile(
  join(server.profileDir, 'proposal-miner-proposals.json'),
  JSON.stringify([
    proposal('prop_1', 'Tide clock'),
    proposal('prop_2', 'Song book'),
    proposal('prop_3', 'Raft'),
  ]),
);

const page = await openInterface({ shell: server.host.shell, url: server.url });
await page.getByRole('button', { name: 'Tasks', exact: true }).click();
await page.getByRole('menuitem', { name: 'Ideas' }).click();
/**
 * A name given as a string matches part of a label and ignores case, so a short name must not fit
 * two buttons at once.
 */
const press = (name: string) => page.getByRole('button', { name }).click();
const proposals = page.getByRole('list', { name: 'Proposals' });
const ideas = page.getByRole('list', { name: 'Ideas' });

test('the user decides on each proposal, alone or with others', async () => {
  await page.getByRole('tab', { name: 'Seed Ideas' }).click();
  await press('Review 3 pending proposals →');
  // All three proposals carry these words, and waiting on a locator with several matches would
  // fail without `first`.
  await proposals.getByText('via processing model (small)').first().waitFor();
  await proposals.getByText('88% confidence').first().waitFor();

  await proposals.getByRole('checkbox', { name: 'Select Tide clock' }).check();
  const raft = proposals.getByRole('listitem').filter({ hasText: 'Raft' });
  await raft.getByRole('button', { name: 'Dismiss' }).click();
  await raft.waitFor({ state: 'detached' });
  // Where nothing can be stored, the proposal stays, and so does its tick.
  const ideasFile = join(server.profileDir, 'ideas.json');
  // A directory in the file's place makes storing fail. `rmdir` takes away only an empty
  // directory, so it also shows that nothing was left inside.
  await mkdir(ideasFile);
  await press('Approve 1');
  await page.getByText('Save failed: 1 of 1 could not be added to your ideas.').waitFor();
  await rmdir(ideasFile);
  await press('Approve 1');
  await ideas.getByText('Tide clock').waitFor();
  await ideas.getByText('Why this fits: You live by the sea.').waitFor();
  // Of three proposals, Raft was dismissed and Tide clock approved, which leaves Song book.
  await page.getByText('1 proposal to review').waitFor();
  // The array must match in length too, so the failed first try may not have left a second idea.
  expect((await server.get('/ideas')).body.ideas).toMatchObject([
    { summary: 'Tide clock', source: 'proposed' },
  ]);
});

test('a scan tells why it has found nothing', async () => {
  await page.getByRole('tab', { name: 'Mine History' }).click();
  // The tab has nearly the same name but another role, so this hits the button.
  await press('Mine history');
  await page.getByText('No matching conversations found.').waitFor();
});

test('what was built leaves the open ideas', async () => {
  await press('Mark built — you actually did this');
  await page.getByText('No open ideas yet. Capture one above, or mine your history.').waitFor();
  await page.getByRole('radiogroup', { name: 'Status:' }).getByText('Built').click();
  await ideas.getByText('Tide clock').waitFor();
  await press('Delete permanently');
  // Searched within the dialog, since "Delete" would also match the row's "Delete permanently".
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('No ideas in this view.').waitFor();
});
