import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { toLines } from '#store/test-store.js';
import { topicVector } from '#store/vectors/test-embedder.js';
import { openTools } from '../test-tools.js';

vi.stubEnv('TZ', 'UTC');

const turn = (id: string, minute: number, fields: object = {}) => ({
  id,
  type: 'conversation',
  content: `User: Question ${id} about tides\n\nAssistant: Answer ${id}`,
  timestamp: `2026-05-15T12:0${minute}:00.000Z`,
  tags: ['conversation:g1', 'project:p1'],
  ...fields,
});
const edge = (fromId: string, toId: string) => ({
  type: 'related_edge',
  content: JSON.stringify({ fromId, toId }),
});
const MEMORIES = [
  turn('t2', 2),
  turn('t1', 1),
  turn('t3', 3),
  turn('t4', 4, { content: `User: More\n\nAssistant: ${'a'.repeat(5000)}` }),
  turn('other', 1, { tags: ['conversation:g2'] }),
  turn('memo', 5, { type: 'memo', content: 'Sums up the tides' }),
  turn('lost', 5, { type: 'memo', content: 'Sums up something lost', tags: [] }),
  edge('memo', 't1'),
  edge('memo', 't3'),
];
const open = () => openTools({ 'memories/global/2026-05.jsonl': toLines(...MEMORIES) });

const idsOf = (list: { id: string }[]) => list.map(({ id }) => id);

test('a search without any hit in the project goes on everywhere, and says so', async () => {
  const { call } = await open();
  const search = async (args: object) => {
    const { results, appliedFilters } = await call('memory-search', { query: 'tides', ...args });
    return [appliedFilters.scope, idsOf(results).sort()];
  };
  expect(await search({ projectId: 'p1', type: 'conversation' })).toEqual(['scoped', ['t1', 't2', 't3']]);
  expect(await search({ projectId: 'p2', type: 'memo' })).toEqual(['global_fallback', ['memo']]);
  expect((await search({ type: 'recipe' }))[0]).toBe('unfiltered_fallback');
  expect(await search({ before: '2026-05-15T12:01:00Z' })).toEqual(['global', ['other', 't1']]);
  // A date is the whole day, where the user is. What a memo sums up stays in sight, since it may say more.
  const day = new Date('2026-05-15T12:03:00Z').toLocaleDateString('sv');
  expect(await search({ after: day, before: day })).toEqual(['global', ['memo', 'other', 't1', 't2', 't3']]);
  // What was said itself, without what sums it up.
  expect(await search({ evidence: true })).toEqual(['global', ['other', 't1', 't2', 't3']]);
  // Words that nowhere stand together.
  expect(await search({ query: 'lost question' })).toEqual(['global', ['lost', 'other', 't1', 't2', 't3']]);
  expect(await call('memory-search')).toEqual({ error: 'query is required' });
});

test('an event is found in the time when it happened', async () => {
  const event = (id: string, date: string) =>
    turn(id, 1, { type: 'timeline_event', content: 'Broke his arm', tags: [`timeline-date:${date}`] });
  const { call } = await openTools({
    'memories/Timeline/2026.jsonl': toLines(event('day', '2015-07-02'), event('year', '2015')),
  });
  const search = async (after: string, before: string) =>
    idsOf((await call('memory-search', { query: 'arm', after, before })).results).sort();
  expect(await search('2015-01-01', '2015-12-31')).toEqual(['day', 'year']);
  expect(await search('2015', '2015')).toEqual(['day', 'year']);
  expect(await search('2015-07-03', '2015-07')).toEqual(['year']);
  expect(await search('2026-05-01', '2026-06-01')).toEqual([]);
});

test('what was talked about in a time is found without a word of it', async () => {
  // Of each conversation the largest exchange stands for it, and all parts of the month come in.
  const chat = (day: number, length: number) =>
    ['small', 'large'].flatMap((size, place) =>
      ['user', 'assistant'].map((speaker, side) => ({
        id: `${size}-${day}-${speaker}`,
        type: 'imported_chatgpt_memory',
        content: speaker === 'user' ? `Why ${day}?` : 'So. '.repeat(length * (place + 1)),
        timestamp: `2018-10-${day}T12:0${2 * place + side}:00.000Z`,
        tags: [`speaker:${speaker}`, `conversation:c${day}`, 'source:chatgpt'],
      })),
    );
  const { call } = await openTools({
    'memories/a.jsonl': toLines(...MEMORIES, ...chat(10, 5), ...chat(11, 9), ...chat(24, 3), ...chat(25, 2)),
  });
  const search = async (args: object) => {
    const { results, note } = await call('memory-search', { maxResults: 2, ...args });
    return [idsOf(results), Boolean(note)];
  };
  const largest = ['large-11-user', 'large-24-user'];
  const month = { after: '2018-10-01', before: '2018-10-31' };
  expect(await search(month)).toEqual([largest, false]);
  expect(await search({ ...month, query: '*' })).toEqual([largest, false]);
  expect(await search({ query: 'What did I talk about in October 2018?' })).toEqual([largest, false]);
  // The model is told that it did not ask for these.
  expect(await search({ ...month, query: 'sailing' })).toEqual([largest, true]);
  expect(await search({ after: '2017-10-01', before: '2017-10-31' })).toEqual([[], false]);
});

test('conversations are found by their titles', async () => {
  const titled = turn('ferry', 0, {
    tags: ['conversation:g9'],
    data: { title: 'Ferry to the Faroe Islands' },
  });
  const { call } = await openTools({ 'memories/global/2026-05.jsonl': toLines(...MEMORIES, titled) });
  const { results } = await call('memory-search', { query: 'faroe islands ferry' });
  expect(idsOf(results)[0]).toBe('ferry');
  expect((await call('memory-search', { query: 'faroe ferry', before: '2020-01-01' })).results).toEqual([]);
  expect(await call('conversation-search', { query: 'Faroe' })).toEqual({
    results: [{ title: 'Ferry to the Faroe Islands', id: 'ferry', timestamp: titled.timestamp }],
    totalMatches: 1,
  });
});

test('a search also finds what the documents of the user say', async () => {
  const documents = [{ id: 'd', sourceName: 'Byelaws.txt', safeFilename: 'byelaws-d' }];
  const fullText = 'Dogs may swim at the northern jetty after sunset.';
  const index = 'memories/ingested-documents/documents_index.json';
  const { call, profileDir } = await openTools({
    [index]: JSON.stringify({ documents }),
    'memories/ingested-documents/byelaws-d.json': JSON.stringify({ content: { fullText } }),
  });
  const { documents: fitting } = await call('memory-search', { query: 'where dogs may swim' });
  expect(fitting).toEqual([{ sourceName: 'Byelaws.txt', passage: fullText }]);
  const findHorses = () => call('memory-search', { query: 'horses' });
  const found = await findHorses();
  expect([found.documents, found.notSearched]).toEqual([undefined, undefined]);
  // Nobody can tell whether they speak of horses.
  await rm(join(profileDir, index));
  await mkdir(join(profileDir, index));
  expect(await findHorses()).toMatchObject({ notSearched: ['documents'] });
});

test('evidence comes by likeness, and what holds the very words keeps its place before it', async () => {
  const vector = (id: string, text: string) => ({ id, chunk: 0, vector: topicVector(text) });
  const { call } = await openTools({
    'memories/a.jsonl': toLines(
      turn('less alike', 1, { content: 'Of journeys', tags: ['speaker:user'] }),
      turn('alike', 1, { content: 'Of hot drinks' }),
      turn('said', 1, { content: 'A cup of tea', tags: ['speaker:user', 'project:p1'] }),
    ),
    'memories/vectors/embeddings.jsonl': toLines(
      vector('less alike', 'tea tea tea train'),
      vector('alike', 'tea'),
      vector('said', 'tea'),
    ),
  });
  const { results } = await call('memory-search', { query: 'tea', evidence: true });
  expect(idsOf(results)).toEqual(['said', 'alike', 'less alike']);
});

test('a clipped result can be read in full, and with the exchange around it', async () => {
  const { call } = await open();
  const { results } = await call('memory-search', { query: 'aaaa' });
  expect(results).toMatchObject([{ id: 't4', clipped: true }]);
  expect((await call('read_memory', { id: 't4' })).content).toHaveLength(5023);

  expect(await call('read_memory', { id: 't3', expand: true, window: 1 })).toMatchObject({
    kind: 'record',
    exchange: [
      { id: 't2', role: 'user', text: 'Question t2 about tides', timestamp: '2026-05-15T12:02:00.000Z' },
      { id: 't2', role: 'assistant', text: 'Answer t2' },
      { id: 't3', role: 'user' },
      { id: 't3', role: 'assistant' },
      { id: 't4', role: 'user', text: 'More' },
      { id: 't4', role: 'assistant', clipped: true },
    ],
    omitted: { before: 1, after: 0 },
  });
  expect(await call('read_memory', { id: 'none' })).toEqual({ error: 'No memory has the id none' });
});

test('what one model has sent to another is not told as said by the user', async () => {
  const opinion = 'I never want a cellar under the barn; I would rather tear the whole barn down.';
  const { call } = await openTools({
    'memories/a.jsonl': toLines(
      turn('asked', 1, { content: `User: Provoke me about the barn\n\nAssistant: ${opinion}` }),
      turn('sent', 2, { content: `User: ${opinion}\n\nAssistant: There will be no cellar` }),
    ),
  });
  const told = `An AI asked: ${opinion}\n\nAssistant: There will be no cellar`;
  const { results } = await call('memory-search', { query: 'no cellar' });
  expect(results).toContainEqual(expect.objectContaining({ id: 'sent', content: told }));
  expect((await call('read_memory', { id: 'sent' })).content).toBe(told);
  const { exchange } = await call('read_memory', { id: 'sent', expand: true });
  const roles = exchange.map(({ role }: { role: string }) => role);
  expect(roles).toEqual(['user', 'assistant', 'another AI', 'assistant']);
});

test('a summary leads to what it was made of', async () => {
  const { call } = await open();
  const expanded = await call('read_memory', { id: 'memo', expand: true });
  expect(expanded).toMatchObject({ kind: 'summary', content: 'Sums up the tides', omitted: { after: 0 } });
  expect(idsOf(expanded.exchange)).toEqual(['t1', 't1', 't3', 't3']);
  expect(await call('read_memory', { id: 'lost', expand: true })).toMatchObject({
    source: { status: 'unresolved' },
    exchange: [],
  });
});

test('what the user has bypassed is found word by word', async () => {
  const { call } = await open();
  const search = (bypassedNodes?: unknown) =>
    call('search-conversation-history', { query: 'PIER' }, { bypassedNodes });
  const nodes = [
    { id: 'n1', type: 'gptResponse', content: 'At the pier', timestamp: 1 },
    { id: 'n2', type: 'gptInput', content: 'Where?' },
  ];
  expect(await search(nodes)).toEqual({ query: 'PIER', results: [nodes[0]], totalMatches: 1 });
  expect((await search([])).note).toMatch(/^Nothing /);
  expect(await search()).toMatchObject({ results: [], note: expect.stringContaining('cannot be searched') });
});

test('past conversations are listed by their summaries', async () => {
  const summary = (title: string, content: string) => ({
    id: title,
    type: 'conversation_summary',
    content,
    tags: [`conversation:${title}`],
  });
  const lines = toLines(summary('harbour-walk', 'Seals'), summary('taxes', 'Forms'));
  const { call } = await openTools({ 'memories/global/2026-05.jsonl': lines });
  expect(await call('conversation-search', { query: 'SEAL' })).toEqual({
    results: [{ title: 'harbour walk', summary: 'Seals' }],
    totalMatches: 1,
  });
  expect((await call('conversation-summaries')).totalMatches).toBe(2);
  expect(await call('memory-info')).toMatchObject({
    totalEntries: 2,
    typeCounts: { conversation_summary: 2 },
  });
});
