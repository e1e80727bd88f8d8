/*
 * Pins the wording of describeScrub and its isChanged for single statuses, each completed with
 * attempted: true. The third row shows that a removed list outweighs the sweep counters: 2 terms
 * and 2 replacements are told as 1 and 3. The 'constructor' row guards against finding a property
 * that every plain object inherits.
 */
import { expect, test } from 'vitest';
import type { ScrubStatus } from '#shared/profile/profile.js';
import { describeScrub } from './describe-scrub.js';

test.each<[Partial<ScrubStatus>, isChanged: boolean, text: string]>([
  [
    { scrubbed: 1 },
    true,
    '1 string rewritten in place; 0 additional replacements across 0 terms via consistency sweep.',
  ],
  [
    { consistency_sweep_terms: 1, consistency_sweep_replacements: 2 },
    true,
    '0 strings rewritten in place; 2 additional replacements across 1 term via consistency sweep.',
  ],
  [
    {
      consistency_sweep_terms: 2,
      consistency_sweep_replacements: 2,
      removed: [{ text: 'Bremen', count: 3, sweptCount: 3 }],
    },
    true,
    '0 strings rewritten in place; 3 additional replacements across 1 term via consistency sweep.',
  ],
  [{ reason: 'llm_error:timed out: 30 s' }, false, 'LLM error: timed out: 30 s'],
  [{ reason: 'constructor' }, false, 'No redactions applied.'],
])('%j is told as it was', (status, isChanged, text) => {
  expect(describeScrub({ attempted: true, ...status })).toEqual({ isChanged, text });
});
