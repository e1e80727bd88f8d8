import { expect, test } from 'vitest';
import type { FurtherResults } from '#shared/memory/memory-search.js';
import { createTestStore, toLines } from '#store/test-store.js';
import { startTestServer } from '../../../server/test-server.js';
import { createFurtherResultsRoute } from './further-results.js';

const stores = createTestStore();

const said = (id: string, content: string, day: number, fields: object = {}) => ({
  id,
  type: 'imported_claude_memory',
  content,
  timestamp: `2026-05-${String(day).padStart(2, '0')}T12:00:00.000Z`,
  tags: ['source:claude', 'speaker:user', `conversation:${id}`],
  ...fields,
});
const onCanvas = { tags: ['source:kestrelbay', 'conversation:pier'] };
const QUESTION = 'Who repairs the pier before the storms of the winter come?';
const ANSWER = 'The port authority repairs the pier, and it does so each October.';

async function openSearch() {
  const { memory: memoryManager, basePath } = await stores.open({
    'Claude/imported/a.jsonl': toLines(
      ...Array.from({ length: 5 }, (_, day) => said(`c${day}`, `A walk to the pier, number ${day}`, day + 1)),
      said('short', 'The pier.', 9),
      said('gone', 'A pier that nobody wants to remember', 9, { tags: ['dream:archived'] }),
      said('other', 'A walk to the lighthouse and back', 9),
    ),
    // Stored as a whole, and its messages once more.
    'Kestrelbay/conversations/pier.jsonl': toLines(
      said('whole', `User: ${QUESTION}\n\nAssistant: ${ANSWER}`, 20, { type: 'conversation', ...onCanvas }),
      said('question', QUESTION, 20, { type: 'chat', tags: [...onCanvas.tags, 'speaker:user'] }),
      said('answer', ANSWER, 20, { type: 'chat', tags: [...onCanvas.tags, 'speaker:assistant'] }),
    ),
    'ingested-documents/documents_index.json': JSON.stringify({
      documents: [{ id: 'd1', sourceName: 'port.pdf', title: 'The old pier', ingestedAt: '2026-01-01' }],
    }),
  });
  const pages = Array.from({ length: 3 }, (_, number) => ({
    id: `p${number}`,
    title: 'Pier',
    breadcrumb: { identity: 'ann', domain: 'Sea' },
    content: 'Planks',
    createdAt: '2026-01-01T00:00:00.000Z',
    updatedAt: `2026-03-0${number + 1}T00:00:00.000Z`,
  }));
  const api = await startTestServer(
    createFurtherResultsRoute({
      memoryManager,
      resolvedPaths: { memoryPath: basePath, projectsPath: '', codebasePath: '' },
      notebookManager: {
        findPages: async () => [],
        listPages: async () => pages,
        listPagesWith: async () => pages,
        getPage: async (_profileId, pageId) => pages.find(({ id }) => id === pageId) ?? null,
      },
    }),
  );
  return async (fields: object) => {
    const request = { text: 'pier', isRaw: false, profileId: 'ann', knownIds: [], max: 0, ...fields };
    const { results, left }: FurtherResults = (await api.post('/memory-search/further', request)).body;
    return {
      ids: results.map(({ id }) => id),
      left: Object.fromEntries(left.map(({ kind, source, count }) => [`${kind} of ${source}`, count])),
    };
  };
}

test('a search leads through all that holds the words, each thing once and the newest first', async () => {
  const find = await openSearch();
  const left = {
    'conversation of claude': 5,
    'conversation of kestrelbay': 1,
    'notebook page of other': 3,
    'document of other': 1,
  };
  expect(await find({})).toEqual({ ids: [], left });
  // The search may have found any record of an exchange.
  const knownIds = ['answer', 'c4', 'notebook_p1'];
  const talk = await find({ knownIds, kind: 'conversation', max: 3 });
  expect(talk).toEqual({
    ids: ['c3', 'c2', 'c1'],
    left: { 'conversation of claude': 1, 'notebook page of other': 2, 'document of other': 1 },
  });
  const rest = await find({ knownIds: [...knownIds, ...talk.ids], max: 100 });
  expect(rest).toEqual({ ids: ['c0', 'notebook_p2', 'notebook_p0', 'doc_d1'], left: {} });
  expect((await find({ kind: 'conversation', source: 'kestrelbay', max: 9 })).ids).toEqual(['whole']);
});
