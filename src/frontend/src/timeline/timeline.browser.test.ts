/*
 * Drives the timeline in a real browser, against a test server and a fake model provider.
 * Proposals and a memory are written to the profile before the interface opens. The tests then
 * share one page and one profile and run in order, so what one leaves behind is there for the
 * next. Failures are staged by answering a route with an error, and `unrouteAll` lets requests
 * through to the server again. Answers of the model are given in advance with `reply`, or kept
 * back with `hold` until the test releases them.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface, openPage } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
// Done before the server starts, so that the addresses of the fake provider are in the environment
// from its beginning.
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const server = await startTestServer({
  settings: { anthropicApiKey: 'a', userDateOfBirth: '1980-05-04' },
});
/**
 * The proposals share one date, March 2019, and differ only in id, text and confidence; the marker
 * names expected further down build on that month.
 */
const proposal = (id: string, content: string, eventConfidence: number) => ({
  id,
  content,
  eventDate: '2019-03',
  eventPrecision: 'month',
  eventConfidence,
  rationale: 'Told so',
  sourceMemoryId: null,
  sourceMemoryContent: null,
  status: 'pending',
  createdAt: '2026-01-01T00:00:00.000Z',
});
await writeFile(
  join(server.profileDir, 'timeline-proposals.json'),
  JSON.stringify([
    proposal('p1', 'Bought a kayak', 0.699),
    proposal('p2', 'Sold the kayak', 0.7),
    proposal('p3', 'Learned to swim', 0.9),
  ]),
);
const memories = join(server.profileDir, 'memories', 'global');
await mkdir(memories, { recursive: true });
/**
 * Nine repetitions of 11 characters bring the content to 119 characters.
 */
const told = { id: 'm1', type: 'memo', content: `We moved to Bergen. ${'It rained. '.repeat(9)}` };
await writeFile(join(memories, '2026-01.jsonl'), `${JSON.stringify(told)}\n`);

const page = await openInterface({ shell: server.host.shell, url: server.url });
/**
 * Needed again after each reload and after a visit to Home, as the timeline has to be opened anew
 * from the menu.
 */
async function openTimeline(): Promise<void> {
  await page.getByRole('button', { name: 'Context', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Timeline' }).click();
}
await openTimeline();

/**
 * Letter case counts with `exact`: "Add Event" is the button of the screen, "Add event" the one
 * that saves in the dialog.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Without `exact` a part of the name is enough, so a text can be given with or without the date
 * that follows it.
 */
const marker = (name: string | RegExp) => page.getByRole('option', { name });
/**
 * A locator is resolved at each use, so this one means whichever dialog is open at that moment.
 */
const dialog = page.getByRole('dialog');
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
/**
 * Asks the server and not the page, so polling it shows that a change has really arrived there.
 */
const readEvents = async () => (await server.get('/timeline/events')).body.events;

test('an event is added, changed and deleted, and a refused change loses nothing', async () => {
  await page.getByText('Life axis starts May 4, 1980').waitFor();
  await page.getByText('Your life as a timeline').waitFor();
  await button('Add Event').click();
  // Typed without a click on a field, so the dialog has to put the focus into the content by
  // itself.
  await page.keyboard.type('Moved to Oslo');
  await dialog.getByText('month').click();
  await field('Year').fill('1994');
  // A year alone does not satisfy the month precision; the button has to wait for the month.
  await expect.poll(() => button('Add event').isDisabled()).toBe(true);
  await field('Month').fill('8');
  // Refuses the first attempt. The button is then pressed again without filling anything in, so
  // the dialog must have stayed open with its input.
  await page.route('**/api/timeline/events', (route) =>
    route.fulfill({ status: 500, json: { error: 'The disk is full' } }),
  );
  await button('Add event').click();
  await page.getByText('Save failed: The disk is full').waitFor();
  await page.unrouteAll();
  await button('Add event').click();
  await marker('Moved to Oslo, August 1994').click();

  await button('Edit').click();
  await dialog.getByText('year', { exact: true }).click();
  await button('Save changes').click();
  // Here "text" is the SVG element, so the click lands on the label in the drawing and not on the
  // option that `marker` finds.
  await page.locator('text', { hasText: 'Moved to Oslo' }).click();
  // Going from month to year precision has to shorten the date too: August 1994 becomes "1994".
  await expect.poll(() => readEvents()).toMatchObject([{ eventDate: '1994', eventPrecision: 'year' }]);

  await page.route('**/api/timeline/events/*', (route) =>
    route.fulfill({ status: 500, json: { error: 'The disk is full' } }),
  );
  // The card's button only opens the question; the one inside the dialog deletes. After the
  // refusal the dialog must still be there for the second try.
  await button('Delete').click();
  await dialog.getByRole('button', { name: 'Delete' }).click();
  await dialog.getByText('The disk is full').waitFor();
  await page.unrouteAll();
  await dialog.getByRole('button', { name: 'Delete' }).click();
  await page.getByText('Event deleted').waitFor();
  await page.getByText('Your life as a timeline').waitFor();
  // The next test compares the list with exactly one event, so this one has to leave it empty.
  await expect.poll(() => readEvents()).toEqual([]);
});

test('an event that was changed in another window meanwhile can still be changed and deleted', async () => {
  const sent = { content: 'Planted a quince', eventDate: '2001', eventPrecision: 'year' };
  // Created past the interface; the marker must appear without a reload.
  const { event } = (await server.post('/timeline/events', sent)).body;
  await marker('Planted a quince').click();
  await button('Edit').click();
  const elsewhere = { content: 'Planted a pear' };
  // Changes the event while its dialog is open in the page, as another window would.
  const changed = (await server.patch(`/timeline/events/${event.id}`, elsewhere)).body.event;
  // Waits until the open dialog has taken over the other text; filling the field earlier could mix
  // up the two changes.
  await expect.poll(() => field('Content').inputValue()).toBe('Planted a pear');
  await field('Content').fill('Planted two quinces');
  await button('Save changes').click();
  await expect.poll(() => readEvents()).toMatchObject([{ content: 'Planted two quinces' }]);

  await marker('Planted two quinces').click();
  await button('Delete').click();
  await dialog.getByText('Planted two quinces').waitFor();
  const [{ id }] = await readEvents();
  // Saving from the dialog has given the event another id, so an id from before a change cannot be
  // relied on afterwards.
  expect(id).not.toBe(changed.id);
  // Comes between the question and its confirmation: the deletion must still reach the event
  // although it has changed since the question was asked.
  await server.patch(`/timeline/events/${id}`, { eventDate: '2002' });
  await dialog.getByRole('button', { name: 'Delete' }).click();
  await expect.poll(() => readEvents()).toEqual([]);
});

test('proposals reach the timeline as the user wants them, and stay when a decision fails', async () => {
  await button('3 proposals ready').click();
  const panel = page.getByRole('dialog', { name: /^Review/ });
  const kayak = panel.getByRole('region', { name: 'Bought a kayak' });
  await page.route('**/api/timeline/proposals/*/reject', (route) =>
    route.fulfill({ status: 500, json: { error: 'The file is locked' } }),
  );
  await kayak.getByRole('button', { name: 'Reject' }).click();
  await page.getByText('The file is locked').waitFor();
  await page.unrouteAll();

  // Works only if the refused rejection has left the proposal in the panel.
  await kayak.getByRole('button', { name: 'Edit' }).click();
  await field('Event').fill('Bought a red kayak');
  await panel.getByText('day', { exact: true }).click();
  await field('Day').fill('7');
  await panel.getByRole('button', { name: 'Save & Accept' }).click();
  await marker('Bought a red kayak, March 7, 2019').waitFor();

  // The first kayak has already been accepted on its own, so the two are those with 0.7 and 0.9.
  // The former lies exactly on the limit and has to count.
  await panel.getByRole('button', { name: 'Accept 2 high-confidence (≥70%)' }).click();
  await page.getByText('Accepted 2 proposals').waitFor();
  await marker('Learned to swim, March 2019').waitFor();
  // Once the last proposal is decided, the panel must close without a click.
  await expect.poll(() => panel.count()).toBe(0);
});

test('an interview makes an event of an answer and goes on', async () => {
  await button('Interview').click();
  // Set before the click that causes the request, so the answer is ready when the server asks for
  // it.
  provider.reply('Where did you learn to sail?');
  await button('Ask first question').click();
  await page.getByText('Where did you learn to sail?').waitFor();
  await expect.poll(() => button('Submit').isDisabled()).toBe(true);
  await page.keyboard.type('I think it was on the fjord in 1999');
  // The year is taken from the sentence while it is being typed.
  await expect.poll(() => field('Year').inputValue()).toBe('1999');
  // A year entered by hand must hold against the text: the answer is rewritten to name 1998, and
  // the event still has to be dated 2001.
  await field('Year').fill('2001');
  await field('Your answer').fill('I think it was on the fjord, or in 1998');
  // Carries no date, so the year shown next can only come from the field.
  provider.reply('{"content":"Learned to sail on the fjord"}');
  await button('Submit').click();
  await page.getByText('2001 · Year precision').waitFor();
  provider.reply('Who taught you?');
  await button('Add & continue').click();
  await page.getByText('Who taught you?').waitFor();
  await page.getByText('Timeline interview · 1 answered').waitFor();
  await marker('Learned to sail on the fjord, 2001').waitFor();
  // The latest request is the one for the follow-up question, and it must contain the answer given
  // before.
  expect(JSON.stringify(provider.requests.at(-1)?.body)).toContain('I think it was on the fjord');
  await page.keyboard.press('Escape');
});

test('a full scan runs beside the work of the user, who finds it on return', async () => {
  // Keeps the model's answer back, so the scan is certainly still running while the test leaves
  // the timeline and returns. The empty list means that no events are found.
  const goOn = provider.hold('[]');
  await button('Scan for Events').click();
  await dialog.getByText('Full scan', { exact: true }).click();
  await button('Start full scan').click();
  // A trial click checks that the button could be pressed, without pressing it. A full scan is not
  // awaited, so no overlay may cover the screen.
  await button('Add Event').click({ trial: true });
  await button('Home').click();
  await openTimeline();
  // The view was left and opened again, so its local state is new; the running scan has to be
  // picked up all the same.
  await button('Stop Full scan — analyzing all memories...').waitFor();
  goOn();
  await page.getByRole('dialog', { name: 'Full scan finished' }).waitFor();
  await page.keyboard.press('Escape');
});

test('a document and a scan lead to proposals', async () => {
  // The notices of the others stay for as long as a test runs, and leave no room.
  await page.reload();
  await openTimeline();
  await button('Upload').click();
  const chooser = page.locator('input[type=file]');
  await chooser.setInputFiles({ name: 'cv.rtf', mimeType: 'text/rtf', buffer: Buffer.from('x') });
  await page.getByText('Unsupported file type. Use PDF, DOCX, TXT, or MD.').waitFor();
  const found = { content: 'Built a boat', eventDate: '2005', eventPrecision: 'year', eventConfidence: 0.9 };
  // The one event that the model finds in the document; it becomes the single proposal in the
  // toast and in the title of the panel.
  provider.reply(JSON.stringify([found]));
  const text = Buffer.from('In 2005 I built a boat in Hull, which sails to this day.');
  await chooser.setInputFiles({ name: 'cv.md', mimeType: 'text/markdown', buffer: text });
  await button('Extract events').click();
  await page.getByText('Extracted 1 proposal from cv.md').waitFor();
  await page.getByRole('dialog', { name: 'Review 1 proposal' }).waitFor();
  await button('Interview').click();
  // The panel with the proposals was open just before, and the interview must not end up beneath
  // it.
  await button('Ask first question').click({ trial: true });
  await page.keyboard.press('Escape');

  const content = `We sailed to Shetland. ${'It was windy. '.repeat(9)}`;
  await server.post('/claude-chat', { messages: [{ role: 'user', content }] });
  // Held until the overlay has been seen. Only a quick scan is awaited and shows it, and an
  // immediate answer could end the scan first.
  const goOn = provider.hold('[]');
  await button('Scan for Events').click();
  await button('Start quick scan').click();
  await page.getByRole('status', { name: 'Scanning memories for chronological events' }).waitFor();
  goOn();
  await page.getByRole('dialog', { name: 'Quick scan finished' }).waitFor();
  await page.keyboard.press('Escape');
});

test('the exported page shows the chosen events by itself, whatever their texts hold', async () => {
  const add = (content: string, eventDate: string, fields = {}) =>
    server.post('/timeline/events', { content, eventDate, eventPrecision: 'day', ...fields });
  // Joins three awkward inputs in one event: a text that closes a script element, a day that does
  // not exist, and a link without a scheme.
  await add('Wrote </script><b>bold</b>', '2010-02-31', { referenceUrl: 'www.example.org/a' });
  await add('A secret', '2011-01-01');
  const { id } = (await add('An illness', '2012-01-01')).body.event;
  const { keystone } = (await server.post(`/timeline/events/${id}/promote`, {})).body;
  // High sensitivity is what takes the illness out of the preselection in the export dialog.
  await server.post('/keystone2/edit', { id: keystone.id, sensitivity: 'high' });
  await page.reload();
  await openTimeline();
  await marker(/A secret/).waitFor();
  await button('Export').click();
  await expect.poll(() => dialog.getByLabel('An illness').isChecked()).toBe(false);
  // Now one event is left out by default and one by hand, and neither may turn up in the file.
  await dialog.getByLabel('A secret').uncheck();
  // The wait starts together with the click; begun afterwards, it could miss the download.
  const [download] = await Promise.all([page.waitForEvent('download'), button('.html').click()]);
  expect(download.suggestedFilename()).toBe('timeline.html');
  const file = join(server.host.dataRoot, 'timeline.html');
  await download.saveAs(file);
  const source = await readFile(file, 'utf8');
  // Searches the source instead of the drawn page, so an event that is merely hidden would be
  // noticed too.
  expect(source).not.toMatch(/secret|illness/);

  const outside = await openPage();
  await outside.setContent(source);
  const dots = outside.locator('.tl-hit');
  // The events of earlier tests are exported as well, hence the count from the server, less the
  // two that were left out.
  await expect.poll(() => dots.count()).toBe((await readEvents()).length - 2);
  // Dots and data have the same order, so an index found in the data also picks the dot.
  const index = await findDot('Wrote');
  const card = outside.locator('#tl-card');
  await dots.nth(index).click();
  // The impossible day is shown as given and not moved into March, the markup appears as plain
  // text, and of the link only the site remains.
  await expect
    .poll(() => card.innerText())
    .toMatch(/February 31, 2010\s+Wrote <\/script><b>bold<\/b>\s+example\.org ↗/);

  const drag = async (distance: number) => {
    // Measured anew for each drag, since the one before may have moved the dot.
    const { x, y } = (await dots.nth(index).boundingBox())!;
    await outside.mouse.move(x + 5, y + 5);
    await outside.mouse.down();
    await outside.mouse.move(x + 5 + distance, y + 5);
    await outside.mouse.up();
  };
  await card.getByRole('button', { name: 'Close' }).click();
  // A move of 8 pixels counts as dragging and opens nothing, while 3 pixels still pass for a
  // click, so a slightly unsteady hand can open the card.
  await drag(8);
  await expect.poll(() => card.isVisible()).toBe(false);
  await drag(3);
  await expect.poll(() => card.isVisible()).toBe(true);
  await outside.keyboard.press('Escape');
  await expect.poll(() => card.isVisible()).toBe(false);
  await dots.nth(index).press('Enter');
  await expect.poll(() => card.isVisible()).toBe(true);

  async function findDot(text: string): Promise<number> {
    // Reads the JSON that the exported page carries along, whose events are the ones it draws.
    const island = await outside.locator('#tl-data').textContent();
    return JSON.parse(island!).events.findIndex(({ content }: { content: string }) =>
      content.startsWith(text),
    );
  }
});

test('a busy time is a column that leads to its months, and the list goes along', async () => {
  // Spreads 216 events evenly, 18 to a month on the days 1 to 18. Index 206, for example, gives
  // month 206 % 12 + 1 = 3 and day 17 + 1 = 18, the March 18 looked for below.
  for (let index = 0; index < 216; index++) {
    const [month, day] = [(index % 12) + 1, Math.floor(index / 12) + 1].map((part) =>
      `${part}`.padStart(2, '0'),
    );
    const eventDate = `2015-${month}-${day}`;
    await server.post('/timeline/events', { content: `Rowed ${index}`, eventDate, eventPrecision: 'day' });
  }
  await page.reload();
  await openTimeline();
  // Outer groups contain the title as well. In document order the innermost comes last, and that
  // is the column itself.
  const column = (name: RegExp) =>
    page.locator('svg g', { has: page.locator('title', { hasText: name }) }).last();
  await column(/^2015: 216 events$/).click();
  const rowed = page.getByRole('button', { name: /March 18, 2015/ });
  // At the level of the year only columns are drawn; the single events of March must appear after
  // its own column has been opened.
  await expect.poll(() => rowed.count()).toBe(0);
  await column(/^Mar: 18 events$/).click();
  await rowed.waitFor();
  // The button above belongs to the drawing, this option to the list; both have to show the same
  // stretch of time.
  await marker(/March 18, 2015/).waitFor();
});

test('the date of birth is asked for, however late the settings come', async () => {
  await server.post('/settings', { userDateOfBirth: null });
  // The executor of a promise runs at once, so this is assigned before use; TypeScript cannot see
  // that, hence the `!`.
  let goOn!: () => void;
  const held = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  // Stops the settings until `goOn` is called, then passes the request on to the server unchanged.
  await page.route('**/api/settings', async (route) => {
    await held;
    await route.fallback();
  });
  await page.reload();
  // Waiting begins before the timeline opens, or the response could go by unnoticed.
  const listing = page.waitForResponse('**/api/timeline/events');
  await openTimeline();
  // Only when the listing has fully arrived are the settings released. This forces the order in
  // which the prompt has to be decided late.
  await (await listing).finished();
  goOn();
  await page.getByText('Your date of birth anchors the left edge of the timeline. Optional.').waitFor();
});
