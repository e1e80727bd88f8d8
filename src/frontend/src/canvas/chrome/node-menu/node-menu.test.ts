import { beforeEach, expect, test, vi } from 'vitest';
import type { MenuCommand } from '#lib/ui/menu-entries.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { keepDraft, readTextBox } from '../../graph/kept-drafts.js';
import { convertImageToDescription } from './convert-image.js';
import { composeNodeDebugText } from './copy/debug-text.js';
import { readPlainText } from './copy/plain-text.js';
import { duplicateNode } from './node-actions.js';
import { listNodeMenuEntries } from './node-menu-entries.js';
import { rerunTool } from './rerun-tool.js';

const requests: { path: string; body?: unknown }[] = [];
let answers: Record<string, () => Response>;

beforeEach(() => {
  requests.length = 0;
  answers = {};
  vi.spyOn(console, 'error').mockReturnValue();
  vi.stubGlobal('fetch', async (path: string, options?: { body: string }) => {
    requests.push({ path, ...(options && { body: JSON.parse(options.body) }) });
    const answer = answers[path.split('?')[0]!];
    return answer?.() ?? Response.json({ error: 'Not found' }, { status: 404 });
  });
});

const nodeOf = (id: string, type: string, data: NodeData): CanvasNode => ({
  id,
  type,
  position: { x: 500, y: 40 },
  data,
});

test.each([
  [
    'memory-search',
    // The user's own day, whole.
    JSON.stringify({
      query: 'trains',
      maxResults: 5,
      tags: ['a', 'b'],
      after: '2026-01-02',
      before: '2026-01-02',
    }),
    {
      path: `/api/memory-search?q=trains&max=5&timestamp_after=${+new Date(2026, 0, 2)}&timestamp_before=${new Date(2026, 0, 3).getTime() - 1}&meta=1&forModels=true&tags=a%2Cb`,
    },
  ],
  [
    'fs-read',
    { path: 'notes.md' },
    { path: '/api/fs/read', body: { filePath: 'notes.md', projectId: 'test-project' } },
  ],
  ['fs-list', { path: '.', projectId: null }, { path: '/api/fs/list?path=.&projectId=test-project' }],
])('a recorded call of %s is made again as the route understands it', async (toolName, toolArgs, request) => {
  const { canvas } = createTestCanvas({
    nodes: [nodeOf('t', 'toolCall', { toolName, toolArgs, status: 'error' })],
  });
  answers[request.path.split('?')[0]!] = () => Response.json(['found']);
  await rerunTool(canvas, 't');
  expect(requests).toEqual([request]);
  expect(canvas.getNode('t')!.data).toMatchObject({ toolResult: ['found'], status: 'success' });
});

test.each([
  ['fs-list', 'Not found'],
  ['web-search', 'Re-run not supported for this tool'],
])('a call of %s that fails again keeps its earlier result', async (toolName, errorDetails) => {
  const data = { toolName, toolResult: 'Found before', status: 'success' };
  const { canvas } = createTestCanvas({ nodes: [nodeOf('t', 'toolCall', data)] });
  // The user may be impatient.
  await Promise.all([rerunTool(canvas, 't'), rerunTool(canvas, 't')]);
  expect(canvas.getNode('t')!.data).toEqual({ ...data, status: 'error', errorDetails });
});

test.each([
  ['memory-search', true],
  // It would not run, and a file that was written would pass for unwritten.
  ['write_file_content', false],
])('%s can be run again: %s', (toolName, isOffered) => {
  const node = nodeOf('t', 'toolCall', { toolName, status: 'success' });
  const entries = listNodeMenuEntries(createTestCanvas({ nodes: [node] }).canvas, node);
  expect(entries.some((entry) => Object.values(entry).includes('Re-run Tool'))).toBe(isOffered);
});

test('the copy of a node in which a turn runs does not wait for its end', () => {
  const data = {
    userMessage: 'When?',
    interactionState: 'processing',
    cancelHandleId: 'turn',
    bypassed: true,
  };
  const { canvas } = createTestCanvas({ nodes: [nodeOf('q', 'gptInput', data)] });
  duplicateNode(canvas, 'q');
  const copy = canvas.getNodes()[1]!;
  expect(copy).toMatchObject({ position: { x: 550, y: 90 }, selected: false });
  expect(copy.data).toEqual({
    label: 'gptInput (Copy)',
    userMessage: 'When?',
    interactionState: 'ready',
    bypassed: false,
  });
});

test('the copy of a roundtable that is under way does not wait for its end either', () => {
  const data = { content: 'Ha', synthesisProcess: { stage: 'analyzing', progress: 50 }, cancelHandleId: 'r' };
  const { canvas } = createTestCanvas({ nodes: [nodeOf('r', 'enhancedLumoraResponse', data)] });
  duplicateNode(canvas, 'r');
  expect(canvas.getNodes()[1]!.data).toMatchObject({
    ...{ content: 'Ha', synthesisProcess: { stage: 'complete' }, cancelHandleId: undefined },
    error: 'Copied before this answer was complete.',
  });
});

test('what is typed but not sent goes along with a copy of its node and of its text', async () => {
  const copied = vi.fn();
  vi.stubGlobal('navigator', { clipboard: { writeText: async (text: string) => copied(text) } });
  const node = nodeOf('q', 'gptInput', { userMessage: 'When?', interactionState: 'ready' });
  const { canvas } = createTestCanvas({ nodes: [node] });
  keepDraft(canvas.graphId, 'q', 'When and where?');
  duplicateNode(canvas, 'q');
  expect(readTextBox(canvas.graphId, canvas.getNodes()[1]!)).toBe('When and where?');
  const entry = listNodeMenuEntries(canvas, node).find((entry) => Object.values(entry).includes('Copy Text'));
  (entry as MenuCommand).onSelect();
  await vi.waitFor(() => expect(copied.mock.calls).toEqual([['When and where?']]));
});

test('a description takes the place of an image, with all its connections', async () => {
  const data = { fileName: 'Map.PNG', filePath: 'images/Map.PNG', projectId: 'p', status: 'idle' };
  const nodes = [nodeOf('i', 'imageContext', data), nodeOf('q', 'claudeInput', {})];
  const edges = [
    { id: 'in', source: 'q', target: 'i' },
    { id: 'out', source: 'i', target: 'q' },
  ];
  const { canvas, toasts } = createTestCanvas({ nodes, edges });
  const reply = (answer: object) => () => Response.json({ processedTurns: [], ...answer });

  const picture = btoa('\x89PNG\r\n\x1a\n');
  answers['/api/fs/read'] = () => Response.json({ content: picture });
  // Without a key the route answers all the same.
  answers['/api/chat'] = reply({
    failed: true,
    error: 'There is no key',
    processedTurns: [{ type: 'assistantText', content: 'Configure your keys' }],
  });
  await convertImageToDescription(canvas, 'i');
  expect(canvas.getNode('i')!.data).toEqual({ ...data, status: 'attached' });
  expect(canvas.getEdges()).toEqual(edges);
  expect(toasts).toEqual(['Failed to convert image to description: There is no key']);

  answers['/api/chat'] = reply({
    processedTurns: [
      { type: 'assistantText', content: 'A map of Portugal.' },
      { type: 'thought', content: 'The coast is green.' },
    ],
    fullText: 'A map of Portugal.\n**Analysis**: The coast is green. ',
  });
  await convertImageToDescription(canvas, 'i');
  const [, description] = canvas.getNodes();
  expect(canvas.getNodes()).toHaveLength(2);
  expect(description).toMatchObject({
    type: 'textOutput',
    position: { x: 200, y: 40 },
    data: {
      label: 'Description of Map.PNG',
      textToDisplay: expect.stringMatching(
        /for context:\n\nA map of Portugal\.\n\*\*Analysis\*\*: The coast is green\.$/,
      ),
    },
  });
  expect(canvas.getEdges()).toEqual([
    { id: 'in-to-desc', source: 'q', target: description!.id },
    { id: 'desc-to-out', source: description!.id, target: 'q' },
  ]);
  expect(requests.at(-1)!.body).toMatchObject({
    messages: [{ content: [{ type: 'text' }, { source: { media_type: 'image/png', data: picture } }] }],
  });
});

test.each([
  ['claudeInput', { userMessage: '', inputText: ' draft ' }, 'draft'],
  ['gptResponse', { content: 'Lisbon', label: 'GPT' }, 'Lisbon'],
  ['toolCall', { toolResult: { a: 1 } }, '{\n  "a": 1\n}'],
  ['textOutput', { runnerOutput: 'new', textToDisplay: 'old' }, 'new'],
  ['codeNode', { code: 'output(1)', runnerOutput: '1' }, 'output(1)'],
  ['decisionPoint', { question: 'Which way?' }, 'Which way?'],
  ['handoff', { description: 'Call Ann' }, 'Call Ann'],
  ['handoff', { label: 'Handoff' }, ''],
])('the text of a node of type %s', (type, data, text) => {
  expect(readPlainText(nodeOf('n', type, data))).toBe(text);
});

test.each([
  [
    'toolCallGroup',
    {
      label: 'Tools',
      toolCalls: [
        { toolName: 'fs-read', toolArgs: { path: 'a' }, toolResult: 'x\ny', status: 'success' },
        {},
      ],
    },
    `Tools
=====

Nested Tool Calls:
----------------------------------------

1. fs-read
   Arguments:
   {
     "path": "a"
   }
   Result:
   x
   y
   Status: success
--------------------

2. Unknown Tool
--------------------`,
  ],
  [
    'profileContext',
    {
      profile: {
        core_profile: { name: 'Ann', primary_focus: 'Maps' },
        tools_and_workflows: { editors: ['vi'], shell: 'zsh', empty: '' },
        domain_expertise: ['Rails'],
      },
    },
    `Profile Context
================
Ann • Maps

Tools & Workflows:
- editors:
  • vi
- shell: zsh

Domain Expertise:
- Rails`,
  ],
  [
    'contextGate',
    { enabled: false, tracks: { identity: true, tools: false } },
    'Gate Status: Closed\n\nEnabled Tracks:\n- identity: enabled\n- tools: disabled',
  ],
  ['handoff', { label: 'To do', title: 'Call', count: 3 }, 'To do\n=====\n\ntitle: Call'],
])('all that a node of type %s holds', (type, data, text) => {
  expect(composeNodeDebugText(nodeOf('n', type, data))).toBe(text);
});

test('an answer is kept from other programs, and shared again', async () => {
  const { canvas } = createTestCanvas({
    nodes: [nodeOf('a', 'gptResponse', { content: 'Rest your knee.', madeFrom: ['project:p'] })],
  });
  answers['/api/answer-sharing'] = () => Response.json({ isRemembered: true });
  const choose = async (label: string) => {
    const entries = listNodeMenuEntries(canvas, canvas.getNode('a')!);
    const entry = entries.find((each) => typeof each === 'object' && 'label' in each && each.label === label);
    (entry as MenuCommand).onSelect();
    await vi.waitFor(() => expect(canvas.getNode('a')!.data.madeFrom).not.toEqual(marks));
    marks = canvas.getNode('a')!.data.madeFrom;
  };
  let marks: unknown = ['project:p'];
  await choose('Keep from other programs');
  expect(marks).toEqual(['project:p', 'for-user']);
  await choose('Share with other programs');
  expect(marks).toEqual(['project:p']);
  const sharing = { graphId: canvas.graphId, turnId: 'a' };
  expect(requests.map(({ body }) => body)).toEqual([
    { ...sharing, isShared: false },
    { ...sharing, isShared: true },
  ]);
});
