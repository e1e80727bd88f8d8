import { beforeEach, expect, test } from 'vitest';
import type { PayloadInspection } from '#shared/chat/payload-inspection.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { SYNTHESIS_NOTE } from '../../../utils/models/tool-loop/tool-loop-notices.js';
import { startChatServer } from '../chat-test-server.js';

const PNG = { type: 'image', source: { type: 'base64', media_type: 'image/png', data: 'iVBORw0KGgo=' } };
const PROFILE = { kestrelbAY_profile: { core_profile: { name: 'Ada' } } };

const ran: string[] = [];
let profile: unknown = null;
let contextOfTools: unknown;

const inspection: PayloadInspection = { memory: null, request: null, timestamp: null };
const tools: Parameters<typeof startChatServer>[0] = {
  'memory-search': (args, context) => {
    ran.push('memory-search');
    contextOfTools = context;
    return { found: args };
  },
  write_file_content: () => {
    ran.push('write_file_content');
    return { success: true };
  },
  'fs-read': () => ({ error: 'No such file' }),
  'fetch-notebook-image': () =>
    Object.defineProperty({ sizeBytes: 8 }, '_imageForClaude', { value: PNG, enumerable: false }),
  'profile-get': () => ({ profile }),
  'profile-questions': () => ({ questions: [] }),
  broken: () => undefined,
};
const chat = await startChatServer(tools, { lastPayloadInspection: inspection });
const { provider, settings, savedTurns } = chat;
const defaults = { ...settings };

beforeEach(() => {
  Object.assign(settings, defaults, { preferredModel: 'claude-sonnet-5' });
  provider.reset();
  for (const list of [ran, savedTurns]) list.length = 0;
});

const user = (content: unknown) => ({ role: 'user', content });
async function ask(body: JsonRecord = {}) {
  const { status, body: reply } = await chat.post('/chat', { messages: [user('What now?')], ...body });
  expect(status).toBe(200);
  return reply;
}
const systemOf = (index = -1) => String(provider.requests.at(index)?.body.system);
const messagesOf = (index = -1) => provider.requests.at(index)?.body.messages as JsonRecord[];

test('a request without a list of messages is refused', async () => {
  const refusal = { status: 400, body: { error: 'messages array required' } };
  expect(await chat.post('/chat', { messages: 'Hi' })).toEqual(refusal);
  expect(await chat.post('/chat')).toEqual(refusal);
});

test.each([
  [
    'Right away.\n🤔 **THOUGHT**: Two steps.\n📝 **SUMMARY**: Both done.',
    ['assistantText', 'Right away.', 'thought', 'Two steps.', 'assistantText', 'Both done.'],
  ],
  ['🛠️**action** Look it up **Planning**: later', ['action', 'Look it up', 'thought', 'later']],
  ['It works. **Result**: 42', ['assistantText', 'It works.', 'assistantText', '42']],
  [
    'A **THOUGHT**, an **ACTION** and a **SUMMARY**',
    ['assistantText', 'A **THOUGHT**, an **ACTION** and a **SUMMARY**'],
  ],
  ['**CONCLUSION**:', ['assistantText', '**CONCLUSION**:']],
  ['{"text":"So. **Conclusion** Yes."}', ['assistantText', '{"text":"So.', 'assistantText', 'Yes."}']],
  [' \n', ['assistantText', '']],
])('the answer %j is shown in pieces, and given whole', async (answer, pieces) => {
  provider.reply([answer]);
  const reply = await ask();
  expect(reply.processedTurns.flatMap(({ type, content }: JsonRecord) => [type, content])).toEqual(pieces);
  expect(reply.fullText).toBe(answer);
});

test('a finished turn is remembered, without thoughts', async () => {
  provider.reply('Yes.\n🤔 **THOUGHT**: Hm.\n📝 **SUMMARY**: Done.');
  await ask({ currentProjectId: 'p1', currentGraphId: 'g1' });
  expect(savedTurns).toEqual([
    {
      userMessage: 'What now?',
      assistantMessage: 'Yes.\nDone.',
      provider: 'anthropic',
      model: 'claude-sonnet-5',
      projectId: 'p1',
      currentGraphId: 'g1',
      actor: undefined,
    },
  ]);
});

test('a model that says nothing gives an empty reply', async () => {
  provider.reply([]);
  expect(await ask()).toMatchObject({ processedTurns: [], fullText: '', context: { totalContextBlocks: 0 } });
});

test('a call made twice is not run twice, and a model that goes in circles has to answer', async () => {
  const search = { tool: 'memory-search', arguments: { query: 'trip' } };
  const write = { tool: 'write_file_content', arguments: { path: 'a' } };
  for (const call of [search, write, write, write, search]) provider.reply([call]);
  const { processedTurns } = await ask({ currentProjectId: 'p1' });

  expect(ran).toEqual(['memory-search', 'write_file_content']);
  expect(contextOfTools).toMatchObject({ currentProjectId: 'p1' });
  const refused = { blocked: true, action: 'block', reason: expect.any(String), matchedPrior: 'turn_2' };
  expect(processedTurns.map(({ status, result }: JsonRecord) => [status, result])).toEqual([
    ['success', { found: { query: 'trip' } }],
    ['success', { success: true }],
    ['blocked', refused],
    ['blocked', refused],
    [undefined, undefined],
  ]);
  expect(processedTurns.at(-1).content).toMatch(/^I could not make further progress with tool calls/);
  expect(messagesOf().at(-2)?.content).toContain('It was NOT run again');
  expect(messagesOf().at(-1)).toEqual(user(SYNTHESIS_NOTE));
  expect(systemOf()).toBe(systemOf(0));
  expect(provider.requests.at(-1)?.body.tool_choice).toEqual({ type: 'none' });
});

test('a repeated search is answered from the first one', async () => {
  const search = { tool: 'memory-search', arguments: { query: 'trip' } };
  provider.reply([search]);
  provider.reply([search]);
  const { processedTurns } = await ask();
  expect(processedTurns[1]).toMatchObject({
    status: 'blocked',
    result: { action: 'replay', matchedPrior: 'turn_1' },
  });
  expect(messagesOf().at(-1)?.content).toContain('{"found":{"query":"trip"}}');
  expect(ran).toHaveLength(1);
});

test.each(['claude-sonnet-5', 'gpt-4o', 'gpt-6-astra', 'grok-4.5'])(
  'a call of %s with unfinished arguments never reaches the tool',
  async (model) => {
    provider.reply([{ tool: 'write_file_content', arguments: '{"path":"a' }], { outOfTokens: true });
    const { processedTurns } = await ask({ model });
    expect(processedTurns[0]).toEqual({
      type: 'toolCall',
      name: 'write_file_content',
      arguments: {},
      result: {
        error: expect.stringMatching(/^Malformed JSON arguments: .+(: \{"path":"a|the middle of them)$/),
      },
      status: 'error',
    });
    expect(ran).toEqual([]);
    expect(JSON.stringify(provider.requests[1]?.body)).toContain('Re-issue the call with well-formed JSON');
  },
);

test('after a hundred rounds the user is asked whether to go on', async () => {
  for (let page = 1; page <= 101; page++) provider.reply([{ tool: 'memory-search', arguments: { page } }]);
  const { processedTurns, fullText, failed } = await ask();
  expect(ran).toHaveLength(100);
  expect(provider.requests).toHaveLength(100);
  expect(processedTurns).toHaveLength(101);
  expect(processedTurns.at(-1)).toEqual({
    type: 'continuePrompt',
    content:
      'Lumora has reached the maximum of 100 tool calls in this conversation. This helps prevent infinite loops while still allowing complex workflows.',
    details: { turnCount: 100, maxTurns: 100, reason: 'max_turns_reached' },
  });
  expect([fullText, failed]).toEqual(['', undefined]);
});

test('a failure keeps what was done before, names no key, and is not remembered', async () => {
  provider.reply([{ tool: 'fs-read', arguments: { path: 'a' } }]);
  provider.reply([{ tool: 'memory-search' }]);
  provider.fail(401, 'Incorrect API key provided: anthropic-secret.');
  const reply = await ask();
  expect(reply.processedTurns).toMatchObject([
    { name: 'fs-read', status: 'error', result: { error: 'No such file' } },
    { name: 'memory-search', status: 'success' },
    {
      type: 'assistantText',
      content: `I encountered an error: ${reply.error}\n\nPlease check your API key configuration in Settings.`,
    },
  ]);
  expect(reply).toMatchObject({
    failed: true,
    fullText: '',
    error: expect.stringContaining('provided: [key].'),
  });
  expect(savedTurns).toEqual([]);
});

test('a tool that gives no result at all ends the turn', async () => {
  provider.reply([{ tool: 'broken' }]);
  expect(await ask()).toMatchObject({ failed: true, error: 'The tool broken gave no result' });
});

test('a picture from the notebook is shown to Claude, and to nobody as text', async () => {
  for (const model of ['claude-sonnet-5', 'gpt-4o']) {
    provider.reply([{ tool: 'fetch-notebook-image' }]);
    expect((await ask({ model })).processedTurns[0].result).toEqual({ sizeBytes: 8 });
  }
  const text = expect.stringContaining('{"sizeBytes":8}');
  expect(messagesOf(1).at(-1)?.content).toEqual([{ type: 'text', text }, PNG]);
  expect(messagesOf(3).at(-1)?.content).toEqual(text);
});

test.each([
  ['profile-get', PROFILE, 'Ask the user: "Continue from existing profile or start over?"'],
  ['profile-get', null, 'Proceed to profile-questions.'],
  ['profile-questions', null, 'Ask ONE concise question at a time'],
])('after %s (%j) the interview stays on its course', async (tool, stored, note) => {
  profile = stored;
  provider.reply([{ tool }]);
  await ask();
  expect(messagesOf().at(-1)?.content).toMatch(/^\[system-note\] /);
  expect(messagesOf().at(-1)?.content).toContain(note);
});

test.each(['content-writing-draft', 'tweet-drafter'])(
  'what %s reads from strangers reaches no tool',
  async (feature) => {
    provider.reply(['Sure.', { tool: 'write_file_content' }]);
    const reply = await ask({
      feature,
      messages: [{ role: 'system', content: 'Write a draft.' }, user('Go')],
    });
    expect(reply.fullText).toBe('Sure.');
    expect(provider.requests[0]?.body).not.toHaveProperty('tools');
    expect(systemOf()).not.toContain('write_file_content');
    expect(systemOf()).toMatch(/Write a draft\.$/);
    expect(ran).toEqual([]);
  },
);

test('the prompt: who answers, recall, the work with tools, then the memories and instructions of the request', async () => {
  const messages = [
    { role: 'system', content: ' Memories \n' },
    user('Hi'),
    { role: 'system', content: 'Rhyme.' },
  ];
  await ask({ messages });
  await ask({ messages, skipLumoraIdentity: true });
  expect(systemOf(0)).toMatch(
    /^You are Lumora, an AI assistant running .*Recalling shared history.*## CRITICAL: Sequential Document.*\*\*TOOL USAGE GUIDELINES.*- fs-read: Does fs-read.*\*\*WORKSPACE AWARENESS.*\*\*FILE EDITING WORKFLOW.*\*\*MULTI-TURN RESPONSE SYSTEM\*\*:.*\n\nMemories\n\nRhyme\.$/s,
  );
  expect(systemOf(1)).toMatch(/^You are a helpful AI assistant\. .*precisely\.\n\n## CRITICAL: .*Rhyme\.$/s);
  expect(messagesOf()).toEqual([user('Hi')]);
});

test('the payload inspector shows the request', async () => {
  await ask();
  expect(inspection.request).toMatchObject({
    provider: 'lumora',
    model: 'claude-sonnet-5',
    route: '/chat',
    streaming: false,
    toolCount: 7,
    messages: [{ contentPreview: 'What now?' }],
  });
});
