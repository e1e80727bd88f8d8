import { expect, test } from 'vitest';
import { cutReply } from './lumora-chat.js';

test.each([
  [[0], ['', 'a', 'Fifteen letters']],
  [[7], ['Fifteen', 'a', ' letters']],
  [[99], ['Fifteen letters', 'a', '']],
  [
    [7, 7],
    ['Fifteen', 'a', '', 'b', ' letters'],
  ],
  [
    [15, 7],
    ['Fifteen', 'b', ' letters', 'a', ''],
  ],
])('tools called after %j letters stand there', (places, expected) => {
  const calls = places.map((textPosAtCall, index) => ({ id: 'ab'[index]!, textPosAtCall }));
  const segments = cutReply('Fifteen letters', calls);
  expect(segments.map((segment) => ('text' in segment ? segment.text : segment.toolCallId))).toEqual(
    expected,
  );
});
