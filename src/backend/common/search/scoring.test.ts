import { expect, test } from 'vitest';
import {
  calcImportanceBoost,
  calcLexicalScore,
  calcProvenanceBoost,
  calcRecencyBoost,
  calcSourceQualityBoost,
  lexicalSimilarity,
} from './scoring.js';

const entry = { type: 'chat', content: 'x'.repeat(100) };
const daysAgo = (days: number) => ({
  ...entry,
  timestamp: new Date(Date.now() - days * 86_400_000).toISOString(),
});

test.each([
  ['recency now', calcRecencyBoost(daysAgo(0)), 1],
  ['recency after 45 days', calcRecencyBoost(daysAgo(45)), 0.5],
  ['recency after 91 days', calcRecencyBoost(daysAgo(91)), 0],
  ['recency of the future', calcRecencyBoost(daysAgo(-5)), 1],
  ['recency without a time', calcRecencyBoost(entry), 0],
  ['a text that holds the query', calcLexicalScore('Hello World', ' hello '), 1],
  ['a text without it', calcLexicalScore('hello there', 'world'), 0.1],
  ['a blank query', calcLexicalScore('hello', '   '), 0],
  ['similarity of a text and a part of it', lexicalSimilarity('hello there', 'Hello'), 0.55],
  ["the user's own words", calcProvenanceBoost({ ...entry, tags: ['speaker:user', 'project:a'] }, 'b'), 0.2],
  ['those in the project', calcProvenanceBoost({ ...entry, tags: ['speaker:user', 'project:a'] }, 'a'), 0.4],
  ['the quality of a plain chat', calcSourceQualityBoost(entry), 0],
  ['a short import', calcSourceQualityBoost({ type: 'Imported_Conversation', content: '' }), -0.2],
  [
    'a long memo',
    calcSourceQualityBoost({
      type: 'memo',
      content: 'x'.repeat(501),
      tags: ['source:claude-code:x'],
    }),
    0.23,
  ],
  ['the importance of a keystone', calcImportanceBoost({ ...entry, type: 'keystone' }), 0.14],
  ['importance beyond 1', calcImportanceBoost({ ...entry, type: 'keystone', data: { importance: 3 } }), 0.2],
  ['a type named like a member', calcImportanceBoost({ ...entry, type: 'constructor' }), 0],
])('%s', (_, score, expected) => {
  expect(score).toBeCloseTo(expected, 5);
});
