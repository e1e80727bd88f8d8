import { expect, test } from 'vitest';
import { openPage } from '../../../../desktop/testing/browser.js';
import { servePage } from '../../../../desktop/testing/serve-page.js';
import type { TweetSource, TweetsProfile } from '../../../shared/tweet-drafts.js';

const address = await servePage('src/frontend/src/tweets/testing/tweets-page.tsx');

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
const SOURCE: TweetSource = {
  ...{ id: 'src_1', type: 'text', label: 'Tides', content: 'They pay.', createdAt: '', enabled: true },
};
const TURNED_OFF =
  'Scheduled task execution is turned off. Turn it on under Tasks → Scheduled to run task code.';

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
  await page.route(`${address}api/**`, async (route) => {
    const request = `${route.request().method()} ${new URL(route.request().url()).pathname.slice('/api/'.length)}`;
    if (!request.startsWith('GET')) sent.push(request);
    const json = answers[request] ?? known[request];
    await route.fulfill(json ? { json } : { status: 500, json: {} });
  });
  await page.goto(address);
  return { page, sent, press: (name: string) => page.getByRole('button', { name, exact: true }).click() };
}

test('the first draft needs a saved profile, and saving does not pretend that drafts will come', async () => {
  const profile = { ...PROFILE, handle: '@anna', scheduledTaskId: 't1' };
  const managedTask = { id: 't1', name: 'Tweets — daily draft', effectiveEnabled: false };
  const { page, sent, press } = await openTweets(
    {},
    { 'PUT tweet-drafts/profile': { profile, managedTask }, 'GET scheduled-tasks/t1': { task: managedTask } },
  );
  await press('Draft one now');
  await page.getByText('Save your profile first').waitFor();
  expect(sent).toEqual([]);

  // The press has led to what is missing.
  await page.getByRole('textbox', { name: 'Handle' }).fill('@anna');
  await press('Save profile');
  await page.getByText('Saved — scheduled task disabled').waitFor();
  await page.getByText('Drafts do not come by themselves until you turn on').waitFor();
});

test('all that keeps drafts from being written is asked at once, and then it goes on', async () => {
  const off = { ...PROFILE, enabled: false, scheduledTaskId: 't1' };
  const answers: Record<string, unknown> = {
    'GET tweet-drafts/profile': { profile: off, managedTask: { id: 't1', executionDisabled: true } },
    'PUT tweet-drafts/profile': { profile: { ...off, enabled: true }, managedTask: null },
    'POST scheduled-tasks/t1/run': { run: { status: 'success' } },
    'POST scheduled-tasks-execution': {},
  };
  const { page, press, sent } = await openTweets(off, answers);
  await press('Draft one now');
  await press('Turn on and draft');
  await page.getByText('Draft generated').waitFor();
  expect(sent.filter((request) => !request.includes('errands'))).toEqual([
    'PUT tweet-drafts/profile',
    'POST scheduled-tasks-execution',
    'POST scheduled-tasks/t1/run',
  ]);
});

test('tasks that were turned off in the meantime are asked about, and then it goes on', async () => {
  const answers: Record<string, unknown> = {
    'POST scheduled-tasks/t1/run': { code: 'V1_EXECUTION_DISABLED', disabled: true, error: TURNED_OFF },
    'POST scheduled-tasks-execution': {},
  };
  const { page, press } = await openTweets({ scheduledTaskId: 't1' }, answers);
  await press('Draft one now');
  await page.getByText('scheduled tasks are turned on as well').waitFor();
  answers['POST scheduled-tasks/t1/run'] = { run: { status: 'success' } };
  await press('Turn on and draft');
  await page.getByText('Draft generated').waitFor();
});

test('a source that could not be switched off stays on, and one that is there already is not added twice', async () => {
  const { page, press } = await openTweets(
    {},
    { 'POST tweet-drafts/sources': { source: SOURCE, wasExisting: true } },
  );
  await page.getByRole('tab', { name: 'Sources' }).click();
  const source = page.getByRole('switch', { name: 'Tides' });
  await source.click();
  await page.getByText('Toggle failed (HTTP 500)').waitFor();
  expect(await source.isChecked()).toBe(true);

  const text = page.getByRole('textbox', { name: 'Text', exact: true });
  await text.fill('They pay.');
  await press('Add text');
  await page.getByText('Already in sources — using existing entry').waitFor();
  expect(await text.inputValue()).toBe('');
  expect(await page.getByRole('switch').count()).toBe(1);
});

test('a tone profile is shown whatever form the model gave it', async () => {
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
  expect(await page.getByRole('region', { name: 'Tone' }).innerText()).toBe('Tone\nwry');
});
