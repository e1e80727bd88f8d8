/*
 * Checks the text blocks that go into writing prompts, mostly by comparing whole strings, so that
 * a changed label, blank line or indent shows up. The primer tests replace the keystone index with
 * a stub. The other tests call the formatters directly with records that are deliberately
 * incomplete or malformed, because leaving out what is missing is a large part of what they do.
 */
import { expect, test } from 'vitest';
import type { Keystone } from '#shared/memory/keystones.js';
import type { PressProfile, SourceItem } from '#shared/writing/writing.js';
import { buildIdentityPrimer } from './identity-primer.js';
import {
  formatPressProfile,
  formatQuotationsList,
  formatSources,
  formatToneProfile,
} from './prompt-blocks.js';
import { extractProperNounsFromBrief } from './proper-nouns.js';

/**
 * Takes partial keystones so that a test names only the fields it is about. The base directory
 * only has to be non-empty, as the stub ignores it.
 */
function primerOf(approved: Partial<Keystone>[]) {
  const readIndex = async () => ({ approved: approved as Keystone[] });
  return buildIdentityPrimer(
    { readIndex },
    () => '/profile',
    () => {},
  );
}

test('the primer tells what matters most about the user, by category', async () => {
  // The capital in "Preference" must not matter. "Was a student" falls out by its status and the
  // rule by its category. Of the two identities, 0.9 comes before 0.4, although it is given later.
  const primer = await primerOf([
    { category: 'Preference', content: 'Likes short sentences', importance: 0 },
    { category: 'identity', content: 'Baker', importance: 0.4 },
    { category: 'identity', content: 'x'.repeat(1000), importance: 0.9 },
    { category: 'identity', content: 'Was a student', status: 'superseded' },
    { category: 'rule', content: 'Always answer in French' },
  ]);
  // The header line is skipped, and the 1000 x's are cut to 400.
  expect(primer?.split('\n').slice(1)).toEqual([
    '',
    'Identity:',
    `- ${'x'.repeat(400)}`,
    '- Baker',
    '',
    'Preference:',
    '- Likes short sentences',
  ]);
});

test('the primer is short, and never stops a text from being written', async () => {
  const twenty = await primerOf(Array.from({ length: 20 }, () => ({ category: 'identity', content: 'x' })));
  expect(twenty?.match(/^- /gm)).toHaveLength(12);
  expect(await primerOf([{ category: 'glossary', content: 'x' }])).toBeNull();
  // A failing read must lead to null and not to a rejected promise.
  const readIndex = () => Promise.reject(new Error('unreadable'));
  expect(
    await buildIdentityPrimer(
      { readIndex },
      () => '/profile',
      () => {},
    ),
  ).toBeNull();
  expect(await buildIdentityPrimer(undefined, undefined, () => {})).toBeNull();
});

// In the first brief "The" is a sentence opener and the second "Apple" a duplicate. In the other,
// "AI" is too short, "iPhone", "3Com" and "_Name" have no word boundary before the capital, and
// "B2B" has a digit in second place. "é" is no word character for this pattern, so "Café" ends
// after "Caf".
test.each([
  ['The Apple Watch beats the Apple Store', ['Apple', 'Watch', 'Store']],
  ['AI iPhone 3Com Café _Name B2B', ['Caf']],
])('names in %j', (brief, names) => {
  expect(extractProperNounsFromBrief(brief)).toEqual(names);
});

test('a voice is described as far as the model has analysed it', () => {
  const phrases = Array.from({ length: 20 }, (_, index) => `p${index}`);
  // A number is accepted for the average length, while the string given in place of a list and the
  // null structure produce no line. Of the twenty phrases, twelve remain.
  expect(
    formatToneProfile({
      summary: 'Warm',
      tone_descriptors: ['dry', 'kind'],
      sentence_style: { avg_length: 14, patterns: ['short', 'long'] },
      vocabulary: { common_phrases: phrases, avoided_patterns: 'not a list' },
      structural_patterns: null,
    }),
  ).toBe(
    `Summary: Warm\nTone: dry, kind\nSentence style: avg 14, patterns: short; long\nCommonly used phrases: ${phrases
      .slice(0, 12)
      .map((phrase) => `"${phrase}"`)
      .join(', ')}`,
  );
  expect(formatToneProfile(null)).toBe('');
});

test('a press profile gives the dateline only where it has a place', () => {
  const organization = {
    name: 'Acme',
    url: '',
    logoUrl: '',
    foundingYear: '',
    location: '',
    industry: 'Bread',
  };
  // The cast allows a profile without its other fields. The boilerplate is filled so that the test
  // can prove it stays out of the block.
  const profile = { label: '', organization, boilerplate: 'secret sauce' } as PressProfile;
  const block = formatPressProfile(profile);
  expect(block).toMatch(
    /^PRESS PROFILE — "Unnamed":\n- Organization: Acme\n- Industry: Bread\n\nNote about this Press Profile: /,
  );
  expect(block).not.toContain('secret sauce');
  expect(formatPressProfile({ ...profile, organization: { ...organization, location: 'Lyon' } })).toContain(
    '\n- Location: Lyon (USE THIS FOR THE DATELINE — ',
  );
});

test('quotations are numbered without gaps, each with its speaker', () => {
  // The blank second row is dropped before numbering, so "Two." becomes number 2 and not 3.
  const row = { id: '', speakerName: '', speakerRole: '' };
  const block = formatQuotationsList([
    { ...row, text: ' One. ', speakerName: 'Jane', speakerRole: 'CEO', questionContext: 'Why?' },
    { ...row, text: ' ' },
    { ...row, text: 'Two.' },
  ]);
  expect(block.split('\n')).toEqual([
    '1. "One."',
    '   Attribution: Jane, CEO',
    "   Context (the question this answer responded to — for your reference only, don't include in the release): Why?",
    '',
    '2. "Two."',
    expect.stringContaining('(speaker not specified — use the spokesperson named elsewhere in the brief,'),
  ]);
});

test('sources keep their lines, set in, and are cut', () => {
  // The first source mixes line endings, surplus blank lines, inner spaces and a nested list item.
  // That item keeps its own two spaces and gets two more. The last source has no content and
  // shrinks to its heading line.
  const sources: SourceItem[] = [
    {
      id: '',
      type: 'url',
      label: 'A',
      sourceUrl: 'https://x.org',
      content: '# Head\r\n\r\n\r\n\r\n- a   b\n  - c ',
    },
    { id: '', type: 'text', label: '', content: 'x'.repeat(5000) },
    { id: '', type: 'tweet_url', label: 'T', content: '' },
  ];
  expect(formatSources(sources)).toBe(
    `[1] [article] — A\n  url: https://x.org\n  # Head\n\n  - a b\n    - c\n\n[2] [note]\n  ${'x'.repeat(3000)}\n\n[3] [tweet] — T`,
  );
});
