/*
 * Drives the profile screens in a browser against a test server, while a fake provider answers in
 * place of a model. One server, one page and one stored profile serve all the tests, so they must
 * run in order: each goes on from the screen and the data that the one before has left. Clicks and
 * keys go through the page, whereas calls on `server` go past it and so stand for changes from
 * elsewhere. What is stored is read back from the server, so that a text on the screen is not
 * taken for a saved one.
 */
import { text } from 'node:stream/consumers';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
beforeEach(provider.reset);
// Comes before the server starts, so that what it reads from the environment then already points
// to the fake provider.
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const server = await startTestServer({ settings: { anthropicApiKey: 'a' } });
const page = await openInterface({ shell: server.host.shell, url: server.url });
/**
 * The exact name tells a filled field from an empty one: "Profession: Cook" does not match
 * `button('Profession')`, which finds the field only while it has no value.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const readProfile = async () => (await server.get('/profile')).body.kestrelbAY_profile;
/**
 * Sends a whole document. Callers spread the stored profile into it first, so that the fields they
 * do not mean to change go along.
 */
const saveProfile = (profile: JsonRecord) => server.post('/profile', { kestrelbAY_profile: profile });

test('the profile begins with what was said at set-up, and no longer says what is cleared in it', async () => {
  await server.post('/user-profile', { name: 'Ada', profession: 'Cook' });
  await button('Home').click();
  await page.getByRole('button', { name: 'Set up your profile' }).click();
  await button('Generate Context Profile').waitFor();
  await button('Name: Ada').waitFor();
  await button('Profession: Cook').click();
  await page.getByRole('textbox', { name: 'Profession' }).fill('');
  await page.keyboard.press('Enter');
  await page.getByText('Profile saved.').waitFor();
  await button('Profession').waitFor();
  // Clearing the field in the profile reaches the set-up answers, too: the profession is blank
  // there, while the name stays.
  expect((await server.get('/user-profile')).body).toEqual({ name: 'Ada', profession: '' });
});

test('a model with a key writes the profile, and a failure stands at the step where it happened', async () => {
  await button('Home').click();
  await page.getByRole('button', { name: 'Set up your profile' }).click();
  await page.getByRole('heading', { name: 'Context Profile Generator' }).waitFor();
  // Gives the generator something to read. The raw data packet at the end of this test must
  // contain it.
  await server.post('/timeline/events', {
    content: 'Learned to sail',
    eventDate: '2020',
    eventPrecision: 'year',
  });
  provider.fail(401, 'Invalid API key');
  await button('Generate Context Profile').click();
  // Looks within one step of the list, so that the same message elsewhere on the page would not
  // pass.
  const analysis = page.getByRole('listitem').filter({ hasText: 'AI Analysis' });
  await analysis.getByText(/Invalid API key/).waitFor();

  // One run takes three answers, in this order: prose for the generated profile, JSON for the
  // fields, and a sentence in the first person. The JSON becomes "Domain expertise: boats, sails",
  // and the next test counts on these two items.
  provider.reply('Ada builds boats by the sea and thinks in small steps.');
  provider.reply(JSON.stringify({ domain_expertise: ['boats', 'sails'], primary_focus: 'a keel' }));
  provider.reply("I'm Ada.");
  await button('Generate Context Profile').click();
  const generated = page.getByRole('region', { name: 'Generated Context Profile' });
  await generated.getByText('Ada builds boats').waitFor();
  await generated.getByRole('button', { name: 'Save as Identity' }).waitFor();
  await button('Domain expertise: boats, sails').waitFor();
  await button('What it reads').click();
  await expect
    .poll(() => page.getByRole('region', { name: 'Raw data packet' }).innerText())
    .toContain('Learned to sail');
});

test('the questions change only what was answered anew, and Escape does not throw answers away', async () => {
  await button('Start Guided Profile').click();
  await page.getByRole('textbox', { name: 'What name should we use?' }).fill('Ada');
  await page.keyboard.press('Enter');
  await page.getByRole('textbox', { name: 'Your role or profession?' }).press('Shift+Enter');
  await page.keyboard.press('Enter');
  await page.getByRole('textbox', { name: 'Primary focus right now?' }).fill('');
  await page.keyboard.press('Enter');
  // Two items are known; a third comes, and the blank row after it goes.
  await page.getByRole('textbox', { name: '3-5 areas of expertise 2' }).press('Enter');
  await page.keyboard.type('knots');
  await page.keyboard.press('Enter');
  // Enter after "knots" has opened a fourth row. Backspace in that blank row removes it, which
  // leaves boats, sails and knots, hence 3/5 on the button.
  await page.getByRole('textbox', { name: '3-5 areas of expertise 4' }).press('Backspace');
  await button('+ Add another (3/5)').waitFor();
  // Escape brings up a question instead of closing at once. The answers given so far must still be
  // there after "Keep it".
  await page.keyboard.press('Escape');
  await button('Keep it').click();

  // Saved behind the open dialog, in a field that is not answered there. Applying the answers must
  // leave it as it is, which the last check proves.
  const values = ['patience'];
  await saveProfile({ ...(await readProfile()), values_and_priorities: values });
  await button('View All').click();
  await expect
    .poll(() => page.getByRole('textbox', { name: '3-5 areas of expertise' }).inputValue())
    .toBe('boats; sails; knots');
  await button('Apply Updates').click();
  await page.getByText('Profile saved').waitFor();
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0);
  await expect
    .poll(() => readProfile())
    .toMatchObject({
      core_profile: { name: 'Ada', primary_focus: '' },
      domain_expertise: ['boats', 'sails', 'knots'],
      values_and_priorities: values,
    });
});

/** Keeps the requests of this kind waiting; returns what lets them go. */
async function holdPosts(path: string) {
  // A placeholder until the promise is made. Its executor runs at once, so that `letGo` is the
  // real `resolve` by the time it is returned.
  let letGo = () => {};
  const isHeld = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  await page.route(path, async (route) => {
    // Only POST waits, so the page can still read from the same address. Once let go, the promise
    // stays resolved: the route remains, but later requests pass without a wait.
    if (route.request().method() === 'POST') await isHeld;
    await route.continue();
  });
  return letGo;
}

test('a field changes where it stands, and keeps what others change and what is typed while it saves', async () => {
  await button('Profession').click();
  const profession = page.getByRole('textbox', { name: 'Profession' });
  await profession.fill('Boat builder');
  const changed = { domain_expertise: ['rowing'], working_patterns: { approach: 'iPad first' } };
  await saveProfile({ ...(await readProfile()), ...changed });
  // The page must have taken in the change from elsewhere before the save begins, or the test
  // would not show that the save keeps it.
  await page.getByText('iPad first', { exact: true }).waitFor();

  const letGo = await holdPosts('**/api/profile');
  await profession.press('Enter');
  await button('Saving…').waitFor();
  // Typed while the first save is still held. That save carries "Boat builder", so afterwards the
  // page tells of both a saved profile and unsaved changes, and the server has the shorter text.
  await profession.fill('Boat builder and teacher');
  letGo();
  await page.getByText('Profile saved.').waitFor();
  await page.getByText('● Unsaved changes').waitFor();
  await expect.poll(() => profession.inputValue()).toBe('Boat builder and teacher');
  await expect
    .poll(() => readProfile())
    .toMatchObject({
      core_profile: { name: 'Ada', profession: 'Boat builder' },
      domain_expertise: ['rowing'],
    });
  // Escape drops only what was typed after the save, and the field falls back to "Boat builder".
  await profession.press('Escape');
  await button('Profession: Boat builder').waitFor();

  provider.reply('["tides", "charts"]');
  await button('Domain expertise: rowing').click();
  await button('AI Suggest: Domain expertise').click();
  await button('Remove charts').waitFor();
  // The suggestion stands in the field alone. The server keeps "rowing" until somebody saves, so
  // taking it back needs no second save.
  await expect.poll(() => readProfile()).toMatchObject({ domain_expertise: ['rowing'] });
  await button('Take back').click();
  await button('Domain expertise: rowing').waitFor();
});

test('neither a suggestion nor a look at another screen costs what is typed', async () => {
  await button('Primary focus').click();
  const focus = page.getByRole('textbox', { name: 'Primary focus' });
  // Holds the answer back until the user has typed. The suggestion then arrives at a field that is
  // no longer as it was when asked, and must not replace the text.
  const letGo = await holdPosts('**/api/profile/guided/suggest');
  provider.reply('Knots');
  await button('AI Suggest: Primary focus').click();
  await focus.fill('A keel of oak');
  letGo();
  await page.getByText(/^You have written in this field meanwhile/).waitFor();
  await button('Use it in another AI').click();
  await button('Profile Editor').click();
  await expect.poll(() => focus.inputValue()).toBe('A keel of oak');
  await button('Discard').click();
  // The question has a button of the same name as the one that raised it, so the search is limited
  // to the dialog.
  await page.getByRole('dialog').getByRole('button', { name: 'Discard' }).click();
  await page.getByText('Up to date', { exact: true }).waitFor();
  await focus.waitFor({ state: 'detached' });
  await button('Profile Editor').click();
});

test('an earlier version tells what was different, and comes back until that is taken back', async () => {
  await button('Version History').click();
  const versions = page.getByRole('list', { name: 'Snapshots' }).getByRole('listitem');
  await expect.poll(() => versions.count()).toBe(3);
  await versions.first().getByRole('button', { name: 'View' }).click();
  // The snapshot itself lacks this profession, as the restore below shows. Finding it here means
  // that the dialog also shows what the current profile says.
  await page.getByRole('dialog').getByText('Boat builder', { exact: true }).waitFor();
  await page.keyboard.press('Escape');
  await versions.first().getByRole('button', { name: 'Restore' }).click();
  await button('Cancel').click();
  expect((await readProfile()).core_profile.profession).toBe('Boat builder');
  await versions.first().getByRole('button', { name: 'Restore' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Restore' }).click();
  await page.getByText('Profile restored from snapshot.').waitFor();
  expect((await readProfile()).core_profile.profession).not.toBe('Boat builder');
  await button('Take back').click();
  // Taking back shows no notice to wait for here, so the stored profile is polled until the
  // profession returns.
  await expect.poll(async () => (await readProfile()).core_profile.profession).toBe('Boat builder');
});

test('a package that could not be scrubbed leaves only when the user says so, and holds the profile alone', async () => {
  await page.getByRole('region', { name: 'What the other AI reads' }).getByText('Ada builds boats').waitFor();
  await page.getByText('JSON', { exact: true }).click();
  await page.getByRole('checkbox', { name: 'Redact real locations' }).check();
  // Blanks around the terms and the empty entry between the commas must go: the request carries
  // just "Ada" and "Bergen".
  await page.getByRole('textbox', { name: /^Preserve terms/ }).fill(' Ada , , Bergen');
  provider.fail(401);
  // Begins to listen before the click and is awaited only later, since the request could otherwise
  // be gone before anybody looks.
  const request = page.waitForRequest('**/api/export-profile');
  await button('Download Package').click();
  // The first click has only led to a question, as the scrub failed. The wait for the download
  // starts before the click that sets it off.
  const [download] = await Promise.all([page.waitForEvent('download'), button('Export Anyway').click()]);
  expect((await request).postDataJSON().redact).toMatchObject({
    locations: true,
    personal: false,
    preserveTerms: ['Ada', 'Bergen'],
  });
  expect(download.suggestedFilename()).toMatch(/^kestrelbay-context-package-\d{4}-\d\d-\d\d\.json$/);
  expect(Object.keys(JSON.parse(await text(await download.createReadStream())))).toEqual([
    'kestrelbAY_profile',
  ]);
  await page.getByText(/^Privacy scrub produced no changes\. LLM error: /).waitFor();

  // Who comes back must not send everything.
  await button('Home').click();
  await button('Your profile').click();
  await button('Use it in another AI').click();
  await page.getByRole('checkbox', { name: 'Redact real locations' }).and(page.locator(':checked')).waitFor();
  await page.getByRole('radio', { name: /^JSON/, checked: true }).waitFor({ state: 'attached' });
  await page.getByText('"kestrelbAY_profile"').waitFor();

  // Whoever no longer wants anything taken out does not wait for a model that hangs.
  const letGo = await holdPosts('**/api/export-profile');
  await page.getByRole('checkbox', { name: 'Redact personal details' }).check();
  await button('Preparing…').waitFor();
  for (const name of ['Redact personal details', 'Redact real locations'])
    await page.getByRole('checkbox', { name }).uncheck();
  // The held request is still unanswered here, as `letGo` comes after. The button must therefore
  // be free because nothing is to be redacted any more, not because an answer came.
  await button('Download Package').and(page.locator(':enabled')).waitFor();
  letGo();
});

test('a model writes a package once, also when the keystones in it come late', async () => {
  await page.getByRole('checkbox', { name: 'Approved keystones' }).check();
  await page.getByRole('checkbox', { name: 'Redact personal details' }).check();
  const keystones = '**/api/keystone2/list?scope=global';
  // Makes the list fail during the reload, so that the page comes up without keystones and has to
  // ask for them again later.
  await page.route(keystones, (route) => route.fulfill({ status: 400, json: {} }));
  await page.reload();
  await button('Your profile').click();
  await button('Use it in another AI').waitFor();
  await page.unroute(keystones);
  await page.route(keystones, async (route) => {
    // Lets the keystones go only when the page already says that a model is at work, which makes
    // them late on purpose.
    await page.getByText(/^A model takes that out/).waitFor();
    await route.continue();
  });
  const areListed = page.waitForResponse(keystones);
  const write = vi.fn();
  // Playwright asks the route added last first, so this one comes before the route that
  // `holdPosts` left on the same address. It counts each request before it waits for the
  // keystones: a package begun without them and written again with them would count as two.
  await page.route('**/api/export-profile', async (route) => {
    write();
    await areListed;
    await route.continue();
  });
  await button('Use it in another AI').click();
  await page.getByText(/^Privacy scrub (?:applied|produced)/).waitFor();
  expect(write).toHaveBeenCalledOnce();
});
