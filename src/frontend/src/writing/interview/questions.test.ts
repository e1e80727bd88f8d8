/*
 * Checks that answers outlast a new set of questions and that they turn into quotations with the
 * right speaker.
 */
import { expect, test } from 'vitest';
import { type AskedQuestion, buildQuotationsFromAnswers, replaceQuestions } from './questions.js';

const ask = (text: string) => ({ id: text, text });
const asked = (text: string, more: Partial<AskedQuestion> = {}): AskedQuestion => ({
  ...ask(text),
  answer: '',
  isSkipped: false,
  speaker: { name: '', role: '' },
  ...more,
});

test('other questions cost no answer, however many there are', () => {
  const before = [
    asked('a', { answer: 'First', speaker: { name: 'Ines', role: '' } }),
    asked('b', { isSkipped: true }),
    asked('c', { answer: 'Third' }),
    asked('d'),
  ];
  // Five questions for four: answers go by position, so '1' takes 'First' and '3' takes 'Third',
  // while '5' has no forerunner and starts empty.
  const more = ['1', '2', '3', '4', '5'].map(ask);
  expect(replaceQuestions(more, before).map(({ text, answer }) => text + answer)).toEqual([
    '1First',
    '2',
    '3Third',
    '4',
    '5',
  ]);
  // One question for four: '1' takes over from 'a'. Of the rest, 'c' stays because it is answered;
  // skipped 'b' and empty 'd' go.
  expect(replaceQuestions([ask('1')], before)).toEqual([{ ...before[0], ...ask('1') }, before[2]]);
});

test('an answer is quoted as the words of whoever gave it', () => {
  // The blank name falls back to 'Ines' while the role 'Pilot' stands. The blank answer and the
  // skipped one yield no quotation.
  const quotations = buildQuotationsFromAnswers(
    [
      asked('Why?', { answer: ' Because. ' }),
      asked('How?', { answer: 'Slowly.', speaker: { name: ' ', role: 'Pilot' } }),
      asked('When?', { answer: '  ' }),
      asked('Who?', { answer: 'Me', isSkipped: true }),
    ],
    { name: 'Ines ', role: 'Founder' },
  );
  expect(quotations.map(({ id, ...quotation }) => quotation)).toEqual([
    { text: 'Because.', speakerName: 'Ines', speakerRole: 'Founder', questionContext: 'Why?' },
    { text: 'Slowly.', speakerName: 'Ines', speakerRole: 'Pilot', questionContext: 'How?' },
  ]);
  expect(new Set(quotations.map(({ id }) => id)).size).toBe(2);
});
