/*
 * Pins down the rules by which keystones are compared and corroborated: which words count, when
 * two texts are near-duplicates by wording or by meaning, and which search hits may support a
 * claim. The cases sit right at the thresholds, so changing a constant in the tested modules is
 * likely to show up here.
 */
import { expect, test } from 'vitest';
import { pickCorroborationScore } from './corroboration.js';
import {
  findNearDuplicateKeystone,
  findNearDuplicateKeystoneSemantic,
  normalizeKeystoneText,
  tokenSet,
} from './near-duplicates.js';

test('only words that tell something count', () => {
  // Quotes vanish without a gap, so the first word becomes "its", while the dash turns into a
  // blank. Of the three words, "its" is too short and "truly" is a stop word.
  const text = 'It\u2019s \u201Cself-aware\u201D \u2014 truly!';
  expect(normalizeKeystoneText(text)).toBe('its self-aware truly');
  expect([...tokenSet(text)]).toEqual(['self-aware']);
});

const LEAD =
  'Patience grows where questions stay open and answers may take as long as they need to ripen, I find';
const find = (candidate: string, ...contents: unknown[]) =>
  findNearDuplicateKeystone(
    candidate,
    contents.map((content) => ({ content }) as { content: string }),
  )?.content;

// Six words against six with two shared make 2 / 10 = 0.2, just the default threshold; a seventh
// word makes 2 / 11, which is below it. The long fillers push the word share down, so that only
// the shared beginning can decide.
test.each([
  ['two of ten words', 'alpha bravo charlie delta echo1 golf', 'alpha bravo hotel india juliet kilo', true],
  [
    'two of eleven',
    'alpha bravo charlie delta echo1 golf',
    'alpha bravo hotel india juliet kilo lima',
    false,
  ],
  [
    'the same beginning',
    LEAD,
    `Preface. ${LEAD}: ${'other words follow here '.repeat(3)}${tokens(60)}`,
    true,
  ],
  ['a short piece', 'patience grows', `patience grows ${tokens(60)}`, false],
  ['nothing but signs', '?!', '?!', false],
])('%s', (_name, candidate, known, isDuplicate) => {
  // The null in front checks that a broken entry is skipped instead of stopping the search.
  expect(find(candidate, null, known)).toBe(isDuplicate ? known : undefined);
});

test('the first of several is named', () => {
  // The second text is identical, but the first already passes with 2 / 3 of the words, and the
  // order decides.
  expect(find('alpha bravo', 'alpha bravo charlie', 'alpha bravo')).toBe('alpha bravo charlie');
});

test('the nearest in meaning is found, and a failing model stops nothing', async () => {
  // The claim points along the first axis, so "near" scores 0.8, just above the threshold of 0.78.
  // The rows of "nearer" average to [1, 0.1], about 0.995, and "far" scores 0.
  const vectors: Record<string, unknown> = {
    claim: [[2, 0]],
    near: new Float32Array([0.8, 0.6]),
    // One row for each word.
    nearer: [
      [1, 0.2],
      [1, 0],
    ],
    far: [0, 1],
    none: 'x',
  };
  const embed = async (text: string) => vectors[text] ?? Promise.reject(new Error('No model'));
  const compare = (...contents: string[]) =>
    findNearDuplicateKeystoneSemantic(
      'claim',
      contents.map((content) => ({ content })),
      embed,
    );
  expect(await compare('near', 'far', 'none', 'nearer')).toMatchObject({ match: { content: 'nearer' } });
  expect((await compare('far', 'near')).similarity).toBeCloseTo(0.8);
  expect(await compare('far')).toEqual({ match: null, similarity: 0 });
  expect(await compare('near', 'unknown')).toEqual({ match: null, similarity: 0 });
});

test('the journal does not bear witness for itself', () => {
  // The first is ruled out by its id, the second by its type and the third by its tag. The fourth
  // has its score under another name, and null is not counted at all.
  const hits = [
    { id: 'nb_p1', __score: 0.9 },
    { id: 'a', type: 'journal_entry', __score: 0.8 },
    { id: 'b', tags: ['domain:Journal'], __score: 0.5 },
    { id: 'c', score: 0.42 },
    null,
  ];
  const excludeIds = ['nb_p1'];
  expect(pickCorroborationScore({ results: hits }, { excludeIds })).toEqual({
    topScore: 0.42,
    topId: 'c',
    considered: 1,
    excluded: 3,
  });
  expect(pickCorroborationScore(hits, { excludeIds, excludeJournal: false })).toEqual({
    topScore: 0.8,
    topId: 'a',
    considered: 3,
    excluded: 1,
  });
  // A negative score does not beat the starting value of 0, so no hit is named.
  expect(pickCorroborationScore([{ id: 'x', score: -1 }])).toMatchObject({ topScore: 0, topId: null });
});

/** Words that occur nowhere else. */
function tokens(count: number): string {
  return Array.from({ length: count }, (_, number) => `word${number}`).join(' ');
}
