import { expect, test } from 'vitest';
import type { OverlayStreamEvent } from '#shared/lumora/lumora-chat.js';
import { addToReply } from './add-to-reply.js';
import type { OverlayReply } from './overlay-message.js';
import { revealMore, showBeginning } from './paced-reveal.js';

const PLACEHOLDER: OverlayReply = {
  role: 'assistant',
  content: '',
  timestamp: '2026-05-01T10:00:00.000Z',
  viewAtTime: 'home',
  toolCalls: [],
};
const say = (text: string): OverlayStreamEvent => ({ type: 'delta', text });
const call = (id: string, textPosAtCall: number): OverlayStreamEvent => ({
  type: 'tool-start',
  tool: { id, name: 'add_note', args: {} },
  textPosAtCall,
});
const finish = (id: string): OverlayStreamEvent => ({
  type: 'tool-result',
  tool: { id, name: 'add_note' },
  status: 'success',
  result: 'Added',
});
const play = (...events: OverlayStreamEvent[]) => events.reduce(addToReply, PLACEHOLDER);
const draw = ({ segments = [] }: OverlayReply) =>
  segments.map((segment) => (segment.type === 'text' ? segment.text : `[${segment.toolCallId}]`)).join('');

test('a tool stands where it was called, however far the text shows', () => {
  const reply = play(call('a', 0), say('One two '), call('b', 8), finish('b'), say('three'));
  const drawn = [0, 7, 8, 10, 13].map((length) => draw(showBeginning(reply, length)));
  expect(drawn).toEqual(['[a]', '[a]One two', '[a]One two [b]', '[a]One two [b]th', '[a]One two [b]three']);
});

test('a result without its call still shows', () => {
  expect(play(say('Hi'), finish('lost'))).toMatchObject({
    toolCalls: [{ id: 'lost', status: 'success', result: 'Added' }],
  });
});

test('a second attempt begins from nothing, and says what was wrong with the first', () => {
  const signals = [{ type: 'tool-action-claim-without-call' as const, match: 'I added' }];
  const first: OverlayStreamEvent[] = [
    { type: 'thinking-delta', text: 'Hm' },
    say('I added it'),
    call('a', 3),
  ];
  const retried = play(...first, { type: 'retry-pending', signals });
  expect(retried).toMatchObject({ content: '', toolCalls: [], retryReason: 'hallucination' });
  expect(retried).not.toHaveProperty('thinking');
  expect(retried).not.toHaveProperty('segments');
  const resolved = addToReply(retried, { type: 'retry-resolved', stillFlagged: false, signals: null });
  expect(resolved).toMatchObject({ retriedFromHallucination: true, originalHallucinationSignals: signals });
  expect(resolved).not.toHaveProperty('retryInProgress');
});

test('text shows letter by letter, and faster the more of it waits', () => {
  expect([1, 14, 15, 70, 71, 5000].map((waiting) => revealMore(100 + waiting, 100) - 100)).toEqual([
    1, 1, 2, 5, 6, 6,
  ]);
});
