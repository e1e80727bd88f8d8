/*
 * Runs whole dream cycles against a test server with made-up memories and model answers, and
 * checks the tags, the summary, the log and the notifications that come of them. Two tables try
 * the heuristics alone; the other tests each open a dream of their own. The model is played by
 * `answers`, keyed by feature: a fixed value, an error, or a function that sees the prompt and may
 * interfere in the middle of a run, by deleting memories, filling the disk or cancelling.
 */
import { expect, test } from 'vitest';
import { fillDisk } from '../../../../testing/fill-disk.js';
import { NoTextError } from '../../../models/model-policy/no-text-error.js';
import { daysAgo, openDream } from '../dream-test-server.js';
import { isCurated, shouldArchiveHeuristic } from './worthless.js';

/** Keeps Lumora and the user's keystones out of it. */
const ALONE = { keystoneAudit: false, dreamCycleReflection: false };

/**
 * `fields` is spread last, so a test can replace the type or the time, or take the time away with
 * `timestamp: undefined`.
 */
function memory(id: string, content: string, fields: object = {}) {
  return { id, type: 'memo', content, timestamp: daysAgo(1), ...fields };
}
/**
 * Long enough to pass the heuristics: with "trains" it has 58 characters in several words. What
 * becomes of such a memory is then up to its score, its copies or its project.
 */
const about = (name: string) => `Something worth keeping about ${name}, told at some length.`;

/** Scores the memories of a question by the first digit of their texts. */
const scoreByText = ({ prompt }: { prompt: string }) =>
  [...prompt.matchAll(/Memory ID: (\S+)\n.*\nContent: (\d)/g)].map(([, id, score]) => ({
    id,
    score: Number(score),
  }));

// The pairs mark the limits: 29 letters without a space are too short, 49 are a single word, 50
// pass. Length alone does not decide, as "Weight 74.6" is shorter than "Thanks a lot!" and stays.
// Nor does the artifact, which is held against a short text but not against a longer sentence
// around it.
test.each([
  ['empty', ' \n'],
  ['too_short', 'x'.repeat(29)],
  ['too_short', 'Thanks a lot!'],
  ['too_short', 'ありがとう'],
  ['object_artifact', 'The answer was [object Object] again'],
  [undefined, 'The page showed [object Object] since the name was never read out of the record'],
  ['single_word', 'x'.repeat(49)],
  [undefined, 'x'.repeat(50)],
  [undefined, 'Weight 74.6'],
  [undefined, '我对花生过敏'],
  [undefined, 'ฉันแพ้ถั่วลิสง'],
])('at first sight, a memory is %s: %s', (reason, content) => {
  expect(shouldArchiveHeuristic({ type: 'memo', content })).toBe(reason);
});

test.each(['chatgpt', 'gemini', 'grok', 'claude'])(
  'conversations brought from %s are looked at, too',
  (source) => {
    const message = { type: `${source}_message`, tags: ['speaker:user', `source:${source}`] };
    // Even without content it is curated: whether a memory is looked at depends on what kind it
    // is, and only the second check reads the text.
    expect(isCurated({ ...message, content: '' })).toBe(true);
    expect(shouldArchiveHeuristic({ ...message, content: 'Thanks!' })).toBe('too_short');
    expect(shouldArchiveHeuristic({ ...message, content: 'My sister is Anna' })).toBeUndefined();
  },
);

test('a night archives what is worthless, and leaves everything in the store', async () => {
  // Each edge starts at `good`, which stays, so its other end alone decides what becomes of it.
  const edge = (id: string, toId: string, tags: string[] = []) => ({
    ...memory(id, JSON.stringify({ fromId: 'good', toId }), { type: 'related_edge' }),
    tags,
  });
  // The three copies differ in case, leading blanks and a line break, and still count as one text;
  // `copy-2` has the latest time and survives. The two plans share a text but belong to different
  // projects, so both stay. `event` is as short as `short`, but of a type that is not curated.
  const dream = await openDream({
    settings: ALONE,
    memories: [
      memory('short', 'ok'),
      memory('copy-1', `  ${about('TRAINS')}`, { timestamp: daysAgo(9) }),
      memory('copy-2', about('trains'), { timestamp: daysAgo(2), tags: ['kept'] }),
      memory('copy-3', about('trains').replace(' ', '\n'), { timestamp: undefined }),
      memory('boat-plan', about('plans'), { type: 'imported_document', tags: ['project:boat'] }),
      memory('gift-plan', about('plans'), { type: 'imported_document', tags: ['project:gift'] }),
      memory('noise', `1 ${about('noise')}`),
      memory('dull', `2 ${about('rain')}`),
      memory('good', `5 ${about('tides')}`),
      memory('better', `4 ${about('boats')}`),
      memory('silent', `No score for ${about('silence')}`),
      memory('event', 'ok', { type: 'timeline_event' }),
      memory('gone', 'ok', { tags: ['dream:archived', 'dream:reason:too_short'] }),
      edge('edge-to-noise', 'noise'),
      // Left behind by a night that was cut short.
      edge('edge-to-gone', 'gone'),
      edge('edge-to-better', 'better'),
    ],
    answers: {
      'memory-quality-scoring': (question: { prompt: string }) =>
        `Here you are:\n\`\`\`json\n${JSON.stringify([
          ...scoreByText(question),
          { id: 'good', score: 1 },
          { id: 'event', score: 1 },
          { id: 'silent', score: '1' },
        ])}\n\`\`\``,
    },
  });
  // Taken before the first run. The same list afterwards shows that archiving only adds tags and
  // removes no memory.
  const ids = Object.keys(await dream.readTags());
  // Even with a batch size of 0 the model must be asked: 3 memories found by the heuristics and 1
  // by its scores make the 4. The edges are not among them, as a dry run does not look for any.
  const dry = (await dream.post('/jobs/dream/dry-run', { batchSize: 0 })).body;
  const dryRun = await dream.untilOver(dry.jobId);
  expect(dryRun.result).toMatchObject({ dryRun: true, totalArchived: 4 });
  expect(dryRun.log).toContain('nothing was changed: 4 would be archived');
  expect(dryRun.log).not.toContain('4 archived');
  expect((await dream.readTags()).short).toEqual([]);
  expect((await dream.get('/jobs/dream/settings')).body.lastRunAt).toBeNull();

  const { status, result, log } = await dream.run();
  expect(status).toBe('completed');
  const tags = await dream.readTags();
  expect(Object.keys(tags)).toEqual(ids);
  const archived = (reason: string) => ['dream:archived', `dream:reason:${reason}`];
  // The answer holds traps besides the real scores. The second score for `good` does not undo its
  // 5, `event` was never asked about, and the score of `silent` is a text instead of a number, so
  // it stays without a tag and comes up again.
  expect(tags).toMatchObject({
    short: archived('too_short'),
    'copy-1': archived('duplicate'),
    'copy-2': ['kept'],
    'copy-3': archived('duplicate'),
    'boat-plan': ['project:boat'],
    'gift-plan': ['project:gift'],
    noise: archived('llm_scored'),
    dull: ['dream:reviewed:low'],
    good: ['dream:reviewed'],
    better: ['dream:reviewed'],
    silent: [],
    event: [],
    'edge-to-noise': archived('orphan_edge'),
    'edge-to-gone': archived('orphan_edge'),
    'edge-to-better': [],
  });
  // The 4 reviewed are 1 archived, 1 low and 2 validated. The total of 4 archived is 3 from the
  // heuristics and 1 from the model; the 2 edges are counted apart.
  expect(result).toMatchObject({
    trigger: 'manual',
    heuristicArchived: 3,
    heuristicByReason: { too_short: 1, duplicate: 2 },
    llmReviewed: 4,
    llmArchived: 1,
    llmLowQuality: 1,
    llmValidated: 2,
    orphanEdgesArchived: 2,
    totalArchived: 4,
    totalMemories: 16,
    selfNotesGenerated: [],
    archivedSamples: { llm: [{ id: 'noise', phase: 'llm', contentSnippet: `1 ${about('noise')}` }] },
  });
  // The files are kept for all profiles, and outlive what is deleted.
  for (const name of ['last-dream-summary.json', 'dream-runs.jsonl']) {
    expect(await dream.readLog(name)).not.toContain(about('noise'));
  }
  expect(log).toContain('Phase 2 complete: reviewed=4, archived=1, low=1, validated=2');
  // The heuristics come before the model, so nothing is paid for what they have already archived.
  expect(dream.questions[0]?.prompt).not.toContain('Memory ID: short');

  // The notes are part of the job's result but not of the summary. The snippets are in the
  // summary, although the log files checked above do not hold the text.
  const { selfNotesGenerated: _, ...summary } = result;
  expect((await dream.get('/jobs/dream/last-run')).body).toEqual({ summary });
  expect((await dream.get('/jobs/dream/last-runs?limit=1')).body).toEqual({ runs: [summary] });
  expect((await dream.get('/jobs/dream/settings')).body.lastRunAt).toBe(summary.timestamp);
  // Of the 16 memories the event and the three edges are not curated, which leaves 12. Archived
  // are `short`, two copies, `noise` and `gone`; reviewed are `dull`, `good` and `better`. The
  // other copy, the two plans and `silent` wait for a review.
  expect((await dream.get('/jobs/dream/stats')).body).toEqual({
    total: 12,
    archived: 5,
    reviewed: 3,
    unreviewed: 4,
    heuristicCandidates: 0,
  });
});

test('an answer is judged with its question, and what becomes of them counts once', async () => {
  // Question and answer share the conversation tag and differ in the speaker, which makes them one
  // exchange. The marks at the end of the ids tell them apart.
  const talk = (id: string, [question, answer]: [string, string]) => {
    const tags = ['source:claude', `conversation:${id}`];
    return [
      memory(`${id}?`, question, { type: 'claude_message', tags: [...tags, 'speaker:user'] }),
      memory(`${id}!`, answer, { type: 'claude_message', tags: [...tags, 'speaker:assistant'] }),
    ];
  };
  const dream = await openDream({
    settings: ALONE,
    memories: [
      ...talk('allergy', ['Which medicine am I allergic to?', 'Penicillin.']),
      ...talk('noise', ['Does this test message arrive?', 'Yes.']),
    ],
    answers: {
      'memory-quality-scoring': [
        { id: 'allergy?', score: 5 },
        { id: 'noise?', score: 1 },
      ],
    },
  });
  const { result } = await dream.run();
  expect(dream.questions[0]?.prompt).toContain('allergic to?\n\nAssistant: Penicillin.');
  // The scores name only the questions, and each exchange counts once: two reviewed, one archived,
  // though the archived one consists of two records.
  expect(result).toMatchObject({ llmReviewed: 2, totalArchived: 1 });
  const archived = Object.entries(await dream.readTags()).filter(([, tags]) =>
    tags.includes('dream:archived'),
  );
  expect(archived.map(([id]) => id)).toEqual(['noise?', 'noise!']);
});

// Each row gives what the model says for a memory, the tags that all memories then bear, and a
// part of the message to the user.
test.each<[string, (id: string, place: number) => unknown, string[], string]>([
  ['has no scores', () => 'I cannot rate these.', [], 'The model gave no scores'],
  ['lists no usable ones', (id) => [{ id, score: 0 }], [], 'The model gave no scores'],
  ['finds all worthless', (id) => [{ id, score: 1 }], ['dream:reviewed:low'], '12 of them were kept'],
  ['finds all poor', (id) => [{ id, score: 2 }], ['dream:reviewed:low'], '12 of them were kept'],
])('a model that %s costs no memory', async (_name, score, tags, told) => {
  const ids = Array.from({ length: 12 }, (_, place) => `m${place}`);
  const dream = await openDream({
    settings: ALONE,
    memories: ids.map((id) => memory(id, about(id))),
    answers: {
      'memory-quality-scoring': ({ prompt }: { prompt: string }) =>
        [...prompt.matchAll(/Memory ID: (\S+)/g)].flatMap(([, id], place) => score(id!, place)),
    },
  });
  // Twelve memories in batches of 4 make three questions. With a threshold of 2, scores of 1 and 2
  // are both worthless, and 4 out of 4 is more than half a batch, so they are marked low instead
  // of archived. The 12 doubted ones exceed the 10 that pass without a word. In the rows without
  // scores the third failure in a row ends the run.
  await dream.run({ batchSize: 4, scoreThreshold: 2 });
  expect(dream.questions).toHaveLength(3);
  expect(new Set(Object.values(await dream.readTags()).flat())).toEqual(new Set(tags));
  expect(dream.notifications.getNotifications()[0]?.message).toContain(told);
});

test('what is deleted during a run is told to no model, nor noted by one', async () => {
  const turns = Array.from({ length: 12 }, (_, place) =>
    memory(`m${place}`, `User: ${about(`plan ${place}`)}\n\nAssistant: A good one.`, {
      type: 'conversation',
      tags: ['provider:openai'],
    }),
  );
  // Unlike in the other tests the keystone audit is left on, and the approved keystone in the file
  // gives it something to compare with.
  const dream = await openDream({
    settings: { dreamCycleReflection: false },
    memories: turns,
    files: {
      'memories/Keystone/keystone_index.json': { approved: [{ id: 'k', content: 'The user sails.' }] },
    },
    answers: {
      // Deletes while the first batch is being rated. `m11` belongs to the second, which was
      // listed before, so that batch must be checked again just before it is sent.
      async 'memory-quality-scoring'(question: { prompt: string }) {
        await dream.memoryManager.deleteEntriesBatch(['m11']);
        return scoreByText(question);
      },
      // By now the prompt with plan 10 is out; what can still be stopped is the note that comes
      // back.
      async 'self-note-openai'() {
        await dream.memoryManager.deleteEntriesBatch(['m10']);
        return 'I leave with plan 10 in mind.';
      },
    },
  });
  await dream.run({ batchSize: 6 });
  // Each turn names its plan once, so the number of matches is the number of turns a prompt has
  // told.
  const told = dream.questions.map(({ prompt }) => prompt.match(/plan \d+/g)!);
  // Two batches are scored, a note is written, and what was said is compared with the keystones.
  expect(told.map(({ length }) => length)).toEqual([6, 5, 11, 10]);
  expect(told.slice(1).flat()).not.toContain('plan 11');
  // The note was made from 11 turns, one of which was deleted before it was finished, so it is not
  // kept.
  expect((await dream.read('self-notes.json')).openai).toEqual([]);
});

test('no run archives more than a fair share, and a refused key ends it', async () => {
  const ids = Array.from({ length: 60 }, (_, place) => `m${place}`);
  const dream = await openDream({
    settings: ALONE,
    // Half of each batch: what one batch shows is no reason for doubt.
    memories: ids.map((id, place) => memory(id, `${place % 2 ? 1 : 5} ${about(id)}`)),
    answers: { 'memory-quality-scoring': new NoTextError('refused-key', 'Wrong key') },
  });
  // A refused key will not mend within the run, so a single call is enough to give up. The run
  // itself still counts as completed.
  const { status } = await dream.run();
  expect({ status, calls: dream.questions.length }).toEqual({ status: 'completed', calls: 1 });
  const { summary } = (await dream.get('/jobs/dream/last-run')).body;
  expect(summary.llmProblem).toBe('The model gave no scores: Wrong key');
  expect(dream.notifications.getNotifications()[0]?.message).toContain('no scores: Wrong key');

  dream.answers['memory-quality-scoring'] = scoreByText;
  // Batches of 20 lead to this figure. The first has 10 worthless out of 20, just half, and 10
  // archived are always fair. With the second it would be 20 of 40 and with the third 20 of 60,
  // both over a quarter, so those are kept.
  expect((await dream.run()).result).toMatchObject({ llmReviewed: 60, llmArchived: 10 });
});

test('on a full disk a night counts only what it has kept, and asks no model in vain', async () => {
  const talk = Array.from({ length: 5 }, (_, place) => ({
    ...memory(`talk-${place}`, `4 User: ${about(`plan ${place}`)}\n\nAssistant: A good one.`),
    type: 'conversation',
    tags: ['provider:openai'],
  }));
  // Does nothing until the model is asked, as the disk is filled only then: the server starts with
  // room enough, and the first thing to fail is keeping the scores.
  let makeRoom = () => {};
  const dream = await openDream({
    settings: ALONE,
    memories: [memory('noise', `1 ${about('noise')}`), ...talk],
    answers: {
      'memory-quality-scoring': async (question: { prompt: string }) => {
        makeRoom = await fillDisk();
        return scoreByText(question);
      },
    },
  });
  const { status, result } = await dream.run({ batchSize: 2 });
  makeRoom();
  expect(status).toBe('completed');
  expect(result).toMatchObject({ totalArchived: 0, llmReviewed: 0, llmValidated: 0 });
  // Six memories in batches of 2 would take three questions. After the first the loss is known,
  // and the two other batches are not sent.
  expect(dream.questions).toHaveLength(1);
  expect(dream.notifications.getNotifications()[0]?.message).toMatch(
    /0 archived, 0 validated.*The disk is full/,
  );

  dream.answers['memory-quality-scoring'] = scoreByText;
  // Nothing was tagged in the first run, so all six come up again once there is room.
  expect((await dream.run()).result).toMatchObject({ totalArchived: 1, llmValidated: 5 });
});

// With one memory to a batch they are asked about in the order first, a, last. Cancelled over `a`,
// only `first` has its tag; cancelled over `last`, `a` has been stored as well.
test.each([
  ['a', []],
  ['last', ['dream:reviewed']],
])('a night that is cancelled over memory %j ends there and keeps what it has decided', async (id, tags) => {
  const dream = await openDream({
    settings: ALONE,
    memories: ['first', 'a', 'last'].map((name) => memory(name, `4 ${about(name)}`)),
    answers: {
      'memory-quality-scoring': (question: { prompt: string }) =>
        question.prompt.includes(`Memory ID: ${id}`) ? dream.cancel() : scoreByText(question),
    },
  });
  expect(await dream.run({ batchSize: 1 })).toMatchObject({ status: 'cancelled', error: null });
  expect(await dream.readTags()).toEqual({ first: ['dream:reviewed'], a: tags, last: [] });
  // A cancelled run leaves neither a summary nor a message, but the tags of the finished batches
  // stay.
  expect((await dream.get('/jobs/dream/last-run')).body).toEqual({ summary: null });
  expect(dream.notifications.getNotifications()).toEqual([]);
});

test('the archive is emptied only at night, only on request, and never by a clock that is wrong', async () => {
  // Negative days put the stamp into the future: `ahead` claims to have been archived 300 days
  // from now, as if by a clock that was wrong.
  const archived = (id: string, days: number) =>
    memory(id, 'ok', { tags: ['dream:archived', `dream:archived-at:${daysAgo(days)}`] });
  const dream = await openDream({
    settings: { ...ALONE, archivedPurgeMaxPerRun: 1 },
    memories: [archived('old', 40), archived('oldest', 50), archived('young', 20), archived('ahead', -300)],
  });
  const night = { _trigger: 'nightly', llmScoring: false };
  const listIds = async () => Object.keys(await dream.readTags());
  await dream.run(night);
  await dream.post('/settings/archived-purge', { enabled: true });
  await dream.run({ llmScoring: false });
  // One run was nightly with the purge switched off, the other had it switched on but was started
  // by hand. Neither may delete.
  expect(await listIds()).toHaveLength(4);

  // The last night was 15 days ago by this clock: nothing tells whether so much time has really passed.
  await dream.writeLog('dream-runs.jsonl', `${JSON.stringify({ timestamp: daysAgo(15) })}\n`);
  const { log } = await dream.run(night);
  // By the clock of that last night `old` had been archived for 25 days and `oldest` for 35, and
  // only the latter was due then. So it is the retention that spares `old`, not the cap of 1, as
  // just one was eligible.
  expect(log).toContain('Archived purge complete: deleted 1, eligible 1, newly-stamped 1');
  expect(await listIds()).toEqual(['old', 'young', 'ahead']);
});
