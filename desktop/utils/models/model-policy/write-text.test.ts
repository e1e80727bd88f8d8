/*
 * Runs the text writer against a fake provider over the real provider clients, and checks which
 * model is asked, what is sent, and how answers and failures come back. One writer serves the
 * whole file; tests steer it by reassigning `settings` and `local` and by queueing replies on the
 * provider. They then look at the returned text, the provider's recorded requests, the local ids
 * in `asked` and the records in `usage`. All of these are reset before each test, so no test
 * depends on another.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { SettingsValues } from '../../../settings/settings.js';
import { startFakeProvider } from '../../../testing/fake-provider.js';
import type { LocalText } from '../local-models/local-inference-types.js';
import { NoTextError } from './no-text-error.js';
import { createTestWriter } from './test-writer.js';
import type { TextRequest } from './write-text.js';

/**
 * Awaited at the top level because the writer below needs the provider's base URLs when it is
 * created.
 */
const provider = await startFakeProvider();
afterAll(() => provider.stop());

const KEYS = { anthropicApiKey: 'a', openaiApiKey: 'o', xaiApiKey: 'x', googleApiKey: 'g' };
let settings: Partial<SettingsValues>;
/** What the local model writes, and which one was asked. */
let local: LocalText | null | Promise<null>;
let asked: string[];

const { writeText, usage } = createTestWriter({
  // A function, so that a test can replace `settings` and have the next call see it.
  getSettings: () => settings,
  baseUrls: provider.baseUrls,
  async tryRoutedLocal({ routed }) {
    asked.push(routed);
    // When `local` is a promise, this async function settles only when that promise does.
    return local;
  },
});
beforeEach(() => {
  provider.reset();
  // The constant is shared by all tests, so they assign a new object with their changes and do not
  // alter this one.
  settings = KEYS;
  local = null;
  asked = [];
  // Emptied in place, because the writer goes on pushing to this same array.
  usage.length = 0;
});

const CALL = { prompt: 'Sum it up', maxTokens: 200, feature: 'timeline-scan', route: '/api/timeline/scan' };
/**
 * A request that is passed in replaces the default as a whole: `write({ model })` carries no
 * function key. The cast is needed because the rows below mix both kinds of request.
 */
const write = (request: object = { functionKey: 'timeline' }) =>
  writeText({ ...CALL, ...request } as TextRequest);

const MODELS = [
  ['claude-sonnet-5', 'anthropic'],
  ['gpt-4o-mini', 'openai'],
  ['gpt-6-astra', 'openai'],
  ['grok-4.5', 'xai'],
  ['gemini-2.5-flash', 'google'],
] as const;

test.each(MODELS)(
  '%s: a whole, a cut and a refused text are told apart, and each is paid for',
  async (model, name) => {
    // The blanks around the text are there to show that it is trimmed.
    provider.reply(' Boats. ');
    expect(await write({ model })).toEqual({ text: 'Boats.', isTruncated: false, provider: name, model });
    provider.reply('Boats and', { outOfTokens: true });
    expect(await write({ model })).toMatchObject({ text: 'Boats and', isTruncated: true });
    // Cut off with no text at all is a failure, whereas a cut text above is returned and flagged.
    provider.reply([], { outOfTokens: true });
    await expect(write({ model })).rejects.toMatchObject({
      reason: 'cut-off',
      message: 'The model used up its output limit before it came to an answer.',
    });
    provider.refuse();
    await expect(write({ model })).rejects.toMatchObject({ reason: 'refused' });
    const record = { provider: name, model, feature: 'timeline-scan', route: '/api/timeline/scan' };
    // Four calls must give four records, including the two that threw, since their tokens were
    // used as well.
    expect(usage).toMatchObject([record, record, record, record]);
  },
);

test.each([true, false])('what is masked in chats (%s) is masked here', async (redactPII) => {
  settings = { ...KEYS, redactPII };
  await write({ functionKey: 'timeline', system: 'For ann@example.org', prompt: 'By bob@example.org' });
  const sent = JSON.stringify(provider.requests[0]?.body);
  // With masking on, both addresses must be gone and placeholders present; with masking off, the
  // reverse. The numbers 1 and 2 show that one count runs through system text and prompt.
  expect(sent.includes('example.org')).toBe(!redactPII);
  expect(sent.includes('For [EMAIL 1]') && sent.includes('By [EMAIL 2]')).toBe(redactPII);
});

const LOCAL_LANE = { modelLanes: { timeline: { active: 'local:small.gguf' } } };
test.each([
  ['a chosen local model', LOCAL_LANE, {}, 'local:small.gguf'],
  ['whichever local model is loaded', { useLocalProcessing: true }, {}, 'local:*'],
  [
    'a local model, though the caller prefers a cloud model',
    LOCAL_LANE,
    { cloudModel: 'o3' },
    'local:small.gguf',
  ],
])('a text for %s never goes to a provider', async (_case, changes, request, model) => {
  settings = { ...KEYS, ...changes };
  // A local text that broke off is still returned, with its flag, and is no reason to turn to the
  // cloud.
  const half = { text: 'Written at', isTruncated: true };
  local = half;
  const written = { ...half, provider: 'local', model };
  expect(await write({ functionKey: 'timeline', ...request })).toEqual(written);
  // Null stands for a local model that gave nothing. Every provider has a key here, so a fallback
  // would be possible and would show up in `provider.requests`.
  local = null;
  await expect(write({ functionKey: 'timeline', ...request })).rejects.toMatchObject({
    reason: 'local-model',
    message: expect.stringContaining('no cloud provider was asked instead'),
  });
  // One entry for the success and one for the failure, so the failed call was not repeated.
  expect(asked).toEqual([model, model]);
  expect(provider.requests).toEqual([]);
});

test.each([
  ['the one that the settings name', { processingModel: 'o3' }, { functionKey: 'distillation' }, 'o3'],
  [
    'one whose provider the user has a key for',
    { googleApiKey: '', openaiApiKey: '', xaiApiKey: '', anthropicModel: 'claude-sonnet-5' },
    { functionKey: 'distillation' },
    'claude-sonnet-5',
  ],
  [
    "the caller's own",
    { modelLanes: { distillation: { active: 'o3' } } },
    { functionKey: 'distillation', cloudModel: 'claude-haiku-4-5' },
    'claude-haiku-4-5',
  ],
  ['a very model, whatever the settings say', LOCAL_LANE, { model: 'grok-4.5' }, 'grok-4.5'],
])('the model is %s', async (_case, changes, request, model) => {
  settings = { ...KEYS, ...changes };
  await write(request);
  // Matching the whole array also proves that exactly one request was sent. The caller's
  // `cloudModel` wins over a cloud model in the lane, although it loses to a local one in the test
  // above.
  expect(provider.requests).toMatchObject([{ model }]);
});

test('a call that takes too long or is cancelled ends at the provider too', async () => {
  provider.hold('Late');
  await expect(write({ functionKey: 'timeline', timeoutMs: 50 })).rejects.toEqual(
    new NoTextError('timed-out', 'Generation timed out'),
  );
  // The caller's promise may reject before the provider notices the closed connection, hence the
  // polling.
  await vi.waitFor(() => expect(provider.requests[0]?.cancelled).toBe(true));

  provider.hold('Late');
  const stop = new AbortController();
  // Not awaited yet, so that the timer below can abort the call while it is running.
  const writing = write({ functionKey: 'timeline', signal: stop.signal });
  setTimeout(() => stop.abort(new Error('Stopped by the user')), 50);
  // The reason given to `abort` must come through, not the timeout error.
  await expect(writing).rejects.toThrow('Stopped by the user');
});

test('nobody waits for a local model whose text is no longer wanted', async () => {
  const stop = new AbortController();
  setTimeout(() => stop.abort(new Error('Stopped by the user')), 50);
  // This promise never settles, so only the signal can end the wait.
  local = new Promise(() => {});
  await expect(write({ model: 'local:*', signal: stop.signal })).rejects.toThrow('Stopped by the user');
});

test('without a key the user is told so', async () => {
  settings = {};
  await expect(write()).rejects.toMatchObject({
    reason: 'no-key',
    message: 'No configured LLM provider — set an API key in Settings',
  });
  // The missing key is noticed before anything is sent.
  expect(provider.requests).toEqual([]);
});

/** As the providers really answer, who agree on little. */
test.each<[string, string, number, object]>([
  [
    'no-credit',
    'claude-sonnet-5',
    400,
    {
      type: 'error',
      error: { type: 'invalid_request_error', message: 'Your credit balance is too low to access the API.' },
    },
  ],
  [
    'no-credit',
    'gpt-4o-mini',
    429,
    { error: { message: 'You exceeded your current quota.', code: 'insufficient_quota' } },
  ],
  ['no-credit', 'grok-4.5', 403, { error: 'Your team has used all available credits.' }],
  ['refused-key', 'grok-4.5', 400, { error: 'Incorrect API key provided: x***.' }],
  [
    'refused-key',
    'gemini-2.5-flash',
    400,
    { error: { code: 400, message: 'API key not valid.', status: 'INVALID_ARGUMENT' } },
  ],
  [
    'rate-limit',
    'gemini-2.5-flash',
    429,
    { error: { code: 429, message: 'You exceeded your current quota.', status: 'RESOURCE_EXHAUSTED' } },
  ],
  [
    'no-access',
    'gpt-5.5',
    403,
    { error: { message: 'Project `p` does not have access to model `gpt-5.5`', code: 'model_not_found' } },
  ],
  [
    'no-such-model',
    'claude-sonnet-5',
    404,
    { type: 'error', error: { type: 'not_found_error', message: 'model: claude-sonnet-5' } },
  ],
  [
    'no-such-model',
    'gpt-4o-mini',
    404,
    { error: { message: 'The model `gpt-4o-mini` has been deprecated.', code: 'model_not_found' } },
  ],
  [
    'no-such-model',
    'gemini-2.5-flash',
    404,
    {
      error: {
        code: 404,
        message: 'models/gemini-2.5-flash is not found for API version v1beta.',
        status: 'NOT_FOUND',
      },
    },
  ],
  [
    'no-such-model',
    'grok-4.5',
    404,
    {
      code: 'Some requested entity was not found',
      error: 'The model grok-4.5 does not exist or your team does not have access to it.',
    },
  ],
  ['overloaded', 'claude-sonnet-5', 529, { error: { type: 'overloaded_error', message: 'Overloaded' } }],
  ['failed', 'gpt-4o-mini', 400, { error: { message: 'max_tokens is too large: 429' } }],
])('%s is what %s reports with status %i', async (reason, model, status, body) => {
  // Status alone does not decide the reason: 429 means no credit for OpenAI's `insufficient_quota`
  // but a rate limit for Gemini, and 400 appears under three different reasons.
  provider.replyRaw(body, { status });
  // Catching turns the error into a value, so that reason and message can both be checked. If the
  // call succeeded, the text result would have no `reason` and the next check would fail.
  const failure = await write({ model }).catch((error) => error);
  // The `failed` row has 429 in its message but status 400, so a number in the text must not be
  // taken for a rate limit. Its message keeps the provider's ending, while the others end with a
  // part in brackets.
  expect(failure).toMatchObject({ reason });
  // What the user can do follows what the provider says.
  expect(failure.message).toMatch(reason === 'failed' ? /429$/ : /[^"] \(.+\)$/);
});

test('a provider that is overloaded is asked again where somebody waits', async () => {
  provider.fail(529);
  await expect(write()).rejects.toMatchObject({ reason: 'overloaded' });
  provider.fail(529);
  expect(await write({ functionKey: 'timeline', isPatient: true })).toMatchObject({ provider: 'anthropic' });
  // One request from the impatient call, which gives up at once, and two from the patient one,
  // whose second try succeeds.
  expect(provider.requests).toHaveLength(3);
});

const SCHEMA = {
  type: 'object',
  properties: { boats: { type: 'number' } },
  required: ['boats'],
  additionalProperties: false,
};

test.each(MODELS)('%s answers in the form of a schema, and half of it is a failure', async (model, name) => {
  // Claude is made to call a tool with it.
  provider.reply(
    name === 'anthropic' ? [{ tool: 'respond_with_json', arguments: { boats: 3 } }] : '{"boats":3}',
  );
  // The answer stays JSON text and is not parsed, and Claude's tool arguments are turned into the
  // same text as the other providers return.
  expect(await write({ model, json: { schema: SCHEMA } })).toMatchObject({ text: '{"boats":3}' });
  // The schema has to reach the provider; a fitting reply alone would not prove that.
  expect(JSON.stringify(provider.requests[0]?.body)).toContain('"required":["boats"]');
  // Plain text that breaks off is still useful, but half an object cannot be parsed, so here the
  // same cut rejects.
  provider.reply('{"boats":', { outOfTokens: true });
  await expect(write({ model, json: { schema: SCHEMA } })).rejects.toMatchObject({
    reason: 'cut-off',
    message: 'The answer was too long and broke off',
  });
});
