import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openTools } from './test-tools.js';

const KEYSTONES = 'memories/Lumora/keystones.json';

/** Of a day in May 2026. */
const on = (day: number) => new Date(Date.UTC(2026, 4, day, 12)).toISOString();
const archived = (id: string, content: string, day: number, genus = 'openai') => ({
  id,
  type: 'self_note',
  content,
  timestamp: on(day),
  tags: ['type:self_note', `genus:${genus}`, 'author:gpt-5.4'],
});

async function openNotes() {
  const notes = (count: number, genus: string) =>
    Array.from({ length: count }, (_, place) => ({
      timestamp: on(28 - place),
      content: `Tea, ${genus} ${place}`,
    }));
  const memories = [
    archived('m1', '[Self-note for openai, 2026-05-02]: Tea helped me listen.', 2),
    // The store mirrors the working notes.
    archived('m2', 'tea,  LUMORA 0', 28, 'lumora'),
    ...Array.from({ length: 8 }, (_, place) => archived(`m${place + 3}`, `Old tea ${place}`, 3)),
  ];
  return openTools({
    'self-notes.json': JSON.stringify({ lumora: notes(10, 'lumora'), google: notes(10, 'google') }),
    'side-quest-asides.json': JSON.stringify([
      { aside: 'A margin full of tea', timestamp: on(9), genus: 'anthropic' },
      { content: 'More tea' },
      { aside: 'Tea again' },
      { aside: 'Coffee' },
    ]),
    'memories/global/2026-05.jsonl': memories.map((memory) => `${JSON.stringify(memory)}\n`).join(''),
  });
}

test('a search leaves room for what is old, and each note comes once', async () => {
  const { call } = await openNotes();
  const answer = await call('search_self_memory', { query: ' Tea ' });
  expect(answer).toMatchObject({
    query: 'Tea',
    returned: 15,
    totalMatches: 32,
    omitted: 17,
    truncated: true,
    totals: { workingMemory: 20, archive: 9, asides: 3 },
    archive: { searched: true, fetched: 10, error: null },
  });
  const sources = answer.results.map(({ source }: { source: string }) => source);
  expect(sources).toEqual([
    ...Array(8).fill('working-memory'),
    ...Array(5).fill('archive'),
    ...Array(2).fill('aside'),
  ]);
  expect(answer.results[0]).toEqual({
    id: `wm:lumora:${on(28)}`,
    type: 'convergence',
    genus: 'lumora',
    content: 'Tea, lumora 0',
    timestamp: on(28),
    authorModel: null,
    source: 'working-memory',
    matchScore: 2,
    matchedWords: ['tea'],
  });
});

test.each([
  [{ query: 'tea', limit: 100 }, 30],
  [{ query: 'tea', limit: '1' }, 1],
  [{ query: 'tea', source: 'aside' }, 3],
  [{ query: 'tea', source: 'all' }, 0],
  [{ query: 'tea', genus: 'Google' }, 10],
  [{ query: 'tea', genus: 'openai', until: '2026-05-03' }, 1],
  // Without a time, a note counts as older than any date.
  [{ query: 'tea', source: 'asides', since: '2026-05-01' }, 1],
  [{ query: 'tea', source: 'asides', until: '2026-05-09' }, 2],
  [{ query: 'of tea', source: 'aside' }, 1],
  [{ query: 'what about coffee', source: 'aside' }, 1],
])('%j finds %i', async (args, count) => {
  const { call } = await openNotes();
  expect((await call('search_self_memory', args)).results).toHaveLength(count);
});

test('a Chinese word of two signs is long enough to be looked for', async () => {
  const asides = JSON.stringify([{ aside: '北京今天的天气很好。' }, { aside: '上海下雨了。' }]);
  const { call } = await openTools({ 'side-quest-asides.json': asides });
  expect(await call('search_self_memory', { query: '天气 北京' })).toMatchObject({ totalMatches: 1 });
});

test('copies of the working notes take no places from those that left the file long ago', async () => {
  const notes = Array.from({ length: 10 }, (_, place) => ({ timestamp: on(28), content: `Tea is ${place}` }));
  const memories = [
    ...notes.flatMap(({ content }) => [
      archived(`${content} a`, content, 28),
      archived(content, content, 28),
    ]),
    archived('old', 'I learned to wait for the tea.', 2),
    archived('apart', 'Patience, I thought, and had some tea.', 1),
  ];
  const { call } = await openTools({
    'self-notes.json': JSON.stringify({ openai: notes }),
    'memories/global/2026-05.jsonl': memories.map((memory) => `${JSON.stringify(memory)}\n`).join(''),
  });
  const search = async (query: string) => {
    const { results } = await call('search_self_memory', { query, source: 'archive' });
    return results.map(({ id }: { id: string }) => id).sort();
  };
  expect(await search('tea')).toEqual(['arc:apart', 'arc:old']);
  expect(await search('tea and patience')).toContain('arc:apart');
});

test('a record that was found is read again by its id', async () => {
  const { call } = await openNotes();
  for (const id of [`wm:google:${on(28)}`, `aside:${on(9)}`, 'aside:1', 'arc:m1']) {
    expect(await call('search_self_memory', { id })).toMatchObject({ found: true, results: [{ id }] });
  }
  expect((await call('search_self_memory', { id: 'arc:m1' })).results).toMatchObject([
    { content: 'Tea helped me listen.', genus: 'openai', authorModel: 'gpt-5.4' },
  ]);
  for (const id of ['arc:x', 'wm:x', 'm1']) {
    expect(await call('search_self_memory', { id })).toEqual({
      id,
      found: false,
      results: [],
      returned: 0,
      resultCount: 0,
      error: `No self-memory record with id ${id}`,
    });
  }
  expect(await call('search_self_memory', {})).toEqual({
    error: 'Query is required (or pass id to fetch one record)',
  });
});

test('the file keeps the ten latest notes to herself, the search finds all', async () => {
  const { call, profileDir } = await openTools();
  for (let number = 0; number < 11; number++) {
    await call('write-self-note', { content: `I noticed something, ${number}.` });
  }
  const { lumora } = JSON.parse(await readFile(join(profileDir, 'self-notes.json'), 'utf8'));
  expect(lumora).toHaveLength(10);
  expect(lumora[0]).toEqual({
    timestamp: expect.any(String),
    content: 'I noticed something, 10.',
    // As private as the project in which it was written.
    madeFrom: ['project:atlas'],
    source: 'real-time',
    genus: 'lumora',
    authorModel: 'lumora-chat',
  });
  expect(await call('search_self_memory', { query: 'something' })).toMatchObject({ totalMatches: 11 });
});

test('Lumora adds, settles and retires keystones of her own', async () => {
  const proposal = { id: 'p', content: 'I hum.', category: 'values', corroborationScore: 0.2 };
  const { call, profileDir } = await openTools({
    [KEYSTONES]: JSON.stringify({
      approved: [{ id: 'old', content: 'I was shy.', status: 'merged' }],
      pending: [
        proposal,
        { id: 'q', content: 'I sing.' },
        { id: 'late', content: 'I shout.', proposalType: 'refine', targetId: 'gone', newContent: 'I call.' },
      ],
    }),
  });
  const review = (action: string, id?: string, reason?: string) =>
    call('lumora-keystone-review', { action, id, reason });

  const { keystone } = await call('lumora-keystone-propose', { content: 'I ask first.', category: 'Values' });
  expect(keystone).toMatchObject({ category: 'values', source: 'self-proposed-auto', status: 'active' });
  expect(await review('Approve', 'p', 'True')).toMatchObject({
    action: 'approve',
    id: 'p',
    applied: true,
    status: 'active',
    receipt: { type: 'pending-approve', reason: 'True', source: 'self-tool' },
  });
  expect(await review('approve', 'late')).toMatchObject({ applied: false, status: 'pending' });
  for (const id of ['q', 'late']) {
    expect(await review('deny', id)).toMatchObject({ applied: true, status: 'denied' });
  }
  expect(await review('retire', keystone.id, 'Over')).toMatchObject({
    status: 'retired',
    receipt: { type: 'retire', targetContent: 'I ask first.', reason: 'Over', source: 'self-tool' },
  });
  expect(await review('list')).toEqual({
    action: 'list',
    active: [
      {
        id: 'p',
        category: 'values',
        content: 'I hum.',
        approvedAt: expect.any(String),
        reaffirmedCount: 0,
        source: null,
      },
    ],
    pending: [],
    counts: { active: 1, pending: 0, historical: 2, denied: 2 },
  });
  const log = await readFile(join(profileDir, 'memories/Lumora/revisions.jsonl'), 'utf8');
  expect(log.trim().split('\n')).toHaveLength(4);

  const refusals = [
    [await review('delete'), 'delete requires an id (use action "list" to see ids)'],
    [await review('Delete', 'p'), 'Unknown action "Delete". Use list, approve, deny, or retire.'],
    [await review('approve', 'p'), 'No pending proposal with id p'],
    [await review('retire', 'x'), 'No approved keystone with id x'],
    [await review('retire', 'old'), 'Keystone old is already merged'],
  ];
  for (const [answer, error] of refusals) expect(answer).toEqual({ error });
});
