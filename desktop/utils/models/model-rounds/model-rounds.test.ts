/*
 * Plays whole rounds against a scripted provider and checks both sides: the answer that callers
 * get, and the request as the provider received it. Most tests run for every entry of `MODELS`, so
 * that one expectation holds for all the forms in which providers speak; the others pin down what
 * is peculiar to one of them. Where the way of delivery matters, a test plays the round without
 * `onEvent` and again with it, since these take different paths. A scripted reply has to be set
 * before the round that is to receive it.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { PlayedRound, RoundEvent } from './model-round.js';
import { explainEnding } from './read-answer.js';
import { ask, MODELS, PNG, playRound, provider, sent } from './test-rounds.js';

test.each(MODELS)('%s answers in pieces, and goes on from its own calls', async (model, name, thoughts) => {
  const usage = { input: 900, output: 7, cacheRead: 600 };
  const read = { tool: 'fs-read', arguments: { path: 'my notes/a.md' } };
  provider.reply([{ thinking: 'Hm.' }, 'Let me see.', read, { tool: 'look' }], { usage });
  const all: RoundEvent[] = [];
  const request = ask(model, { onEvent: (event) => all.push(event) });
  const answer = await playRound(name, request);

  expect(answer).toMatchObject({
    texts: ['Let me see.'],
    toolCalls: [
      { name: 'fs-read', arguments: { path: 'my notes/a.md' } },
      { name: 'look', arguments: {} },
    ],
    stopReason: 'tools',
    usage: { inputTokens: 900, outputTokens: 7, cacheReadTokens: 600 },
    model,
  });
  // Not every provider reports usage during a stream, so these events are left out of the
  // comparison.
  const events = all.filter(({ type }) => type !== 'usage');
  const texts = events.flatMap((event) => (event.type === 'text' ? [event] : []));
  expect(texts.length).toBeGreaterThan(1);
  expect(texts.map(({ text }) => text).join('')).toBe('Let me see.');
  // Only the first fragment opens a piece: three fragments would give true, false, false. A caller
  // who starts a paragraph at each true would otherwise tear the sentence apart.
  expect(texts.map(({ isNewPiece }) => isNewPiece)).toEqual(texts.map((_, index) => index === 0));
  // Exactly two events may follow the texts. The scripted thought must therefore raise none, as
  // nobody has asked to see thoughts.
  expect(events.slice(texts.length)).toMatchObject([{ name: 'fs-read' }, { name: 'look' }]);

  // The results below have to hold these very objects. For Gemini, whose calls may lack ids, a
  // result is matched to its call by identity, and a copy would count as unanswered.
  const [first, second] = answer.toolCalls;
  const played: PlayedRound = {
    answer,
    results: [
      { call: first!, result: { error: 'No such file' }, isError: true },
      { call: second!, result: 'A sign', images: [PNG] },
    ],
    remarks: 'Answer now.',
  };
  provider.reply('There is none.');
  const next = await playRound(name, { ...request, messages: [...request.messages, played] });
  expect(next).toMatchObject({ texts: ['There is none.'], toolCalls: [], stopReason: 'complete' });
  // Gemini gets it back in the pieces that it came in.
  for (const told of ['see.', 'No such file', 'A sign', 'iVBORw0KGgo=', 'Answer now.', thoughts]) {
    // Searching the whole body as text spares a check for each provider's form. The last entry is
    // skipped for models that have no thoughts to be sent back.
    if (told) expect(JSON.stringify(sent())).toContain(told);
  }

  // Some calls may never have run.
  const shorter = { ...played, results: played.results.slice(0, 1) };
  await playRound(name, { ...request, messages: [...request.messages, shorter] });
  // A provider may refuse a conversation with an unanswered call, so the request has to work with
  // one result for two calls. The result of the second must be gone from it.
  expect(JSON.stringify(sent())).not.toContain('A sign');
});

const user = { role: 'user', content: 'Read a.md' };
const system = { role: 'system', content: 'Be brief.' };
/**
 * What both models of the Responses interface are sent alike. The system text stands apart from
 * the input here, where the chat form has it as the first message.
 */
const RESPONSES_BODY = {
  instructions: 'Be brief.',
  input: [user],
  max_output_tokens: 16_000,
  store: false,
};

// Each row is the whole body apart from the model. The limit is 1000 tokens for some and 16,000
// for those that may spend part of it on thoughts. The temperature of 0.3 is wished for in every
// row but expected only where the model takes one.
test.each([
  ['claude-opus-4-8', 'anthropic', { system: 'Be brief.', messages: [user], max_tokens: 1000 }],
  ['gpt-4o', 'openai', { messages: [system, user], max_tokens: 1000, temperature: 0.3 }],
  [
    'gpt-5.5',
    'openai',
    { messages: [system, user], max_completion_tokens: 16_000, reasoning_effort: 'none' },
  ],
  ['gpt-5.6-luna', 'openai', { ...RESPONSES_BODY, reasoning: { effort: 'none' } }],
  ['gpt-6-astra', 'openai', { ...RESPONSES_BODY, reasoning: { effort: 'low' } }],
  [
    'grok-4.3',
    'xai',
    {
      messages: [system, user],
      max_completion_tokens: 16_000,
      temperature: 0.3,
      reasoning_effort: 'none',
    },
  ],
] as const)('%s is sent what it needs for a short text, and nothing empty', async (model, name, expected) => {
  await playRound(name, ask(model, { tools: [], temperature: 0.3 }));
  // `toEqual` also fails on a key too many, such as an empty list of tools, which `toMatchObject`
  // would let pass.
  expect(sent()).toEqual({ model, ...expected });
});

// Both conditions have to be met for the lowest level: a small output limit and no tools. The loop
// breaks one at a time, first with 8000 tokens and then with the default tools, and expects no
// thinking setting in either case.
test.each([
  ['gemini-3.8-flash', 'LOW'],
  ['gemini-3.5-flash-lite', 'MINIMAL'],
])('%s thinks as little as it can for a short text, and as it likes for others', async (model, level) => {
  await playRound('google', ask(model, { tools: [] }));
  expect(sent()).toMatchObject({ generationConfig: { thinkingConfig: { thinkingLevel: level } } });
  for (const other of [{ tools: [], maxTokens: 8000 }, {}]) {
    await playRound('google', ask(model, other));
    expect(sent().generationConfig).not.toHaveProperty('thinkingConfig');
  }
});

test('the Responses interface gets pictures, tools and all system texts in its own form', async () => {
  // The address may come inside an object or as a bare string. Both forms are tried below and have
  // to end up as a plain string.
  const image = (image_url: unknown) => ({ type: 'image_url', image_url });
  const content = [
    { type: 'text', text: 'Look' },
    PNG,
    image({ url: 'https://a.org' }),
    image('https://b.org'),
  ];
  // These replace the messages of `ask` but not its system text, so there are two system texts.
  // They arrive joined by a line break, in their order, and the second is no longer part of the
  // input.
  const messages = [
    { role: 'system', content: 'Rhyme.' },
    { role: 'user', content },
  ];
  await playRound('openai', ask('gpt-6-astra', { messages }));
  expect(sent()).toMatchObject({
    instructions: 'Be brief.\nRhyme.',
    input: [
      {
        role: 'user',
        content: [
          { type: 'input_text', text: 'Look' },
          { type: 'input_image', image_url: 'data:image/png;base64,iVBORw0KGgo=' },
          { type: 'input_image', image_url: 'https://a.org' },
          { type: 'input_image', image_url: 'https://b.org' },
        ],
      },
    ],
    // It would make up arguments that may be left out.
    tools: [{ type: 'function', name: 'fs-read', strict: false }, { name: 'look' }],
  });
});

test.each(MODELS)('%s gets a picture that it takes, whatever its name said', async (model, name) => {
  const avif = await sharp({ create: { width: 4, height: 2, channels: 3, background: 'teal' } })
    .avif()
    .toBuffer();
  // The bytes are AVIF while the label says PNG. Whoever trusted the label would send the provider
  // a picture that does not match its type.
  const source = { type: 'base64', media_type: 'image/png', data: avif.toString('base64') };
  await playRound(name, ask(model, { messages: [{ role: 'user', content: [{ type: 'image', source }] }] }));
  // How each JPEG begins.
  expect(JSON.stringify(sent())).toMatch(/image\/jpeg.*\/9j\/|\/9j\/.*image\/jpeg/);
});

// Four endings are played for every model: cut off within a text, within its thoughts, within a
// call, and refused. The first needs no explanation, as there is a text to show; the second has
// nothing to show and must say why.
test.each(MODELS)('%s tells how an answer ended, whole or in pieces', async (model, name) => {
  for (const onEvent of [undefined, () => {}]) {
    const request = ask(model, { onEvent });
    provider.reply('One, two', { outOfTokens: true });
    const cut = await playRound(name, request);
    expect([cut.stopReason, cut.texts, explainEnding(cut)]).toEqual(['truncated', ['One, two'], undefined]);

    provider.reply([{ thinking: 'Hm.' }], { outOfTokens: true });
    expect(explainEnding(await playRound(name, request))).toContain('used up its output limit');

    // Without arguments it would pass for a whole call.
    provider.reply([{ tool: 'fs-read', arguments: '' }], { outOfTokens: true });
    // The call is still handed out, but with an `argsError`, which tells callers not to run it.
    expect((await playRound(name, request)).toolCalls).toMatchObject([{ argsError: expect.any(String) }]);

    provider.refuse();
    const refused = await playRound(name, request);
    expect(refused.stopReason).toBe('refused');
    // A refusal holds either the model's own words or the category of a filter, hence the two
    // wordings.
    expect(explainEnding(refused)).toMatch(/declined|cannot help/);
  }
});

test('a text that Gemini sends in several parts is one, whole or in pieces', async () => {
  // The parts are joined once for the whole answer, in both runs. The events of a stream keep
  // their own count of pieces and are not looked at here.
  for (const onEvent of [undefined, () => {}]) {
    provider.reply([{ thinking: 'Hm.' }, 'Half a wo', 'rd.', { tool: 'look' }, 'Well.']);
    const { texts } = await playRound('google', ask('gemini-3.8-flash', { onEvent }));
    expect(texts).toEqual(['Half a word.', 'Well.']);
  }
});

test.each(MODELS)('half an answer of %s is a failure', async (model, name) => {
  for (const onEvent of [undefined, () => {}]) {
    provider.reply('One, two, three, four, five.', { cutOff: true });
    await expect(playRound(name, ask(model, { onEvent }))).rejects.toThrow();
  }
  // An error reported in the middle of a stream has to reach the caller with its message, rather
  // than end the answer quietly.
  provider.reply('One, two, three, four, five.', { breakdown: 'Out of order' });
  await expect(playRound(name, ask(model, { onEvent() {} }))).rejects.toThrow('Out of order');
});

test.each(MODELS)('%s stops at once for a caller who has left', async (model, name) => {
  const caller = new AbortController();
  provider.reply('One, two, three, four, five.', { delayMs: 2000 });
  // The expectation is attached before the abort, so the rejection never goes unhandled. The
  // provider holds its reply back for two seconds, which leaves time to abort before anything has
  // come.
  const waiting = expect(playRound(name, ask(model, { signal: caller.signal }))).rejects.toThrow('Enough');
  // Aborting earlier could stop the call before it was sent, and then nothing would show that a
  // running request ends.
  await expect.poll(() => provider.requests).toHaveLength(1);
  caller.abort(new Error('Enough'));
  await waiting;

  const reader = new AbortController();
  provider.reply('One, two, three, four, five.', { pauseMs: 20 });
  // Aborts at the first event, in the middle of the stream.
  const onEvent = () => reader.abort(new Error('Enough'));
  await expect(playRound(name, ask(model, { signal: reader.signal, onEvent }))).rejects.toThrow('Enough');
  // The caller's rejection alone is not enough: the provider must see both connections closed, or
  // it would go on writing an answer that nobody reads.
  await expect.poll(() => provider.requests.map(({ cancelled }) => cancelled)).toEqual([true, true]);
});

test.each(MODELS)('%s gets no list of tools where there are none', async (model, name) => {
  // The second list holds one tool whose name has spaces. It has to count as no tool at all, and
  // the wish for a call must then be dropped with it.
  for (const tools of [[], [{ name: 'not a name', parameters: { type: 'object' } }]]) {
    await playRound(name, ask(model, { tools, toolChoice: 'any' }));
    expect(JSON.stringify(sent())).not.toMatch(/tool/i);
  }
});

// The same two wishes, a forced call and shown thoughts, cannot be met together by every model.
// The first row keeps the forced call and gives up thinking; the third keeps thinking and leaves
// the choice of a call to the model.
test.each([
  ['claude-sonnet-5', 'anthropic', { tool_choice: { type: 'any' }, thinking: { type: 'disabled' } }],
  ['claude-opus-4-8', 'anthropic', { tool_choice: { type: 'any' } }],
  ['claude-fable-5-1', 'anthropic', { tool_choice: { type: 'auto' }, thinking: { type: 'adaptive' } }],
  ['gpt-5.5', 'openai', { tool_choice: 'required' }],
  ['gpt-6-astra', 'openai', { tool_choice: 'required' }],
  ['gemini-3.8-flash', 'google', { toolConfig: { functionCallingConfig: { mode: 'ANY' } } }],
] as const)('%s is made to call a tool as far as it can be', async (model, name, expected) => {
  await playRound(name, ask(model, { toolChoice: 'any', thinking: 'shown' }));
  expect(sent()).toMatchObject(expected);
  // `toMatchObject` would not notice a thinking setting that should be absent, as in the second
  // row.
  expect('thinking' in sent()).toBe('thinking' in expected);
});

test('Claude bills what lasts at a fraction, and thinks in front of the user', async () => {
  provider.reply([{ thinking: 'Hm. ' }, 'Yes.', { thinking: 'Or?' }, 'No.']);
  const events: RoundEvent[] = [];
  const { thoughts } = await playRound(
    'anthropic',
    ask('claude-sonnet-5', {
      system: [{ text: 'Be brief.', isLasting: true }, { text: 'It is noon.' }],
      isConversationLasting: true,
      thinking: 'shown',
      onEvent: (event) => events.push(event),
    }),
  );
  expect(thoughts).toEqual(['Hm. ', 'Or?']);
  expect(events.flatMap((event) => ('text' in event ? [[event.type, event.isNewPiece]] : []))).toEqual([
    ['thinking', true],
    ['text', true],
    ['thinking', true],
    ['text', true],
  ]);
  // The mark goes on the last tool, which covers the whole list before it, on the system text that
  // lasts, and on the request itself for the conversation. The remark about noon stays unmarked
  // behind it, as it may differ next time.
  const mark = { type: 'ephemeral', ttl: '1h' };
  expect(sent()).toMatchObject({
    cache_control: mark,
    tools: [{ name: 'fs-read' }, { name: 'look', cache_control: mark }],
  });
  expect(sent().system).toEqual([
    { type: 'text', text: 'Be brief.', cache_control: mark },
    { type: 'text', text: 'It is noon.' },
  ]);
});

test('where another model steps in, the calls of the one that declined are never made', async () => {
  const model = 'claude-fable-5-1';
  const call = (id: string, name: string) => ({ type: 'tool_use', id, name, input: {} });
  // The block that marks the change of models. What stands before it comes from the one that
  // declined, what follows from the one that stepped in.
  const stepIn = { type: 'fallback', from: { model }, to: { model: 'claude-opus-4-8' } };
  provider.replyRaw({
    ...{ id: 'msg_1', type: 'message', role: 'assistant', model, stop_reason: 'tool_use' },
    content: [call('toolu_1', 'fs-read'), stepIn, call('toolu_2', 'look')],
    usage: { input_tokens: 1, output_tokens: 1 },
  });
  const request = ask(model, { mayFallBack: true });
  const answer = await playRound('anthropic', request);
  expect(answer.toolCalls.map(({ name }) => name)).toEqual(['look']);

  const results = [{ call: answer.toolCalls[0]!, result: 'A sign' }];
  await playRound('anthropic', { ...request, messages: [...request.messages, { answer, results }] });
  // The dropped call must be missing from the replay as well, since there is no result for it and
  // Claude refuses a call without one. The block for the change itself goes back.
  expect(sent()).toMatchObject({ messages: [{}, { content: [stepIn, call('toolu_2', 'look')] }, {}] });
});

const look = (arguments_: string) => ({ name: 'look', arguments: arguments_ });

// Pieces of a call are put together by index, so "fs-" and "read" become one name and the call
// with index 0 comes first although it arrived second. Missing ids are made up. In the second case
// the index never changes and only a new id tells the calls apart; joined by index alone, the
// arguments would be `{"at":1}{"at":2}`, which is no JSON.
test.each([
  [
    'in crumbs, without ids',
    [
      { index: 1, function: look('{}') },
      { index: 0, function: { name: 'fs-' } },
      { index: 0, function: { name: 'read', arguments: '{"path":' } },
      { index: 0, function: { arguments: '"a.md"}' } },
    ],
    [
      { id: expect.stringMatching(/^call_.{8}$/), name: 'fs-read', arguments: { path: 'a.md' } },
      { id: expect.stringMatching(/^call_.{8}$/), name: 'look', arguments: {} },
    ],
  ],
  [
    'all under one number',
    [
      { index: 0, id: 'a', function: look('{"at":1}') },
      { index: 0, id: 'b', function: look('{"at":2}') },
    ],
    [
      { id: 'a', name: 'look', arguments: { at: 1 } },
      { id: 'b', name: 'look', arguments: { at: 2 } },
    ],
  ],
])('a server may send its calls %s', async (_case, pieces, expected) => {
  const server = createServer((_req, res) => {
    const usage = { prompt_tokens: 5, completion_tokens: 2, total_tokens: 7 };
    // The stream has its oddities: null instead of a list of calls, pieces without a finish
    // reason, and a last chunk with usage but no choices. The line with a colon in front is a
    // comment in event streams and has to be skipped.
    const chunks: JsonRecord[] = [
      { choices: [{ index: 0, delta: { content: 'Hm.', tool_calls: null }, finish_reason: null }] },
      ...pieces.map((piece) => ({ choices: [{ index: 0, delta: { tool_calls: [piece] } }] })),
      { choices: [{ index: 0, finish_reason: 'tool_calls' }] },
      { usage },
    ];
    res.writeHead(200, { 'Content-Type': 'text/event-stream' });
    for (const chunk of chunks) res.write(`: still here\n\ndata: ${JSON.stringify(chunk)}\n\n`);
    res.end('data: [DONE]\n\n');
  });
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const baseURL = `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`;
  const answer = await playRound({ baseURL }, ask('seeing.gguf', { onEvent() {} }));
  server.close();
  expect(answer).toMatchObject({ texts: ['Hm.'], toolCalls: expected, usage: { inputTokens: 5 } });
});

test('where a server writes null for no calls, its answer counts', async () => {
  const message = { role: 'assistant', content: 'Yes.', tool_calls: null };
  provider.replyRaw({ choices: [{ index: 0, message, finish_reason: 'stop' }] });
  expect(await playRound('xai', ask('grok-4.5'))).toMatchObject({ texts: ['Yes.'], stopReason: 'complete' });
});

test('what Gemini announces before a call that it gets wrong passes for no whole answer', async () => {
  // An answer that Gemini ends itself over a malformed call, with whatever parts it had written
  // before.
  const end = (parts: object[]) => ({
    candidates: [{ content: { role: 'model', parts }, finishReason: 'MALFORMED_FUNCTION_CALL' }],
  });
  provider.replyRaw(end([{ text: 'I add it to your to-dos.' }]));
  const { texts, stopReason } = await playRound('google', ask('gemini-3.8-flash'));
  expect([texts, stopReason]).toEqual([['I add it to your to-dos.'], 'truncated']);
  // Who hears nothing asks again.
  provider.replyRaw(end([]));
  expect((await playRound('google', ask('gemini-3.8-flash'))).stopReason).toBe('complete');
});
