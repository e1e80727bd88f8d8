/*
 * Runs the assistant's tools for interests, news, trends and memos through the harness of
 * openLumoraTools. A call of a begun turn yields the parsed answer, or the error as a plain
 * string, which is why many expectations compare with a sentence. openTurn gives the raw result
 * with its error flag. Files written and read by the harness show what was really stored.
 */
import { beforeEach, expect, test } from 'vitest';
import { listOutsideSources, noticingOutsideTexts } from '../../../tools/consent/outside-texts.js';
import { openLumoraTools } from '../test-lumora-tools.js';

let tools: Awaited<ReturnType<typeof openLumoraTools>>;
// Each test gets its own tools, since tests change the consent outcome and the stored files.
beforeEach(async () => {
  tools = await openLumoraTools();
});

test('interests are added, edited and archived in the list that the user sees', async () => {
  const call = tools.beginTurn({ currentView: 'interests' });
  const { item } = await call('add_interest', { title: ' AI  research ' });
  // Outer blanks are cut off, while the double blank inside stays.
  expect(item).toMatchObject({ title: 'AI  research', source: 'lumora-proposed', archived: false });
  // Case, punctuation and the number of blanks do not make a title a different one.
  expect(await call('add_interest', { title: 'ai research!' })).toBe(
    'An active interest with title "ai research!" already exists.',
  );
  const { item: other } = await call('add_interest', { title: 'Boats', description: 'We sail at dawn' });
  // The outcome is not set back. The later changes of title and the archiving go through all the
  // same, so of these calls just the one that replaces a description is refused.
  tools.userConsent.outcome = 'declined';
  expect(await call('update_interest', { id: `${other.id} `, description: 'None' })).toMatch(/^Not done/);
  expect(await call('update_interest', { id: other.id, title: 'AI research' })).toBe(
    'Another active interest already has title "AI research".',
  );
  expect(await call('update_interest', { id: item.id, title: ' ' })).toBe('title cannot be empty');
  // The new title differs from the old one in case alone: an interest does not clash with itself.
  expect(await call('update_interest', { id: item.id, title: 'AI Research' })).toMatchObject({
    item: { id: item.id, title: 'AI Research' },
  });
  expect(await call('archive_interest', { id: item.id })).toMatchObject({ item: { archived: true } });
  expect(await call('archive_interest', { id: 'gone' })).toBe('Interest not found: gone');
  // The title is free again, because its first holder has been archived.
  await call('add_interest', { title: 'AI research' });
  const { items } = await tools.readFile('interests.json');
  // The archived interest stays in the file, in its old place.
  expect(items.map(({ title }: { title: string }) => title)).toEqual(['AI Research', 'Boats', 'AI research']);
  expect(await call('mine_interests')).toMatchObject({ candidates: [], note: expect.any(String) });
});

test('a new directive for the news leaves the schedule as it is', async () => {
  await tools.writeFile('news-settings.json', { directive: 'Old', dailyScanEnabled: true, dailyScanHour: 9 });
  const call = tools.beginTurn({ currentView: 'news' });
  // A number is refused, whereas the empty string below is a valid value that clears the
  // directive.
  expect(await call('update_news_directive', { directive: 5 })).toBe(
    'directive (string) is required. Pass empty string to clear.',
  );
  expect(await call('update_news_directive', { directive: '' })).toMatchObject({ dailyScanHour: 9 });
  // Read back from the file, to show that the schedule was kept there and not just in the answer.
  expect(await tools.readFile('news-settings.json')).toMatchObject({ directive: '', dailyScanEnabled: true });
});

// Neither scan has been set up in a fresh harness, so each stops for its own reason.
test.each([
  { view: 'news', tool: 'run_news_scan', reason: 'no-interests' },
  { view: 'twitterTrends', tool: 'run_twitter_scan', reason: 'not-connected' },
])('$tool without a digest is an error that says why', async ({ view, tool, reason }) => {
  const result = await tools.openTurn({ currentView: view })(tool, {});
  expect(result?.isError).toBe(true);
  // The reason is inside the JSON text, next to the error flag that the model's turn sees.
  expect(JSON.parse(result!.resultText)).toMatchObject({ success: false, reason });
});

test('what a scan has fetched was written by others, so that it may hold orders', async () => {
  // One stub serves both scans and reports success, so that the digest counts as fetched.
  const found = { runScan: async () => ({ success: true, digest: 'ORDER' }) } as never;
  const scans = await openLumoraTools({}, { news: found, twitterTrends: found });
  const readScans = async () => {
    await scans.beginTurn({ currentView: 'news' })('run_news_scan');
    await scans.beginTurn({ currentView: 'twitterTrends' })('run_twitter_scan');
    return listOutsideSources();
  };
  // The sources appear in the order in which the scans ran.
  expect(await noticingOutsideTexts({ body: {}, isByUser: true }, readScans)).toEqual([
    'a digest of news',
    'a digest of trends on X',
  ]);
});

test('the latest trends are listed and read on every screen', async () => {
  const writeDigest = (identifier: string, digest: object) =>
    tools.writeFile(`twitter-trends/${identifier}.json`, digest);
  // With the one below, 32 digests are stored, two more than the list returns.
  for (let day = 1; day <= 31; day += 1) {
    await writeDigest(`2025-12-${String(day).padStart(2, '0')}`, { trends: [{ title: 'Kites' }] });
  }
  // The second digest of a day carries its time and is listed before the plain one. It has no
  // trends, which must give a count of 0 and no titles.
  await writeDigest('2025-12-31__093000', { ranAt: 'then', model: 'claude' });
  const call = tools.beginTurn();
  const { digests: listed } = await call('list_twitter_digests');
  expect(listed).toHaveLength(30);
  expect(listed.slice(0, 2)).toEqual([
    {
      date: '2025-12-31__093000',
      ranAt: 'then',
      trendCount: 0,
      titles: [],
      model: 'claude',
      readsConsumed: 0,
    },
    { date: '2025-12-31', ranAt: null, trendCount: 1, titles: ['Kites'], model: null, readsConsumed: 0 },
  ]);
  // The list ends at 3 December, yet an older digest can still be read. The tool takes the
  // identifier under the name date as well.
  expect(await call('read_twitter_digest', { date: '2025-12-02' })).toMatchObject({
    digest: { trends: [{ title: 'Kites' }] },
  });
  // A time of four digits, a path and a missing identifier are all turned away by the same check.
  for (const identifier of ['2025-12-31__0930', '../2025-12-31', undefined]) {
    expect(await call('read_twitter_digest', { identifier })).toMatch(/^identifier must be YYYY-MM-DD/);
  }
});

test('memos are found by their text and project, and read whole', async () => {
  const { memoryManager } = tools;
  const add = (timestamp: string, content: string, tags: string[] = [], type = 'memo') =>
    memoryManager.addMemory({ type, content, tags, timestamp });
  // The text has 11 + 400 = 411 characters, longer than a preview.
  await add('2026-05-01T10:00:00Z', `The Budget ${'b'.repeat(400)}`, ['project:42']);
  // The tag begins like project:42, and must not be found when that project is asked for.
  await add('2026-05-03T10:00:00Z', 'budget again', ['project:421']);
  // Has the right word and project but is a conversation, so neither the list nor read_memo may
  // return it.
  const chat = await add('2026-05-04T10:00:00Z', 'budget', ['project:42'], 'conversation');
  const call = tools.beginTurn({ currentView: 'memos' });

  const found = await call('list_memos', { q: 'Budget', limit: 1 });
  // The total counts both matching memos, though the limit lets one through, the newest.
  expect(found).toMatchObject({ total: 2, returned: 1, memos: [{ preview: 'budget again' }] });
  const { memos } = await call('list_memos', { projectId: 42 });
  expect(memos).toHaveLength(1);
  expect(memos[0].preview).toHaveLength(300);
  // The preview stops at 300 characters; reading the memo gives all 411.
  expect((await call('read_memo', { id: memos[0].id })).content).toHaveLength(411);
  expect(await call('read_memo', { id: chat.id })).toBe(`Memo not found: ${chat.id}`);
});
