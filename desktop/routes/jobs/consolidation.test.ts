/*
 * Each test opens its own server with openDream, seeded with memories, settings and canned model
 * answers, runs a job to its end and then reads the outcome. Data goes from the seeded entries
 * through the prompts, which pile up in night.questions, to memos and link entries in the store,
 * and the pending route tells which memories still have no memo. The answers can be swapped
 * between runs on the same night, so many tests first provoke a failure or a partial run and then
 * check what the next run picks up. Counts of questions and jobs build up over a test, so the
 * order of its steps matters.
 */
import { once } from 'node:events';
import { expect, test, vi } from 'vitest';
import { ARCHIVED_TAG, DELETED_TAG, type StoredEntry } from '#store/records/memory-entry.js';
import { daysAgo, openDream } from '../../utils/jobs/dream-cycle/dream-test-server.js';
import { NoTextError } from '../../utils/models/model-policy/no-text-error.js';

const WRITE = 'consolidation-write';

/**
 * The default time is half an hour before April in UTC. The tests expect the month 2025-03 for it,
 * so grouping by the local month would break them in any zone east of UTC. Fields in more are
 * spread last and override the defaults.
 */
function said(id: string, content = `What was said in ${id}`, more: Partial<StoredEntry> = {}): StoredEntry {
  return { id, type: 'conversation', timestamp: '2025-03-31T23:30:00.000Z', content, ...more };
}

type Night = Awaited<ReturnType<typeof openDream>>;

/**
 * Archived memos are returned too, as getMemories does not leave them out. An empty list therefore
 * means that a memo is gone from the store, not merely tagged.
 */
const findMemos = async ({ memoryManager }: Night) =>
  (await memoryManager.getMemories()).filter(({ type }) => type === 'memo');

const readPending = async (night: Night, query = '') =>
  (await night.get(`/jobs/consolidation/pending${query}`)).body;

// Of the eight entries only a, b and c are eligible. The others drop out for being two days old,
// for a time that cannot be parsed, for being a memo or a link themselves, or for the archive tag.
test('old memories are summed up by month and type, each once', async () => {
  const night = await openDream({
    memories: [
      said('b', 'We chose the blue sail', { tags: ['project:boat'] }),
      said('a', 'Hello', { type: 'chat' }),
      said('c', 'And a new anchor', { tags: ['project:gift'] }),
      said('new', 'Just said', { timestamp: daysAgo(2) }),
      said('undated', 'Some time', { timestamp: 'soon' }),
      said('memo', 'A summary', { type: 'memo' }),
      said('edge', '{"fromId":"x","toId":"b"}', { type: 'related_edge', tags: ['consolidation'] }),
      said('worthless', 'asdf', { tags: ['dream:archived'] }),
    ],
    answers: { 'consolidation-memo': '- The boat gets a blue sail.' },
  });
  // Before the first run nothing is covered, so the uncovered size equals the total. The two part
  // ways once a memo covers some of a group.
  const group = (key: string, size: number) => ({ key, size, total: size });
  expect(await readPending(night)).toEqual({
    totalCandidates: 3,
    totalGroups: 2,
    pending: [group('2025-03:conversation', 2), group('2025-03:chat', 1)],
    consolidatedItemCount: 0,
    requests: { nextRun: 2, all: 2 },
  });
  // The range from one to three days holds just the entry of two days ago, which shows that the
  // query replaces the usual limit of 60 days.
  expect((await readPending(night, '?olderThanDays=1&newerThanDays=3')).totalCandidates).toBe(1);
  expect((await night.get('/jobs/consolidation/last-run')).body).toEqual({ summary: null });

  // The limit comes as a string on purpose: options must be read as numbers even when they arrive
  // as text.
  const job = await night.run({ maxGroups: '5' }, WRITE);
  expect(job).toMatchObject({
    status: 'completed',
    progress: 100,
    result: { memosCreated: 2, itemsCovered: 3, failedCount: 0 },
  });
  // The deferred item is the one called new. The undated entry is not counted as deferred, since
  // it has no age that could ever reach 60 days.
  expect(job.log).toContain(
    '3 items eligible (≥60d old) → 2 groups; 2 with uncovered items; will process 2. (1 newer item deferred until ≥60d old)',
  );
  // The order is pinned as well: chat is asked about first here, although the pending response
  // lists conversation first.
  expect(night.questions.map(({ prompt }) => prompt)).toEqual([
    'Summarize the following 1 items (group 2025-03:chat).\n\n- [chat] Hello',
    'Summarize the following 2 items (group 2025-03:conversation).\n\n- [conversation] We chose the blue sail\n- [conversation] And a new anchor',
  ]);
  // Both memos have the same text because the canned answer is the same, so the project tag is
  // what tells the conversation memo apart.
  const memo = (await findMemos(night)).find(({ tags }) => tags?.includes('project:boat'))!;
  // A memo is dated to the middle of the month it covers, not to the time of the run, and it takes
  // over the project tags of all its sources.
  expect(memo).toMatchObject({
    timestamp: '2025-03-15T00:00:00.000Z',
    content: '- The boat gets a blue sail.',
    // Either may be kept from assistants outside.
    tags: ['consolidation', 'summary', 'consolidated:2025-03:conversation', 'project:boat', 'project:gift'],
  });
  // Coverage is stored as separate link entries whose content is JSON, one for each source.
  // Searching the content for the memo's id finds them, and parsing it lets the fields be compared
  // directly.
  const links = (await night.memoryManager.getMemories()).filter(({ content }) => content.includes(memo.id));
  expect(links.map(({ type, content, tags }) => ({ type, tags, ...JSON.parse(content) }))).toEqual(
    ['b', 'c'].map((toId) => ({
      type: 'related_edge',
      tags: ['related', 'consolidation', 'project:boat'],
      fromId: memo.id,
      toId,
      reason: 'consolidated_summary',
      groupKey: '2025-03:conversation',
    })),
  );
  const { summary } = (await night.get('/jobs/consolidation/last-run')).body;
  expect(summary).toMatchObject({ trigger: 'manual', model: 'm-1', memosCreated: 2, itemsCovered: 3 });

  // A second run finds all three items covered, so it asks the model nothing: the count of
  // questions stays at two. It still completes and notifies, with zeros.
  expect(await readPending(night)).toMatchObject({ pending: [], consolidatedItemCount: 3 });
  expect((await night.run({}, WRITE)).log).toContain('will process 0.');
  expect(night.questions).toHaveLength(2);
  expect(night.notifications.getNotifications().map(({ message }) => message)).toContain(
    'Processed 0 groups covering 0 items',
  );
});

test('what happened long before it was written down is summed up with its date', async () => {
  // The entry itself is stamped March 2025, while the tag puts the event in May 2009. The prompt
  // has to carry the tagged date, or the model would have no way to know when it happened.
  const tags = ['timeline', 'timeline-date:2009-05', 'timeline-precision:month'];
  const night = await openDream({
    memories: [said('event', 'Kuba had his appendix removed', { type: 'timeline_event', tags })],
    answers: { 'consolidation-memo': '- May 2009: an operation.' },
  });
  await night.run({}, WRITE);
  expect(night.questions[0]!.prompt).toContain('- [timeline_event] 2009-05: Kuba had his appendix removed');
});

test('a turn of the canvas is summed up once, though its messages are stored by themselves as well', async () => {
  // All three entries share the conversation tag, and the speaker tags mark the single messages.
  // Only the whole turn may count, so no chat group appears among the pending ones.
  const tags = ['source:kestrelbay', 'conversation:c1'];
  const night = await openDream({
    memories: [
      said('turn', 'User: Which sail?\n\nAssistant: The blue one.', { tags }),
      said('asked', 'Which sail?', { type: 'chat', tags: [...tags, 'speaker:user'] }),
      said('answered', 'The blue one.', { type: 'chat', tags: [...tags, 'speaker:assistant'] }),
    ],
  });
  expect((await readPending(night)).pending).toEqual([{ key: '2025-03:conversation', size: 1, total: 1 }]);
});

test('a memo covers what the model has read; the night goes on with the rest later, and the user gets all at once', async () => {
  // Forty texts of 2000 characters are too much for one prompt, which forces the group to be
  // split.
  const memories = Array.from({ length: 40 }, (_, number) => said(`long-${number}`, 'x'.repeat(2000)));
  const night = await openDream({ memories, answers: { 'consolidation-memo': '- x' } });
  const readLeft = async () => (await night.get('/jobs/consolidation/last-run')).body.summary.groupsLeft;
  // The nightly run asks one question about this group and then stops, even with processAllGroups.
  // The later run without the nightly trigger goes through all the rest.
  await night.run({ _trigger: 'nightly', processAllGroups: true }, WRITE);
  // Eleven entries fit in the first prompt, and only these may be marked as covered: 40 - 11
  // leaves 29 pending. Marking the whole group would lose the 29 that the model never saw.
  expect(night.questions[0]!.prompt.match(/^- /gm)).toHaveLength(11);
  expect((await readPending(night)).pending).toEqual([{ key: '2025-03:conversation', size: 29, total: 40 }]);
  // A group that is covered in part still counts as left.
  expect(await readLeft()).toBe(1);

  // Known beforehand: each of these costs.
  expect((await readPending(night)).requests.nextRun).toBe(3);
  // The remaining 29 items take three prompts, for instance 11, 11 and 7. With the one from the
  // night that makes four questions, as the pending route foretold.
  const job = await night.run({ processAllGroups: true }, WRITE);
  expect(job.progress).toBe(100);
  expect(night.questions).toHaveLength(4);
  expect((await readPending(night)).pending).toEqual([]);
  expect(await readLeft()).toBe(0);
  expect(night.notifications.getNotifications().map(({ message }) => message)).toContain(
    'Processed 1 group covering 29 items',
  );
  // The same text again is the same memo, with more links.
  expect(await findMemos(night)).toHaveLength(1);
});

test('where it takes several memos, each tells of one project as far as possible', async () => {
  // Entries alternate between two projects, even places about bread and odd ones about boats.
  // Splitting them in stored order would mix both in every prompt.
  const night = await openDream({
    memories: Array.from({ length: 24 }, (_, place) =>
      said(`m${place}`, `${place % 2 ? 'boat' : 'bread'} ${'x'.repeat(480)} ${place}`, {
        tags: [`project:${place % 2 ? 'boats' : 'kitchen'}`],
      }),
    ),
    answers: { 'consolidation-memo': '- Said' },
  });
  await night.run({}, WRITE);
  // The second prompt is skipped because it may hold the end of one project and the start of the
  // other. The first and the third must each be free of the other project.
  const [first, , last] = night.questions.map(({ prompt }) => prompt);
  expect(first).not.toContain('boat');
  expect(last).not.toContain('bread');
});

test('without an answer nothing is stored, and memories that only have an empty memo are summed up again', async () => {
  // This is a proper link from the seeded fallback memo to a January entry. It must not count as
  // coverage, because that memo holds no summary.
  const link = { fromId: 'empty', toId: 'january', reason: 'consolidated_summary' };
  const tags = ['consolidation'];
  const months = ['01', '02', '03', '04', '05'];
  const night = await openDream({
    memories: [
      ...months.map((month) => said(month, undefined, { timestamp: `2025-${month}-02T00:00:00.000Z` })),
      said('january', undefined, { timestamp: '2025-01-03T00:00:00.000Z' }),
      said('empty', 'Consolidated memo for 2025-01:conversation (fallback)\n\n- 1 items', {
        type: 'memo',
        tags,
      }),
      said('link', JSON.stringify(link), { type: 'related_edge', tags }),
    ],
    answers: { 'consolidation-memo': new Error('No credit') },
  });
  // There are five groups for six memories, as January has two. Without a limit on groups, only
  // the failures themselves can end a run early.
  const all = { processAllGroups: true };
  expect(await night.run(all, WRITE)).toMatchObject({ status: 'failed', error: 'No credit' });
  // Three failures in a row end the run, so the last two months are not asked about.
  expect(night.questions).toHaveLength(3);
  night.answers['consolidation-memo'] = new NoTextError('refused-key', 'Wrong key');
  // A refused key would fail for every group alike, so the run ends after a single question: 3 + 1
  // = 4.
  expect((await night.run(all, WRITE)).error).toBe('Wrong key');
  expect(night.questions).toHaveLength(4);
  // The one memo is the seeded fallback; neither failed run has stored anything.
  expect(await findMemos(night)).toHaveLength(1);
  expect((await readPending(night)).pending).toHaveLength(5);
  // Only the two write jobs are listed: a manual run that fails queues no follow-up.
  expect((await night.get('/jobs')).body.jobs).toHaveLength(2);

  // Now only February fails. One failure among successes neither ends the run nor makes it fail,
  // so January with two items and three other months with one each give four groups and five
  // items.
  night.answers['consolidation-memo'] = ({ prompt }: { prompt: string }) =>
    prompt.includes('2025-02') ? new Error('No credit') : '- Said';
  expect((await night.run(all, WRITE)).status).toBe('completed');
  expect(night.notifications.getNotifications().map(({ message }) => message)).toContain(
    'Processed 4 groups covering 5 items. 1 not finished: the next run tries again.',
  );
  expect((await readPending(night)).pending).toMatchObject([{ key: '2025-02:conversation' }]);
});

test('what is no summary is refused and told, and one that was archived leaves its memories to the next', async () => {
  const night = await openDream({
    memories: [said('a')],
    answers: { 'consolidation-memo': 'I cannot help with that.' },
  });
  // The model's own words go into the error and the notification, so the user can see why no memo
  // was written.
  const told = 'The model did not write the text. It answered: “I cannot help with that.”';
  expect(await night.run({}, WRITE)).toMatchObject({ status: 'failed', error: told });
  expect(night.notifications.getNotifications()[0]).toMatchObject({ message: told });
  expect(await findMemos(night)).toEqual([]);

  night.answers['consolidation-memo'] = '- Nothing';
  await night.run({}, WRITE);
  expect((await readPending(night)).pending).toEqual([]);
  const [memo] = await findMemos(night);
  // Coverage lasts only as long as the memo is in use. Once it is archived, its source counts as
  // uncovered again.
  await night.memoryManager.addTag(memo!.id, 'dream:archived');
  expect((await readPending(night)).pending).toMatchObject([{ size: 1 }]);
});

// Both ways of removing a source must take the memo along, since its text may still tell what the
// removed memory said.
test.each(['to the archive', 'for good'])(
  'a memo goes with one of its memories %s, and the next digest sums up the others',
  async (place) => {
    const night = await openDream({
      memories: [said('boiler', 'The boiler is broken'), said('bakery', 'The bakery needs a permit')],
      answers: { 'consolidation-memo': '- A boiler and a bakery' },
    });
    const { memoryManager } = night;
    await night.run({}, WRITE);
    const archiving = [ARCHIVED_TAG, DELETED_TAG].map((tag) => ({ id: 'boiler', tag }));
    if (place === 'for good') await memoryManager.forgetEntries(['boiler']);
    else await memoryManager.addTagsBatch(archiving);
    // The memo has to be gone, not archived, because this helper would still list an archived one.
    expect(await findMemos(night)).toEqual([]);

    // A different answer makes the new memo distinguishable from the old one.
    night.answers['consolidation-memo'] = '- A bakery';
    await night.run({}, WRITE);
    expect(night.questions.at(-1)!.prompt).toBe(
      'Summarize the following 1 items (group 2025-03:conversation).\n\n- [conversation] The bakery needs a permit',
    );
    expect(await findMemos(night)).toMatchObject([{ content: '- A bakery' }]);
  },
);

test('no memo tells of what is deleted while the run goes on', async () => {
  const night = await openDream({
    memories: [
      said('mast', 'The mast is old', { type: 'chat' }),
      said('debt', 'Ben owes me money', { type: 'chat' }),
      said('rent', 'Ben pays no rent'),
    ],
    answers: {
      // Deletes both memories about Ben while the model is still writing about at least one of
      // them. The answer then describes something deleted and must be dropped, and the second
      // question may mention only the mast.
      async 'consolidation-memo'({ prompt }: { prompt: string }) {
        if (!prompt.includes('Ben')) return '- An old mast';
        await night.memoryManager.forgetEntries(['debt', 'rent']);
        return '- What Ben owes';
      },
    },
  });
  await night.run({}, WRITE);
  expect(await findMemos(night)).toMatchObject([{ content: '- An old mast' }]);
  expect(night.questions).toHaveLength(2);
});

test('months of which a model writes the same are not summed up again, though one memo is enough for the store', async () => {
  // Two different months get the same answer, so the store ends up with two memos of equal text,
  // each covering its own month.
  const night = await openDream({
    memories: [
      said(
        'march',
        'User: When do the beans go out?\n\nAssistant: After the last frost, in the middle of May.',
      ),
      said('april', 'User: Is clay good for roses?\n\nAssistant: Yes, as long as water can run off it.', {
        timestamp: '2025-04-10T12:00:00.000Z',
      }),
    ],
    answers: { 'consolidation-memo': '- They spoke with an assistant.' },
  });
  await night.run({}, WRITE);
  // This run archives one of the two equal memos. Unlike a memo archived by itself, its month
  // stays covered as long as the equal one is kept.
  await night.run({});
  const memos = await findMemos(night);
  expect(memos.filter(({ tags }) => tags?.includes('dream:archived'))).toHaveLength(1);
  expect((await readPending(night)).pending).toEqual([]);
  // The copy says no more than the one that was kept.
  for (const { id } of memos) await night.memoryManager.addTag(id, 'dream:archived');
  expect((await readPending(night)).pending).toHaveLength(2);
});

test('months that a model always declines hold up no others', async () => {
  const months = ['01', '02', '03', '04', '05'];
  const night = await openDream({
    memories: months.map((month) => said(month, undefined, { timestamp: `2025-${month}-10T12:00:00.000Z` })),
    answers: {
      'consolidation-memo': ({ prompt }: { prompt: string }) =>
        /2025-0[123]/.test(prompt) ? 'No.' : '- Said',
    },
  });
  // The run gets no further than the three declined months, so all five stay pending. The next
  // must start with April and May, or the same three refusals would block it again; 5 - 2 leaves
  // three.
  await night.run({}, WRITE);
  expect((await readPending(night)).pending).toHaveLength(5);
  await night.run({}, WRITE);
  expect((await readPending(night)).pending).toHaveLength(3);
});

test('each of several chosen months has a job of its own, and what follows comes once', async () => {
  // Holds the functions that release each answer, so the test decides when the model replies.
  const asked: (() => void)[] = [];
  const night = await openDream({
    memories: [said('a'), said('b', undefined, { type: 'chat' })],
    answers: { 'consolidation-memo': () => new Promise((resolve) => asked.push(() => resolve('- Said'))) },
  });
  const queue = (body: object) => night.post('/jobs/consolidation/queue', body);
  expect(await queue({ groupKeys: [] })).toEqual({
    status: 400,
    body: { error: 'groupKeys array required' },
  });
  // The repeated chat key must not lead to a second job for the same group.
  const { body } = await queue({ groupKeys: ['2025-03:conversation', '2025-03:chat', '2025-03:chat'] });
  expect(body.jobs.map(({ key }: { key: string }) => key)).toEqual(['2025-03:conversation', '2025-03:chat']);
  const [first, second] = body.jobs;
  for (const { id } of [first, second]) {
    await vi.waitUntil(() => asked.length > 0);
    // Exactly one question is open at a time: the second job must not ask while the first still
    // waits for its answer.
    expect(asked).toHaveLength(1);
    asked.pop()!();
    expect((await night.untilOver(id)).status).toBe('completed');
  }
  expect((await readPending(night)).pending).toEqual([]);
  const { jobs } = (await night.get('/jobs')).body;
  // The index is rebuilt once after both jobs, not after each.
  expect(jobs.map(({ type }: { type: string }) => type)).toEqual([WRITE, WRITE, 'embed-index']);
});

test('whoever wants a digest alone gets no Dream Cycle after it', async () => {
  const night = await openDream({
    memories: [said('a')],
    settings: { nightlyDreamEnabled: true },
    answers: { 'consolidation-memo': '- Said' },
  });
  // The Dream Cycle is enabled in the settings, so only this option keeps it from following. The
  // embedding index still does.
  await night.run({ withDreamCycle: false }, WRITE);
  const { jobs } = (await night.get('/jobs')).body;
  expect(jobs.map(({ type }: { type: string }) => type)).toEqual([WRITE, 'embed-index']);
});

test('a cancelled run stores no memo of the text that it waited for, and starts nothing', async () => {
  const night = await openDream({
    memories: [said('a')],
    answers: { 'consolidation-memo': ({ signal }: { signal: AbortSignal }) => once(signal, 'abort') },
  });
  const id = await night.start({ _trigger: 'nightly' }, WRITE);
  // Cancelling before the question is out would test a job that never waited for a model.
  await vi.waitUntil(() => night.questions.length > 0);
  await night.post(`/jobs/${id}/cancel`);
  expect((await night.untilOver(id)).status).toBe('cancelled');
  expect(await findMemos(night)).toEqual([]);
  expect((await night.get('/jobs')).body.jobs).toHaveLength(1);
  expect(night.notifications.getNotifications()).toEqual([]);
});

test.each([
  ['never run', {}, true],
  ['last night', { lastDreamRunAt: daysAgo(0.9) }, true],
  ['an hour ago', { lastDreamRunAt: daysAgo(0.04) }, false],
  ['of every third night', { lastDreamRunAt: daysAgo(2), dreamFrequencyNights: 3 }, false],
  ['by a wrong clock', { lastDreamRunAt: daysAgo(-400), dreamFrequencyNights: 3 }, true],
])(
  'even a night that fails goes on to the Dream Cycle when it is due: %s',
  async (_name, settings, isDue) => {
    const night = await openDream({
      memories: [said('a')],
      settings: { nightlyDreamEnabled: true, ...settings },
      answers: { 'consolidation-memo': new Error('No credit') },
    });
    const { status, log } = await night.run({ _trigger: 'nightly' }, WRITE);
    expect(status).toBe('failed');
    expect(log).toContain('[consolidation failed — running independent jobs anyway]');
    // The reason for skipping is logged exactly when the cycle is not due.
    expect(log.includes('Dream cycle skipped: frequency=every')).toBe(!isDue);
    const { jobs } = (await night.get('/jobs')).body;
    const types = jobs.map(({ type }: { type: string }) => type);
    expect(types).toEqual([WRITE, 'embed-index', ...(isDue ? ['dream-cycle'] : [])]);
    // The queued cycle is still going at this point, so the test waits for it rather than ending
    // in the middle of its work.
    if (isDue) await night.untilOver(jobs.at(-1).id);
  },
);

test('a preview counts the memories by type', async () => {
  // An empty type is counted as unknown instead of under an empty key.
  const night = await openDream({ memories: [said('a'), said('b'), said('c', 'x', { type: '' })] });
  expect((await night.run({}, 'consolidation-dryrun')).result).toEqual({
    counts: { conversation: 2, unknown: 1 },
    total: 3,
  });
  expect(night.notifications.getNotifications()).toMatchObject([
    { title: 'Consolidation Preview Complete', message: 'Scanned 3 items' },
  ]);
});
