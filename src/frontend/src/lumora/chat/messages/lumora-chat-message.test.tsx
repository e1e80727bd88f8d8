import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import type { OverlayReply } from '../conversation/overlay-message.js';
import { LumoraChatMessage } from './lumora-chat-message.js';

function draw(reply: Partial<OverlayReply>, { isStreaming = false, showDebugBanners = false } = {}): string {
  const message: OverlayReply = {
    role: 'assistant',
    content: '',
    timestamp: '',
    viewAtTime: null,
    toolCalls: [],
    ...reply,
  };
  const html = renderToStaticMarkup(<LumoraChatMessage {...{ message, isStreaming, showDebugBanners }} />);
  return html
    .replace(/<[^>]+>/g, ' ')
    .replaceAll('&#x27;', "'")
    .replace(/\s+/g, ' ')
    .replace('Lumora ', '')
    .trim();
}

const call = (id: string, status: 'success' | 'pending', result = '') => ({
  id,
  name: `tool-${id}`,
  args: {},
  textPosAtCall: 0,
  status,
  result,
});
const read = (confidence: number) =>
  draw({ ocr: { used: true, confidence } }).replace(/ \(no response\)$/, '');

test('a picture that was only read is told with how sure that is', () => {
  const rest = "the model read the recognized text, it didn't see the image itself.";
  expect(read(0)).toBe(`Read text from your image via on-device OCR — ${rest}`);
  expect(read(59)).toBe(
    `Read text from your image via on-device OCR (~59% confidence) — ${rest} Low confidence — may contain errors.`,
  );
  expect(read(60)).toBe(`Read text from your image via on-device OCR (~60% confidence) — ${rest}`);
});

test.each<[string, Partial<OverlayReply>, boolean, string]>([
  ['waits', {}, true, 'Lumora is thinking…'],
  ['thinks aloud', { thinking: 'Hm' }, true, 'Thinking… Hm'],
  ['speaks', { thinking: 'Hm', content: 'Yes' }, true, 'Thought process Yes'],
  ['stayed silent', { thinking: 'Hm' }, false, 'Thought process (no response)'],
  [
    'used tools at unknown places',
    { content: 'Yes', toolCalls: [call('a', 'success'), call('b', 'success'), call('c', 'pending')] },
    false,
    '3 tools 2 ok 1 running… Yes',
  ],
  [
    'used a tool within its text',
    {
      content: 'Yes',
      toolCalls: [call('a', 'success', 'Done')],
      segments: [
        { type: 'text', text: 'Yes' },
        { type: 'tool', toolCallId: 'a' },
        { type: 'tool', toolCallId: 'gone' },
      ],
    },
    false,
    'Yes ✓ tool-a show result',
  ],
])('a reply that %s', (_, reply, isStreaming, expected) => {
  expect(draw(reply, { isStreaming })).toBe(expected);
});

test('only developers read of second attempts, and of the graver reason when there were two', () => {
  const reply = { content: 'Yes', retriedFromHallucination: true, retriedFromEmptyTurn: true } as const;
  expect(draw(reply)).toBe('Yes');
  const told = draw(reply, { showDebugBanners: true });
  expect(told).toMatch(/^✓ Retried with forced tool use\. .* Yes$/);
  expect(told).not.toContain('empty turn');
});
