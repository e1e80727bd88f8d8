/*
 * Runs buildChatHistory on small canvases and compares the messages that come out, from the order
 * of turns to attachments, profiles and roundtables. The clock stands still and fetch is a stub
 * that serves `files`, so times and file contents are known in advance. Most tests build a chain
 * with `sendChain`; those about order place nodes and edges by hand and go through `tell` or
 * `send`. The last node handed over is the input node, and the new message is "Now?".
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CanvasEdge, CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { createTestCanvas } from '../controller/test-canvas.js';
import { ALL_TRACKS } from '../runs/branches/managed-branches.js';
import { buildChatHistory } from './build-chat-history.js';
import type { HistoryOptions } from './history-options.js';
import type { MessagePart } from './provider-message.js';

/** Files of the workspace by path; reading any other fails. */
let files: Record<string, string>;
/**
 * One entry per request, as the endpoint, a space and the file path, in the order of the calls.
 */
const reads: string[] = [];

// Sets everything up anew before each test, so a test may put in its own time zone or fetch
// without spoiling the next one.
beforeEach(() => {
  // With this clock and UTC, the new message starts with "[2026-03-14 12:00]"; the seconds are
  // dropped.
  vi.useFakeTimers({ now: new Date('2026-03-14T12:00:30Z') });
  vi.stubEnv('TZ', 'UTC');
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  files = {};
  // Emptied in place because the array is a constant, while `files` is simply replaced.
  reads.length = 0;
  // Answers from `files` by the path in the request body. The check is for undefined, so that a
  // file with empty text is a success and not a 404. A request without a JSON body makes the stub
  // reject.
  vi.stubGlobal('fetch', async (path: string, { body }: { body: string }) => {
    const { filePath } = JSON.parse(body);
    reads.push(`${path} ${filePath}`);
    const content = files[filePath];
    return content === undefined
      ? Response.json({ error: 'File not found' }, { status: 404 })
      : Response.json({ content });
  });
});

const node = (id: string, type: string, data: NodeData, x = 0, y = 0): CanvasNode => ({
  id,
  type,
  data,
  position: { x, y },
});
/**
 * Links each id to the one after it: join('a', 'b', 'c') gives the edges a-b and b-c. After
 * slice(1), `index` points at the predecessor in `ids`. A single id gives no edge.
 */
const join = (...ids: string[]): CanvasEdge[] =>
  ids.slice(1).map((target, index) => ({ id: `${ids[index]}-${target}`, source: ids[index]!, target }));

/** Sends "Now?" from the last node. */
async function send(nodes: CanvasNode[], edges: CanvasEdge[], options?: HistoryOptions) {
  // The input node is the last in the array, so the order of `nodes` matters here even where
  // positions decide the rest.
  const { canvas } = createTestCanvas({ nodes, edges });
  return buildChatHistory(canvas, nodes.at(-1)!, 'Now?', options);
}

/** A chain of nodes that each lead to the next, from top to bottom. */
function sendChain(turns: [type: string, data: NodeData][], options?: HistoryOptions) {
  // Ids are n0, n1 and so on, 100 apart in height, so position and edges agree on the order.
  const nodes = turns.map(([type, data], index) => node(`n${index}`, type, data, 0, index * 100));
  return send(nodes, join(...nodes.map(({ id }) => id)), options);
}

test('reference comes first, then the conversation with its times, speakers and tools, then the new message', async () => {
  // The keystone node and the bypassed answer leave no trace in the result. The last turn is the
  // input node itself, which still holds an older question.
  const history = await sendChain([
    ['textContextBlock', { content: ' Pack light. ' }],
    ['keystone', { content: 'Sent by the server' }],
    ['claudeInput', { userMessage: 'Where to?', timestamp: '2026-03-14T09:05:59Z' }],
    ['claudeResponse', { content: 'The Alps.', timestamp: '2026-03-14T09:06:00Z' }],
    ['gptResponse', { content: 'Skipped', bypassed: true }],
    [
      'toolCallGroup',
      { toolCalls: [{ toolName: 'fs-read', toolArgs: { path: 'map.txt' }, status: 'success' }] },
    ],
    ['orchestratorInput', { userMessage: 'Decide.' }],
    ['geminiResponse', { content: 'Decided.' }],
    ['gptInput', { userMessage: 'An older question' }],
  ]);
  // Neighbours of the same role come out as one message: Claude's answer with the tool call, and
  // the older question with "Now?". Turns without a timestamp carry no time, but the new message
  // takes its time from the clock.
  expect(history).toEqual([
    {
      role: 'user',
      content:
        '### Manual Context Block\n\n**Note:** This is manually added context data that should be used for reference.\n\nPack light.\n\n\n[2026-03-14 09:05] Where to?',
    },
    {
      role: 'assistant',
      content: '[2026-03-14 09:06] [Claude]: The Alps.\n\n[Tool: fs-read] fs-read "map.txt"',
    },
    {
      role: 'user',
      content: '[This message was authored by Lumora as orchestrator, not by the user.]\n\nDecide.',
    },
    { role: 'assistant', content: 'Decided.' },
    { role: 'user', content: 'An older question\n\n[2026-03-14 12:00] Now?' },
  ]);
});

// A model that reads a broken answer as complete would build on a false end, so a note says how it
// ended.
test('half an answer goes to the next model as half a one', async () => {
  const half = 'Never together with';
  // Covers the ways an answer can stop: an error after the whole text had come, an error midway, a
  // canceled stream, and a roundtable with the `canceled` flag.
  const history = await sendChain([
    ['gptInput', { userMessage: 'How?' }],
    ['gptResponse', { content: 'Let me see.', streamStatus: 'error', isWhole: true }],
    ['gptResponse', { content: half, streamStatus: 'error', error: 'Overloaded' }],
    ['gptInput', { userMessage: 'With what?' }],
    ['geminiResponse', { content: half, streamStatus: 'canceled' }],
    ['enhancedLumoraInput', { userMessage: 'What do you all say?' }],
    ['enhancedLumoraResponse', { content: half, canceled: true }],
    ['gptInput', {}],
  ]);
  // The two GPT answers are neighbours and so share one message, each with its name. The first is
  // marked isWhole and gets no note in spite of its error status.
  expect(history.filter(({ role }) => role === 'assistant').map(({ content }) => content)).toEqual([
    `[GPT]: Let me see.\n\n[GPT]: ${half}\n\n[This answer broke off before its end.]`,
    `${half}\n\n[The user stopped this answer before its end.]`,
    `### Orchestrator Synthesis\n\n${half}\n\n[The user stopped this answer before its end.]`,
  ]);
});

test('what was decided, handed over and summed up on the way is told, and nothing that is still open', async () => {
  // Options come in three shapes: with a label, with a label and a description, and as a bare
  // string.
  const options = [{ id: 'a', label: 'North' }, { id: 'b', label: 'South', description: 'by sea' }, 'Stay'];
  const settled = { options, status: 'resolved' };
  // Two of these nodes must stay silent: the pending decision, although it already has a
  // selectedOption, and the handoff that has nothing but a title.
  const [message] = await sendChain([
    ['decisionPoint', { question: 'Which way?', ...settled, selectedOption: 'a' }],
    ['decisionPoint', { question: 'And back?', ...settled, selectedOption: 'b' }],
    ['decisionPoint', { question: 'When?', ...settled, customResponse: 'In May' }],
    ['decisionPoint', { question: 'With whom?', options, status: 'pending', selectedOption: 'a' }],
    [
      'handoff',
      { title: 'Huts', instructions: ['Call Ann', 'Pay'], status: 'blocked', blockedReason: 'Shut' },
    ],
    ['sessionSummary', { summary: 'A plan.', nextSteps: ['Pack'] }],
    ['handoff', { title: 'Boat', instructions: 'Before May:\n1. Paint it\n' }],
    ['handoff', { title: 'Empty' }],
    ['gptInput', {}],
  ]);
  // Splitting at blank lines gives one entry per paragraph. Option 'b' shows its description in
  // brackets, and a custom response stands in for an option. Instructions given as one string are
  // cut into lines: "1. Paint it" loses its own number and becomes item 2, and the line break at
  // the end adds no third item.
  expect(String(message!.content).split('\n\n')).toEqual([
    '### Decision: Which way?',
    'The user has decided: North',
    '### Decision: And back?',
    'The user has decided: South (by sea)',
    '### Decision: When?',
    'The user has decided: In May',
    '### Handoff: Huts',
    '1. Call Ann\n2. Pay',
    'Something is in the way: Shut',
    '### Session Summary',
    'A plan.',
    '**Next Steps:**\n- Pack',
    '### Handoff: Boat',
    '1. Before May:\n2. Paint it',
    '[2026-03-14 12:00] Now?',
  ]);
});

test('a script that has come to nothing has an output, too', async () => {
  // An output of 0 is falsy but still a result and must be told, whereas the second node has no
  // output at all and is left out.
  const [message] = await sendChain([
    ['codeNode', { label: 'Open bugs', scriptOutput: 0 }],
    ['codeNode', {}],
    ['gptInput', {}],
  ]);
  expect(message!.content).toBe('### Script Output: Open bugs\n\n```\n0\n```\n\n\n[2026-03-14 12:00] Now?');
});

test('a retry does not say its message twice', async () => {
  // The input node already holds "Now?", as it does on a retry. Its own turn is dropped, and the
  // node has no timestamp, so the time comes from the clock.
  const history = await sendChain([['gptInput', { userMessage: 'Now?' }]]);
  expect(history).toEqual([{ role: 'user', content: '[2026-03-14 12:00] Now?' }]);
});

test('a message carries the time of the user, who asks about "yesterday"', async () => {
  // Tokyo is nine hours ahead of UTC: 20:00 on the 13th becomes 05:00 on the 14th, and noon
  // becomes 21:00.
  vi.stubEnv('TZ', 'Asia/Tokyo');
  const history = await sendChain([
    ['claudeInput', { userMessage: 'Hello', timestamp: '2026-03-13T20:00:00Z' }],
    ['claudeInput', {}],
  ]);
  expect(history[0]!.content).toBe('[2026-03-14 05:00] Hello\n\n[2026-03-14 21:00] Now?');
});

/**
 * A turn whose message is its own id, so the order of the ids in the result is the order of the
 * turns.
 */
const said = (id: string, x: number, y: number, data: NodeData = {}) =>
  node(id, 'gptInput', { userMessage: id, ...data }, x, y);
/**
 * Lies below and to the right of the other nodes in the tests that use it.
 */
const INPUT = node('input', 'gptInput', {}, 900, 900);

/** The words that are told before the new message, in their order. */
async function tell(nodes: CanvasNode[], edges: CanvasEdge[]): Promise<string> {
  // These turns are all told as the user and merge into the first message. Heading marks, times in
  // brackets and the new message are stripped, which leaves the bare words.
  const [message] = await send([...nodes, INPUT], edges);
  const words = String(message!.content).replaceAll(/###|\[.*?\]|Now\?/g, '');
  return words.split(/\s+/).filter(Boolean).join(' ');
}

// A height difference of 3 is still one row, one of 6 makes two. In the sloping case the ends are
// 8 apart, but each neighbour is within 4, so the three hold together and go by their x.
test.each([
  ['nodes of a row from left to right', [said('b', 50, 100), said('a', 0, 103)], 'a b'],
  ['nodes of two rows from top to bottom', [said('b', 0, 106), said('a', 50, 100)], 'a b'],
  ['a row that slopes as one row', [said('c', 90, 0), said('b', 50, 4), said('a', 0, 8)], 'a b c'],
])('tells %s', async (_case, nodes, order) => {
  // Each node leads straight to the input node, so no edge says which of them comes first and
  // position has to decide.
  const edges = nodes.flatMap(({ id }) => join(id, 'input'));
  expect(await tell(nodes, edges)).toBe(order);
});

// In the first case the heights alone would give c, a, b, but the edges win. In the second the
// memo has a later date than the kept turn and lies lower, yet goes first, where the replaced
// turns stood. In the third the replaced node no longer exists, so `keptRecentNodes` has to give
// the place.
test.each([
  [
    'each turn after those that lead to it, wherever the user has put them',
    [said('a', 50, 90), said('b', 100, 200), said('c', 0, 10)],
    'a b c',
  ],
  [
    'a memo where the oldest turn stood that it replaces',
    [
      said('old', 0, 100, { bypassed: true }),
      said('older', 0, 0, { bypassed: true }),
      said('kept', 0, 200, { timestamp: '2026-01-01' }),
      node(
        'memo',
        'memo',
        { label: 'm', content: 'm', timestamp: '2026-03-01', replacesNodes: ['old', 'older'] },
        300,
        900,
      ),
    ],
    'm m kept',
  ],
  [
    'a memo before the kept turns, once the others are deleted',
    [
      said('kept', 0, 200),
      node(
        'memo',
        'memo',
        { label: 'm', content: 'm', replacesNodes: ['gone'], keptRecentNodes: ['kept'] },
        300,
        900,
      ),
    ],
    'm m kept',
  ],
])('tells %s', async (_case, nodes, order) => {
  // Memos stay out of the chain and hang on the input node by an edge of their own. In the first
  // case there is no memo, and that edge starts from an id that no node has.
  const chain = nodes.filter(({ type }) => type !== 'memo').map(({ id }) => id);
  const edges = [...join(...chain, 'input'), ...join('memo', 'input')];
  expect(await tell(nodes, edges)).toBe(order);
});

test('tells nothing that lies behind a branch which is switched off', async () => {
  // The switched-off edges cover both directions: a turn that leads to the input node, and a file
  // that the input node points to.
  const branchConfig = { enabled: false, label: '', tracks: ALL_TRACKS };
  const shut = [...join('private', 'input'), ...join('input', 'letter')].map((edge) => ({
    ...edge,
    branchConfig,
  }));
  // The letter would show up as an attachment block in the text, so a lone "open" proves that both
  // are shut out.
  const nodes = [said('private', 0, 0), said('open', 50, 100), node('letter', 'file', { filePath: 'a.md' })];
  expect(await tell(nodes, [...shut, ...join('open', 'input')])).toBe('open');
});

test('two chains are woven by time, each in its own order; one without times comes last', async () => {
  // By time alone the order is a1, b1, b2, a2, with `createdAt` counting for b2, which has no
  // timestamp. a3 has no time and follows a2, the turn that leads to it. c1 has neither a time nor
  // a turn before it and goes last, although it lies at the top.
  const nodes = [
    said('a1', 0, 0, { timestamp: '2026-01-01' }),
    said('a2', 0, 100, { timestamp: '2026-01-05' }),
    said('a3', 0, 200),
    said('b1', 500, 300, { timestamp: '2026-01-02' }),
    said('b2', 500, 400, { createdAt: '2026-01-04' }),
    said('c1', 900, 0),
    INPUT,
  ];
  const edges = [...join('a1', 'a2', 'a3', 'input'), ...join('b1', 'b2', 'input'), ...join('c1', 'input')];
  const [message] = await send(nodes, edges);
  expect(String(message!.content).match(/[abc]\d/g)).toEqual(['a1', 'b1', 'b2', 'a2', 'a3', 'c1']);
});

/**
 * A size of 1536 bytes is told as 1.5 KB.
 */
const WEBP = { filePath: 'images/plan.webp', fileName: 'plan.webp', fileSize: 1536, projectId: 'p' };

test('files and pictures travel in one message, and what cannot be read stays behind', async () => {
  // The contents are just the first bytes by which an image format is known. 'page.png' holds HTML
  // instead, so its name promises a picture that its bytes do not bear out.
  const [webp, tiff] = [btoa('RIFF    WEBP'), btoa('II*\0')];
  files = { 'images/plan.webp': webp, 'scan.tiff': tiff, 'page.png': btoa('<p>404</p>') };
  // Four nodes must not appear: 'lost' has no file, 'page' is no picture, 'failed' already has an
  // error, and 'off' is bypassed. 'memory' has no project and is read from its blob. The heights
  // from 0 to 40 set the order of the rest.
  const nodes = [
    node('plan', 'imageContext', WEBP),
    node('scan', 'imageGen', { filePath: 'scan.tiff', projectId: 'p' }, 0, 10),
    node('lost', 'imageContext', { filePath: 'lost.png', projectId: 'p' }, 0, 20),
    node('page', 'imageContext', { filePath: 'page.png', projectId: 'p' }, 0, 25),
    node(
      'memory',
      'imageContext',
      {
        ...{ filePath: 'm.gif', fileName: 'm.gif', uploadedFile: new Blob(['GIF89a']) },
        lastModified: '2026-03-14T09:05',
      },
      0,
      30,
    ),
    node('failed', 'imageGen', { ...WEBP, status: 'error' }),
    node('off', 'imageContext', { ...WEBP, bypassed: true }),
    // Written by an earlier version on a German computer, in January.
    node(
      'notes',
      'file',
      { filePath: 'notes.md', fileSize: 2048, fileType: 'Text', lastModified: '3.1.2027, 17:05:00' },
      0,
      40,
    ),
    INPUT,
  ];
  // Attachments may hang on the input node in either direction.
  const edges = nodes
    .slice(0, -1)
    .map(({ id }, index) => (index % 2 ? join(id, 'input') : join('input', id))[0]!);
  // Pictures make the content a list of parts: first the text on all attachments, then the images,
  // then the new message, which merges in because it is from the user as well.
  const [message] = await send(nodes, edges);
  const [text, ...images] = message!.content as MessagePart[];
  // The last part is the new message, so it is cut off before the pictures are compared.
  expect(images.slice(0, -1)).toEqual(
    [
      ['image/webp', webp],
      ['image/tiff', tiff],
      ['image/gif', btoa('GIF89a')],
    ].map(([media_type, data]) => ({ type: 'image', source: { type: 'base64', media_type, data } })),
  );
  // Facts that a node lacks have no line, such as the size of scan.tiff. The date of notes.md is
  // not in ISO form and is passed on to the letter rather than read with day and month swapped.
  expect(text).toEqual({
    type: 'text',
    text: [
      '# File Attachments\n\n## Attached Image: plan.webp\n**Path:** images/plan.webp\n**Size:** 1.5 KB\n**Type:** image/webp\n**Note:** Image attached for visual analysis.\n',
      '## Attached Image: scan.tiff\n**Path:** scan.tiff\n**Type:** image/tiff\n**Note:** Image attached for visual analysis.\n',
      '## Attached Image: m.gif\n**Path:** m.gif\n**Type:** image/gif\n**Modified:** 2026-03-14 09:05\n**Note:** Image attached for visual analysis.\n',
      '## Attached File: notes.md\n**Full Path (use this in read_file_content):** `notes.md`\n**Size:** 2 KB\n**Type:** Text\n**Modified:** 3.1.2027, 17:05:00\n**Note:** To read this file, use the `read_file_content` tool with `filePath: "notes.md"` (include the full relative path, not just the filename).\n\n---\n\n',
    ].join('\n'),
  });
});

test('a file with code blocks of its own is told whole, in its language', async () => {
  // The text holds a fence of three backticks, so the one around it needs four, or the block would
  // end at the first inner fence. The language 'auto' gives way to markdown, from the ending of
  // the file.
  const content = 'Start it:\n```sh\nnpm start\n```\nThen wait.';
  const [message] = await sendChain([
    ['codeFile', { filePath: 'docs/README.md', language: 'auto', content }],
    ['gptInput', {}],
  ]);
  expect(message!.content).toContain(
    `### Code File: docs/README.md\n\n\`\`\`\`markdown\n${content}\n\`\`\`\`\n`,
  );
});

// A CSV of 10,001 characters is cut to its first 2,000 with a hint at the tool, while 12,000
// characters of JSON go out whole. The log has 300,000 characters: 10,000 from each end are kept
// and 280,000 are reported as left out. Bytes that are no text and files without text get a
// sentence instead of content.
test.each([
  [
    'table.csv',
    'x'.repeat(10_001),
    /large CSV file \(10KB\)[\s\S]*```csv\nx{2000}\n\.\.\. \(file continues\)\n```[\s\S]*`fs-read_csv` tool with `path: "table.csv"`$/,
  ],
  ['data.json', 'x'.repeat(12_000), /\*\*File Content:\*\*\n\nx{12000}\n$/],
  [
    'report.pdf',
    '%PDF-1.7 \uFFFD\0\uFFFD',
    /### File Context: report.pdf\n\n.* its content cannot be read\.\n$/,
  ],
  ['letter.DOCX', 'Dear Ada', /### File Context: letter.DOCX[\s\S]*Dear Ada\n$/],
  ['empty.txt', '', /### File Context: empty.txt[\s\S]*holds no text\.\n$/],
  ['scan.pdf', '', /holds no text\.\n$/],
  [
    'server.log',
    `${'a'.repeat(150_000)}${'b'.repeat(150_000)}`,
    /\n\na{10000}\n\n.* 280000 characters are left out .*`server.log`.*`search_files`.*`fs-read-chunk`.*\n\nb{10000}\n$/,
  ],
])('a context file is told as suits its kind: %s', async (filePath, content, expected) => {
  files = { [filePath]: content };
  // The second file is missing from `files` and answers 404. The patterns are tied to the end of
  // the text, so they would fail if anything were told of it.
  const [message] = await sendChain([
    ['fileContextBlock', { filePath, projectId: 'p' }],
    ['fileContextBlock', { filePath: 'gone.txt', projectId: 'p' }],
    ['gptInput', {}],
  ]);
  // The new message is taken off first, so that `$` in the patterns means the end of the file's
  // own section.
  expect(String(message!.content).replace(/\n\n\[2026-03-14 12:00\] Now\?$/, '')).toMatch(expected);
  // Word files have an endpoint of their own, and the ending is matched in either case, as with
  // 'letter.DOCX'.
  expect(reads[0]).toBe(`/api/fs/${/docx$/i.test(filePath) ? 'read-docx' : 'read'} ${filePath}`);
});

test('profiles say what is known of the user', async () => {
  // The stub has no profile to give, so the nodes' own data is told. The nodes without a profile,
  // one not loaded and one marked empty, add nothing.
  const [message] = await sendChain([
    [
      'contextProfile',
      {
        identity: { name: 'Ada' },
        profile: { values: ['Care'], workingPatterns: { approach: 'step_by_step' } },
        dynamicContext: { workMode: 'focus' },
      },
    ],
    [
      'profileContext',
      { profile: { core_profile: { profession: 'Engineer', ai_summary: { markdown: 'Curious.' } } } },
    ],
    ['profileContext', { label: 'Not loaded yet' }],
    ['contextProfile', { identity: { name: '' }, status: 'empty' }],
    ['gptInput', {}],
  ]);
  // The two kinds differ on gaps: the Context Profile leaves out what it lacks, while the Profile
  // Context writes "Not specified". The value step_by_step is told with spaces.
  expect(message!.content).toBe(
    '### Context Profile\n\n**Name:** Ada\n\n**Values & Priorities:**\n- Care\n\n**Working Style:** step by step\n\n**Work Mode:** focus\n\n\n\n' +
      '### Profile Context\n\n**Name:** Not specified\n**Profession:** Engineer\n**Primary Focus:** Not specified\n\n**AI-Generated Summary:**\nCurious.\n\n\n\n[2026-03-14 12:00] Now?',
  );
});

test('a profile that was corrected since is told as it is now', async () => {
  // Replaces the usual stub, as the two kinds of profile are fetched from different paths and
  // answer in different shapes.
  vi.stubGlobal('fetch', async (path: string) =>
    Response.json(
      path.startsWith('/api/context-profile')
        ? { identity: { name: 'Ada Lovelace' }, metadata: { hasProfile: true } }
        : { kestrelbAY_profile: { core_profile: { name: 'A. Lovelace' } } },
    ),
  );
  // Both nodes still say "Ada"; the names expected below can come from nowhere but the replies.
  const [message] = await sendChain([
    ['contextProfile', { identity: { name: 'Ada' } }],
    ['profileContext', { profile: { core_profile: { name: 'Ada' } } }],
    ['gptInput', {}],
  ]);
  expect(message!.content).toMatch(/^### Context Profile\n\n\*\*Name:\*\* Ada Lovelace\n/);
  expect(message!.content).toContain('### Profile Context\n\n**Name:** A. Lovelace\n');
});

/**
 * The first result has a thread of two texts, the second neither a provider nor a thread, which is
 * told as "provider/grok-4" with "(no text)".
 */
const ROUNDTABLE: [string, NodeData] = [
  'enhancedLumoraResponse',
  {
    content: 'Both agree.',
    roundtableResults: [
      {
        provider: 'openai',
        model: 'gpt-5',
        latencyMs: 900,
        thread: [{ text: 'Yes.' }, { text: 'Still yes.' }],
      },
      { model: 'grok-4' },
    ],
  },
];

// The single answers are listed for a new roundtable without the compact option; the other two
// cases look for the synthesis.
test.each([
  ['enhancedLumoraInput', {}, '1. openai/gpt-5 • 900ms\nYes.\n\nStill yes.\n\n2. provider/grok-4\n(no text)'],
  ['enhancedLumoraInput', { compactRoundtableContext: true }, '### Orchestrator Synthesis\n\nBoth agree.'],
  ['gptInput', {}, '### Orchestrator Synthesis\n\nBoth agree.'],
])('an earlier roundtable, told to %s %j', async (type, options, expected) => {
  const [message] = await sendChain([ROUNDTABLE, [type, {}]], options);
  expect(message!.role).toBe('assistant');
  expect(message!.content).toContain(expected);
});

test('whoever goes on from one answer of a roundtable has it told, also with later messages', async () => {
  // The four nodes form a chain, and the roundtable at its top is the only one with content.
  const nodes = ['enhancedLumoraResponse', 'gptInput', 'gptResponse', 'gptInput'].map((type, index) =>
    node(`n${index}`, type, index ? {} : ROUNDTABLE[1], 0, index * 100),
  );
  const [chosen, ...edges] = join('n0', 'n1', 'n2', 'n3');
  // The choice sits on the first edge, two steps before the input node, and must still count
  // there. Index 0 is the GPT result.
  const [message] = await send(nodes, [{ ...chosen!, data: { answerIndex: 0 } }, ...edges]);
  // Of the thread, the last text "Still yes." is told and the earlier "Yes." is not.
  expect(message!.content).toBe(
    '### Orchestrator Synthesis\n\nBoth agree.\n\n### The answer of GPT, from which the user goes on\n\nStill yes.',
  );
});

test('the assistant gets attached files whole, its own name, and no tool calls', async () => {
  files = { 'notes.docx': 'Bring a rope.' };
  // The tool call stands between question and answer and must leave nothing behind, not even a
  // message of its own.
  const history = await sendChain(
    [
      ['file', { filePath: 'notes.docx', projectId: 'p', lastModified: '2026-03-01T10:00:00Z' }],
      ['imageContext', { filePath: 'lost.png', projectId: 'p' }],
      ['lumoraInput', { userMessage: 'Ready?' }],
      ['toolCall', { toolName: 'fs-read', status: 'success' }],
      ['lumoraResponse', { content: 'Yes.' }],
      ['claudeResponse', { content: 'No.' }],
      ['lumoraInput', {}],
    ],
    { forAssistant: true },
  );
  // The file's time is told in full ISO form here, not in the short local one. The lost picture is
  // named with an error, which other models are not told. "Ready?" has no timestamp and so no time
  // before it.
  expect(history.map(({ content }) => content)).toEqual([
    '# File Attachments\n\n## Attached File: notes.docx\n**Full Path (use this in read_file_content):** `notes.docx`\n**Modified:** 2026-03-01T10:00:00.000Z\n**Full Content:**\n```\nBring a rope.\n```\n\n' +
      '## Image Error: lost.png\n**Note:** Failed to load image for analysis.\n\n---\n\n\n\nReady?',
    '[Chat]: Yes.\n\nNo.',
    '[2026-03-14 12:00] Now?',
  ]);
  expect(reads[0]).toBe('/api/fs/read-docx notes.docx');
});

test('code that was taken out of an answer follows its file, which others change', async () => {
  // The file on disk says row() while the node and the stored block still say sail(), as if
  // something outside the canvas had changed it.
  const filePath = 'extracted-1.ts';
  files[filePath] = 'row()';
  const fetchFile = fetch;
  vi.stubGlobal('fetch', async (path: string, options: RequestInit) =>
    path.startsWith('/api/fs/status')
      ? Response.json({ file: { bytes: 5, modifiedAt: '2026-03-14T11:00:00Z' } })
      : fetchFile(path, options),
  );
  // The answer holds this line in place of the code, and `movedCode` pairs it with the block that
  // was taken out, so the two can be matched again.
  const reference = `**[Code extracted -> ${filePath} (20 lines)]**`;
  const movedCode = [{ reference, block: '```ts\nsail()\n```' }];
  const code = { filePath, projectId: 'p', createdBy: 'auto-extract', content: 'sail()' };
  const nodes = [
    node('answer', 'claudeResponse', { content: reference, movedCode }),
    node('code', 'codeFile', code, 600),
    node('next', 'claudeInput', {}, 0, 100),
  ];
  // The code node hangs on the answer and does not lead to the next input, so it must be found
  // through the moved code for its file to be read again.
  const history = await send(nodes, [...join('answer', 'next'), ...join('answer', 'code')]);
  // The history is searched as JSON, where a line break is a backslash and an n; hence the doubled
  // backslashes.
  expect(JSON.stringify(history)).toContain('It now reads:]\\n```ts\\nrow()');
});

test('a model reads code that was taken out of an answer as it is by now', async () => {
  // Unlike the test before, the code node has no project id here, and the content on the node is
  // what counts as current.
  const filePath = 'extracted-1.ts';
  const reference = `**[Code extracted -> ${filePath} (20 lines)]**`;
  const movedCode = [{ reference, block: '```ts\nsail()\n```' }];
  // Builds fresh nodes for each content, so the two reads below share no state.
  const nodes = (content: string) => [
    node('answer', 'claudeResponse', { content: `Here: ${reference}`, movedCode }),
    node('code', 'codeFile', { filePath, content }, 600),
    node('next', 'claudeInput', {}, 0, 100),
  ];
  const edges = [...join('answer', 'next'), ...join('answer', 'code')];
  const read = async (content: string) => JSON.stringify(await send(nodes(content), edges));
  // The node's text differs from the stored block by a final line break alone. That is no change:
  // the block returns to its place in the sentence, without a remark.
  expect(await read('sail()\n')).toContain('Here: ```ts\\nsail()');
  const changed = await read('row()');
  expect(changed).toContain('It now reads:]\\n```ts\\nrow()');
  // The old code must be gone altogether, or the model would see two versions and might go on from
  // the wrong one.
  expect(changed).not.toContain('sail()');
});
