/*
 * Exercises the archive review, the log of past runs and the settings routes against a server from
 * openDream. In the review tests, archived entries go to a scripted model whose answers are partly
 * wrong or missing, and the checks cover which scores are accepted, what is restored and how many
 * questions were asked. Tests that send several requests to one server depend on their order,
 * since restored memories, questions and saved settings carry over.
 */
import { expect, test } from 'vitest';
import { openDream } from '../../utils/jobs/dream-cycle/dream-test-server.js';
import { NoTextError } from '../../utils/models/model-policy/no-text-error.js';

/**
 * An archived entry carries its state, the reason and the time as three separate tags. It has no
 * timestamp, which is why the sample further down reports null.
 */
function archived(id: string, content: string, reason = 'llm_scored') {
  const tags = ['dream:archived', `dream:reason:${reason}`, 'dream:archived-at:2026-01-01T00:00:00.000Z'];
  return { id, type: 'memo', content, tags };
}

test('a model looks again at the archive, and what it would keep comes back for good', async () => {
  const dream = await openDream({
    memories: [
      archived('five', 'A key decision about the boat'),
      archived('three', 'What the harbour looked like'),
      archived('one', 'asdf'),
      archived('short', 'ok', 'too_short'),
    ],
    answers: {
      // Leaves one out, names a stranger, and miscopies the id when it is asked for the one alone.
      'archive-review-scoring': ({ prompt }: { prompt: string }) =>
        prompt.match(/Memory ID/g)?.length === 1
          ? [{ id: 'thre', score: 3 }]
          : [
              { id: 'five', score: 5 },
              { id: 'one', score: 1 },
              { id: 'short', score: 5 },
            ],
    },
  });
  // A batch size that is no number does not fail the request. With score-gte-4 only the entry
  // scored 5 comes back; the one scored 3 is merely a candidate.
  const { status, body } = await dream.post('/jobs/dream/review-archived', {
    batchSize: 'many',
    autoRestore: 'score-gte-4',
  });
  expect(status).toBe(200);
  // Three of the four are sampled: the one archived as too_short is left out, and the score the
  // model gives it anyway is ignored. The entry missing from the first answer is asked about
  // alone, and there its score counts despite the misspelt id, as only one memory can be meant.
  expect(body).toMatchObject({
    totalSampled: 3,
    reviewed: 3,
    candidates: [
      { id: 'five', reviewScore: 5, oldReason: 'llm_scored' },
      { id: 'three', reviewScore: 3 },
    ],
    batchFailures: 0,
    retrySuccesses: 1,
    restored: 1,
    restoreError: null,
  });
  const tags = await dream.readTags();
  // All archive tags are gone and a mark of the review stays in their place.
  expect(tags.five).toEqual(['dream:reviewed']);
  expect(tags.three).toContain('dream:archived');

  // One of four was restored, which leaves three. A limit of 0 is raised to 1.
  expect((await dream.get('/jobs/dream/archived-sample?limit=0')).body).toMatchObject({
    totalArchived: 3,
    sampleSize: 1,
  });
  expect((await dream.get('/jobs/dream/archived-sample?reason=too_short')).body.items).toEqual([
    {
      id: 'short',
      type: 'memo',
      timestamp: null,
      reasonTags: ['dream:reason:too_short'],
      contentSnippet: 'ok',
      contentLength: 2,
    },
  ]);
  // A filter that matches nothing is answered with a message, not an error.
  expect((await dream.post('/jobs/dream/review-archived', { reason: 'empty' })).body).toEqual({
    totalSampled: 0,
    reviewed: 0,
    candidates: [],
    message: 'No archived items match the filter',
  });
  expect(await dream.post('/jobs/dream/review-archived', { autoRestore: 'all' })).toEqual({
    status: 400,
    body: { error: 'autoRestore must be one of: off, score-gte-4, score-gte-3' },
  });
});

test('a review that nobody waits for asks no further model', async () => {
  const reader = new AbortController();
  const dream = await openDream({
    memories: [archived('one', 'About the boat')],
    answers: {
      // Says nothing that can be read, after which a review asks about the memory alone.
      'archive-review-scoring': ({ signal }: { signal: AbortSignal }) => {
        // The first request is dropped while the model is still busy, and its answer comes only
        // once the abort has reached the model's signal. Later calls get an empty answer at once.
        if (reader.signal.aborted) return '';
        reader.abort();
        return new Promise((resolve) => signal.addEventListener('abort', () => resolve('')));
      },
    },
  });
  const review = (init: RequestInit = {}) =>
    dream.request('/jobs/dream/review-archived', { method: 'POST', ...init });
  await expect(review({ signal: reader.signal })).rejects.toThrow();
  await review();
  // The abandoned review asks once and stops. The second asks about the batch and then about the
  // memory alone, so 1 + 2 = 3; a fourth question would mean that the first had gone on.
  expect(dream.questions).toHaveLength(3);
});

test('a review ends when no later answer can change it, and says why', async () => {
  const dream = await openDream({
    memories: Array.from({ length: 50 }, (_, place) => archived(`m${place}`, `About boat ${place}`)),
    answers: { 'archive-review-scoring': new NoTextError('refused-key', 'Wrong key') },
  });
  const review = () => dream.post('/jobs/dream/review-archived', {});
  expect((await review()).body).toEqual({ error: 'Wrong key' });
  // A refused key cannot get better with the next batch, so one question is enough.
  expect(dream.questions).toHaveLength(1);
  dream.answers['archive-review-scoring'] = 'I cannot rate these.';
  expect((await review()).body).toMatchObject({ totalSampled: 50, reviewed: 0 });
  // Unreadable answers are given more chances: four questions on top of the one before, after
  // which the review ends with nothing reviewed.
  expect(dream.questions).toHaveLength(5);
});

test('past runs are read past damaged lines', async () => {
  const dream = await openDream({});
  // The middle line is cut off and must be skipped without losing its neighbours. The newest run
  // comes first, and a limit that is no number does not fail the request.
  await dream.writeLog('dream-runs.jsonl', '{"trigger":"a"}\n{"torn\n{"trigger":"b"}\n');
  const { body } = await dream.get('/jobs/dream/last-runs?limit=many');
  expect(body).toEqual({ runs: [{ trigger: 'b' }, { trigger: 'a' }] });
});

test('settings are saved as a whole or not at all', async () => {
  const dream = await openDream({});
  const defaults = { enabled: false, frequencyNights: 1, lastRunAt: null };
  const purge = { enabled: false, retentionDays: 30, maxPerRun: 2000 };
  // The rows run in order against the same server, and undefined stands for a refusal. The fourth
  // row still returns enabled as false, which proves that the refused rows before it did not save
  // their valid half, and that the text yes is not taken for true. The value 2.4 is rounded to 2.
  for (const [path, body, answer] of [
    ['/jobs/dream/settings', {}, defaults],
    ['/jobs/dream/settings', { enabled: true, frequencyNights: 366 }, undefined],
    ['/jobs/dream/settings', { enabled: true, frequencyNights: '2' }, undefined],
    ['/jobs/dream/settings', { enabled: 'yes' }, defaults],
    [
      '/jobs/dream/settings',
      { enabled: true, frequencyNights: 2.4 },
      { ...defaults, enabled: true, frequencyNights: 2 },
    ],
    ['/settings/nightly-dream', {}, { enabled: false }],
    ['/settings/archived-purge', { enabled: true, retentionDays: 0 }, undefined],
    ['/settings/archived-purge', { enabled: true, maxPerRun: 100_001 }, undefined],
    ['/settings/archived-purge', {}, purge],
    [
      '/settings/archived-purge',
      { enabled: true, retentionDays: 7 },
      { ...purge, enabled: true, retentionDays: 7 },
    ],
  ] as const) {
    const { status, body: saved } = await dream.post(path, body);
    // Path and body are compared along with the status so that a failure shows which row it came
    // from.
    expect([path, body, status]).toEqual([path, body, answer ? 200 : 400]);
    if (!answer) continue;
    expect(saved).toEqual(answer);
    // Reading the settings back shows that the answer was stored and not just echoed.
    expect((await dream.get(path)).body).toEqual(answer);
  }
});
