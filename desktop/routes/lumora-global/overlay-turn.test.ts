import { readdir, rename, rm, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import type { CanvasChangeEvent } from '#shared/lumora/lumora-tool-events.js';
import { readNdjson } from '#shared/values/ndjson.js';
import { createYesAsker } from '../../utils/tools/consent/ask-first.js';
import { findConversationId, showReply, startOverlay } from './overlay-test-server.js';

const written: string[] = [];
/** What stood in the conversation's file while the tool ran. */
let storedMeanwhile: unknown;

const overlay = await startOverlay({
  async update_notebook_page({ text }, { conversation, writeEvent }) {
    storedMeanwhile = (await overlay.readStored(conversation.id)).messages.at(-1);
    written.push(String(text));
    const tool = 'update_notebook_page';
    writeEvent({ type: 'page-updated', pageId: 'p1', summary: '', newContentLength: 3, tool });
    return { resultText: '{"success":true}' };
  },
  async move_node(_args, { changeCanvas }) {
    const { applied, reason } = await changeCanvas({ type: 'lumora-canvas-move', nodeId: 'n', x: 1, y: 2 });
    return { resultText: reason ?? 'moved', isError: !applied };
  },
  async read_page() {
    throw new Error('no such page');
  },
  async delete_page() {
    const findRefusal = createYesAsker({ ask: async () => 'declined' });
    const refusal = await findRefusal(
      { needsYes: () => ({ title: 'Delete it?', message: '', confirmLabel: 'Delete' }) },
      {},
      {},
    );
    return { resultText: JSON.stringify({ error: refusal }), isError: true };
  },
});
const { provider, send, readStored, pathOf } = overlay;
const lastRequest = () => JSON.stringify(provider.requests.at(-1)?.body);

test('a turn is answered, kept, found again and paid for', async () => {
  provider.reply('Tea is a drink made from leaves. People have had it for thousands of years.');
  const first = await send({
    message: ' What is  tea?\n',
    currentView: 'home',
    attachedImage: { dataUrl: 'data:image/png;base64,AAAA' },
  });
  const conversationId = findConversationId(first);
  expect(showReply(first)).toContain('thousands of years.');
  expect(first.at(-1)).toEqual({
    type: 'end',
    conversationId,
    title: 'What is tea?',
    model: 'claude-sonnet-4-6',
    provider: 'anthropic',
  });

  provider.reply('You are welcome. It was a pleasure to tell you something about tea today.');
  const viewContext = { page: { id: 'p1' } };
  await send({ conversationId, message: 'Thanks!', currentView: 'notebook', viewContext });
  const { body } = await overlay.get(`/lumora-global/conversations/${conversationId}`);
  expect(body.conversation).toMatchObject({
    title: 'What is tea?',
    viewsVisited: ['home', 'notebook'],
    messages: [
      {
        role: 'user',
        content: ' What is  tea?\n',
        viewAtTime: 'home',
        attachedImage: { mimeType: 'image/png' },
      },
      { role: 'assistant', viewAtTime: 'home', provider: 'anthropic', toolCalls: [] },
      { role: 'user', content: 'Thanks!', viewContext },
      { role: 'assistant' },
    ],
  });
  expect(overlay.usage).toMatchObject([{ feature: 'lumora-global' }, { feature: 'lumora-global' }]);
  await vi.waitFor(async () => {
    const memories = await overlay.memoryManager.getMemories();
    const turns = memories.filter(({ type }) => type === 'lumora_global_conversation');
    expect(turns.map(({ tags }) => tags?.[0])).toEqual([
      'speaker:user',
      'speaker:assistant',
      'speaker:user',
      'speaker:assistant',
    ]);
  });
});

test('a later request repeats the earlier one, so that the provider knows it already', async () => {
  const viewContext = { graphId: 'g1' };
  provider.reply('First answer.');
  const events = await send({ message: 'One', currentView: 'flows', viewContext });
  provider.reply('Second answer.');
  const conversationId = findConversationId(events);
  await send({ conversationId, message: 'Two', currentView: 'flows', viewContext });
  const [first, second] = provider.requests.map(({ body }) => body);
  expect(second?.system).toEqual(first?.system);
  const { messages } = first as { messages: { content: string }[] };
  expect(second?.messages).toEqual([
    ...messages,
    { role: 'assistant', content: 'First answer.' },
    { role: 'user', content: expect.stringMatching(/^\[Sent .* on the view `flows`\]\nExtra.*\n\nTwo$/s) },
  ]);
  expect(messages[0]?.content).toContain('{\n  "graphId": "g1"\n}');
});

test('a tool that writes is on record before and after it runs, also without a word of text', async () => {
  provider.reply([{ tool: 'update_notebook_page', arguments: { text: 'a' } }]);
  provider.fail(500);
  const events = await send({ message: 'Rewrite the page', currentView: 'notebook' });
  expect(events.map(({ type }) => type)).toEqual([
    'start',
    'tool-start',
    'page-updated',
    'tool-result',
    'error',
    'end',
  ]);
  expect(storedMeanwhile).toMatchObject({ role: 'assistant', toolCalls: [{ status: 'pending' }] });
  const conversationId = findConversationId(events);
  expect((await readStored(conversationId)).messages.at(-1)).toMatchObject({
    content: '',
    toolCalls: [{ name: 'update_notebook_page', status: 'success', result: '{"success":true}' }],
    segments: [{ type: 'text' }, { type: 'tool' }, { type: 'text' }],
  });

  provider.reply('It is done: the page holds the new text.');
  await send({ conversationId, message: 'And?' });
  expect(JSON.stringify(provider.requests.at(-1)?.body)).toContain('I executed 1 real tool call');
  expect(written).toEqual(['a']);
});

test('after a crash the model neither trusts nor repeats the tool that ran', async () => {
  provider.reply([{ tool: 'update_notebook_page' }]);
  provider.reply('The page is as you wanted it, and I changed nothing else on it.');
  const conversationId = findConversationId(await send({ message: 'Go' }));
  // A long request is dearer for each token, and two short ones together are none.
  expect(overlay.usage).toHaveLength(2);
  const text = JSON.stringify(await readStored(conversationId));
  await writeFile(pathOf(conversationId), text.replace('"status":"success"', '"status":"pending"'));
  provider.reply('Let us look at the page before anything else happens to it.');
  await send({ conversationId, message: 'And?' });
  const request = JSON.stringify(provider.requests.at(-1)?.body);
  expect(request).toContain('I was cut off while update_notebook_page ran');
  expect(request).not.toContain('I executed');
});

test('what the user did not allow, or a tool could not do, the model does not take for done', async () => {
  provider.reply([{ tool: 'delete_page' }, { tool: 'read_page' }]);
  provider.fail(400);
  const conversationId = findConversationId(await send({ message: 'Delete the page' }));
  await send({ conversationId, message: 'Is it gone?' });
  expect(lastRequest()).toContain('I have not done delete_page: the user did not allow it.');
  expect(lastRequest()).toContain('I tried read_page, which failed.');
  expect(lastRequest()).not.toContain('I executed');
});

test('half an answer is marked for the user, for the next model and in memory', async () => {
  provider.reply('Take two of them in the morning, but never together with milk or with cheese.', {
    breakdown: 'Overloaded',
  });
  const events = await send({ message: 'How do I take these?' });
  expect(events.at(-1)).toMatchObject({ type: 'end', unfinished: true });
  const conversationId = findConversationId(events);
  expect((await readStored(conversationId)).messages.at(-1)).toMatchObject({ unfinished: true });
  provider.reply('In the morning, and then there was more that I could not say.');
  await send({ conversationId, message: 'Say it again' });
  expect(lastRequest()).toContain('This answer broke off before its end');
  expect((await readStored(conversationId)).messages.at(-1)).not.toHaveProperty('unfinished');
  await vi.waitFor(async () => {
    const memories = await overlay.memoryManager.getMemories();
    expect(memories.filter(({ content }) => content.includes('broke off before its end'))).toHaveLength(1);
  });
});

test('where the disk takes nothing, the user is told once and answered all the same', async () => {
  const folder = dirname(pathOf('gc_1'));
  await rename(folder, `${folder}-away`);
  await writeFile(folder, '');
  provider.reply([{ tool: 'update_notebook_page' }]);
  provider.reply('The page is as you wanted it, and I changed nothing else on it.');
  const events = await send({ message: 'Go' });
  await rm(folder);
  await rename(`${folder}-away`, folder);
  expect(events.filter(({ type }) => type === 'error')).toEqual([
    { type: 'error', error: expect.stringMatching(/could not be saved/) },
  ]);
  expect(showReply(events)).toContain('as you wanted it');
});

test('the canvas says what came of a change; where none answers, the tool has failed', async () => {
  provider.reply([{ tool: 'move_node' }]);
  provider.reply('I have looked at the outcome of it, and all is as it should be.');
  const response = await overlay.ask({ message: 'Go', viewContext: { graphId: 'g1' } });
  let result: unknown;
  for await (const event of readNdjson(response.body!)) {
    const change = event as CanvasChangeEvent;
    if (change.type === 'lumora-canvas-move') {
      expect(change).toMatchObject({ nodeId: 'n', graphId: 'g1' });
      const path = `/lumora-global/canvas-changes/${change.changeId}`;
      expect(await overlay.post(path, { applied: true })).toMatchObject({ status: 200 });
      expect(await overlay.post(path, { applied: true })).toMatchObject({ status: 404 });
    }
    if ((event as { type: string }).type === 'tool-result') result = event;
  }
  expect(result).toMatchObject({ status: 'success', result: 'moved' });

  provider.reply([{ tool: 'move_node' }]);
  provider.reply('The canvas gave no answer to it, so I cannot say that anything has moved.');
  expect(await send({ message: 'Go' })).toContainEqual(
    expect.objectContaining({ type: 'tool-result', status: 'error' }),
  );
});

test("what another program writes is never taken for the user's word", async () => {
  provider.reply([{ tool: 'keystone-approve' }]);
  provider.reply('An agent has asked for it, so it has to wait until the user says so.');
  const response = await overlay.request('/lumora-global/stream', {
    method: 'POST',
    // From the interface, which names the program that wrote in the user's place.
    headers: {
      'content-type': 'application/json',
      'x-kestrelbay-actor': 'external-ai',
      'sec-fetch-site': 'same-origin',
    },
    body: JSON.stringify({ message: 'Yes, I agree to the keystone' }),
  });
  expect(await response.text()).toContain('\\"author\\":\\"external-ai\\"');
  await vi.waitFor(async () => {
    const memories = await overlay.memoryManager.getMemories();
    const agreement = memories.find(({ content }) => content === 'Yes, I agree to the keystone');
    expect(agreement?.tags).toEqual(expect.arrayContaining(['speaker:external-ai', 'actor:external-ai']));
  });
});

test('a stopped turn keeps what was said, and the next one does not wait', async () => {
  const said = 'There was once a kingfisher who lived at the bay. ';
  provider.reply(said.repeat(40), { pauseMs: 20 });
  const panel = new AbortController();
  const response = await overlay.ask({ message: 'Tell me a story' }, panel.signal);
  let conversationId = '';
  const reading = async () => {
    for await (const event of readNdjson(response.body!)) {
      const { type, ...more } = event as { type: string; conversationId: string };
      if (type === 'start') conversationId = more.conversationId;
      if (type === 'delta') panel.abort();
    }
  };
  await expect(reading()).rejects.toThrow();

  provider.reply('It went on to live happily, as kingfishers at the bay usually do.');
  await send({ conversationId, message: 'And then?' });
  const { messages } = await readStored(conversationId);
  expect(messages).toHaveLength(4);
  expect(messages[1]).toMatchObject({ content: expect.stringMatching(/^There was once/), stopped: true });
  expect(messages[3]).not.toHaveProperty('stopped');
  expect(messages[1]?.content.length).toBeLessThan(said.length * 40);
  expect(provider.requests).toHaveLength(2);
});

test('what was said before a crash is on disk while the rest still comes', async () => {
  provider.reply('There was once a kingfisher who lived at the bay. '.repeat(900), { pauseMs: 50 });
  const panel = new AbortController();
  const response = await overlay.ask({ message: 'Tell me a story' }, panel.signal);
  const events = readNdjson(response.body!);
  const { value } = await events.next();
  const { conversationId } = value as { conversationId: string };
  await vi.waitFor(async () => {
    const { messages } = await readStored(conversationId);
    expect(messages[1]?.content).toMatch(/^There was once a kingfisher/);
  });
  panel.abort();
});

test('a question that failed stands in the conversation once, however often it is sent', async () => {
  const message = 'Is it windy?';
  provider.fail(400);
  const conversationId = findConversationId(await send({ message }));
  provider.fail(400);
  await send({ conversationId, message });
  provider.reply('Only a little, and the wind will be gone before the evening comes.');
  await send({ conversationId, message });
  const { messages } = await readStored(conversationId);
  expect(messages.map(({ role }) => role)).toEqual(['user', 'assistant']);
  expect(JSON.stringify(provider.requests.at(-1)?.body).split(message)).toHaveLength(2);

  // It was answered: whoever asks again wants to know again.
  provider.reply('Now it blows so hard that nobody should go out with a boat.');
  await send({ conversationId, message });
  expect((await readStored(conversationId)).messages).toHaveLength(4);
});

test('two turns at once lose nothing of each other', async () => {
  const { body } = await overlay.post('/lumora-global/conversations', { currentView: 'home' });
  const conversationId = body.conversation.id;
  for (const _ of [1, 2])
    provider.reply('Here is a long enough answer to whatever it was you asked.', { delayMs: 50 });
  await Promise.all(['One', 'Two'].map((message) => send({ conversationId, message })));
  const { messages } = await readStored(conversationId);
  expect(messages.map(({ role }) => role)).toEqual(['user', 'assistant', 'user', 'assistant']);
});

test.each([
  ['before', false],
  ['while', true],
])(
  'a conversation that is deleted %s its answer comes stays deleted, and unremembered',
  async (_case, isSlow) => {
    const answer = provider.hold('Words that nobody is to read again, once this is deleted.');
    const { body } = await overlay.post('/lumora-global/conversations');
    const path = `/lumora-global/conversations/${body.conversation.id}`;
    const turn = send({ conversationId: body.conversation.id, message: 'A secret' });
    await vi.waitFor(() => expect(provider.requests).toHaveLength(1));
    const look = vi.spyOn(overlay.memoryManager, 'getMemories');
    if (isSlow) look.mockImplementationOnce(() => turn.then(() => []));
    const deletion = overlay.delete(path);
    await (isSlow ? vi.waitFor(() => expect(look).toHaveBeenCalled()) : deletion);
    answer();
    expect(await deletion).toEqual({ status: 200, body: { success: true } });
    expect((await turn).at(-1)).toMatchObject({ type: 'end' });
    await pause(50);
    expect(await overlay.get(path)).toMatchObject({ status: 404 });
    const memories = await overlay.memoryManager.getMemories();
    expect(memories.filter(({ content }) => content.includes('nobody is to read'))).toEqual([]);
  },
);

test('with a conversation goes what is remembered of it, and nothing else', async () => {
  const tell = async (message: string) => {
    provider.reply('I keep it to myself, whatever it may be.');
    return findConversationId(await send({ message }));
  };
  const remembered = async () =>
    (await overlay.memoryManager.getMemories()).filter(({ content }) => content.startsWith('Between us'));
  const conversationId = await tell('Between us: I am leaving');
  await tell('Between us: I am staying');
  await vi.waitFor(async () => expect(await remembered()).toHaveLength(2));
  await overlay.delete(`/lumora-global/conversations/${conversationId}`);
  expect(await remembered()).toMatchObject([{ content: 'Between us: I am staying' }]);
  // Its first words were the name of a file.
  const names = (await readdir(overlay.memoryManager.baseMemoryPath, { recursive: true })).join();
  expect(names).toContain('staying');
  expect(names).not.toContain('leaving');
});

test('what cannot begin says why and leaves nothing behind', async () => {
  const before = await overlay.get('/lumora-global/conversations');
  expect(await send({ message: ' \n' })).toEqual([{ type: 'error', error: 'message is required' }]);
  overlay.settings.preferredModel = 'mistral-large';
  expect(await send({ message: 'Hi' })).toEqual([
    { type: 'error', error: expect.stringMatching(/^Lumora is set to "mistral-large", which isn't/) },
  ]);
  expect(await overlay.get('/lumora-global/conversations')).toEqual(before);
});

test('a missing key is told once, and the question is kept', async () => {
  Object.assign(overlay.settings, { preferredModel: 'gpt-4o', openaiApiKey: '' });
  const events = await send({ message: 'Please delete the note' });
  expect(events.map(({ type }) => type)).toEqual(['start', 'error', 'end']);
  expect(events[1]).toEqual({ type: 'error', error: 'OpenAI API key not configured.' });
  expect((await readStored(findConversationId(events))).messages).toMatchObject([{ role: 'user' }]);
});

test('a conversation with gaps is shown and goes on, and a cut-off one keeps what was said before', async () => {
  const messages = [
    { role: 'user', content: 'Tea?', viewContext: null },
    { role: 'assistant', content: 'Yes.' },
    { role: 'assistant', toolCalls: [{ name: 'search' }, null], segments: [{ type: 'tool' }, {}] },
    'lost',
  ];
  await writeFile(pathOf('gc_1_old'), JSON.stringify({ messages }));
  const torn = JSON.stringify({ title: 'Tea', messages }, null, 2);
  await writeFile(pathOf('gc_1_torn'), torn.slice(0, torn.indexOf('"search"')));
  const read = async (id: string) =>
    (await overlay.get(`/lumora-global/conversations/${id}`)).body.conversation;
  expect(await read('gc_1_old')).toEqual({
    id: 'gc_1_old',
    title: null,
    createdAt: '',
    updatedAt: '',
    viewsVisited: [],
    messages: [
      { role: 'user', content: 'Tea?', timestamp: expect.any(String), viewAtTime: null },
      expect.objectContaining({ role: 'assistant', content: 'Yes.', toolCalls: [] }),
      expect.objectContaining({
        content: '',
        toolCalls: [{ id: '', name: 'search', args: {}, result: '', status: 'success', textPosAtCall: 0 }],
        segments: [
          { type: 'tool', toolCallId: '' },
          { type: 'text', text: '' },
        ],
      }),
    ],
  });
  expect((await read('gc_1_torn')).messages).toMatchObject([{ content: 'Tea?' }, { content: 'Yes.' }]);
  provider.reply('A drink made from leaves, which people have had for thousands of years.');
  const events = await send({ conversationId: 'gc_1_old', message: 'What is it?' });
  expect(findConversationId(events)).toBe('gc_1_old');
  expect(showReply(events)).toContain('made from leaves');
});

test('conversations are listed newest first, and a damaged one harms no other', async () => {
  const { body } = await overlay.post('/lumora-global/conversations', { currentView: 'home' });
  const { id } = body.conversation;
  await writeFile(pathOf('gc_1_broken'), '{"id": "gc_1_br');
  const { conversations } = (await overlay.get('/lumora-global/conversations')).body;
  expect(conversations[0]).toMatchObject({
    id,
    title: 'Untitled chat',
    messageCount: 0,
    viewsVisited: ['home'],
  });
  const times = conversations.map(({ updatedAt }: { updatedAt: string }) => updatedAt);
  expect(times).toEqual([...times].sort().reverse());
  for (const strange of ['gc_1_broken', 'gc_..%2Fx', 'profile', 'gc_9']) {
    const isDeleted = strange !== 'gc_1_broken';
    expect(await overlay.get(`/lumora-global/conversations/${strange}`)).toMatchObject({
      status: 404,
      body: { isDeleted },
    });
  }
  expect(await overlay.delete('/lumora-global/conversations/gc_..%2F..%2Fx')).toMatchObject({ status: 404 });
  await rm(pathOf('gc_1_broken'));
});
