import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { MemoryPipelineContext, TodoReader } from '../pipeline-context.js';
import { createTestMemory } from '../test-memory.js';

const CATEGORY = { color: null, createdAt: '2026-02-01T00:00:00.000Z' };

const PROFILE = {
  'tester/self-notes.json': {
    anthropic: [{ content: 'I rush to answers.', timestamp: '2026-12-20T12:00:00.000Z' }],
    lumora: [{ content: 'We like it slow.' }],
  },
  'tester/ikigai/ikigai.json': { guidingStar: true, center: { statement: ' To grow things. ' } },
  'tester/memories/Keystone/keystone_index.json': {
    approved: [
      { content: 'Drinks tea', category: 'preference', confidence: 0.65, activation: 0.3 },
      { content: 'Is called Robin', category: 'identity' },
      { content: 'Keeps bees', category: 'self-awareness' },
      { content: 'Loves cats', category: 'preference', confidence: 0.7, activation: 0.4 },
      { content: 'Owns a boat' },
      { content: 'Loves dogs', category: 'preference', activation: 0.9 },
      { content: 'Drinks coffee', status: 'superseded' },
      { content: 'Ships on Fridays', projectId: 'garden' },
      { category: 'rule' },
    ],
  },
  'ada/memories/Keystone/keystone_index.json': {
    approved: [
      { content: ' keeps BEES ' },
      { content: 'Works at night' },
      { content: 'Old', status: 'superseded' },
    ],
  },
  'tester/projects_index.json': {
    projects: [
      { folderName: 'f', id: 'garden', name: 'Garden', categories: ['home', 'gone', 'money'] },
      { folderName: 'f', id: 'kitchen', name: 'Kitchen', categories: ['home'] },
      { folderName: 'f', id: 'attic', name: 'Attic', categories: ['home', 'money'], archived: true },
    ],
    categories: [
      { ...CATEGORY, id: 'home', name: 'Home', contextSummary: 'We rent.', contextSummaryStatus: 'failed' },
      {
        ...CATEGORY,
        id: 'money',
        name: 'Money',
        contextSummary: ' Save more. ',
        createdAt: '2026-01-01T00:00:00.000Z',
      },
    ],
  },
};

const todoStore: TodoReader = {
  getProfileRoot: () => '/profile',
  listTodos: () => ({
    todos: [
      { id: 'todo_2', text: 'Buy seeds', notes: 'x'.repeat(101) },
      { id: 'todo_1', text: 'Call Ada', notes: null },
    ],
  }),
};

const PAST_TURN = {
  id: 'm1',
  type: 'conversation',
  content: 'User: What grows in shade?\n\nAssistant: Ferns do.',
  tags: ['source:kestrelbay', 'title:Garden'],
  timestamp: '2026-12-21T12:00:00.000Z',
  __score: 0.518,
};

const REQUEST = {
  projectId: 'garden',
  threadId: 'thread-1',
  reqPath: '/api/claude-chat/stream',
  workMode: true,
  userMessage: 'Which plants like dark corners?',
};

async function openFullMemory(services: Partial<MemoryPipelineContext> = {}) {
  const { memoryManager, pipeline } = await createTestMemory({
    files: PROFILE,
    settings: { userDateOfBirth: '1990-05-04' },
    services: { todoStore, ...services },
    search: () => [PAST_TURN],
  });
  await memoryManager.addMemory({ type: 'timeline_event', content: 'Moved to the coast', tags: [] });
  pipeline.threadBriefs.set('thread-1', {
    brief: 'GOAL: a shady bed',
    turnsSinceUpdate: 0,
    lastUpdated: Date.UTC(2026, 11, 24, 11, 50, 17),
    isGenerating: false,
  });
  return pipeline;
}

/** Layer, reason, tokens, and what the model reads; of long texts the part that depends on the profile. */
const LAYERS: [layer: string, reason: string, tokenEstimate: number, text: string][] = [
  ['environment', 'current date/weekday anchor', 10, 'Today is Thursday, December 24, 2026.'],
  [
    'self-note',
    'self-note for anthropic from Dream Cycle',
    19,
    '### From Your Last Self (anthropic)\n[December 20, 2026]: I rush to answers.',
  ],
  [
    'guiding-star',
    'ikigai center statement (user opted in via the Ikigai view)',
    33,
    'chose to carry into conversations: "To grow things."',
  ],
  [
    'keystones',
    '6 keystones',
    39,
    `## Identity
- Is called Robin
## Preference
- Loves dogs
- Loves cats
- Drinks tea (conf:0.65, low-act)
## Self-awareness
- Keeps bees
## Note
- Owns a boat`,
  ],
  [
    'partnerKeystones',
    '1 keystones from partner profile (ada)',
    13,
    '## Partner Observations (from ada)\n- Works at night',
  ],
  [
    'timelineHint',
    'discoverability hint (1 events)',
    119,
    'The user has 1 timeline event on their life timeline. Their date of birth is 1990-05-04. Use `get_timeline`',
  ],
  [
    'categoryContext',
    '2 categories with summary',
    92,
    '### From category "Money"\nSave more.\n\n### From category "Home"\nWe rent.\n[summary regeneration failed — content may be stale]',
  ],
  [
    'crossProjectHint',
    '1 category with siblings',
    204,
    'related projects:\n- "Home" (1 other project)\n\nTo recall',
  ],
  [
    'threadBrief',
    'Thread thread-1 brief (updated 2026-12-24T11:50:17)',
    5,
    '[Current conversation thread]\nGOAL: a shady bed',
  ],
  [
    'open-todos',
    'Work Mode active — 2 open to-dos',
    45,
    `### Open To-Dos (Work Mode)\n- [todo_2] Buy seeds (notes: ${'x'.repeat(100)})\n- [todo_1] Call Ada`,
  ],
  [
    'relevantMemories',
    'cross-conversation recall (1 items ≥ 0.45)',
    217,
    '\n- [kestrelbay, Dec 21, 2026, 3 days ago · relevance 0.52 · from "Garden"] User: What grows in shade? Assistant: Ferns do.',
  ],
];

test('a request with everything gets every layer, the most important first', async () => {
  const { buildContextBundle } = await openFullMemory();
  const bundle = await buildContextBundle(REQUEST);
  expect(bundle).toEqual({
    version: 1,
    threadId: 'thread-1',
    projectId: 'garden',
    builtAt: '2026-12-24T12:00:00.000Z',
    totalTokenEstimate: 796,
    pieces: LAYERS.map(([layer, reason, tokenEstimate, text]) => ({
      layer,
      reason,
      tokenEstimate,
      content: expect.stringContaining(text),
    })),
  });
});

test('hints name no tools that nobody can call', async () => {
  const { buildContextBundle } = await openFullMemory({ getBuiltInTools: () => [] });
  const { pieces } = await buildContextBundle(REQUEST);
  const text = pieces.map(({ content }) => content).join();
  expect(text).toContain('To recall what was discussed');
  expect(text).not.toMatch(/get_timeline|search_project_graphs/);
});

test('the paired phone gets what belongs to no conversation', async () => {
  const { buildContextBundle } = await openFullMemory();
  const { pieces } = await buildContextBundle({ reqPath: '/sync', workMode: false });
  expect(pieces.map(({ layer }) => layer)).toEqual(LAYERS.slice(0, 6).map(([layer]) => layer));
  expect(pieces[1]?.content).toBe('### From Your Converged Self\n[recently]: We like it slow.');
});

const note = { content: 'A note', timestamp: 'some day' };
test.each([
  [
    'a plain list, as older profiles have',
    [note],
    '/api/gemini-chat',
    '### From Your Last Self\n[recently]: A note',
  ],
  [
    'only a converged note',
    { google: [], lumora: [note] },
    '/api/gemini-chat',
    '### From Your Converged Self\n[recently]: A note',
  ],
  ['only a note of another family', { google: [note] }, '/api/chat', undefined],
  ['something else', 'no notes', '/api/chat', undefined],
])('self-notes: %s', async (_case, notes, reqPath, content) => {
  const { pipeline } = await createTestMemory({ files: { 'tester/self-notes.json': notes } });
  const { pieces } = await pipeline.buildContextBundle({ reqPath });
  expect(pieces.slice(1).map((piece) => piece.content)).toEqual(content ? [content] : []);
});

test('long category summaries are cut, and the model is told how to read on', async () => {
  const index = {
    projects: [{ id: 'garden', name: 'Garden', folderName: 'f', categories: ['home'] }],
    categories: [{ ...CATEGORY, id: 'home', name: 'Home', contextSummary: 'Ferns. '.repeat(2000) }],
  };
  const { pipeline } = await createTestMemory({ files: { 'tester/projects_index.json': index } });
  const { pieces } = await pipeline.buildContextBundle({ projectId: 'garden' });
  expect(pieces[1]).toMatchObject({ reason: '1 category with summary (truncated)', tokenEstimate: 2018 });
  expect(pieces[1]?.content).toMatch(
    /Ferns\.\n\n\[truncated — call `get_project_shared_context` for the full blocks\]\n\n\(End of shared context summaries\.\)$/,
  );
});

test('what was said in one conversation comes back in another', async () => {
  const { pipeline } = await createTestMemory();
  await pipeline.saveConversationTurn({
    userMessage: 'Ferns or hostas?',
    assistantMessage: 'Ferns, they grow anywhere.',
    provider: 'anthropic',
    currentGraphId: 'graph-1',
  });
  // Nobody waits until the turn can be found by its meaning.
  await vi.waitFor(async () => {
    const { pieces } = await pipeline.buildContextBundle(REQUEST);
    expect(pieces[1]?.content).toContain(
      '\n- [kestrelbay, Dec 24, 2026, just now · relevance 1.00 · from "graph-1"] User: Ferns or hostas? Assistant: Ferns, they grow anywhere.',
    );
  });
});

test('a source that fails costs only its own piece', async () => {
  const { pipeline, profileDir } = await createTestMemory({
    files: { 'tester/ikigai/ikigai.json': PROFILE['tester/ikigai/ikigai.json'] },
    search() {
      throw new Error('The embedding model is not there');
    },
  });
  await writeFile(join(profileDir, 'self-notes.json'), '{"lumora": [{"cont');
  const { pieces } = await pipeline.buildContextBundle(REQUEST);
  expect(pieces.map(({ layer }) => layer)).toEqual(['environment', 'guiding-star']);
});
