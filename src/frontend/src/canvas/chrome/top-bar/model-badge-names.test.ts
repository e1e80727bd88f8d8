/*
 * Checks the badge's texts for models and providers, fallbacks included.
 */
import { expect, test } from 'vitest';
import { modelDisplayLabel, providerDisplayName } from './model-badge-names.js';

test('the badge shortens ids that it does not know', () => {
  expect(modelDisplayLabel('gpt-4o-mini-2024')).toBe('GPT-4o Mini');
  expect(modelDisplayLabel('x'.repeat(20))).toBe('x'.repeat(20));
  // The dots count towards the limit: 17 characters and 3 dots make 20.
  expect(modelDisplayLabel('x'.repeat(30))).toBe(`${'x'.repeat(17)}...`);
  expect(['anthropic', 'xai', undefined].map(providerDisplayName)).toEqual(['Claude', 'Xai', 'Unknown']);
});
