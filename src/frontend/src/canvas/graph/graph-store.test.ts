import { beforeEach, expect, test, vi } from 'vitest';
import { answers } from '#lib/server/use-answer.js';
import { useToasts } from '#lib/window/toast.js';
import type { SavedGraph } from '#shared/graph/graph-records.js';
import { startWindowSync } from '../controller/window-sync.js';
import { invalidateGraphCache } from './graph-cache.js';
import { betweenSaves, saveProblems } from './graph-saves.js';
import { loadGraph, saveGraph } from './graph-store.js';
import { keepDraft, readDraft } from './kept-drafts.js';

/** Local storage that can run full, and a server that can fail. */
let stored: Record<string, string>;
let room: number;
let server: {
  graph: SavedGraph | null;
  savedAt?: number;
  status: number;
  answer?: Response | Error;
  /** The connection ends within the answer. */
  cutRead?: boolean;
  posts: SavedGraph[];
  reads: number;
};
let holdPosts: Promise<void> | undefined;

beforeEach(() => {
  vi.useFakeTimers({ now: Date.now() + 60_000 });
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  stored = {};
  room = Number.POSITIVE_INFINITY;
  server = { graph: null, status: 200, posts: [], reads: 0 };
  holdPosts = undefined;
  vi.stubGlobal('localStorage', createStorage());
  vi.stubGlobal('fetch', answer);
  invalidateGraphCache('trip');
});

function createStorage() {
  const methods = {
    getItem: (key: string) => stored[key] ?? null,
    removeItem: (key: string) => delete stored[key],
    setItem(key: string, value: string) {
      const others = Object.entries(stored).filter(([other]) => other !== key);
      if (others.reduce((sum, [, text]) => sum + text.length, value.length) > room) throw new Error('Quota');
      stored[key] = value;
    },
  };
  return new Proxy(methods, {
    ownKeys: () => Object.keys(stored),
    getOwnPropertyDescriptor: () => ({ configurable: true, enumerable: true }),
  });
}

async function answer(path: string, options?: RequestInit): Promise<Response> {
  if (options?.method !== 'POST') {
    server.reads++;
    if (server.cutRead)
      return new Response(new ReadableStream({ pull: () => Promise.reject(new TypeError()) }));
    const status = server.status === 200 && !server.graph ? 404 : server.status;
    const { graph, savedAt } = server;
    return Response.json({ graph: graph ?? undefined, savedAt, error: 'No answer' }, { status });
  }
  expect(path).toBe('/api/persist-graph');
  const { graph } = JSON.parse(String(options.body));
  await holdPosts;
  if (server.answer instanceof Error) throw server.answer;
  if (server.answer) return server.answer.clone();
  if (server.status !== 200) return Response.json({ error: 'Disk full' }, { status: server.status });
  server.posts.push(graph);
  server.graph = graph;
  return Response.json({ success: true });
}

function graphOf(label: string, data = {}): SavedGraph {
  return {
    nodes: [{ id: 'a', type: 'imageGen', position: { x: 0, y: 0 }, data: { label, ...data } }],
    edges: [],
  };
}

const labelOf = (graph: SavedGraph | null | undefined) => graph?.nodes[0]?.data.label;

test('the server knows best, and only its "not found" means that there is no graph', async () => {
  expect(await loadGraph('trip')).toBeNull();
  server.graph = graphOf('from the server');
  stored['vesk-graph-trip'] = JSON.stringify(graphOf('old copy'));
  expect(labelOf(await loadGraph('trip'))).toBe('from the server');
  expect(stored['vesk-graph-trip']).toContain('from the server');

  server.status = 500;
  await expect(loadGraph('trip')).rejects.toThrow('No answer');
  server.cutRead = true;
  await expect(loadGraph('trip')).rejects.toThrow("Kestrelbay's server does not answer");
  server = { ...server, status: 200, graph: null, cutRead: false };
  expect(labelOf(await loadGraph('trip'))).toBe('from the server');
  stored['vesk-graph-trip'] = 'undefined';
  expect(await loadGraph('trip')).toBeNull();
  server.reads = 0;
  expect(await loadGraph('trip [object Object]')).toBeNull();
  expect(server.reads).toBe(0);
});

test('a saved graph is answered from memory for ten seconds, and never holds image data', async () => {
  const graph = graphOf('Sketch', { imagePreview: 'data:…', uploadedFile: 'data:…' });
  await saveGraph('trip', graph);
  for (const saved of [graph, server.graph, JSON.parse(stored['vesk-graph-trip']!)]) {
    expect(saved.nodes[0].data).toEqual({ label: 'Sketch' });
  }
  server.graph = graphOf('changed elsewhere');
  expect(labelOf(await loadGraph('trip'))).toBe('Sketch');
  vi.advanceTimersByTime(10_000);
  expect(labelOf(await loadGraph('trip'))).toBe('changed elsewhere');
});

test('saves go one at a time, and the newest is the one that stays', async () => {
  let release = () => {};
  holdPosts = new Promise((resolve) => {
    release = resolve;
  });
  const saves = ['first', 'second', 'third'].map((label) => saveGraph('trip', graphOf(label)));
  await vi.advanceTimersByTimeAsync(0);
  saves.push(saveGraph('trip', graphOf('fourth')));
  release();
  await Promise.all(saves);
  expect(server.posts.map(labelOf)).toEqual(['third', 'fourth']);
});

test('a state that another window has saved meanwhile is not taken for saved', async () => {
  let release = () => {};
  holdPosts = new Promise((resolve) => {
    release = resolve;
  });
  const save = saveGraph('trip', graphOf('ours'));
  await vi.advanceTimersByTimeAsync(0);
  stored['vesk-graph-trip'] = JSON.stringify(graphOf('theirs'));
  release();
  await save;
  expect(labelOf(await loadGraph('trip'))).toBe('theirs');
});

test('what another window saves while a save of this one is on its way is not missed', async () => {
  vi.stubGlobal('window', new EventTarget());
  const takeOver = vi.fn();
  const common = graphOf('at first');
  const getCommon = () => common;
  const stop = startWindowSync({
    graphId: 'trip',
    getNodes: () => graphOf('from here').nodes,
    getCommon,
    whenLoaded: async () => {},
    takeOver,
  });
  let goOn = () => {};
  holdPosts = new Promise((resolve) => {
    goOn = resolve;
  });
  server.answer = Response.json({ success: true });
  const saving = saveGraph('trip', graphOf('from here'));
  server.graph = graphOf('from both');
  // The other window is done before this one hears of it.
  delete stored['vesk-unsaved-graph-trip'];
  window.dispatchEvent(Object.assign(new Event('storage'), { key: 'vesk-graph-trip' }));
  await vi.waitFor(() => expect(labelOf(takeOver.mock.lastCall?.[0])).toBe('from here'));
  goOn();
  await saving;
  await vi.waitFor(() => expect(labelOf(takeOver.mock.lastCall?.[0])).toBe('from both'));
  stop();
});

test('a failed save is told, survives a reload, and is tried again until the server has it', async () => {
  server.graph = graphOf('older');
  server.status = 500;
  await expect(saveGraph('trip', graphOf('newer'))).rejects.toThrow('Disk full');
  expect(saveProblems.getState()).toEqual({ trip: 'Disk full' });
  expect(labelOf(await loadGraph('trip'))).toBe('newer');

  await vi.advanceTimersByTimeAsync(2000);
  server.status = 200;
  await vi.advanceTimersByTimeAsync(4000);
  expect(labelOf(server.graph)).toBe('newer');
  expect(saveProblems.getState()).toEqual({});
});

test('whoever writes on a canvas that was deleted elsewhere hears of it', async () => {
  server.status = 410;
  await saveGraph('trip', graphOf('newer'));
  expect(useToasts.getState()).toMatchObject([{ message: expect.stringContaining('was deleted') }]);
  expect(stored).toEqual({});
});

test('a state that had no room in local storage is not given up for an older one', async () => {
  room = 0;
  server.status = 500;
  await saveGraph('trip', graphOf('newer')).catch(() => {});
  // As another window keeps what the server has answered.
  stored['vesk-graph-trip'] = JSON.stringify(graphOf('older'));
  server.status = 200;
  await vi.advanceTimersByTimeAsync(4000);
  expect(labelOf(server.graph)).toBe('newer');
});

test.each([
  { savedAt: 2000, shown: 'from the other port' },
  { savedAt: 500, shown: 'left over' },
])(
  'an unsaved copy of an earlier run gives way to what was saved after it: $shown',
  async ({ savedAt, shown }) => {
    stored = {
      'vesk-graph-trip': JSON.stringify(graphOf('left over')),
      'vesk-unsaved-graph-trip': '1000',
    };
    Object.assign(server, { graph: graphOf('from the other port'), savedAt });
    expect(labelOf(await loadGraph('trip'))).toBe(shown);
    expect(labelOf(await loadGraph('trip'))).toBe(shown);
  },
);

test('a deleted graph does not come back with a save that was still to be tried again', async () => {
  server.status = 500;
  await saveGraph('trip', graphOf('gone')).catch(() => {});
  invalidateGraphCache('trip');
  server = { ...server, status: 200 };
  await vi.advanceTimersByTimeAsync(120_000);
  expect(server.posts).toEqual([]);
  expect(await loadGraph('trip')).toBeNull();
});

test('no save crosses a deletion and brings the graph back', async () => {
  let release = () => {};
  holdPosts = new Promise((resolve) => {
    release = resolve;
  });
  void saveGraph('trip', graphOf('on its way'));
  await vi.advanceTimersByTimeAsync(0);
  const deletion = betweenSaves('trip', async () => {
    server.graph = null;
    invalidateGraphCache('trip');
  });
  void saveGraph('trip', graphOf('late'));
  release();
  await deletion;
  await vi.advanceTimersByTimeAsync(120_000);
  expect(server.posts.map(labelOf)).toEqual(['on its way']);
  expect(server.graph).toBeNull();
});

test('what was deleted in another browser does not stand in the next project of its name', async () => {
  const createdAt = new Date().toISOString();
  const project = { id: 'p', name: 'Trip', primaryGraphId: 'trip', createdAt };
  answers.setQueryData(['/api/projects/list?includeArchived=true'], [project]);
  const keep = (timestamp: string, more = {}) => {
    stored = { 'vesk-graph-trip': JSON.stringify(graphOf('kept', { timestamp })), ...more };
    keepDraft('trip', 'chat-input-1', 'Old');
  };
  keep('2027-01-01T10:00:00.000Z');
  expect(await loadGraph('trip')).toBeNull();
  expect(stored).toEqual({});
  keep('2027-01-01T10:00:00.000Z', { 'vesk-unsaved-graph-trip': '1000' });
  expect(await loadGraph('trip')).toBeNull();
  // All that is left where the server has lost a graph.
  keep(new Date(Date.now() + 1000).toISOString());
  expect(labelOf(await loadGraph('trip'))).toBe('kept');
  answers.clear();
});

test('what was typed in a deleted graph does not appear in the next one of its name', () => {
  keepDraft('trip', 'chat-input-1', 'Old');
  keepDraft('trip-2', 'chat-input-1', 'Other');
  invalidateGraphCache('trip');
  expect(readDraft('trip', 'chat-input-1')).toBeNull();
  expect(readDraft('trip-2', 'chat-input-1')).toBe('Other');
  expect(Object.values(stored)).toEqual(['Other']);
});

test('a full local storage gives way to the newest graph, but keeps what the server lacks', async () => {
  stored = {
    'vesk-graph-saved': 'x'.repeat(500),
    'vesk-graph-lost': 'y'.repeat(100),
    'vesk-unsaved-graph-lost': '1',
    'profile:ben/vesk-graph-saved': 'x'.repeat(500),
    'profile:ben/vesk-graph-lost': 'y',
    'profile:ben/vesk-unsaved-graph-lost': '1',
    other: 'z',
  };
  room = 650;
  await saveGraph('trip', graphOf('big', { content: 'b'.repeat(200) }));
  expect(labelOf(server.graph)).toBe('big');
  expect(Object.keys(stored).sort()).toEqual([
    'other',
    'profile:ben/vesk-graph-lost',
    'profile:ben/vesk-unsaved-graph-lost',
    'vesk-graph-lost',
    'vesk-graph-trip',
    'vesk-unsaved-graph-lost',
  ]);
});

test('a full local storage costs no typed text', () => {
  stored = { 'vesk-graph-saved': 'x'.repeat(500), 'vesk-graph-lost': 'y', 'vesk-unsaved-graph-lost': '1' };
  room = 510;
  keepDraft('trip', 'chat-input-1', 'Where do we go?');
  expect(Object.keys(stored).sort()).toEqual([
    'kestrelbay-draft:/trip/chat-input-1',
    'vesk-graph-lost',
    'vesk-unsaved-graph-lost',
  ]);
  room = 20;
  keepDraft('trip', 'chat-input-1', 'Where do we go in the summer?');
  expect(readDraft('trip', 'chat-input-1')).toBe('Where do we go in the summer?');
  // For the next start, no draft is better than an older one: the server has the newest.
  expect(Object.values(stored)).toEqual(['y', '1']);
});

test.each([
  [
    Response.json({ error: 'request entity too large' }, { status: 413 }),
    /^Graph data too large \(0KB\)\. Consider reducing/,
  ],
  [Response.json({ error: 'Disk full' }, { status: 500 }), /^Disk full$/],
  [Response.json({}, { status: 400 }), /^Server error 400$/],
  [Response.json({ error: 'No token' }, { status: 401 }), /^Kestrelbay was restarted\. Open it again/],
  [new Response('x'.repeat(300), { status: 502 }), /^Server error 502: x{200}$/],
  [new TypeError('Failed to fetch'), /^Kestrelbay's server does not answer$/],
])('tells the user why a save failed', async (refusal, message) => {
  server.answer = refusal;
  await expect(saveGraph('trip', graphOf('refused'))).rejects.toThrow(message);
});
