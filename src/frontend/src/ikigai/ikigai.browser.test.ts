/*
 * Drives the interface in a browser against a test server and a fake model provider. The tests
 * share one page and one server, and each goes on from what the one before has left: "The open
 * sea" is drawn, renamed to "The sea" and joined by "Old wood", then removed and taken back, and
 * at last the sentence in the middle is rewritten. They depend on this order, so none can be moved
 * or run alone.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
// The addresses are set before the server starts, so that they are in place whenever it reads
// them.
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
/**
 * Only OpenAI has a key, while `useDrawingProvider` starts from `anthropic`. The drawing therefore
 * reaches the fake only if the choice falls back to a provider on offer.
 */
const server = await startTestServer({ settings: { openaiApiKey: 'a' } });
const page = await openInterface({ shell: server.host.shell, url: server.url });
/**
 * A string has to match the whole name, so `What you love 1 entry` checks the count too.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

/**
 * Prepares the answer of the fake model, wrapped in a fenced JSON block. Call it before pressing
 * the button that draws.
 */
function draw(text: string, statement: string): void {
  const drawn = { love: [{ text, evidence: ['K1'] }], center: { statement, evidence: [] } };
  provider.reply(`\`\`\`json\n${JSON.stringify(drawn)}\n\`\`\``, { to: 'openai' });
}

// No reply is prepared for the first press: with nothing known yet, an alert is expected, and the
// button has to remain for a second try.
test('the ikigai is drawn by the provider that has a key, once enough is known', async () => {
  await button('Context').click();
  await page.getByRole('menuitem', { name: 'Ikigai' }).click();
  await button('Draw my ikigai').click();
  await page.getByRole('alert').waitFor();
  await button('Draw my ikigai').waitFor();

  // Each fact is proposed and then approved; these three are the "3 keystones" in the caption
  // further down.
  for (const content of ['Loves the open sea', 'Repairs old boats', 'Teaches children to sail']) {
    const { added } = (await server.post('/keystone2/propose', { content })).body;
    await server.post('/keystone2/approve', { id: added.id });
  }
  draw('The open sea', 'You bring people to the sea.');
  await button('Draw my ikigai').click();
  await page.getByText('“You bring people to the sea.”').waitFor();
  // The caption names no notes, because `describeOrigin` leaves them out when there are none.
  await page.getByText(/^v1 · drawn from 3 keystones \+ 0 observations · \w+ \d+, \d{4} · by /).waitFor();
  await button('What it rests on: 1').click();
  await page.getByRole('list', { name: 'What it rests on' }).getByRole('button').waitFor();
  await expect.poll(() => page.getByRole('alert').count()).toBe(0);
});

// Covers both fields, the one for a new entry and the one for an existing entry, each with an
// error of its own.
test('what could not be saved stays in its field, and the reason above', async () => {
  await button('What you love 1 entry').click();
  // The route reads `error` when a request arrives, so assigning a new text later changes the next
  // answer without another route.
  let error = 'The disk is full';
  await page.route('**/api/ikigai/update', (route) => route.fulfill({ status: 500, json: { error } }));
  const newEntry = page.getByRole('textbox', { name: 'New entry' });
  await newEntry.fill('Old wood');
  await newEntry.press('Enter');
  await page.getByText('The disk is full').waitFor();
  await expect.poll(() => newEntry.inputValue()).toBe('Old wood');

  await button('Edit The open sea').click();
  const entry = page.getByRole('textbox', { name: 'Entry', exact: true });
  await entry.fill('The sea');
  error = 'The disk is still full';
  await entry.press('Enter');
  await page.getByText(error).waitFor();
  // Clicking the heading takes the focus out of the field, which must not discard the text that
  // could not be saved.
  await page.getByRole('heading', { name: 'Ikigai', level: 1 }).click();
  await expect.poll(() => entry.inputValue()).toBe('The sea');

  // With the route gone, Enter alone has to be enough: neither text is typed again. The Unlock
  // button shows that an edited entry is locked.
  await page.unrouteAll();
  await entry.press('Enter');
  await button('Unlock The sea').waitFor();
  await newEntry.press('Enter');
  await button('What you love 2 entries').waitFor();
});

// Two kinds of undo share the label "Take back": one for a removed entry, one for a whole drawing.
// The second is offered because this drawing is at least version 2.
test('a removed entry and a replaced drawing come back', async () => {
  await button('Remove The sea').click();
  await button('What you love 1 entry').waitFor();
  await button('Take back').click();
  await button('What you love 2 entries').waitFor();

  draw('Fog', 'You wait for the fog to lift.');
  await button('Regenerate').click();
  // `exact` is needed because the notice about the changes quotes a sentence too, after "In the
  // middle stood:".
  await page.getByText('“You wait for the fog to lift.”', { exact: true }).waitFor();
  await page.getByText('New: 1 entry, marked below.').waitFor();
  await page.getByText('In the middle stood: “You bring people to the sea.”').waitFor();
  await button('Take back').click();
  await page.getByText('“You bring people to the sea.”', { exact: true }).waitFor();
  // The restored document equals the one kept before the drawing, so the comparison finds nothing
  // new to mark.
  await expect.poll(() => page.getByText('marked below').count()).toBe(0);
});

test('the sentence in the middle becomes a guiding star in the own words of the user', async () => {
  await button('Edit You bring people to the sea.').click();
  await page.getByRole('textbox', { name: 'Statement' }).fill('I sail.');
  await page.keyboard.press('Enter');
  await page.getByText('“I sail.”').waitFor();
  await page.getByText('in your own words').waitFor();
  await button('Guiding star off').click();
  await page.getByRole('img', { name: 'guiding star' }).waitFor();
  // Asks the server itself, so that the test proves the change was stored and not merely shown.
  expect((await server.get('/ikigai')).body.doc).toMatchObject({
    guidingStar: true,
    center: { statement: 'I sail.' },
  });
});
