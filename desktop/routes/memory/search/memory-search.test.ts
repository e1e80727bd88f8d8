import { expect, test } from 'vitest';
import { createTestStore, toLines } from '#store/test-store.js';
import { startTestServer } from '../../../server/test-server.js';
import { writeDecisionPage } from '../../../utils/agents/decisions/decision-page.js';
import type { NotebookPage } from '../../../utils/knowledge/notebook/notebook-types.js';
import { createMemorySearchRoute } from './memory-search.js';

const stores = createTestStore();

const memory = (id: string, fields: object = {}) => ({
  id,
  type: 'conversation',
  content: `The tide in the harbour, ${id}`,
  timestamp: '2026-05-15T12:00:00.000Z',
  ...fields,
});
const MEMORIES = [
  memory('memo', { type: 'memo', content: 'Sums up all talk of the tide.' }),
  memory('talk-1'),
  memory('short', { content: 'The tide.' }),
  memory('chunk', { type: 'document_chunk', tags: ['source_document:pilot.pdf'] }),
  memory('archived', { tags: ['dream:archived'] }),
  memory('talk-2', { tags: ['project:p1', 'sea'], timestamp: '2026-01-01T00:00:00.000Z' }),
  {
    id: 'edge',
    type: 'related_edge',
    content: '{"fromId": "memo", "toId": "talk-1"}',
    tags: ['dream:archived'],
  },
];
const document = (id: string, fields: object) => ({ id, sourceName: `${id}.pdf`, title: id, ...fields });
const DOCUMENTS = [
  document('pilot', { userSummary: 'Tides and lights' }),
  document('almanac', {
    documentType: 'book',
    wordCount: 900,
    ingestedAt: '2026-02-01T00:00:00.000Z',
    documentPath: 'almanac.md',
    userTags: ['sea'],
    aiGeneratedTags: ['Tide'],
    userSummary: 'Mine',
    aiSummary: 'Of the year',
  }),
  document('cookbook', {}),
];

async function openSearch(files: Record<string, string> = {}) {
  const { memory: memoryManager, basePath } = await stores.open({
    'global/2026-05.jsonl': toLines(...MEMORIES),
    'ingested-documents/documents_index.json': JSON.stringify({ documents: DOCUMENTS }),
    ...files,
  });
  const searchedProfiles: string[] = [];
  const api = await startTestServer(
    createMemorySearchRoute({
      debugLog() {},
      memoryManager,
      resolvedPaths: { memoryPath: basePath, projectsPath: '', codebasePath: '' },
      notebookManager: {
        async findPages(profileId) {
          searchedProfiles.push(profileId);
          return PAGES;
        },
        listPages: async () => PAGES,
        listPagesWith: async () => PAGES,
        getPage: async (_profileId, pageId) => PAGES.find(({ id }) => id === pageId) ?? null,
      },
    }),
  );
  const search = async (query: string) => (await api.get(`/memory-search?${query}`)).body;
  return {
    search,
    searchedProfiles,
    request: api.request,
    listIds: async (query: string) => (await search(query)).map(({ id }: { id: string }) => id),
  };
}

const PAGES: NotebookPage[] = [
  {
    id: 'n1',
    title: 'Tides',
    breadcrumb: { identity: 'ann', domain: 'Sea', subdomain: 'North' },
    content: `<p>High&nbsp;water</p>\n<b>${'x'.repeat(600)}</b>`,
    createdAt: '2026-01-01T00:00:00.000Z',
    updatedAt: '2026-03-01T00:00:00.000Z',
  },
  {
    id: 'n2',
    title: 'Boats',
    breadcrumb: { identity: 'ann', domain: 'Sea' },
    content: '',
    createdAt: '2026-01-01T00:00:00.000Z',
    updatedAt: '2026-02-01T00:00:00.000Z',
  },
];

test.each(['hybrid', 'substring'])(
  'a %s search finds memories, then documents, and what sums up comes last',
  async (mode) => {
    const { listIds } = await openSearch();
    const ids = await listIds(`q=tide&mode=${mode}&collapse=0`);
    expect(new Set(ids.slice(0, 3))).toEqual(new Set(['talk-1', 'talk-2', 'chunk']));
    expect(ids.slice(3)).toEqual(['doc_almanac', 'memo']);
  },
);

/** Imported chats have a record for each message. */
const said = (speaker: string, content: string, second: number) =>
  memory(speaker, {
    type: 'imported_chatgpt_memory',
    content,
    timestamp: `2026-05-15T12:00:0${second}.000Z`,
    tags: ['conversation:c1', `speaker:${speaker}`],
  });

test('a short answer is found, but not what is short without a question', async () => {
  const { listIds } = await openSearch({
    'ChatGPT/imported/allergies.jsonl': toLines(
      said('user', 'Which medicine am I allergic to?', 1),
      said('assistant', 'Penicillin.', 2),
    ),
  });
  expect(await listIds('q=penicillin')).toEqual(['assistant']);
  expect(await listIds('q=the%20tide.&mode=substring')).not.toContain('short');
});

test('models learn what an AI has said in the place of the user', async () => {
  const content = 'User: I never want a cellar\n\nAssistant: There will be none';
  const { search, request } = await openSearch({
    'a.jsonl': toLines(memory('sent', { content, tags: ['actor:unknown-ai'] })),
  });
  const told = [
    { id: 'sent', content: 'An AI asked: I never want a cellar\n\nAssistant: There will be none' },
  ];
  expect(await search('q=cellar&forModels=true')).toMatchObject(told);
  const headers = { 'x-kestrelbay-actor': 'external-ai' };
  expect(await (await request('/memory-search?q=cellar', { headers })).json()).toMatchObject(told);
  expect(await search('q=cellar')).toMatchObject([{ content }]);
});

test('models get a question with its answer, unless it is so long that the answer would be cut off', async () => {
  const answer = 'It backtracks in Safari: take a plain check.';
  const open = (question: string) =>
    openSearch({
      'ChatGPT/imported/c1.jsonl': toLines(said('user', question, 1), said('assistant', answer, 2)),
    });
  const { search } = await open('Why does the coupon field freeze?');
  const whole = [{ content: `User: Why does the coupon field freeze?\n\nAssistant: ${answer}` }];
  expect(await search('q=coupon%20freeze&forModels=true')).toMatchObject(whole);
  expect(await search('q=backtracks&forModels=true')).toMatchObject(whole);
  // Whoever names the speaker wants only what they said.
  const ofAssistant = 'q=backtracks&forModels=true&tags=speaker:assistant';
  expect(await search(ofAssistant)).toMatchObject([{ content: `Assistant: ${answer}` }]);
  const pasted = await open(`Why? ${'at render (checkout.js:12) '.repeat(40)}`);
  expect(await pasted.search('q=backtracks&forModels=true')).toMatchObject([
    { content: `Assistant: ${answer}` },
  ]);
});

test('a memo stands for the memories that it sums up, unless asked otherwise', async () => {
  const { listIds } = await openSearch();
  expect(await listIds('q=tide')).not.toContain('talk-1');
  expect(await listIds('q=tide&raw=1')).toContain('talk-1');
});

test('a search that finds nothing looks further, and says so', async () => {
  const { search } = await openSearch();
  const scopes = [
    ['projectId=p1', 'scoped', ['talk-2']],
    ['projectId=p2&type=document_chunk', 'global_fallback', ['chunk']],
    ['projectId=p2&type=recipe&tags=none', 'unfiltered_fallback', ['memo', 'talk-1', 'chunk', 'talk-2']],
    ['tags=sea,%20project:p1&tag_mode=all', 'global', ['talk-2']],
    ['timestamp_before=1770000000000&timestamp_after=soon', 'global', ['talk-2']],
  ] as const;
  for (const [query, scope, ids] of scopes) {
    const { appliedFilters, results } = await search(`q=the%20tide&mode=substring&meta=1&${query}`);
    expect([query, appliedFilters.scope]).toEqual([query, scope]);
    const found = results.map(({ id }: { id: string }) => id).filter((id: string) => !id.startsWith('doc_'));
    expect([...found].sort()).toEqual([...ids].sort());
  }
});

test('tells the filters and how many neighbours each result has', async () => {
  const { search } = await openSearch();
  const body = await search('q=tide&mode=substring&meta=1&type=memo&tags=,&max=none');
  expect(body).toMatchObject({
    appliedFilters: { scope: 'global', filters: { type: 'memo' }, mode: 'substring' },
    resultCount: 3,
    results: [{ id: 'doc_pilot' }, { id: 'doc_almanac', neighborCount: 0 }, { id: 'memo', neighborCount: 1 }],
  });
  expect(body.appliedFilters.filters).toEqual({ type: 'memo' });
});

test('notebook pages and documents take the form of memories', async () => {
  const { search } = await openSearch();
  const results = await search('q=tide&profileId=ann&max=6');
  expect(results).toContainEqual({
    id: 'notebook_n1',
    type: 'notebook_page',
    content: `[Notebook Page: Tides]\nBreadcrumb: ann → Sea → North\n\nHigh water ${'x'.repeat(389)}…`,
    timestamp: '2026-03-01T00:00:00.000Z',
    tags: ['notebook', 'domain:Sea', 'subdomain:North'],
    data: {
      notebookPageId: 'n1',
      notebookBreadcrumb: PAGES[0]?.breadcrumb,
      notebookTitle: 'Tides',
      notebookProfileId: 'ann',
      notebookContent: PAGES[0]?.content,
    },
  });
  expect(results).toContainEqual({
    id: 'doc_almanac',
    type: 'ingested_document',
    content: '[Document: almanac]\nType: book | Words: 900\nOf the year',
    timestamp: '2026-02-01T00:00:00.000Z',
    tags: ['ingested_document', 'document_type:book', 'sea', 'Tide'],
    data: {
      documentId: 'almanac',
      sourceName: 'almanac.pdf',
      documentType: 'book',
      wordCount: 900,
      documentPath: 'almanac.md',
    },
  });
});

test.each([
  ['profileId=ann&max=3', ['ann'], 1],
  ['profileId=ann&max=1', [], 0],
  ['profileId=ann&includeNotebooks=false', [], 0],
  ['profileId=Ann%20Berg', ['Ann Berg'], 2],
  ['max=10', [], 0],
])('the notebook for "%s"', async (query, profiles, pageCount) => {
  const { listIds, searchedProfiles } = await openSearch();
  const ids: string[] = await listIds(`q=tide&${query}`);
  expect(ids.filter((id) => id.startsWith('notebook_'))).toHaveLength(pageCount);
  expect(searchedProfiles).toEqual(profiles);
});

test('asked for everything, it also finds what the user has approved of themselves, and their timeline', async () => {
  const keystone = (id: string, content: string, fields: object = {}) => ({ id, content, ...fields });
  const approved = [
    keystone('k1', 'Is allergic to hazelnuts'),
    keystone('k2', 'Hides her hazelnuts', { sensitivity: 'high' }),
    keystone('k3', 'Ate hazelnuts once', { status: 'superseded' }),
  ];
  const { search, listIds, request } = await openSearch({
    'Keystone/keystone_index.json': JSON.stringify({
      approved,
      pending: [keystone('k4', 'Sells hazelnuts')],
    }),
    'Timeline/2026.jsonl': toLines(memory('born', { type: 'timeline_event', content: 'Born in Uppsala' })),
  });
  expect(await listIds('q=a%20hazelnut&everything=true')).toEqual(['keystone_k1', 'keystone_k2']);
  expect(await listIds('q=uppsala&everything=true')).toEqual(['born']);
  expect(await listIds('q=hazelnuts')).toEqual([]);
  expect((await search('q=what%20about%20hazelnuts&everything=true&meta=1')).words).toEqual(['hazeln']);
  const headers = { 'x-kestrelbay-actor': 'external-ai' };
  const told = await (await request('/memory-search?q=hazelnuts&everything=true', { headers })).json();
  expect(told).toMatchObject([{ id: 'keystone_k1' }]);
});

test('a conversation is found by its name, which nobody said in it', async () => {
  const said = (id: string, speaker: string, day: string, fields: object = {}) =>
    memory(id, {
      type: 'imported_chatgpt_memory',
      content: 'Is this good enough to read out loud?',
      timestamp: `2026-05-${day}T12:00:00.000Z`,
      tags: ['conversation:c1', `speaker:${speaker}`, 'title:speech_for_ingrid_s_wedding'],
      ...fields,
    });
  const { listIds } = await openSearch({
    'ChatGPT/imported/speech.jsonl': toLines(
      said('later', 'user', '03'),
      said('first', 'user', '01'),
      said('answer', 'assistant', '02'),
    ),
  });
  expect(await listIds('q=wedding%20speech&everything=true')).toEqual(['first']);
  expect(await listIds('q=wedding%20cake&everything=true')).toEqual([]);
});

test('of a logged decision the search tells what was decided', async () => {
  const { content, title } = writeDecisionPage(
    { topic: 'Lamps', choice: 'Brass ones.', rationale: 'They last.', source: 'user' },
    Date.now(),
  );
  const page = { ...PAGES[0]!, title, content, breadcrumb: { identity: 'ann', domain: 'Decisions' } };
  PAGES.unshift(page);
  const { search } = await openSearch();
  const [found] = await search('q=lamps&profileId=ann&mode=substring&max=2');
  PAGES.shift();
  expect(found.content.split('\n\n').slice(1)).toEqual(['Brass ones.', 'They last.']);
});

test('a search for fewer than none finds nothing', async () => {
  const { listIds } = await openSearch();
  expect(await listIds('q=tide&mode=substring&max=-3')).toEqual([]);
});

test('a damaged index of documents costs only the documents', async () => {
  const { listIds } = await openSearch({ 'ingested-documents/documents_index.json': '{"documents": [' });
  expect(await listIds('q=&mode=substring')).toEqual(['talk-1', 'chunk', 'talk-2', 'memo']);
});

test('an imported backup is searched for its words until the language model is there', async () => {
  const row = { id: 'talk-1', chunk: 0, vector: [1] };
  const { listIds, search } = await openSearch({ 'vectors/embeddings.jsonl': toLines(row) });
  expect(await listIds('q=harbour')).toContain('talk-2');
  expect((await search('q=harbour&meta=1')).appliedFilters).toMatchObject({ mode: 'substring' });
  expect(await listIds('q=harbour%20at%20night')).toContain('talk-2');
});

test.each([
  ['Green Tea', ['exact', 'apart']],
  ['tea green', ['exact', 'apart']],
  ['天气 北京', ['北京']],
])('what holds the words of "%s" is found beside what holds the very text', async (query, expected) => {
  const { listIds } = await openSearch({
    'a.jsonl': toLines(
      memory('exact', { content: 'We drank green tea by the river.' }),
      memory('apart', { content: 'The tea was green, and far too hot for us.' }),
      memory('北京', { content: '北京今天的天气很好。' }),
    ),
  });
  const ids: string[] = await listIds(`q=${encodeURIComponent(query)}`);
  expect(ids.filter((id) => ['exact', 'apart', '北京'].includes(id)).sort()).toEqual([...expected].sort());
});
