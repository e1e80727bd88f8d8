import { beforeEach, expect, test } from 'vitest';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { CHOSEN_MODELS, startChatServer } from '../chat-test-server.js';

const STORY = 'Once upon a time there was a harbour. '.repeat(20).trim();

let ran = 0;
let toolEnds: Promise<unknown> | undefined;
const { provider, settings, savedTurns, usageRecords, stream, request } = await startChatServer({
  'memory-search': async () => {
    ran++;
    await toolEnds;
    return { results: [] };
  },
});
const search = { tool: 'memory-search', arguments: { query: 'harbour' } };

beforeEach(() => {
  Object.assign(settings, CHOSEN_MODELS, { preferredModel: 'claude-sonnet-5' });
  provider.reset();
  ran = 0;
  toolEnds = undefined;
  for (const list of [savedTurns, usageRecords]) list.length = 0;
});

const ROUTES = [
  '/claude-chat/stream',
  '/gpt-chat/stream',
  '/grok-chat/stream',
  '/gemini-chat/stream',
  '/chat/stream',
];

const ask = (path: string, body: JsonRecord = {}, init?: RequestInit) =>
  stream(
    path,
    { messages: [{ role: 'user', content: 'A story' }], toolMode: 'force', wantsPieces: true, ...body },
    init,
  );
const joined = (events: JsonRecord[], type: string) =>
  events.flatMap((event) => (event.type === type ? [event.text] : [])).join('');

test.each(ROUTES)('%s gives the words as they come, and the whole text all the same', async (path) => {
  const replies = () => {
    provider.reply(['\n\n', 'Let me look.', search]);
    provider.reply([STORY]);
  };
  replies();
  const events = await ask(path);
  replies();
  const plain = await ask(path, { wantsPieces: undefined });

  const pieces = events.filter(({ type }) => type === 'text-piece');
  expect(pieces.length).toBeGreaterThan(20);
  expect(joined(events, 'text-piece')).toBe(joined(events, 'assistantText'));
  // biome-ignore lint/suspicious/noExplicitAny: as `stream` gives them
  const typesOf = (list: any[]) => list.map(({ type, text }) => [type, text?.trim()]);
  expect(typesOf(events.filter(({ type }) => type !== 'text-piece'))).toEqual(typesOf(plain));
});

test('what will be thrown away is not shown either', async () => {
  provider.reply('I know that by heart.');
  provider.reply(STORY);
  const events = await ask('/gemini-chat/stream', { toolMode: 'prefer' });
  expect(joined(events, 'text-piece')).toBe(STORY);

  // Nor does the user wait for all of it, where it is long.
  provider.reply(STORY, { pauseMs: 10 });
  provider.reply('A short one.');
  const more = await ask('/gemini-chat/stream', { toolMode: 'prefer' });
  expect(joined(more, 'text-piece')).toBe('A short one.');
  expect(provider.requests.map(({ cancelled }) => cancelled)).toEqual([false, false, true, false]);
  expect(JSON.stringify(provider.requests.at(-1)!.body)).toContain('If a tool would help');
});

test.each(ROUTES)('%s keeps what came of an answer that broke off', async (path) => {
  provider.reply(STORY, { cutOff: true });
  // Not every script has spaces.
  const events = await ask(path, {
    messages: [{ role: 'user', content: '港の物語を聞かせて。'.repeat(800) }],
  });
  const came = joined(events, 'text-piece');
  expect(came.length).toBeGreaterThan(20);
  expect(STORY.startsWith(came)).toBe(true);
  expect(joined(events, 'assistantText')).toBe(came);
  expect(events.find(({ type }) => type === 'error').error).toMatch(/^Connection error/);
  expect(savedTurns).toMatchObject([{ assistantMessage: came, isBrokenOff: true }]);
  expect(usageRecords).toMatchObject([{ usage: { outputTokens: expect.any(Number) } }]);
  expect(recordOf(usageRecords[0]?.usage).inputTokens).toBeGreaterThan(2000);
});

/** Has the tool end when it is told to. */
function holdTool(): () => void {
  let endTool = () => {};
  toolEnds = new Promise<void>((resolve) => {
    endTool = resolve;
  });
  return endTool;
}

test.each([
  ['/claude-chat', 'anthropic'],
  ['/gpt-chat', 'openai'],
  ['/grok-chat', 'xai'],
  ['/gemini-chat', 'google'],
])(
  'at a table, what was read of an answer of %s stays when it breaks off behind a tool',
  async (path, to) => {
    provider.reply(['Let me look.', search], { to });
    provider.reply(STORY, { to, cutOff: true });
    const { reply } = (await ask(path, { toolMode: 'prefer' })).at(-1);
    const { processedTurns: turns, error } = reply;
    expect(turns.map(({ type }: JsonRecord) => type)).toEqual(['assistantText', 'toolCall', 'assistantText']);
    expect(turns[2].content).toMatch(/^Once upon a time/);
    expect(error).toContain('Connection error');

    // Where the reader leaves while a tool runs, nothing stands for the answer that never came.
    provider.reply(['Let me look.', search], { to });
    const endTool = holdTool();
    const reader = new AbortController();
    const left = ask(path, { toolMode: 'prefer' }, { signal: reader.signal }).catch(() => {});
    await expect.poll(() => ran).toBe(2);
    reader.abort();
    await left;
    endTool();
    await expect.poll(() => savedTurns[1]).toMatchObject({ isStopped: true });
    expect(savedTurns[1]?.assistantMessage).toMatch(/^Let me look\.(?!.*(?:executed|status=))/s);
  },
);

test('a turn of Lumora goes on without its window, which reads the rest when it is back', async () => {
  provider.reply(['Let me look.', search]);
  provider.reply(STORY);
  const endTool = holdTool();
  const window = new AbortController();
  const left = ask('/chat/stream', { turnId: 'reloaded' }, { signal: window.signal }).catch(() => {});
  await expect.poll(() => ran).toBe(1);
  window.abort();
  await left;
  const rest = stream('/chat/answers', { turnId: 'reloaded' });
  endTool();
  expect((await rest).at(-1)).toEqual({ type: 'done', result: { text: STORY } });
});

const stop = (turnId: string) =>
  request('/chat/answers/stop', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ turnId }),
  });

test.each(ROUTES)('%s, stopped, keeps what came and begins nothing more', async (path) => {
  provider.reply([STORY, search], { pauseMs: 10 });
  const turnId = `while-writing-${path}`;
  const answer = ask(path, { turnId });
  await expect.poll(() => provider.requests).toHaveLength(1);
  await new Promise((resolve) => setTimeout(resolve, 300));
  await stop(turnId);
  const came = joined(await answer, 'assistantText');
  expect([came.length > 10, came.length < STORY.length]).toEqual([true, true]);
  await expect.poll(() => savedTurns).toMatchObject([{ assistantMessage: came, isStopped: true }]);
  await expect.poll(() => provider.requests.map(({ cancelled }) => cancelled)).toEqual([true]);
  expect(ran).toBe(0);

  // While a tool runs: that one ends, the other does not begin, and the model is not asked again.
  provider.reply(['Let me look.', search, { ...search, arguments: { query: 'sea' } }]);
  const endTool = holdTool();
  const second = ask(path, { turnId: `${turnId}-tool` });
  await expect.poll(() => ran).toBe(1);
  await stop(`${turnId}-tool`);
  endTool();
  await second;
  expect([provider.requests.length, ran]).toEqual([2, 1]);
});

test('the thoughts of an answer that was stopped before its first word are booked', async () => {
  provider.reply([{ thinking: 'Hm. '.repeat(999) }, STORY], { pauseMs: 10 });
  const answer = ask('/claude-chat/stream', { turnId: 'thinking' });
  await expect.poll(() => provider.requests).toHaveLength(1);
  await new Promise((resolve) => setTimeout(resolve, 300));
  await stop('thinking');
  expect(joined(await answer, 'assistantText')).toBe('');
  expect(usageRecords).toMatchObject([
    { model: 'claude-sonnet-5', usage: { inputTokens: expect.any(Number) } },
  ]);
});

test('a window that comes in the middle reads what has come so far, and the rest', async () => {
  provider.reply(STORY, { pauseMs: 5 });
  const answer = ask('/claude-chat/stream', { turnId: 'middle' });
  await new Promise((resolve) => setTimeout(resolve, 200));
  const later = await stream('/chat/answers', { turnId: 'middle' });
  const whole = await answer;
  expect(joined(later, 'text-piece')).toBe(STORY);
  expect(later.length).toBeLessThan(whole.length);
  expect(later.at(-1)).toEqual(whole.at(-1));
  // Afterwards the pieces are nobody's concern.
  expect(joined(await stream('/chat/answers', { turnId: 'middle' }), 'text-piece')).toBe('');
});
