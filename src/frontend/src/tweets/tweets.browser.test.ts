/*
 * Drives the tweets screen in a real browser, with the server's answers given by the tests
 * themselves. The page is served once for the whole file; each test then calls `openTweets`, which
 * opens a page, answers requests below `/api/` and notes those that are not a GET. Answers are
 * found by method and path, first among the test's own and then among defaults for a user with one
 * source and no drafts. A test therefore states only what differs from that.
 */
import { expect, test } from 'vitest';
import { openPage } from '#desktop/testing/browser.js';
import { servePage } from '#desktop/testing/serve-page.js';
import type { TweetSource, TweetsProfile } from '#shared/writing/tweet-drafts.js';

const address = await servePage('src/frontend/src/tweets/testing/tweets-page.tsx');

/**
 * A profile that was never set up: without a `scheduledTaskId` the screen takes `isSetUp` as
 * false.
 */
const PROFILE: TweetsProfile = {
  ...{
    enabled: true,
    handle: '',
    displayName: '',
    bio: '',
    voicePrompt: '',
    voiceSamples: [],
    offLimits: [],
  },
  ...{ cadence: 'daily', scheduleTime: '09:00', scheduledTaskId: null, useToneProfile: false },
  ...{ seedSource: 'none', updatedAt: null },
};
/**
 * The only source in the default list. A later test has the server return it as a duplicate as
 * well.
 */
const SOURCE: TweetSource = {
  ...{ id: 'src_1', type: 'text', label: 'Tides', content: 'They pay.', createdAt: '', enabled: true },
};

/**
 * Served in the test of photos, which takes a natural width of 1 as the sign that the picture has
 * loaded.
 */
const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

/** Answers by method and path below `/api/`. Whatever changes something is noted. */
async function openTweets(profile: Partial<TweetsProfile>, answers: Record<string, unknown> = {}) {
  const page = await openPage();
  const sent: string[] = [];
  const known: Record<string, unknown> = {
    'GET tweet-drafts': { drafts: [] },
    'GET tweet-drafts/profile': { profile: { ...PROFILE, ...profile }, managedTask: null },
    'GET tweet-drafts/posted': { posted: [] },
    'GET tweet-drafts/tone-profile': { toneProfile: null },
    'GET tweet-drafts/sources': { sources: [SOURCE] },
    'GET imports/twitter/tweets': { tweets: [], total: 0 },
  };
  // Has to be in place before the page is opened, since the screen asks for its answers as soon as
  // it renders.
  await page.route(`${address}api/**`, async (route) => {
    // The query is left out, so `tweet-drafts/posted?limit=8` is answered under 'GET
    // tweet-drafts/posted'.
    const request = `${route.request().method()} ${new URL(route.request().url()).pathname.slice('/api/'.length)}`;
    if (!request.startsWith('GET')) sent.push(request);
    const json = answers[request] ?? known[request];
    // Nothing is remembered between requests: a PUT does not alter what the next GET returns.
    // Whatever has no entry fails with status 500, which a test can use to make an action fail.
    await route.fulfill(json ? { json } : { status: 500, json: {} });
  });
  await page.goto(address);
  // The name is matched exactly, because Playwright would otherwise accept any button whose name
  // contains it.
  return { page, sent, press: (name: string) => page.getByRole('button', { name, exact: true }).click() };
}

test('the first draft needs a saved profile, and saving does not pretend that drafts will come', async () => {
  const profile = { ...PROFILE, handle: '@anna', scheduledTaskId: 't1' };
  // The task exists after saving but will not run. The toast and the line on the schedule have to
  // follow this and not the mere success of the save.
  const managedTask = { id: 't1', effectiveEnabled: false };
  const { page, sent, press } = await openTweets(
    {},
    { 'PUT tweet-drafts/profile': { profile, managedTask }, 'GET scheduled-tasks/t1': { task: managedTask } },
  );
  await press('Draft one now');
  await page.getByText('Save your profile first').waitFor();
  // The press alone must not have changed anything on the server.
  expect(sent).toEqual([]);

  // The press has led to what is missing.
  await page.getByRole('textbox', { name: 'Handle' }).fill('@anna');
  await press('Save profile');
  await page.getByText('Saved — scheduled task disabled').waitFor();
  await page.getByText('Waits for you: its task is off').waitFor();
  await page.getByRole('button', { name: 'Turn it on there' }).waitFor();
});

test('who has deleted the task of their drafts can have it back, and says which account is theirs', async () => {
  // The profile still names its task while the default answer has `managedTask` as null. This is
  // how a deleted task looks to the screen.
  const { page, press } = await openTweets(
    { scheduledTaskId: 't1', handle: 'Harbour Museum' },
    { 'GET tweet-drafts/other-accounts': { accounts: ['anna', 'harbourmuseum'] } },
  );
  await page.getByRole('tab', { name: 'Profile & schedule' }).click();
  await page.getByText('Begins once you have saved your profile.').waitFor();
  // Nothing in the form has been edited here, yet saving must be possible, as it is what lets the
  // drafts begin again.
  expect(await page.getByRole('button', { name: 'Save profile' }).getAttribute('aria-disabled')).not.toBe(
    'true',
  );
  // The stored handle is a name with a space in it, not an account. Pressing one of the offered
  // accounts replaces it, with the @ in front.
  await press('@harbourmuseum');
  expect(await page.getByRole('textbox', { name: 'Handle' }).inputValue()).toBe('@harbourmuseum');
});

test('one draft is written at once, though none come by themselves and no task may run', async () => {
  const off = { ...PROFILE, enabled: false, scheduledTaskId: 't1' };
  // The whole answer is replaced, because `managedTask` lies beside the profile, where the first
  // argument of `openTweets` does not reach.
  const answers: Record<string, unknown> = {
    'GET tweet-drafts/profile': { profile: off, managedTask: { id: 't1', executionDisabled: true } },
    'POST tweet-drafts/draft-now': { run: { status: 'success' } },
  };
  const { page, press, sent } = await openTweets(off, answers);
  await press('Draft one now');
  await page.getByText('Draft generated').waitFor();
  // Requests with `errands` in their path are set aside. The draft must be the only other one, so
  // neither the profile nor the task was switched on to get it.
  expect(sent.filter((request) => !request.includes('errands'))).toEqual(['POST tweet-drafts/draft-now']);
});

test('who edits a draft writes on at its end, and hears when it gets too long', async () => {
  const draft = {
    id: 'd1',
    text: 'Tides pay.',
    source: 'manual',
    generatedAt: '',
    model: null,
    charCount: 10,
  };
  const { page, press } = await openTweets({}, { 'GET tweet-drafts': { drafts: [draft] } });
  await press('Edit');
  // Typed without clicking into the box first, so this works only if the press on Edit has moved
  // the focus there, with the cursor behind the last character.
  await page.keyboard.type(' Always.');
  const text = page.getByRole('textbox', { name: 'Text of the draft' });
  await expect.poll(() => text.inputValue()).toBe('Tides pay. Always.');
  // One character more than a tweet may have.
  await text.fill('a'.repeat(281));
  await page.getByText('281/280 · too long to post').waitFor();
});

test('a source that could not be switched off stays on, and one that is there already is not added twice', async () => {
  // Only the POST has an answer. The PATCH sent by the switch has none and gets the 500 that the
  // first half of the test needs.
  const { page, press } = await openTweets(
    {},
    { 'POST tweet-drafts/sources': { source: SOURCE, wasExisting: true } },
  );
  await page.getByRole('tab', { name: 'Sources' }).click();
  const source = page.getByRole('switch', { name: 'Tides' });
  await source.click();
  await page.getByText('Toggle failed (HTTP 500)').waitFor();
  await expect.poll(() => source.isChecked()).toBe(true);

  const text = page.getByRole('textbox', { name: 'Add something that drafts may start from' });
  await text.fill('They pay.');
  await press('Add text');
  await page.getByText('Already in sources — using existing entry').waitFor();
  await expect.poll(() => text.inputValue()).toBe('');
  // Still a single switch: the source that came back as existing was not put into the list again.
  await expect.poll(() => page.getByRole('switch').count()).toBe(1);
});

test('a tone profile is shown whatever form the model gave it', async () => {
  // The fields differ from what is expected of them: a text in place of a list, null in place of a
  // record, a list in place of a text.
  const profile = {
    summary: 'A dry observer',
    tone_descriptors: 'wry',
    vocabulary: null,
    formality: ['low'],
  };
  const facts = { analyzedAt: new Date().toISOString(), sampleSize: 20, totalOriginalsAvailable: 20 };
  const { page } = await openTweets(
    {},
    { 'GET tweet-drafts/tone-profile': { toneProfile: { profile, ...facts } } },
  );
  await page.getByRole('tab', { name: 'Tone profile' }).click();
  await page.getByText('A dry observer').waitFor();
  // The row is found by its label, and its text is the heading followed by one chip. A text split
  // into letters would fail here.
  await expect.poll(() => page.getByRole('region', { name: 'Tone' }).innerText()).toBe('Tone\nwry');
});

test('photos of imported tweets come from this computer, and X hears nothing', async () => {
  const photo = (name: string, localPath: string | null) => ({
    ...{ type: 'photo', url: `https://pbs.example.org/${name}`, localPath, altText: name },
  });
  const tweet = { id: '3', text: 'Otters.', timestamp: null, kind: 'original', username: 'ann' };
  // Of the first path only the file name, `3-pup.png`, may reach the request checked below. The
  // second photo has no local copy and has to appear as a link.
  const media = [photo('pup.png', 'D:\\old\\imported-media\\twitter\\3-pup.png'), photo('den.png', null)];
  const answer = { tweets: [{ ...tweet, publicMetrics: null, media, urls: null }], total: 1 };
  const { page } = await openTweets({}, { 'GET imports/twitter/tweets': answer });
  const asked: string[] = [];
  // Playwright tries the route added last first, so requests that match here do not reach the
  // general one in `openTweets`.
  await page.route(/pbs\.example|twitter\/picture/, async (route) => {
    asked.push(route.request().url());
    await route.fulfill({ body: PIXEL, contentType: 'image/png' });
  });
  await page.getByRole('tab', { name: 'Imported' }).click();
  await page.getByText('@ann').waitFor();
  await page.getByRole('link', { name: 'Photo: den.png (on X)' }).waitFor();
  const shown = page.getByRole('img', { name: 'pup.png' });
  await expect.poll(() => shown.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1);
  // The length of the array is compared too, so a single request to the photos' remote address
  // would fail the test.
  expect(asked).toMatchObject([expect.stringMatching(/picture\?name=3-pup\.png/)]);
});
