/*
 * Runs exports and imports of graphs against a small fake server that replaces fetch and keeps its
 * projects in a record. Most cases build a graph, send its JSON through importText and compare
 * that record with what should have been stored. The fake uses a project's name as its id and as
 * its graph id, which is why 'trip' serves as all three. The record, the full-disk switch and the
 * list of changes are shared by the tests and set back before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CanvasNode, NodeData, SavedGraph } from '#shared/graph/graph-records.js';
import { createTestCanvas } from '../controller/test-canvas.js';
import { saveGraph, unsavedGraph } from '../graph/graph-saves.js';
import { keepDraft, readTextBox } from '../graph/kept-drafts.js';
import { importGraphFile } from './import-graph.js';
import { takeImportNote } from './import-note.js';
import { describeLeftFiles } from './left-files.js';
import { buildLightweightExport } from './light-export.js';
import { runExport } from './run-export.js';

/**
 * Stands in the data wherever an export has to leave something out, so the comparison fails if it
 * slips through.
 */
const SECRET = 'What the user once said';
const OMITTED = { redacted: true, message: '[export] full tool result omitted' };
/**
 * Tool nodes and grouped calls get both fields, while the calls of a roundtable get only OMITTED
 * in place of their result.
 */
const EMPTIED = {
  toolResult: OMITTED,
  resultText: '[full memory-search results were not included in this export]',
};

/**
 * The type doubles as the id, so two nodes of one type in a graph would share an id.
 */
const nodeOf = (type: string, data: NodeData): CanvasNode => ({
  id: type,
  type,
  position: { x: 0, y: 0 },
  data,
});
const everything = { includeToolResults: true, includeUserContextPayloads: true };
const nothing = { includeToolResults: false, includeUserContextPayloads: false };

/** Each node with what a light export makes of its data, and how many results an import then misses. */
const LIGHT_EXPORTS: [name: string, type: string, data: NodeData, exported: NodeData, missed: number][] = [
  [
    'a result',
    'toolCall',
    { toolName: 'web-search', toolArgs: { q: 1 }, toolResult: SECRET },
    { toolName: 'web-search', toolArgs: { q: 1 }, ...EMPTIED },
    1,
  ],
  [
    'a private tool that has yet to answer',
    'toolCall',
    { toolName: 'fs-list' },
    { toolName: 'fs-list', ...EMPTIED },
    1,
  ],
  ['nothing to hide', 'toolCall', { toolName: 'web-search' }, { toolName: 'web-search' }, 0],
  [
    'grouped calls',
    'toolCallGroup',
    {
      label: 'Tools',
      toolCalls: [{ toolName: 'memory-search', toolResult: [SECRET] }, { toolName: 'web-search' }],
    },
    { label: 'Tools', toolCalls: [{ toolName: 'memory-search', ...EMPTIED }, { toolName: 'web-search' }] },
    1,
  ],
  [
    "a result on a node of the user's own",
    'customNode-notes',
    { toolName: 'memory-search', toolResult: [SECRET] },
    { toolName: 'memory-search', ...EMPTIED },
    1,
  ],
  [
    'calls of a roundtable',
    'enhancedLumoraResponse',
    {
      content: 'Lisbon',
      synthesisToolCalls: [{ name: 'memory-search', result: SECRET }],
      roundtableResults: [
        {
          model: 'm',
          thread: [{ type: 'toolCall', name: 'memory-search', result: SECRET }, { text: 'Porto' }],
        },
      ],
    },
    {
      content: 'Lisbon',
      synthesisToolCalls: [{ name: 'memory-search', result: OMITTED }],
      roundtableResults: [
        {
          model: 'm',
          thread: [{ type: 'toolCall', name: 'memory-search', result: OMITTED }, { text: 'Porto' }],
        },
      ],
    },
    2,
  ],
  [
    'the raw stream of a local model',
    'localChatResponse',
    { logs: `{"type":"tool-result","result":"${SECRET}"}\n{"type":"assistantText","text":"Lisbon"}` },
    { logs: '{"type":"assistantText","text":"Lisbon"}' },
    0,
  ],
  [
    'working memory',
    'userContext',
    { identity: 'Ann', workingMemory: [SECRET, SECRET] },
    { identity: 'Ann', workingMemoryCount: 2, exportNote: '[export] working memory payload omitted' },
    0,
  ],
  [
    'what else the user has talked about',
    'contextProfile',
    { identity: { name: 'Ann' }, surface: { conversationSummaries: [{ recap: SECRET }] } },
    { identity: { name: 'Ann' } },
    0,
  ],
];

/** The server's projects and graphs; a full disk refuses graphs. */
let projects: Record<string, unknown>;
let isDiskFull: boolean;
/**
 * The path and parsed body of each PATCH, in the order they came in.
 */
let changes: [path: string, change: object][];

beforeEach(() => {
  projects = {};
  isDiskFull = false;
  changes = [];
  // A new map for each test, so that an import note kept by one cannot be taken by the next.
  const stored = new Map<string, string>();
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.stubGlobal('fetch', async (path: string, options?: { method: string; body: string }) => {
    // A request without options counts as a read and finds an empty list.
    if (!options) return Response.json({ items: [] });
    const { method, body } = options;
    const { projectName, graphId, graph, ...file } = JSON.parse(body);
    // File requests are answered before the method is looked at. The project 'gone' has lost its
    // files; for others the path comes back as it was asked for.
    if (path.startsWith('/api/fs/')) {
      return file.projectId === 'gone'
        ? Response.json({ error: 'Project not found' }, { status: 404 })
        : Response.json({ content: 'AAAA', filePath: file.filePath });
    }
    if (method === 'DELETE') {
      delete projects[path.replace('/api/projects/', '')];
    } else if (method === 'PATCH') {
      changes.push([path, JSON.parse(body)]);
    } else if (path === '/api/projects/create') {
      // The check is for the key, not the value: a project that still holds null because its graph
      // was never saved blocks its name too, until a DELETE removes it.
      if (projectName in projects) return Response.json({ error: 'The name is taken' }, { status: 400 });
      projects[projectName] = null;
      return Response.json({ id: projectName, name: projectName, primaryGraphId: projectName });
    } else {
      // Only saving a graph meets the full disk. The project has been created by then, which is
      // the state the import has to clean up after.
      if (isDiskFull) return new Response('Too large', { status: 413 });
      projects[graphId] = graph;
    }
    return Response.json({ success: true });
  });
});

/**
 * Imports a text as a file and returns the ids of the projects it switched to. The upper-case
 * ending of the default name shows that the ending is removed whatever its case, leaving 'trip'.
 */
async function importText(text: string, name = 'trip.JSON') {
  const switched: string[] = [];
  await importGraphFile(new File([text], name), {
    onOmissions: () => {},
    onSwitchProject: (id) => switched.push(id),
  });
  return switched;
}

test.each(LIGHT_EXPORTS)('a light export leaves out %s', async (_name, type, data, exported, missed) => {
  const graph: SavedGraph = { nodes: [nodeOf(type, data)], edges: [] };
  // With both options on, the export has to equal the graph, secrets included.
  expect(buildLightweightExport(graph, everything)).toEqual(graph);
  const light = buildLightweightExport(graph, nothing);
  expect(light.nodes).toEqual([nodeOf(type, exported)]);

  // The light file has to be importable itself, and its markers are stored as they stand.
  expect(await importText(JSON.stringify(light))).toEqual(['trip']);
  expect(projects).toEqual({ trip: light });
  const userContextOmitted = type === 'userContext';
  // Only missed results or missing working memory make a note. The contextProfile row loses its
  // memories too, yet expects null.
  const note = missed > 0 || userContextOmitted ? { toolOmittedCount: missed, userContextOmitted } : null;
  expect(takeImportNote()).toEqual(note);
  // Taking the note removes it, so a second take finds nothing.
  expect(takeImportNote()).toBeNull();
});

test('what was typed but not sent comes along, also in the place of an earlier message', async () => {
  const nodes = [nodeOf('claudeInput', {}), nodeOf('gptInput', { userMessage: 'When?' })];
  const { canvas } = createTestCanvas({ nodes });
  keepDraft(canvas.graphId, 'claudeInput', 'Where?');
  keepDraft(canvas.graphId, 'gptInput', 'When and where?');
  const files: Blob[] = [];
  // push returns the new length, so the first file gets blob:1 and can be read back from files.
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => `blob:${files.push(file as Blob)}`);
  // Just enough of a document for the download: an element whose click does nothing.
  vi.stubGlobal('document', { createElement: () => ({ click() {} }) });
  expect(runExport(canvas, { format: 'json', ...nothing }, { isPrivate: true })).toBe(true);

  await importText(await files[0]!.text());
  // What other programs do not hear of stays so.
  expect(changes).toEqual([['/api/projects/trip', { isPrivate: true }]]);
  // The stored nodes equal those from before the drafts: the import takes the unsent text out of
  // the data and keeps it as a draft under the new graph.
  expect(projects).toEqual({ trip: { nodes, edges: [] } });
  expect(nodes.map((node) => readTextBox('trip', node))).toEqual(['Where?', 'When and where?']);
});

// The same path in the same project counts once, so three nodes make 2 pictures. The ending may be
// in upper case, and a single PDF turns the wording from pictures to files.
test.each([
  [['a.png'], '1 picture stays in this profile; a backup takes it along.'],
  [['a.png', 'a.png', 'b.JPG'], '2 pictures stay in this profile; a backup takes them along.'],
  [['a.png', 'plan.pdf'], '2 files stay in this profile; a backup takes them along.'],
  [[], ''],
])('whoever exports %j hears that the files stay', (paths, told) => {
  const nodes = paths.map((filePath) => nodeOf('file', { filePath, projectId: 'trip' }));
  // Names a file but carries its content, so it must not be counted in any row, not even the empty
  // one.
  const code = nodeOf('codeFile', { filePath: 'main.js', projectId: 'trip', content: 'run()' });
  expect(describeLeftFiles([...nodes, code])).toBe(told);
});

test('an import has files of its own, which its nodes go on sharing', async () => {
  const file = { filePath: 'plan.md', projectId: 'elsewhere' };
  const nodes = [
    nodeOf('file', file),
    nodeOf('imageContext', file),
    nodeOf('fileContextBlock', { ...file, projectId: 'gone' }),
  ];
  await importText(JSON.stringify({ nodes, edges: [] }));
  const own = { filePath: 'plan.md', projectId: 'trip' };
  // A file that cannot be fetched does not stop the import: its node loses the path and tells the
  // server's reason.
  const lost = { status: 'error', errorMessage: 'The file did not come along: Project not found' };
  expect(projects.trip).toEqual({
    nodes: [
      nodeOf('file', own),
      nodeOf('imageContext', own),
      nodeOf('fileContextBlock', { ...own, filePath: '', ...lost }),
    ],
    edges: [],
  });
});

/**
 * The least that passes as a node; a type is not required.
 */
const node = { id: 'a', position: { x: 0, y: 0 }, data: {} };
// Positions in the messages count from 1, so the null at index 1 is node 2. The x of '0' fails
// because a text is not a finite number, and JSON.stringify drops the undefined data altogether.
test.each([
  ['not JSON', /JSON/],
  ['{"nodes":[]}', /must contain nodes and edges arrays/],
  [JSON.stringify({ nodes: [node, null], edges: [] }), /node 2 /],
  [JSON.stringify({ nodes: [{ ...node, position: { x: '0', y: 0 } }], edges: [] }), /node 1 /],
  [JSON.stringify({ nodes: [{ ...node, data: undefined }], edges: [] }), /node 1 /],
  [JSON.stringify({ nodes: [node], edges: [{ id: 'e', source: 'a' }] }), /edge 1 /],
])('a file that is no graph makes no project: %s', async (text, reason) => {
  await expect(importText(text)).rejects.toThrow(reason);
  // The text is parsed before any request goes out, so there is no project to remove.
  expect(projects).toEqual({});
});

test('unsaved changes of a deleted project do not take the place of an import of its name', async () => {
  isDiskFull = true;
  // The failed save leaves changes for 'trip' in the browser, as if the project had been deleted
  // before they reached the server.
  await expect(saveGraph('trip', { nodes: [], edges: [] })).rejects.toThrow();
  isDiskFull = false;
  await importText(JSON.stringify({ nodes: [node], edges: [] }));
  // The import clears what is kept for its graph id before it saves.
  expect(unsavedGraph('trip')).toBeNull();
});

test('an import that cannot be saved leaves no project in the way of the next try', async () => {
  isDiskFull = true;
  const text = JSON.stringify({ nodes: [node], edges: [] });
  await expect(importText(text)).rejects.toThrow('Failed to save imported graph data');
  // The project was created, then deleted when its graph was refused, so the name is free for the
  // next try.
  expect(projects).toEqual({});
  isDiskFull = false;
  expect(await importText(text)).toEqual(['trip']);
  // Creating the project fails before the part that cleans up, so the earlier 'trip' is not
  // deleted.
  await expect(importText(text)).rejects.toThrow('The name is taken');
  // Without its ending this name is empty, and the import falls back to a name of its own.
  expect(await importText(text, '.json')).toEqual(['Imported Graph']);
});
