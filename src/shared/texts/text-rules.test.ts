/*
 * Checks the rules that tell apart what stands in a text: code from prose, a whole word from part
 * of another, and one language or direction from the next. Rows pair a text with its expected
 * result, many of them edge cases.
 */
import { expect, test } from 'vitest';
import { countWords } from './count-words.js';
import { replaceWord } from './replace-word.js';
import { splitAtCode } from './split-at-code.js';
import { findDirection } from './text-direction.js';
import { findLanguage } from './text-language.js';

// A fence is closed by its own sign, so "~~~" within backticks stays code, and one that is never
// closed runs to the end. Leaving a quote ends its code, while "- ```" within code does not.
test.each([
  [
    '# Title -- one\nRun `fmt -- --check` -- now:\n\n```sql\n-- drop\n~~~\n```\nand --\n~~~\n-- open\n```\n',
    '# Title — one\nRun `fmt -- --check` — now:\n\n```sql\n-- drop\n~~~\n```\nand —\n~~~\n-- open\n```\n',
  ],
  [
    '> ```\n> -- drop\n> ```\n> and --\n> ```\n> -- open\nand --\n- ```\n  -- drop\n  - ```\n  ```\n- and --',
    '> ```\n> -- drop\n> ```\n> and —\n> ```\n> -- open\nand —\n- ```\n  -- drop\n  - ```\n  ```\n- and —',
  ],
])('corrections of %j leave its code alone', (markdown, expected) => {
  const parts = splitAtCode(markdown);
  expect(parts.map(({ text }) => text).join('')).toBe(markdown);
  const corrected = parts.map(({ text, isCode }) => (isCode ? text : text.replaceAll('--', '—')));
  expect(corrected.join('')).toBe(expected);
});

test.each([
  ['Tim has time for TIM.', 'Tim', '$& has time for $&.'],
  ['Änne, Hänne und Änne2', 'Änne', '$&, Hänne und Änne2'],
  ['C++ (v1.0)', 'C++', '$& (v1.0)'],
  ['Tim³ and CO₂', 'Tim', '$&³ and CO₂'],
  ['at Acme\nYachts', 'Acme Yachts', 'at $&'],
  ['我在腾讯工作', '腾讯', '我在$&工作'],
])('in %j, %s is replaced as a word', (text, word, expected) => {
  // "$&" as the replacement must come out as typed; handed to `replace` as a plain string, it
  // would put the found word back.
  expect(replaceWord(text, word, '$&')).toBe(expected);
});

test.each([
  ['One - two, three.', 4],
  ['我在腾讯工作三年了。', 6],
  ['東京で働いています、OpenAI で。', 7],
  ['แม่ซื้อผลไม้สดจากตลาดทุกเช้า แล้วทำอาหารให้ทุกคนในบ้านกิน', 14],
])('%j has %i words', (text, count) => expect(countWords(text)).toBe(count));

// The Arabic row has two Latin words and five Arabic ones once its address is dropped: 5 * 2 - 7 =
// 3, so "rtl". The address would add nine Latin words and turn it to "ltr".
test.each([
  ['The harbour is not as old as the town.', 'en-US', 'ltr'],
  ['Der Hafen ist nicht so alt wie die Stadt.', 'de-DE', 'ltr'],
  ['Le port n’est pas aussi vieux que la ville.', 'fr-FR', 'ltr'],
  ['El puerto no es tan viejo como la ciudad y su iglesia.', 'es-ES', 'ltr'],
  ['東京の港はTokyo Portと呼ばれる。', 'ja-JP', 'ltr'],
  ['这个港口比城市年轻。', 'zh-CN', 'ltr'],
  ['Гавань моложе города, и это было видно с моря: рыба.', 'ru-RU', 'ltr'],
  [
    'Kestrelbay GmbH تفتح الميناء الجديد يوم الثلاثاء: https://example.org/a/long/address/of/the/news',
    'ar-SA',
    'rtl',
  ],
  ['Haifa: הנמל נפתח', 'he-IL', 'rtl'],
  ['The word شكرا means thanks, and is one of the first to learn.', 'en-US', 'ltr'],
  ['2026: 12 %', undefined, undefined],
])('%j is written in %s, %s', (text, language, direction) => {
  expect([findLanguage(text), findDirection(text)]).toEqual([language, direction]);
});
