/*
 * Drives the Background Tasks screen in a browser against a test server with its own profile
 * folder. The memories are written first, then one page is opened, and the tests share both the
 * page and the server, so what one of them changes is still there for the next. Where a test needs
 * a state that the server would not give by itself, it replaces single answers by routes and
 * removes these again. Many checks ask the server directly, to compare what it holds with what the
 * screen shows.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer({ settings: { googleApiKey: 'AIza-test' } });
const folder = join(server.profileDir, 'memories', 'global');
await mkdir(folder, { recursive: true });
/**
 * Each memory is one line of JSON with its own line break, so the results can be joined into one
 * file as they are. What is given in `more` comes last and would win over the defaults.
 */
const memory = (id: string, more: object) =>
  `${JSON.stringify({ id, type: 'conversation', content: `About the boat, part ${id}`, ...more })}\n`;
// Of these two, m2 is tagged as archived. The digest test below counts on that: it expects 1
// memory still to be summed up, not 2.
await writeFile(
  join(folder, '2026-01.jsonl'),
  memory('m1', { timestamp: '2026-01-05T12:00:00Z', tags: [] }) +
    memory('m2', { timestamp: '2026-01-06T12:00:00Z', tags: ['dream:archived', 'dream:reason:duplicate'] }),
);

const page = await openInterface({ shell: server.host.shell, url: server.url });
/**
 * This is a function because the last test reloads the page and has to find its way back to the
 * screen.
 */
const openScreen = async () => {
  await page.getByRole('button', { name: 'Tasks', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Background' }).click();
};
/**
 * Without `exact`, a name would also match as a part of a longer one.
 */
const section = (name: string) => page.getByRole('region', { name, exact: true });
/**
 * Here a part of the text is enough, as a row holds its status and times besides the name.
 */
const listed = (list: string, name: string) =>
  page.getByRole('list', { name: list }).getByRole('listitem').filter({ hasText: name });
await openScreen();

test('a job that is started by hand is followed to its end', async () => {
  await section('Memory Digest').getByRole('button', { name: 'Advanced options' }).click();
  await section('Memory Digest').getByRole('button', { name: 'Preview' }).click();
  await section('Memory Digest').getByText('Still to be summed up: 1 memory.').waitFor();
  const preview = listed('What was done this week', 'Memory Digest (Preview)');
  await preview.getByText('Done', { exact: true }).waitFor();
  await preview.getByText(/^took /).waitFor();
  // One press must be enough to see the log: EndedJob has the steps open from the start where a
  // job leads to no place.
  await preview.getByRole('button').click();
  await preview.getByText('Starting consolidation dry-run...').waitFor();
});

test('a rebuild of the whole index begins only after a yes', async () => {
  const connections = section('Smart Connections');
  await connections.getByRole('button', { name: 'Advanced options' }).click();
  await connections.getByLabel('Force full re-embed').check();
  await connections.getByRole('button', { name: 'Rebuild the index' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  // The server is asked for its own list, so a job that the screen had not shown yet would be
  // found too.
  const { jobs } = (await server.get('/jobs')).body;
  expect(jobs.map(({ type }: { type: string }) => type)).not.toContain('embed-index');
});

test('work that asks a paid model a thousand times names the number, and begins only after a yes', async () => {
  // The two numbers differ so that the test notices if the question names the wrong one. 1045 is
  // also far above the 25 that pass without asking.
  const requests = { nextRun: 1045, all: 9000 };
  await page.route('**/api/jobs/consolidation/pending*', (route) =>
    route.fulfill({ json: { pending: [], requests } }),
  );
  // Both buttons have to ask the same question.
  for (const name of ['Run now: Memory Digest', 'Begin tonight’s work']) {
    await page.getByRole('button', { name }).click();
    const question = page.getByRole('dialog', { name: 'Start about 1,045 requests?' });
    await question.getByRole('button', { name: 'Cancel' }).click();
    // The next round looks for a dialog of the same name, so this one must be gone first, or it
    // could be taken for the new one.
    await question.waitFor({ state: 'detached' });
  }
  // Waiting lets route handlers that are still at work finish before the next test gets real
  // answers.
  await page.unrouteAll({ behavior: 'wait' });
  const { jobs } = (await server.get('/jobs')).body;
  expect(jobs.map(({ type }: { type: string }) => type)).not.toContain('consolidation-write');
});

test('background work spends nothing until the user allows it', async () => {
  const flag = () =>
    page.evaluate(() => localStorage.getItem('profile:tester/kestrelbay-background-processing-chosen'));
  // A key that was never stored reads as null, so this tells "not chosen yet" from a stored no.
  await expect.poll(() => flag()).toBe(null);
  await page.getByText('Background processing is waiting on you').waitFor();
  await page.getByRole('button', { name: 'Allow cloud processing' }).click();
  await page.getByText('Background processing is waiting on you').waitFor({ state: 'detached' });
  // The choice has to arrive in two places: on the server, and as a flag in the browser's storage.
  expect((await server.get('/settings/background-cloud-consent')).body.enabled).toBe(true);
  await expect.poll(() => flag()).toBe('true');
});

test('a switch shows what holds on the server, also when a change has failed', async () => {
  const purge = section('Archive').getByRole('switch', { name: 'Delete old ones for good' });
  await purge.click();
  await expect.poll(async () => (await server.get('/settings/archived-purge')).body.enabled).toBe(true);
  // Only saving fails. Reading still reaches the server, so the switch can learn what is really
  // stored.
  await page.route('**/api/settings/archived-purge', (route) =>
    route.request().method() === 'POST'
      ? route.fulfill({ status: 500, json: { error: 'The disk is full' } })
      : route.continue(),
  );
  await purge.click();
  await page.getByText('This was not saved: The disk is full').waitFor();
  // The failed press would have turned the switch off. The server still holds true, so it has to
  // stand at on again.
  await expect.poll(() => purge.isChecked()).toBe(true);
  await page.unrouteAll();

  // Listening begins only now, so the presses on the switch above are not among what is collected.
  const sent: unknown[] = [];
  page.on('request', (request) => {
    if (request.method() === 'POST' && /archived-/.test(request.url())) sent.push(request.postDataJSON());
  });
  const days = section('Archive').getByLabel('Days in the archive');
  // Emptying the field and typing 1 on the way to 12 must send nothing; only Enter saves. Any
  // request in between would show up in the list compared at the end.
  await days.fill('');
  await days.pressSequentially('12');
  await days.press('Enter');
  await expect.poll(async () => (await server.get('/settings/archived-purge')).body.retentionDays).toBe(12);
  await section('Archive').getByRole('button', { name: 'Preview' }).click();
  await page.getByText('0 memories would be deleted now.').waitFor();
  // Exactly two requests, in this order: the saved number of days, then a preview that carries the
  // same number and is marked as a dry run.
  expect(sent).toEqual([{ retentionDays: 12 }, { dryRun: true, retentionDays: 12 }]);
});

test('topics are looked for on a press, and by itself only for those who want it', async () => {
  const topics = section('Topics');
  await topics.getByRole('button', { name: 'Run now' }).click();
  await topics.getByText('No memory can be compared yet, and 50 are needed.').waitFor();
  await topics.getByRole('button', { name: 'Advanced options' }).click();
  await topics.getByRole('switch', { name: 'Find new ones by itself' }).click();
  await topics.getByLabel('Days between two runs').fill('7');
  await topics.getByLabel('Days between two runs').press('Enter');
  // Only these two settings are compared; the answer may hold more.
  await expect
    .poll(async () => (await server.get('/distillation/settings')).body)
    .toMatchObject({ enabled: true, intervalDays: 7 });
});

test('an import can be cancelled, but not paused', async () => {
  const running = {
    id: 'job_1',
    type: 'import-claude',
    status: 'running',
    progress: 40,
    createdAt: new Date().toISOString(),
  };
  // The pattern ends at the list itself, so requests to longer paths, such as the one to cancel,
  // are not answered by it.
  await page.route('**/api/jobs', (route) => route.fulfill({ json: { jobs: [running] } }));
  const row = listed('At work now', 'Claude Import');
  await row.getByRole('button', { name: 'Cancel' }).waitFor();
  await row.getByText('Running', { exact: true }).waitFor();
  // In its first second a job is "just started", so this waits until at least one second has
  // passed.
  await row.getByText(/^started .* ago$/).waitFor();
  // What works is open by itself.
  await row.getByText('No log entries yet…').waitFor();
  // This comes after the row is known to be drawn. Before that, a missing button would prove
  // nothing.
  await expect.poll(() => row.getByRole('button', { name: 'Pause' }).count()).toBe(0);
  // Waiting begins before the press, as a quick request could otherwise be over before anybody
  // looks for it.
  const cancelled = page.waitForRequest('**/api/jobs/job_1/cancel');
  await row.getByRole('button', { name: 'Cancel' }).click();
  expect((await cancelled).method()).toBe('POST');
  await page.unrouteAll({ behavior: 'wait' });
});

test('the long reason of a failure makes no card wider than the screen, and is told once', async () => {
  const error = 'The model is out of reach. '.repeat(20);
  // Both entries get the same type and error, so isNews keeps only the first of them, job_2.
  const failed = { type: 'embed-index', status: 'failed', error, finishedAt: '2026-01-01', durationMs: 1 };
  const entries = [
    { ...failed, id: 'job_2' },
    { ...failed, id: 'job_1' },
  ];
  await page.route('**/api/jobs/history*', (route) => route.fulfill({ json: { entries, days: 7 } }));
  await page.setViewportSize({ width: 900, height: 700 });
  // The page has already loaded its history. Only a reload makes it ask again and get the replaced
  // answer.
  await page.reload();
  await openScreen();
  await section('Smart Connections').getByText('The model is out of reach.').waitFor();
  await expect.poll(() => listed('What was done this week', 'Smart Connections').count()).toBe(1);
  // The text may stand beside the button of the card, but not a second time in the row of the
  // history.
  await expect.poll(() => page.getByText('The model is out of reach.').count()).toBe(1);
  const main = page.getByRole('main');
  // Content that is too wide makes scrollWidth larger than clientWidth, so a difference of 0 means
  // that nothing sticks out sideways.
  await expect.poll(() => main.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  await page.unrouteAll({ behavior: 'wait' });
});
