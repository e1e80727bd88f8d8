import { expect, test } from 'vitest';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { CUT_OFF } from './stream-notices.js';
import { createStreamSubmitters } from './stream-submitters.js';
import { json, stream, write } from './test-chat-server.js';
import {
  done,
  finished,
  INPUT,
  isColumn,
  openConversation,
  prepareConversations,
  type Submitters,
  said,
  started,
  until,
  wrote,
} from './test-conversation.js';

const { requests, answers, bodyOf, stored } = await prepareConversations();

test('a turn grows as one column: tools alone or in groups, texts, and the next input node', async () => {
  answers.set(
    '/api/gpt-chat/stream',
    stream(
      { type: 'start', provider: 'openai', model: 'gpt-5' },
      started('t1', 'write_file_content'),
      started('t1', 'write_file_content'),
      finished('t1', 'write_file_content', { size: 9 }),
      ...['t2', 't3', 't4'].map((id) => started(id, 'fs-read')),
      finished('t3', 'fs-read', 'lost', 'error'),
      finished('t2', 'fs-read'),
      finished('never-started', 'render_svg', { success: true, svg: '<svg/>', title: 'Map' }),
      {
        type: 'search-summary',
        tool: 'memory-search',
        count: 1,
        scope: 'this_project',
        filters: {},
        mode: '',
      },
      said('A first thought.'),
      finished('t4', 'fs-read'),
      started('t6', 'fs-read'),
      finished('t6', 'fs-read'),
      {
        type: 'usage',
        provider: 'openai',
        model: 'gpt-5',
        inputTokens: 900,
        outputTokens: 80,
        cacheReadTokens: 0,
        cacheCreationTokens: 0,
        timestamp: '2026-03-14T09:00:00Z',
      },
      started('t5', 'generate_image'),
      finished('t5', 'generate_image', { success: true, filePath: 'images/a.png', model: 'm' }),
      said('All done.'),
      done('All done.'),
    ),
  );
  const { canvas, toasts, send } = openConversation();
  const nodes = await send('submitGPTStream', 'x'.repeat(600));

  expect(nodes).toMatchObject([
    {
      data: { interactionState: 'sent', label: 'Sent to GPT ✓', actualInputTokens: 900 },
    },
    {
      id: expect.stringMatching(/^tool_turn_in_gpt_s_.{4}_t1$/),
      type: 'toolCall',
      data: { label: 'Tool: write_file_content', status: 'success', toolResult: { size: 9 } },
    },
    {
      type: 'toolCallGroup',
      data: {
        label: 'Tools (3)',
        successCount: 2,
        errorCount: 1,
        streamActive: false,
        toolCalls: [{ status: 'success' }, { status: 'error', toolResult: 'lost' }, { status: 'success' }],
      },
    },
    { type: 'svgDisplay', data: { label: 'Map', projectId: 'test-project' } },
    {
      id: expect.stringMatching(/^turn_in_gpt_s_.{4}_t1$/),
      type: 'gptResponse',
      data: {
        label: 'GPT:',
        content: 'A first thought.',
        segments: [{ type: 'assistantText', content: 'A first thought.' }],
        streamStatus: 'complete',
        actualOutputTokens: 80,
      },
    },
    // What runs after a text is no part of the group before it.
    { type: 'toolCallGroup', data: { label: 'Tools', toolCalls: [{ status: 'success' }] } },
    { type: 'toolCall', data: { status: 'complete', filePath: 'images/a.png', model: 'm' } },
    { type: 'gptResponse', data: { content: 'All done.', streamStatus: 'complete' } },
    {
      type: 'gptInput',
      ...INPUT_NODE_SIZE,
      data: { label: 'Your turn...', threadId: 'thread-1', interactionState: 'ready' },
    },
  ]);
  expect(isColumn(nodes)).toBe(true);
  expect(canvas.getEdges().map(({ source, target }) => [source, target])).toEqual(
    nodes.slice(1).map(({ id }, index) => [nodes[index]!.id, id]),
  );
  expect(toasts).toEqual(['Search 1 result (this project)']);
  expect(stored.get('kestrelbay-first-conversation-done')).toBe('true');

  const place = { projectId: 'test-project', graphId: 'test-graph' };
  expect(requests.map(({ path }) => path)).toEqual([
    '/api/transcripts/ensure-from-graph',
    '/api/gpt-chat/stream',
    '/api/transcripts/append',
  ]);
  expect(bodyOf('/api/transcripts/ensure-from-graph')).toEqual(place);
  expect(bodyOf('/api/gpt-chat/stream')).toEqual({
    // Once, although the input node holds the message by now.
    messages: [{ role: 'user', content: expect.stringMatching(/^\[[\d: -]{16}\] x{600}$/) }],
    message: 'x'.repeat(600),
    currentGraphId: 'test-graph',
    currentProjectId: 'test-project',
    threadId: 'thread-1',
    turnId: expect.any(String),
    heldTurns: [],
    wantsPieces: true,
    toolMode: 'prefer',
  });
  expect(bodyOf('/api/transcripts/append')).toMatchObject({
    ...place,
    lines: [
      { speaker: 'user', text: 'x'.repeat(600) },
      { speaker: 'assistant', model: 'gpt', provider: 'openai', text: 'All done.' },
    ],
  });
});

test.each<[keyof Submitters, string, string, string, string, string]>([
  ['submitGPT', 'gpt', 'GPT:', 'Sent to GPT ✓', '#3b82f6', 'thread-'],
  ['submitGrokStream', 'grok', 'Grok:', 'Sent to Grok', '#ea580c', 'thread-grok-'],
  ['submitClaudeStream', 'claude', 'Claude:', 'Sent to Claude ✓', '#16a34a', 'thread-'],
  ['submitGeminiStream', 'gemini', 'Gemini:', 'Sent to Gemini ✓', '#dc2626', 'thread-'],
  ['submitLocalChatStream', 'local', 'Local:', 'Sent to Local ✓', '#fbbf24', 'thread-'],
])(
  '%s: an orchestrator asks, and the conversation goes on in the looks of the provider',
  async (action, tag, label, sentLabel, stroke, threadPrefix) => {
    const path = `/api/${tag}-chat/stream`;
    answers.set(path, stream(said('Hi.'), done('Hi.')));
    const { canvas, send } = openConversation({
      nodes: [{ ...INPUT, type: 'orchestratorInput', data: { userMessage: 'Hello', sentFrom: 'before' } }],
    });
    const type = tag === 'local' ? 'localChat' : tag;
    expect(await send(action)).toMatchObject([
      { data: { interactionState: 'sent', label: sentLabel } },
      { type: `${type}Response`, data: { label, content: 'Hi.', streamStatus: 'complete' } },
      {
        type: `${type}Input`,
        data: { threadId: expect.stringMatching(new RegExp(`^${threadPrefix}[\\w-]{8}$`)) },
      },
    ]);
    expect(canvas.getEdges()).toMatchObject([{ style: { stroke } }, { style: { stroke } }]);
    expect(bodyOf(path)).toMatchObject({ currentGraphId: 'test-graph', currentProjectId: 'test-project' });
    // The memory must not take the assistant's words for the user's, and keeps them as private as where they come from.
    expect(requests.find((request) => request.path === path)!.author).toBe('lumora-orchestrator');
    const turnTag = `turn:${requests.find((request) => request.path === path)!.body.turnId}`;
    expect(bodyOf('/api/transcripts/append').lines).toMatchObject([
      { speaker: 'user', extraTags: ['actor:lumora-orchestrator', turnTag, 'sent-on:before'] },
      { speaker: 'assistant', extraTags: [turnTag] },
    ]);
  },
);

test('long code leaves the answer for a file of its own; the thoughts before it stay', async () => {
  const code = 'x\n'.repeat(25);
  answers.set('/api/fs/list', json({ items: ['extracted-1.ts (File, 3 bytes, Modified: now)'] }));
  answers.set(
    '/api/claude-chat/stream',
    stream({ type: 'thinking', text: 'Hm.' }, said(`See:\n\`\`\`ts\n${code}\`\`\``), done('')),
  );
  // The answer travels on by itself, so no further input node is wanted.
  const forwarded = { id: 'e', source: 'in', target: 'after', data: { autoForward: true } };
  const { send } = openConversation({ nodes: [INPUT, { ...INPUT, id: 'after' }], edges: [forwarded] });
  const [, , ...added] = await send('submitClaudeStream');
  const content = 'See:\n**[Code extracted -> extracted-1-2.ts (26 lines)]**';
  expect(added).toMatchObject([
    {
      type: 'claudeResponse',
      data: {
        content,
        segments: [
          { type: 'thought', content: 'Hm.' },
          { type: 'assistantText', content },
        ],
      },
    },
    { type: 'codeFile', data: { content: code } },
  ]);
  await until(() => bodyOf('/api/fs/write'));
  expect(bodyOf('/api/fs/write')).toEqual({
    filePath: 'extracted-1-2.ts',
    projectId: 'test-project',
    content: code,
  });

  const { canvas, submit, untilTurnsEnd } = openConversation();
  submit('submitClaudeStream');
  await untilTurnsEnd();
  submit(
    'submitClaudeStream',
    'Why line 3?',
    canvas.getNodes().find(({ type }) => type === 'claudeInput')!.id,
  );
  await untilTurnsEnd();
  expect(JSON.stringify(requests.findLast(({ path }) => path === '/api/claude-chat/stream'))).toContain(
    JSON.stringify(code).slice(1, -1),
  );

  stored.set('codeExtractionEnabled', 'false');
  expect((await openConversation().send('submitClaudeStream'))[1]!.data.content).toContain(code);
});

test('a text grows while it is written, and ends as the whole that the model has said', async () => {
  const { canvas, send } = openConversation();
  const answer = () => canvas.getNodes().find(({ type }) => type === 'claudeResponse')?.data;
  let half: unknown;
  answers.set('/api/claude-chat/stream', async (reply) => {
    write(reply, wrote('Let '), wrote('me '), wrote('look'));
    await until(() => answer()?.content === 'Let me look');
    half = answer()!.segments;
    write(reply, { type: 'thinking', text: 'Hm.' }, said('Let me look.'), started('t', 'fs-read'));
    write(reply, finished('t', 'fs-read'), wrote('It is '), wrote('there.'), said('It is there.'));
    write(reply, done('It is there.'));
    reply.end();
  });
  const nodes = await send('submitClaudeStream');
  expect(half).toEqual([{ type: 'assistantText', content: 'Let me look', isGrowing: true }]);
  expect(nodes.map(({ data }) => data.segments)).toEqual([
    undefined,
    [
      { type: 'thought', content: 'Hm.' },
      { type: 'assistantText', content: 'Let me look.' },
    ],
    undefined,
    [{ type: 'assistantText', content: 'It is there.' }],
    undefined,
  ]);
});

test('all that was said in a turn names the model that has answered, not the one that was asked', async () => {
  const model = 'gpt-5.2';
  answers.set(
    '/api/gpt-chat/stream',
    stream(
      { type: 'start', provider: 'openai', model: 'gpt-5.4' },
      ...[said('Let me look.'), started('t', 'fs-read'), finished('t', 'fs-read'), said('It is there.')],
      { type: 'done', result: { text: 'It is there.', model } },
    ),
  );
  const nodes = await openConversation().send('submitGPTStream');
  const texts = nodes.filter(({ type }) => type === 'gptResponse');
  expect(texts.map(({ data }) => data.model)).toEqual([model, model]);
});

test('a turn without any text ends with an empty answer of Grok, and with none of GPT', async () => {
  const tools = stream(started('t', 'fs-read'), finished('t', 'fs-read'), done(''));
  answers.set('/api/grok-chat/stream', tools);
  answers.set('/api/gpt-chat/stream', tools);
  const typesOf = (nodes: CanvasNode[]) => nodes.map(({ type }) => type);
  const grok = await openConversation().send('submitGrokStream');
  expect(typesOf(grok)).toEqual(['gptInput', 'toolCallGroup', 'grokResponse', 'grokInput']);
  expect(grok[2]).toMatchObject({ id: expect.stringMatching(/_tf$/), data: { streamStatus: 'complete' } });
  expect(typesOf(await openConversation().send('submitGPTStream'))).toEqual([
    'gptInput',
    'toolCallGroup',
    'gptInput',
  ]);
});

test('a local model answers in pieces that make one node', async () => {
  const events: ChatStreamEvent[] = [
    { type: 'ocr-status', used: true, blocks: 1, confidence: 0 },
    said('One, '),
    started('t', 'fs-read'),
    ...Array.from({ length: 200 }, () => said('two ')),
    { type: 'done' },
  ];
  answers.set('/api/local-chat/stream', stream(...events));
  const { toasts, send } = openConversation();
  const nodes = await send('submitLocalChatStream');
  const content = `One, ${'two '.repeat(200)}`;
  expect(nodes).toMatchObject([
    { data: { label: 'Sent to Local ✓' } },
    {
      type: 'localChatResponse',
      data: {
        content,
        segments: [{ type: 'assistantText', content }],
        logs: events.map((event) => `${JSON.stringify(event)}\n`).join(''),
      },
    },
    {
      type: 'toolCallGroup',
      data: {
        toolCalls: [{ status: 'unknown', toolResult: '(result delivered to model; event not captured)' }],
      },
    },
    { type: 'localChatInput', data: { label: 'Local Chat', model: 'tiny.gguf' } },
  ]);
  expect(toasts).toEqual(['Read text from image via on-device OCR — model read the text, not the image.']);
  expect(requests.map(({ path }) => path)).toEqual(['/api/local-chat/stream', '/api/transcripts/append']);
  expect(bodyOf('/api/local-chat/stream')).toMatchObject({ model: 'tiny.gguf' });
  expect(bodyOf('/api/local-chat/stream')).not.toHaveProperty('toolMode');
});

test.each<[string, ChatStreamEvent[], NodeData, string[]]>([
  [
    'a refusal',
    [{ type: 'assistantText', text: 'The model declined.', notice: true }, done('')],
    { content: '', notice: 'The model declined.' },
    ['user'],
  ],
  [
    'the missing end of an answer',
    [said('Half'), { type: 'done', result: { text: 'Half', truncated: true } }],
    { content: 'Half', notice: CUT_OFF },
    ['user', 'assistant'],
  ],
])('%s is told to the user, and not as words of the model', async (_case, events, shown, speakers) => {
  answers.set('/api/claude-chat/stream', stream(...events));
  const [, answer, next] = await openConversation().send('submitClaudeStream');
  expect(answer!.data).toMatchObject(shown);
  expect(next!.type).toBe('claudeInput');
  const { lines } = bodyOf('/api/transcripts/append');
  expect(lines.map(({ speaker }: { speaker: string }) => speaker)).toEqual(speakers);
});

test('the ids of input nodes do not grow with the conversation', async () => {
  answers.set('/api/gpt-chat/stream', stream(said('Hi.'), done('Hi.')));
  const id = `input_${'x'.repeat(60)}`;
  const { canvas, submit, untilTurnsEnd } = openConversation({ nodes: [{ ...INPUT, id }] });
  submit('submitGPTStream', 'Hello', id);
  await untilTurnsEnd();
  expect(canvas.getNodes().at(-1)!.id).toMatch(/^input_.{13}$/);
});

test('without a local model nothing is sent', async () => {
  const { canvas, toasts } = openConversation({
    nodes: [{ ...INPUT, data: { interactionState: 'processing' } }],
  });
  createStreamSubmitters(canvas).submitLocalChatStream('Hello', 'in');
  expect(toasts).toEqual(['Select a local model first.']);
  expect(canvas.getNodes()).toMatchObject([{ data: { interactionState: 'ready' } }]);
  expect(requests).toEqual([]);
});
