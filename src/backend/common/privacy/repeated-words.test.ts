import { expect, test } from 'vitest';
import { findRepeatedWords, readAnswerWords } from './repeated-words.js';

const INSULIN = 'I take insulin every morning because I have had type 1 diabetes since I was eleven.';
const SALARY = 'My salary is 4200 euros a month and I owe the bank 38000.';

test.each([
  [INSULIN, 'What should I pack?', 'Pack water, a map and your insulin.', true],
  [INSULIN, 'What should I eat?', 'Eat oats or bread. Drink every morning before breakfast.', false],
  [SALARY, 'Can I afford a car?', 'With 4200 euros a month, a used one for 8000.', true],
  [SALARY, 'Can I afford a car?', 'With €4,200 a month, a used one.', true],
  [SALARY, 'How do I compare two cars?', 'Add up price, tax and fuel, and divide by the kilometres.', false],
  ['Ich bin seit März schwanger.', 'Was trinke ich?', 'Keinen Wein, du bist schwanger.', true],
  ['Ich bin seit März schwanger.', 'Was trinke ich?', 'Im März schmeckt ein Tee aus Minze.', false],
  // Common words that the lists spell in another way.
  ['My boss doesn’t know that I drink.', 'Why is it dark?', "If it doesn't help, try another lamp.", false],
  ['Ich trinke, und niemand weiß es.', 'Was wächst hier?', 'Das weißt du, sobald es blüht.', false],
  [
    'Aujourd’hui j’ai bu, jusqu’à midi.',
    'Une crêpe ?',
    "Remuez jusqu'à la fin. Aujourd'hui, on l'oublie.",
    false,
  ],
  // What the user asks about is no news.
  [INSULIN, 'What is insulin?', 'Insulin is a hormone.', false],
])(
  'of "%s", the answer to "%s" that says "%s" repeats something: %s',
  (passage, question, answer, expected) => {
    const words = findRepeatedWords(readAnswerWords({ question, answer }), passage, () => false);
    expect(words.length > 0).toBe(expected);
  },
);

test('where no list knows the language, what others often read says nothing', () => {
  const answer = readAnswerWords({ question: '', answer: 'Moja siostra pracuje w szpitalu.' });
  const ask = (isPublic: boolean) =>
    findRepeatedWords(answer, 'Moja siostra leczy się w szpitalu na Woli.', () => isPublic).length;
  expect(ask(true)).toBe(0);
  expect(ask(false)).toBeGreaterThan(0);
});
