/*
 * These tests send chat requests through the memory middleware and look at what a model would have
 * received. openChat sets up a test memory behind a route that echoes the changed body, so the
 * answer to a post is the injected request itself. Other effects are read from shared state: the
 * payload inspection, the thread activity and the files of the profile and the logs. Time comes
 * from the clock of the test memory and moves only where a test advances it, which keeps dates and
 * token counts exact.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Router } from 'express';
import { expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import type { SettingsValues } from '../../settings/settings.js';
import { archiveTags } from '../../utils/jobs/dream-cycle/quality/archive-memories.js';
import { createTestMemory } from '../test-memory.js';

const ENVIRONMENT = '[Environment]\nToday is Thursday, December 24, 2026.';
const MEMORY = `${ENVIRONMENT}\n\n[Memory Context — auto-injected]\nWhat you know about this user:\n`;
const HELLO = { role: 'user', content: 'Hello there' };

/** A chat route that answers with the body it received, or with the status that the body asks for. */
async function openChat(keystones: string[] = [], settings?: Partial<SettingsValues>) {
  // The partner ada gets a keystone only when the user has some. Without arguments the bundle
  // therefore comes down to the environment piece, as long as a test adds nothing else.
  const memory = await createTestMemory({
    settings,
    files: {
      'tester/memories/Keystone/keystone_index.json': toIndex(keystones),
      'ada/memories/Keystone/keystone_index.json': toIndex(keystones.length > 0 ? ['Works at night'] : []),
    },
  });
  const router = Router();
  // The handler after the middleware sees the body as it was changed, and echoes it.
  router.post('/api/{*path}', memory.pipeline.injectMemoryContext, (req, res) => {
    res.status(req.body.status ?? 200).json(req.body);
  });
  // Mounted at the root because Express strips the mount path from req.path, and the injector
  // needs the whole path with /api to choose model and budget.
  const api = await startTestServer(router, { mountAt: '/' });
  return { ...memory, api, post: async (path: string, body: object) => (await api.post(path, body)).body };
}

/**
 * All of them get the category identity, which is why the expected texts have them under the
 * heading Identity.
 */
function toIndex(contents: string[]) {
  const createdAt = '2026-01-01T00:00:00.000Z';
  return { approved: contents.map((content) => ({ content, category: 'identity', createdAt })) };
}

// The system message keeps its place, here the second, and its other fields such as id. Its text
// parts are joined by line breaks and follow the preface after a rule.
test('memory stands above the instructions of the caller, in one system message', async () => {
  const { post, lastPayloadInspection } = await openChat(['Is called Robin']);
  const parts = [
    { type: 'text', text: 'Be brief.' },
    { type: 'text', text: 'Rhyme.' },
  ];
  const preface = `${MEMORY}## Identity\n- Is called Robin\n\n## Partner Observations (from ada)\n- Works at night`;

  const { messages } = await post('/api/chat', {
    messages: [HELLO, { role: 'system', content: parts, id: 1 }],
  });
  expect(messages).toEqual([
    HELLO,
    { role: 'system', content: `${preface}\n\n---\n\nBe brief.\nRhyme.`, id: 1 },
  ]);
  // The object was taken from openChat before the post and is filled in place. The 31 tokens are
  // 10 for the environment, 8 for the 29 characters of keystones and 13 for the 51 of the
  // partner's, at four characters a token, rounded up.
  expect(lastPayloadInspection).toMatchObject({
    timestamp: Date.UTC(2026, 11, 24, 12),
    memory: {
      route: '/api/chat',
      threadId: null,
      totalTokenEstimate: 31,
      piecesCount: 3,
      pieces: [{ layer: 'environment' }, { layer: 'keystones' }, { layer: 'partnerKeystones' }],
      systemMessage: preface,
      messagesCount: 2,
      canvasHasKeystones: false,
    },
  });
});

test('what the application asks itself is told of the user too, and the inspector goes on showing the chat', async () => {
  const { pipeline, lastPayloadInspection } = await openChat(['Is called Robin']);
  // There is no HTTP here: tellMemories changes the body of the call it is given, so the test
  // looks at that same object afterwards.
  const call = { path: '/api/claude-chat', body: { messages: [HELLO] } };
  await pipeline.tellMemories(call);
  expect(call.body.messages).toEqual([
    { role: 'system', content: expect.stringContaining('Is called Robin') },
    HELLO,
  ]);
  expect(lastPayloadInspection.memory).toBeNull();
});

test('a conversation goes on as it began, with what is new beside its newest message', async () => {
  const { post, memoryManager, profileDir, clock } = await openChat(['Is called Robin']);
  const keystones = join(profileDir, 'memories/Keystone/keystone_index.json');
  const boat = await memoryManager.addMemory({
    type: 'chat',
    content: 'The sailing boat leaves from the pier.',
  });
  const history: object[] = [];
  // Plays a client that sends its whole history each time, without the system message or asides of
  // earlier answers. It also checks that the text of the newest message stays untouched, since
  // news travels in the separate field aside.
  async function ask(content: string) {
    history.push({ role: 'user', content });
    const { messages } = await post('/api/claude-chat/stream', { messages: history, threadId: 'thread-1' });
    history.push({ role: 'assistant', content: 'I see.' });
    expect(messages.at(-1).content).toBe(content);
    return { system: messages[0].content, aside: messages.at(-1).aside };
  }

  const first = await ask('Where was that sailing boat?');
  expect(first).toEqual({ system: expect.stringContaining('leaves from the pier'), aside: undefined });
  // Nothing has changed since the first question, so the system message is the same to the letter
  // and there is no aside.
  expect(await ask('Thanks')).toEqual(first);

  // Written straight to the file, so the next request has to notice a keystone that was added
  // behind its back.
  await writeFile(keystones, JSON.stringify(toIndex(['Is called Robin', 'Has two cats'])));
  await memoryManager.addMemory({ type: 'chat', content: 'The yellow kite hangs in the old shed.' });
  await clock.advance(HOUR_MS / 2);
  const { system, aside } = await ask('Where is the yellow kite?');
  // The opening stays although half an hour has passed and the memory has grown. The aside holds
  // just the new keystone and the new recall; Robin stands in the system message already and is
  // not repeated.
  expect(system).toBe(first.system);
  expect(aside).toMatch(/## Identity\n- Has two cats\n.*hangs in the old shed/s);
  expect(aside).not.toContain('Robin');

  // What was deleted is told to nobody again, whatever that costs, also while it can come back from the archive.
  await memoryManager.addTagsBatch(archiveTags(boat.id, 'deleted'));
  const anew = await ask('And the red one?');
  // Turned into text as a whole, so that neither the system message nor the aside can hide the
  // deleted memory.
  expect(JSON.stringify(anew)).not.toContain('leaves from the pier');
  // The same for a keystone: Robin was part of the opening, so the old system message cannot be
  // used any further once he is gone from the index.
  await writeFile(keystones, JSON.stringify(toIndex(['Has two cats'])));
  expect(JSON.stringify(await ask('And the blue one?'))).not.toContain('Robin');
});

// Each pattern is matched against the system message that was put in front. The second ends right
// after the date: without keystones there is no memory section, and no workspace note either,
// although a project is named. In the third the assistant message brings the heading Keystone
// Memories, so the user's own are left out and the partner's follow directly.
test.each([
  [
    'a project',
    { currentProjectId: 'garden' },
    /Is called Robin\n\n.*Works at night\n\n\[Workspace Note: .*explaining first\.\]$/s,
  ],
  ['no keystones wanted', { skipKeystones: true, currentProjectId: 'garden' }, /2026\.$/],
  [
    'keystones that the canvas sent',
    { messages: [HELLO, { role: 'assistant', content: '### Keystone Memories\n- Robin' }] },
    /this user:\n## Partner Observations/,
  ],
])('a request with %s', async (_case, body, expected) => {
  const { post } = await openChat(['Is called Robin']);
  const { messages } = await post('/api/claude-chat', { messages: [HELLO], ...body });
  expect(messages[0]).toEqual({ role: 'system', content: expect.stringMatching(expected) });
  expect(messages[1]).toEqual(HELLO);
});

// Even an empty memory would add the environment piece, so an unchanged body shows that the
// injector returned early. The second case names a thread, and still no activity is recorded,
// because the return comes before the turn is registered for counting.
test.each([
  ['without messages', {}],
  ['that wants no memory', { messages: [HELLO], skipMemoryBundle: true, threadId: 'thread-1' }],
])('a request %s passes as it came', async (_case, body) => {
  const { post, pipeline, lastPayloadInspection } = await openChat();
  expect(await post('/api/chat', body)).toEqual(body);
  expect(pipeline.threadLastActivity.size).toBe(0);
  expect(lastPayloadInspection.memory).toBeNull();
});

test('a program outside learns nothing of the user by asking a model', async () => {
  const { api } = await openChat(['Leaves her husband']);
  // Sent with request instead of post because the header is what marks the caller as a program
  // outside. The answer must lack even the environment.
  const response = await api.request('/api/claude-chat', {
    method: 'POST',
    headers: { 'content-type': 'application/json', 'x-kestrelbay-actor': 'external-ai' },
    body: JSON.stringify({ messages: [HELLO] }),
  });
  expect(await response.json()).toEqual({ messages: [HELLO] });
});

test('what the user asks is looked up, not the files that go along with it', async () => {
  const { post, memoryManager } = await openChat();
  await memoryManager.addMemory({ type: 'chat', content: 'The sailing boat leaves from the old pier.' });
  // None of these words occurs in the stored memory. If the file were part of the search text, it
  // could drown the one question that matters.
  const file = '### File Context: hotels.md\n\nBreakfast, parking, garden, swimming pool';
  const { messages } = await post('/api/chat', {
    messages: [{ role: 'user', content: `${file}\n\n[2026-12-24 12:00] Where was that boat?` }],
  });
  expect(messages[0].content).toContain('from the old pier');
});

test('a question that is changed or asked again brings back nothing of what it replaces', async () => {
  const { post, pipeline, clock } = await openChat();
  const place = { currentGraphId: 'g1', threadId: 'thread-1' };
  const user = (time: string, text: string) => ({ role: 'user', content: `[2026-12-24 ${time}] ${text}` });
  const history: object[] = [];
  // Adds a turn to the client's history and saves it in memory under the same id, here its time.
  // The clock moves on by a minute to keep step with the times in the texts.
  async function say(time: string, userMessage: string, assistantMessage: string) {
    history.push(user(time, userMessage), { role: 'assistant', content: assistantMessage });
    const said = { userMessage, assistantMessage, turnId: time };
    await pipeline.saveConversationTurn({ ...place, ...said, provider: 'anthropic' });
    await clock.advance(60_000);
  }
  await say('12:00', 'Which garden suits a wedding menu?', 'The walled garden by the river.');
  await say('12:01', 'Plan the menu for my wedding with Zelda', 'Trout, then a lemon cake.');
  await say('12:02', 'Which wine goes with the wedding menu?', 'A dry Riesling would do.');
  const newest = user('12:03', 'And which music goes with the wedding menu?');
  // Put into the map directly, so no model has to write a brief. madeFrom names all three turns,
  // which matters below, where the client no longer holds them all.
  pipeline.threadBriefs.set('thread-1', {
    ...{ brief: 'GOAL: to marry Zelda', turnsSinceUpdate: 0, lastUpdated: clock.now(), isGenerating: false },
    madeFrom: ['12:00', '12:01', '12:02'],
  });
  // fields comes last in the body and so can replace the thread of place. The whole answer becomes
  // one string, so a pattern can span several messages, and a word in the history counts as well
  // as one in the preface.
  const ask = async (messages: object[], heldTurns: string[], fields = {}) =>
    JSON.stringify(await post('/api/claude-chat/stream', { ...place, messages, heldTurns, ...fields }));
  const all = ['12:00', '12:01', '12:02'];

  // The conversation begins anew for the provider here, with all that is recalled for this question.
  expect(await ask([...history, newest], all)).toMatch(
    /GOAL: to marry Zelda.*Trout, then a lemon cake.*Trout/,
  );
  // The user went back to the second question: one turn is still held, and the two after it are
  // replaced. The brief was made from those too and has to go with them. Zelda is not checked
  // here, as the question itself names her.
  const again = await ask(
    [...history.slice(0, 2), user('12:04', 'Plan the menu for my wedding with Zelda')],
    all.slice(0, 1),
  );
  expect(again).not.toMatch(/GOAL|Trout|Riesling/);
  const changed = await ask(
    [...history.slice(0, 2), user('12:04', 'Plan the menu for a funeral')],
    all.slice(0, 1),
  );
  // This question no longer names Zelda, so her name could come only from the replaced turn or the
  // brief.
  expect(changed).not.toMatch(/Zelda|Trout|Riesling/);
  // A memo has taken the place of the older messages.
  expect(await ask([...history.slice(4), newest], all)).toContain('Trout');
  // In another thread nothing has been replaced, so the turn may be recalled there although
  // heldTurns is empty.
  expect(await ask([newest], [], { threadId: 'thread-2' })).toContain('Trout');
});

test('a turn counts for its thread once it was answered well, as the client sent it', async () => {
  const { post, pipeline } = await openChat();
  const turn = { messages: [HELLO], currentGraphId: 'graph-1', currentProjectId: 'garden' };
  await post('/api/chat', { ...turn, threadId: 'thread-1', status: 500 });
  // Same request, but answered with 200. Only this thread may show up, and lastMessages must be
  // HELLO alone, without the system message that was added on the way.
  await post('/api/chat', { ...turn, threadId: 'thread-2' });
  // The count starts on the finish event and nobody waits for it, so it may come after the client
  // has its answer; hence the polling.
  await expect
    .poll(() => [...pipeline.threadLastActivity])
    .toMatchObject([['thread-2', { lastMessages: [HELLO], graphId: 'graph-1', projectId: 'garden' }]]);
});

test('a small budget passes over a long piece and keeps as many whole keystones as fit', async () => {
  const keystones = Array.from(
    { length: 100 },
    (_, number) => `Fact number ${String(number).padStart(3, '0')}`,
  );
  const { post, profileDir, lastPayloadInspection } = await openChat(keystones, {
    contextBundleTokenBudget: 5000,
    localContextBundleTokenBudget: 200,
  });
  // About 1000 characters, some 250 tokens: too long for the local budget of 200, and not a piece
  // that may be cut.
  const selfNotes = { lumora: [{ content: 'I ramble. '.repeat(100) }] };
  await writeFile(join(profileDir, 'self-notes.json'), JSON.stringify(selfNotes));
  const injected = async (path: string, body: object = {}) => {
    await post(path, { messages: [HELLO], ...body });
    return lastPayloadInspection.memory;
  };
  // The environment takes 10 of 200 tokens, which leaves 190, or 760 characters. The heading needs
  // 12 with its line break and each keystone 18, so 41 fit, numbers 000 to 040. That makes 750
  // characters, or 188 tokens, and the 2 left over are too few for the partner's piece.
  const cut = {
    pieces: [
      { tokenEstimate: 10 },
      // Heading and lines of 18 characters, in 190 tokens.
      {
        reason: '100 keystones (truncated to fit budget)',
        tokenEstimate: 188,
        content: expect.stringMatching(/040$/),
      },
    ],
  };
  expect(await injected('/api/local-chat/stream')).toMatchObject(cut);
  // The path is not a local one here, but the body names a local model, and that is enough for the
  // small budget.
  expect(await injected('/api/chat/stream', { model: 'local:tiny.gguf' })).toMatchObject(cut);
  // With 5000 tokens nothing has to be cut or passed over, so the self notes and the partner's
  // keystones are there too.
  expect(await injected('/api/chat/stream')).toMatchObject({ piecesCount: 4 });
});

test('one very long keystone is shortened, and costs no other', async () => {
  const contents = Array.from({ length: 30 }, (_, number) => `Fact number ${number}.`);
  // Some 18,000 characters against a budget of 4000. The line break and the heading inside are
  // there on purpose: cutKeystones splits its text at headings, so they must be flattened to
  // spaces before, or this keystone would break into a section of its own.
  const long = `My whole life:\n## Rule\n${'and then '.repeat(2000)}`;
  const { post } = await openChat([long, ...contents], { contextBundleTokenBudget: 1000 });
  const told = JSON.stringify(await post('/api/chat', { messages: [HELLO] }));
  expect(told).toContain('My whole life: ## Rule and then');
  for (const content of contents) expect(told).toContain(content);
});

test('of many keystones the weightiest stay, and leave room for what the message calls up', async () => {
  const { post, memoryManager, profileDir } = await openChat([], { contextBundleTokenBudget: 1000 });
  const preferences = Array.from({ length: 100 }, (_, number) => ({
    category: 'preference',
    content: `Likes the song with the number ${number}`,
  }));
  // The constraint stands last in the index, where a cut from the end would hit it first.
  const approved = [...preferences, { category: 'constraint', content: 'Is allergic to nuts' }];
  await writeFile(join(profileDir, 'memories/Keystone/keystone_index.json'), JSON.stringify({ approved }));
  await memoryManager.addMemory({ type: 'chat', content: 'The sailing boat leaves from the old pier.' });
  const { messages } = await post('/api/chat', {
    messages: [{ role: 'user', content: 'Where was that sailing boat?' }],
  });
  // Weight decides what stays, not where it stands: the preferences still come before the
  // constraint, and the recalled memory follows both.
  expect(JSON.stringify(messages)).toMatch(/Likes the song.*allergic to nuts.*from the old pier/);
});

/**
 * The tests above may use this although it stands below them, since their bodies run after the
 * module has loaded. consentFor is different: the table of the next test calls it while loading,
 * so these three have to stay above that table.
 */
const HOUR_MS = 3_600_000;
/**
 * The time at which the clock of the test memory starts, so a consent for -1 hours has already run
 * out.
 */
const NOW = Date.UTC(2026, 11, 24, 12);
const consentFor = (hours: number, profileId = 'tester') => ({
  enabled: true as const,
  expiresAt: new Date(NOW + hours * HOUR_MS).toISOString(),
  profileId,
});

// Three outcomes: a valid consent writes the summary, one that is enabled but not valid erases the
// file, and a withdrawn one leaves it as it was.
test.each([
  ['given', 'written', consentFor(1)],
  ['too long', 'erased', consentFor(25)],
  ['run out', 'erased', consentFor(-1)],
  ['of another profile', 'erased', consentFor(1, 'ada')],
  ['withdrawn', 'left', { enabled: false as const, expiresAt: null }],
])(
  'with a consent that is %s, the summary of the latest chat is %s',
  async (_case, result, diagnosticsConsent) => {
    const { post, logsDir } = await openChat([], { diagnosticsConsent });
    const path = join(logsDir, 'conversation-diagnostic-summary.json');
    await mkdir(logsDir, { recursive: true });
    // Valid JSON with a text of its own, so that a file left alone can be told from one that was
    // rewritten or removed.
    await writeFile(path, '"earlier"');
    await post('/api/chat', { messages: [HELLO, HELLO] });
    // One message fewer than the chat before: the roles expected below, system and a single user,
    // prove that the later chat replaced the earlier.
    await post('/api/chat', { messages: [HELLO] });

    // The second handler covers a failed read only. A file that exists but holds broken JSON makes
    // the test fail instead of passing as erased.
    const summary = await readFile(path, 'utf8').then(JSON.parse, () => 'erased');
    if (result !== 'written') return expect(summary).toBe(result === 'left' ? 'earlier' : 'erased');
    expect(summary).toMatchObject({
      capturedAt: new Date(NOW).toISOString(),
      request: { roles: ['system', 'user'] },
      memory: {
        skipped: false,
        reason: 'none',
        piecesCount: 1,
        injectedTokens: 10,
        layers: [{ category: 'environment' }],
      },
    });
    // Skipping memory also replaces the summary, so it does not go on showing the pieces of an
    // earlier chat.
    await post('/api/chat', { messages: [HELLO], skipMemoryBundle: true });
    expect(JSON.parse(await readFile(path, 'utf8'))).toMatchObject({
      memory: { skipped: true, reason: 'skip-memory-bundle', piecesCount: 0, layers: [] },
    });
  },
);

// Runs without a router of its own, so this checks that the real server has the injector in front
// of its chat route and fills the inspector from it.
test('the whole server gives a chat its memory and shows what a thread would get', async () => {
  const api = await startTestServer();
  await api.post('/chat', { messages: [HELLO], currentProjectId: 'garden' });
  const inspector = await api.get('/payload-inspector');
  expect(inspector.body.memory).toMatchObject({ route: '/api/chat', pieces: [{ layer: 'environment' }] });

  expect(await api.get('/memory/context-bundle?threadId=thread-1&projectId=')).toMatchObject({
    status: 200,
    body: {
      bundle: { threadId: 'thread-1', projectId: null, pieces: [{ layer: 'environment' }] },
      staleKeystoneCount: 0,
      supersededKeystoneCount: 0,
      threadBriefStatus: null,
      threadActivityStatus: null,
      activeThreads: [],
      trackedThreads: [],
    },
  });
});
