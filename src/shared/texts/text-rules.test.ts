import { expect, test } from 'vitest';
import { countWords } from './count-words.js';
import { replaceWord } from './replace-word.js';
import { splitAtCode } from './split-at-code.js';

test('corrections of a text leave its code alone', () => {
  const markdown =
    '# Title -- one\nRun `fmt -- --check` -- now:\n\n```sql\n-- drop\n~~~\n```\nand --\n~~~\n-- open\n```\n';
  const parts = splitAtCode(markdown);
  expect(parts.map(({ text }) => text).join('')).toBe(markdown);
  const corrected = parts.map(({ text, isCode }) => (isCode ? text : text.replaceAll('--', '—')));
  expect(corrected.join('')).toBe(
    '# Title — one\nRun `fmt -- --check` — now:\n\n```sql\n-- drop\n~~~\n```\nand —\n~~~\n-- open\n```\n',
  );
});

test.each([
  ['Tim has time for TIM.', 'Tim', '$& has time for $&.'],
  ['Änne, Hänne und Änne2', 'Änne', '$&, Hänne und Änne2'],
  ['C++ (v1.0)', 'C++', '$& (v1.0)'],
  ['at Acme\nYachts', 'Acme Yachts', 'at $&'],
  ['我在腾讯工作', '腾讯', '我在$&工作'],
])('in %j, %s is replaced as a word', (text, word, expected) => {
  expect(replaceWord(text, word, '$&')).toBe(expected);
});

test.each([
  ['One - two, three.', 4],
  ['我在腾讯工作三年了。', 6],
  ['東京で働いています、OpenAI で。', 7],
])('%j has %i words', (text, count) => expect(countWords(text)).toBe(count));
