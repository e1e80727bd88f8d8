/*
 * Checks that summaries and projects, which are kept as plain memory records, read back correctly.
 * Each test opens a store, empty or seeded with JSON lines, and works through its `memory` object.
 * Within a test the order of steps matters, since later expectations count the records that
 * earlier steps added.
 */
import { expect, test } from 'vitest';
import { createTestStore, toLines } from '../test-store.js';

const { open } = createTestStore();

/** More records than a search answers, the newest in the middle. */
function manyRecords(type: string, tags: string[], contentOf: (number: number) => string) {
  // Number 120 gets day 300 while the others get days 0 to 149, so neither the first nor the last
  // line is the newest.
  return toLines(
    ...Array.from({ length: 150 }, (_, number) => ({
      id: `${type}-${number}`,
      timestamp: new Date(Date.UTC(2025, 0, number === 120 ? 300 : number)).toISOString(),
      type,
      content: contentOf(number),
      tags,
    })),
  );
}

test('the newest summary counts, however many there are', async () => {
  const { memory } = await open({
    'identity.jsonl': manyRecords('identity_profile', [], (number) => `identity ${number}`),
    'talks.jsonl': manyRecords(
      'conversation_summary',
      ['conversation:my-talk'],
      (number) => `talk ${number}`,
    ),
  });
  expect(await memory.getIdentitySummary()).toBe('identity 120');
  expect(await memory.getConversationSummaries()).toEqual({ 'my talk': 'talk 120' });
  await memory.updateConversationSummary('Other talk', 'older');
  await memory.updateIdentitySummary('newest');
  // Both spaces become one hyphen, giving `conversation:my-talk` again; of the extra tags only `x`
  // is new and not empty.
  await memory.updateConversationSummary('My  Talk', 'newest', { tags: ['x', '', 'conversation_summary'] });
  expect(await memory.getIdentitySummary()).toBe('newest');
  // Compared as entries, because `toEqual` on objects ignores key order: the rewritten talk has to
  // move behind the other one.
  expect(Object.entries(await memory.getConversationSummaries())).toEqual([
    ['other talk', 'older'],
    ['my talk', 'newest'],
  ]);
  // 150 seeded records plus one update make 151; the seeds lack the `conversation_summary` tag, so
  // only the two updates count there.
  expect(await memory.getTags('summaries')).toEqual([
    { tag: 'conversation:my-talk', count: 151 },
    { tag: 'conversation_summary', count: 2 },
    { tag: 'conversation:other-talk', count: 1 },
    { tag: 'x', count: 1 },
  ]);
});

test('what was written while the clock ran ahead takes no place of what is written since', async () => {
  // 1e10 ms is about 116 days ahead.
  const ahead = { timestamp: new Date(Date.now() + 1e10).toISOString(), tags: ['conversation:my-talk'] };
  const { memory } = await open({
    'ahead.jsonl': toLines(
      { ...ahead, id: 'a', type: 'identity_profile', content: 'old' },
      { ...ahead, id: 'b', type: 'conversation_summary', content: 'old' },
    ),
  });
  await memory.updateIdentitySummary('corrected');
  await memory.updateConversationSummary('My talk', 'continued');
  expect(await memory.getIdentitySummary()).toBe('corrected');
  expect(await memory.getConversationSummaries()).toEqual({ 'my talk': 'continued' });
});

test('a new profile has no identity', async () => {
  const { memory } = await open();
  expect(await memory.getIdentitySummary()).toBeNull();
});

test('every project is registered once', async () => {
  // The first two contents yield no JSON object and are skipped with a warning; the third would
  // parse, so its archived tag must keep it out.
  const { memory } = await open({
    'damaged.jsonl': toLines(
      { type: 'project_metadata', content: 'null' },
      { type: 'project_metadata', content: '{"id":' },
      { type: 'project_metadata', content: '{"id":"archived"}', tags: ['dream:archived'] },
    ),
  });
  for (let number = 0; number < 110; number++)
    await memory.upsertProject({ id: `${number}`, name: 'Project' });
  // The tag `project_id:7` is found, so nothing is written and the first name stays.
  await memory.upsertProject({ id: '7', name: 'Renamed' });
  const projects = await memory.getActiveProjects();
  expect(projects).toHaveLength(110);
  expect(projects[7]).toEqual({ id: '7', name: 'Project', last_updated: expect.any(String) });
});
