/*
 * Pins down which memories count as the user's own words, and how the kind of a memory is written
 * to a tag and read back.
 */
import { expect, test } from 'vitest';
import { isUserVoiceMemory } from '#store/exchanges/user-voice.js';
import { flavorToSemanticType, getSemanticType, semanticTypeTag } from './semantic-types.js';

// The type outweighs the tags: a `conversation` stays false even with `speaker:user`. A missing
// speaker tag counts as the user.
test.each([
  ['chat', ['speaker:assistant'], false],
  ['chat', ['project:x', 'speaker:User'], true],
  ['chat', ['Speaker:human:2'], true],
  ['chat', ['speaker:assistant', 'speaker:user'], false],
  ['conversation', ['speaker:user'], false],
  ['keystone', [], false],
  ['identity_profile', ['identity', 'ai_generated'], false],
  ['conversation_summary', [], false],
  ['notebook_page', undefined, true],
])('a %s memory with the tags %j is the user speaking: %s', (type, tags, isUser) => {
  expect(isUserVoiceMemory({ type, tags, content: 'I planted the tomatoes' })).toBe(isUser);
  // Blank content holds no words, so even the rows that expect true give false here.
  expect(isUserVoiceMemory({ type, tags, content: ' \n' })).toBe(false);
});

test('the kind of a daily insight can be read back from its tag', () => {
  const tag = semanticTypeTag(flavorToSemanticType('onthisday'));
  expect(tag).toBe('semantic-type:fact');
  expect(getSemanticType({ tags: ['daily', tag] })).toBe('fact');
});

// Case does not matter, but the kind must be a listed one and the tags a list.
test.each([
  [{ tags: ['Semantic-Type:Pattern'] }, 'pattern'],
  [{ tags: ['semantic-type:debug'] }, null],
  [{ tags: 'semantic-type:fact' }, null],
  [null, null],
])('%j is of the kind %s', (entry, type) => {
  expect(getSemanticType(entry)).toBe(type);
});

// Plain objects inherit `constructor`, so this shows that an inherited value does not pass for a
// kind either.
test('an unknown flavour leaves no tag', () => {
  expect(semanticTypeTag(flavorToSemanticType('constructor'))).toBeNull();
});
