import { expect, test } from 'vitest';
import { buildInspectionRequest } from './payload-inspection.js';
import { injectProviderIdentity } from './provider-identity.js';
import { buildRecallGuidance } from './recall-guidance.js';
import { buildSystemAnchor } from './system-anchor.js';
import { buildToolResultContinuation } from './tool-result-continuation.js';

test('the date anchor stays the same for an hour', () => {
  const early = buildSystemAnchor([], new Date(2026, 11, 24, 21, 0));
  expect(early).toMatch(/^Current date and time: Thursday, December 24, 2026 at 9\sPM \S+ \(precise/);
  expect(buildSystemAnchor([], new Date(2026, 11, 24, 21, 59))).toBe(early);
});

test('a tool that only confirms is answered with what the model wrote', () => {
  const note = (text: string) => buildToolResultContinuation('write-self-note', { text }, { ok: true });
  expect(note('Hm')).toBe(
    'Your write-self-note call:\n{"text":"Hm"}\n\nResult: {"ok":true}\n\nContinue your response.',
  );
  // 8000 letters, less the 9 in front of the text.
  expect(note('x'.repeat(9000))).toContain(`:\n{"text":"${'x'.repeat(7991)}\n\nResult: {"ok":true}`);
  // Half an emoji would make a provider refuse the request.
  expect(note(`${'x'.repeat(7990)}🌍`)).toContain(`x\n\nResult`);
  expect(buildToolResultContinuation('memory-search', { query: 'tea' }, [1])).toBe(
    'Tool "memory-search" completed with result: [1]\n\nPlease provide a helpful response explaining what was accomplished.',
  );
});

const IDENTITY =
  'You are Grok (grok-3), built by xAI. Speak and act as yourself; do not claim to be any other model.';
const user = { role: 'user', content: 'Hi' };
const system = (content: unknown) => ({ role: 'system', content });

test.each([
  ['xai', 'grok-3', [user], [system(IDENTITY), user]],
  ['xai', 'grok-3', [user, system('A'), system('B')], [user, system(`${IDENTITY}\n\nA`), system('B')]],
  ['xai', 'grok-3', [system('')], [system(IDENTITY)]],
  [
    'xai',
    'grok-3',
    [system([{ type: 'text', text: 'A' }])],
    [
      system([
        { type: 'text', text: IDENTITY },
        { type: 'text', text: 'A' },
      ]),
    ],
  ],
  ['local', 'kestrel.gguf', [user], [user]],
  ['xai', '', [user], [user]],
])('%s "%s" is told its own name once', (provider, model, messages, expected) => {
  const before = structuredClone(messages);
  expect(injectProviderIdentity(messages, provider, model)).toEqual(expected);
  expect(messages).toEqual(before);
});

test('no prompt sends a model to a tool that it does not have', () => {
  const write = (names: string[]) => {
    const offeredTools = names.map((name) => ({ name }));
    const guidance = buildRecallGuidance({ surface: 'canvas', toolsAvailable: true, offeredTools });
    return `${buildSystemAnchor(offeredTools)}${guidance}`;
  };
  const tools = ['kestrelbay_help_search', 'search_self_memory'];
  for (const tool of tools) {
    expect(write(tools)).toContain(tool);
    expect(write([])).not.toContain(tool);
  }
});

test('each surface is told of its own recall tools, and of none while there are none', () => {
  const offeredTools: [] = [];
  const canvas = buildRecallGuidance({ surface: 'canvas', toolsAvailable: true, offeredTools });
  const tools = { globalChats: 'search_global_chats' };
  const overlay = buildRecallGuidance({ surface: 'global', toolsAvailable: true, offeredTools, tools });
  expect(canvas).toContain('memory-search');
  expect(canvas).not.toContain('search_global_chats');
  expect(overlay).toContain('search_global_chats');
  const withheld = buildRecallGuidance({ surface: 'canvas', toolsAvailable: false, offeredTools });
  expect(withheld).not.toContain('memory-search');
});

test('the payload inspector shows every form of tools and messages', () => {
  const tools = [{ name: 'a' }, { type: 'function', function: { name: 'b' } }, {}];
  const messages = [
    { role: 'user', content: 'x'.repeat(1000) },
    { role: 'user', content: [{}, {}, {}] },
    { role: 'model', parts: [] },
  ];
  const call = { provider: 'openai', model: 'gpt-5.5', route: '/gpt-chat' };
  expect(buildInspectionRequest({ ...call, tools, messages, streaming: true, rawBody: { a: 1 } }, 0)).toEqual(
    {
      ...call,
      timestamp: '1970-01-01T00:00:00.000Z',
      streaming: true,
      toolCount: 3,
      toolNames: ['a', 'b', 'unknown'],
      messagesCount: 3,
      messages: [
        { role: 'user', contentPreview: 'x'.repeat(200), contentLength: 1000 },
        { role: 'user', contentPreview: '[3 parts]', contentLength: null },
        { role: 'model', contentPreview: '[object]', contentLength: null },
      ],
      toolMode: 'prefer',
      rawBody: { a: 1 },
    },
  );
  expect(buildInspectionRequest(call)).toMatchObject({ toolCount: 0, messages: [], rawBody: null });
});
