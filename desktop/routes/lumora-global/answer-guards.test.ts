/*
 * Plays whole turns against a scripted provider and checks what the user sees, what is stored and
 * what the model was asked. Each reply, fail or refuse lines up one answer, and they are used up
 * in that order, one for each request to the provider. A turn can take several requests, so a test
 * has to line up its answers before it calls send. Passing on a conversation id continues an
 * earlier turn.
 */
import { expect, test } from 'vitest';
import type { OverlayAssistantMessage, OverlayStreamEvent } from '#shared/lumora/lumora-chat.js';
import { findConversationId, showReply, startOverlay } from './overlay-test-server.js';

/**
 * Both tools return fixed texts, so a call succeeds without anything being deleted.
 */
const { provider, settings, send, readStored } = await startOverlay({
  remove_node: async () => ({ resultText: '{"success":true}' }),
  list_canvas_nodes: async () => ({ resultText: '[]' }),
});

/**
 * The two texts are a pair: the first must pass the check for false claims, the second must fail
 * it as long as no tool was called. Tests join them to control which part of a reply is suspect.
 */
const SOUND = 'Here is an answer that is long enough to be one, and that claims nothing.';
const CLAIM = 'All right, it is gone: I deleted the note that you had on your canvas.';
const REQUEST = { message: 'Delete the note', currentView: 'flows' };

/** Pieces of text that follow each other count as one. */
const typesOf = (events: OverlayStreamEvent[]) =>
  events
    .map(({ type }) => type)
    .filter((type, index, types) => type !== 'delta' || types[index - 1] !== type);

/** What the provider was asked for, one line for each request. */
function listRequests(): string[] {
  // Gives lines such as "any + Harness check": the tool choice, then the notes found in the last
  // message. A note further up in the conversation does not count.
  return provider.requests.map(({ body }) => {
    const { tool_choice, messages } = body as {
      tool_choice: { type: string };
      messages: { content: string }[];
    };
    const { content } = messages.at(-1)!;
    const notes = ['Harness check', 'Harness reminder', 'Harness note'].filter((note) =>
      content.includes(note),
    );
    return [tool_choice.type, ...notes].join(' + ');
  });
}

async function readReply(events: OverlayStreamEvent[]): Promise<OverlayAssistantMessage> {
  const { messages } = await readStored(findConversationId(events));
  return messages.at(-1) as OverlayAssistantMessage;
}

test('a reply is shown sentence by sentence while it is written', async () => {
  provider.reply(`${SOUND} ${SOUND} And the end`);
  const events = await send({ message: 'Hi' });
  const shown = events.flatMap((event) => (event.type === 'delta' ? [event.text] : []));
  // The space after a sentence belongs to its piece. The last piece has no full stop and still
  // comes out when the reply ends.
  expect(shown).toEqual([`${SOUND} `, `${SOUND} `, 'And the end']);
});

test('a claim that no tool stands behind is never shown, and asked for again with a tool', async () => {
  provider.reply(`${CLAIM} ${SOUND}`);
  // Made to call a tool, the model has yet to say that it means it.
  provider.reply([{ tool: 'remove_node' }]);
  provider.reply([{ tool: 'remove_node' }]);
  provider.reply('Now it is gone.');
  const events = await send(REQUEST);
  // No delta stands before retry-pending, so nothing of the first reply got out. The provider
  // calls the tool twice, but it starts only once: the forced call is not carried out, the
  // repeated one is.
  expect(typesOf(events)).toEqual([
    'start',
    'retry-pending',
    'tool-start',
    'tool-result',
    'delta',
    'retry-resolved',
    'end',
  ]);
  // In order: the claim, the forced call, the same call made freely, and the closing words.
  expect(listRequests()).toEqual(['auto + Harness reminder', 'any + Harness check', 'auto', 'auto']);
  // A set of size one means that tools and system prompt were identical in all four requests. The
  // notes travel in the messages instead.
  expect(new Set(provider.requests.map(({ body }) => JSON.stringify([body.tools, body.system]))).size).toBe(
    1,
  );
  const reply = await readReply(events);
  expect(reply).toMatchObject({
    content: 'Now it is gone.',
    retriedFromHallucination: true,
    originalHallucinationSignals: [{ type: 'tool-action-claim-without-call' }],
  });
  expect(reply).not.toHaveProperty('hallucinationSuspected');
});

test('nothing is changed because a model was made to call a tool', async () => {
  provider.reply(CLAIM);
  provider.reply([{ tool: 'remove_node' }]);
  // In place of repeating the forced call the model asks back, so the deletion never starts and
  // the question becomes the reply.
  provider.reply('Which of your three notes shall I delete?');
  const events = await send(REQUEST);
  expect(events.map(({ type }) => type)).not.toContain('tool-start');
  expect(showReply(events)).toBe('Which of your three notes shall I delete?');
});

const MAIL = 'Dear Ms Lund, I updated the schedule as you wished. The boat leaves at nine. Best wishes, Ada';

test('what the user will have done stands in a mail that was asked for, also when it is changed', async () => {
  provider.reply(MAIL);
  const events = await send({ message: 'Write a mail to Ms Lund about the new schedule' });
  provider.reply(MAIL);
  // This message does not mention a mail. It passes because the kind of request is read from all
  // the user's messages in the conversation, not just from the newest.
  const more = await send({ conversationId: findConversationId(events), message: 'Make it a bit warmer' });
  for (const each of [events, more]) {
    expect(typesOf(each)).toEqual(['start', 'delta', 'end']);
    expect(showReply(each)).toBe(MAIL);
  }
});

test.each([
  ['fails', () => provider.fail(500)],
  ['says nothing', () => provider.reply([])],
  ['claims the same', () => provider.reply(CLAIM)],
])('where the second try %s, the first reply stays whole, with a warning', async (_case, answer) => {
  provider.reply(`${SOUND} ${CLAIM}`);
  answer();
  const events = await send(REQUEST);
  // There is no retry-pending, because a second try stays untold until it runs a tool or proves
  // better, and none of these three does.
  expect(typesOf(events)).toEqual(['start', 'delta', 'hallucination-warning', 'end']);
  expect(showReply(events)).toBe(`${SOUND} ${CLAIM}`);
  const reply = await readReply(events);
  expect(reply).toMatchObject({ content: `${SOUND} ${CLAIM}`, hallucinationSuspected: true });

  provider.reply(SOUND);
  await send({ ...REQUEST, conversationId: findConversationId(events) });
  // After a flagged reply, the same request forces a tool call in the first pass already.
  expect(listRequests().at(-1)).toBe('any + Harness check');
});

test('where the second try fails after a tool has run, both are on record', async () => {
  provider.reply(CLAIM);
  // Unlike remove_node, this forced call is carried out at once: the next request fails, and the
  // call is on record as a success all the same. With a tool run, the second try has replaced the
  // first, whose text is then added again.
  provider.reply([{ tool: 'list_canvas_nodes' }]);
  provider.fail(500);
  const events = await send(REQUEST);
  expect(showReply(events)).toBe(CLAIM);
  expect(await readReply(events)).toMatchObject({
    content: CLAIM,
    toolCalls: [{ name: 'list_canvas_nodes', status: 'success' }],
    hallucinationSuspected: true,
  });
});

test('thanks for a reply with a false claim call no tool', async () => {
  provider.reply(CLAIM);
  // The empty second try leaves the false claim standing, so the thanks follow a flagged reply.
  provider.reply([]);
  const conversationId = findConversationId(await send(REQUEST));
  provider.reply('You are welcome.');
  await send({ conversationId, message: 'Thanks!' });
  expect(listRequests().at(-1)).toBe('auto');
});

test('where she says nothing of what she did, the user is told so, and nothing is done twice', async () => {
  provider.reply([{ tool: 'list_canvas_nodes' }]);
  provider.reply([]);
  const events = await send({ message: 'Hi' });
  // Asking again could run the tool a second time, so the turn ends with an error event and no
  // retry.
  expect(typesOf(events).slice(-2)).toEqual(['error', 'end']);
  expect(await readReply(events)).not.toHaveProperty('unfinished');
});

test('a model that says nothing is asked once more, and then the user is told', async () => {
  // Thinking without any text counts as silence.
  provider.reply([{ thinking: 'Hm.' }]);
  provider.reply([]);
  const events = await send({ message: 'Hi' });
  expect(typesOf(events)).toEqual(['start', 'retry-pending', 'delta', 'retry-resolved', 'end']);
  expect(listRequests()).toEqual(['auto', 'auto + Harness note']);
  const reply = await readReply(events);
  expect(reply).toMatchObject({ retriedFromEmptyTurn: true, content: showReply(events) });
  expect(reply.content).toContain('twice without producing a reply');

  provider.reply(SOUND);
  await send({ conversationId: findConversationId(events), message: 'Hi again' });
  // The notice is stored as the reply the user saw, but it is not passed on to the model in the
  // next turn.
  expect(JSON.stringify(provider.requests.at(-1)?.body)).not.toContain('twice without producing');
});

// Each row gives a name, the provider's answer, the text shown and the events. An empty pattern
// means that no text is shown. In the last row the error precedes the text, because the reason for
// the break is written before the held text is released.
test.each([
  ['a refusal', () => provider.refuse('cyber'), /^\(The model declined/, ['start', 'delta', 'end']],
  [
    'an answer that used up its limit',
    () => provider.reply([], { outOfTokens: true }),
    /^$/,
    ['start', 'error', 'end'],
  ],
  ['an overloaded provider', () => provider.fail(529), /^$/, ['start', 'error', 'end']],
  [
    'a question back',
    () => provider.reply('Which of the three notes?'),
    /^Which of the three notes\?$/,
    ['start', 'delta', 'end'],
  ],
  [
    'a false claim that broke off',
    () => provider.reply(`${CLAIM} ${SOUND} ${SOUND}`, { breakdown: 'Overloaded' }),
    /I deleted the note/,
    ['start', 'error', 'delta', 'hallucination-warning', 'end'],
  ],
])('%s is not asked for again', async (_case, answer, shown, types) => {
  answer();
  const events = await send(REQUEST);
  expect(typesOf(events)).toEqual(types);
  expect(showReply(events)).toMatch(shown);
  // A single request is the proof that no second try took place.
  expect(provider.requests).toHaveLength(1);
});

test('a reply that reached its limit says so, also when it is read again', async () => {
  provider.reply(`${SOUND} And`, { outOfTokens: true });
  const events = await send({ message: 'Hi' });
  // The mark is checked twice, on the closing event and on the stored reply, since a reopened
  // conversation has only the latter.
  expect(events.at(-1)).toMatchObject({ type: 'end', truncated: true });
  expect(await readReply(events)).toMatchObject({ content: `${SOUND} And`, truncated: true });
});

test('a model that always thinks is reminded where it cannot be forced', async () => {
  settings.preferredModel = 'claude-fable-5';
  provider.reply([{ tool: 'remove_node' }]);
  provider.reply('Now it is gone.');
  await send(REQUEST);
  expect(listRequests()[0]).toBe('auto + Harness reminder');
});
