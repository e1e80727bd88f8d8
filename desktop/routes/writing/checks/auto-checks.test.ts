/*
 * Pins the statuses, scores, weights and messages of the automatic checks, mostly by running all
 * of them on a default piece with a few fields changed. checksOf turns the resulting list into an
 * object by id, so that a table row can look at one check and ignore the rest. Small builders
 * supply words, briefs and sources, and the tables pair a draft or title with what is expected at
 * the edges of a rule.
 */
import { expect, test } from 'vitest';
import type { WritingPiece } from '#shared/writing/writing.js';
import { defaultPiece } from '#shared/writing/writing-piece.js';
import { formatAutoChecksForPrompt, runAutoChecks } from './auto-checks.js';
import { approximateTitlePx } from './title-checks.js';

function checksOf(type: string, changes: Partial<WritingPiece>) {
  const { checks } = runAutoChecks({ ...defaultPiece(type), ...changes });
  return Object.fromEntries(checks.map(({ id, ...check }) => [id, check]));
}

/**
 * Repeating one plain word gives an exact count without bringing in headings, quotes or stock
 * phrases.
 */
const words = (count: number) => Array(count).fill('word').join(' ');
const brief = (targetLength: number) => ({ angleNotes: '', audience: '', targetLength });
const source = (sourceUrl: string, label = '') => ({
  id: '',
  type: 'url' as const,
  label,
  sourceUrl,
  content: '',
});

test('an empty blog post with a title only', () => {
  const { checks, overall } = runAutoChecks({ ...defaultPiece('blog'), title: 'Plan' });
  // The results come in the order of the list of checks. The seven marked na add nothing to either
  // side of the score, so 3.3 points of 6.6 make 50.
  expect(checks.map(({ id, status }) => `${id} ${status}`)).toEqual([
    'word-count fail',
    'title-length pass',
    'title-casing pass',
    'h2-structure fail',
    'atomic-blocks fail',
    'snippet-candidate warn',
    'target-keyword na',
    'related-keywords na',
    'interlinks na',
    'sources-cited na',
    'llm-isms pass',
    'dateline na',
    'attributed-quotes na',
    'puffery na',
  ]);
  // (0.2 + 1 + 0.6 + 0 + 0 + 0.5 + 1) of 6.6
  expect(overall).toBe(50);
});

test('a press release is scored on its own checks, and the model reads what to mend', () => {
  // The two free-standing dashes count as words: 14 pieces stand before the 314 repeated words,
  // which makes 328, and that is 27% short of 450.
  const draft = `AUSTIN, TX — March 3, 2026 — Our unparalleled bread. “Come,” said Jane Doe. ${words(314)}`;
  const scorecard = runAutoChecks({ ...defaultPiece('press_release'), draft });
  expect(scorecard.overall).toBe(84);
  expect(formatAutoChecksForPrompt(scorecard)).toBe(
    [
      'Overall auto-check score: 84/100',
      '',
      'WARNING CHECKS — should address if possible:',
      '  ⚠ Word Count: 328 words (target 450, −27%)',
      '  ⚠ Marketing Puffery: 1 marketing-cliché term in release prose: "unparalleled". Either attribute it in a quote or remove',
      '',
      'PASSING (3): LLM-isms, Dateline, Attributed Quotes',
    ].join('\n'),
  );
});

/**
 * Both drafts say the same, with a listing whose lines look like headings. The first lead has 60
 * words, below the bounds of 80 and 70; the second has 90, above both.
 */
const HTML = `<h1>A plan</h1><pre><code># no title
## no section</code></pre><h2>Setup</h2><p>${words(60)}</p><h2>Use</h2><ul><li><p>${words(90)}</p></li></ul>`;
const MARKDOWN = `# A plan\n\n\`\`\`\n# no title\n## no section\n\`\`\`\n\n## Setup\n\n${words(60)}\n\n## Use\n\n- ${words(90)}`;

test.each([
  ['Markdown', MARKDOWN],
  ['HTML', HTML],
])('sections are read from %s, and comments in code are none', (_format, draft) => {
  // With the H1 taken out, the title check must fall back to the title of the brief, although the
  // listing still holds a line that looks like an H1.
  expect(
    checksOf('blog', { draft: draft.replace('# A plan', '').replace('<h1>A plan</h1>', ''), title: 'T' }),
  ).toMatchObject({
    'title-length': { message: expect.stringMatching(/^brief title: 1 chars/) },
  });
  expect(checksOf('blog', { draft })).toMatchObject({
    'title-length': { status: 'pass', message: expect.stringMatching(/^H1: 6 chars/) },
    'h2-structure': { status: 'pass', message: '2 H2 sections, 2 with substantive content' },
    'atomic-blocks': { status: 'pass', message: '1 of 2 H2 sections have atomic-shaped leads (≤80 words)' },
    'snippet-candidate': { status: 'pass', message: 'Shortest H2 lead is 60 words (≤70 — snippet-ready)' },
  });
});

// 1050 against 1200 is 12.5% short and shown as 13. A target of 40 is raised to 100, and a target
// of 0 counts as not set, which gives 1200 for a blog post. The expected numbers are formatted by
// toLocaleString too, so the rows hold in other locales.
test.each([
  [1050, 1200, 'pass', `${(1050).toLocaleString()} words (target ${(1200).toLocaleString()}, −13%)`],
  [100, 40, 'pass', '100 words (target 100, +0%)'],
  [700, 500, 'warn', '700 words (target 500, +40%)'],
  [700, 0, 'fail', `700 words (target ${(1200).toLocaleString()}, −42%)`],
])('%i words against %i', (count, targetLength, status, message) => {
  const { 'word-count': check } = checksOf('blog', { draft: words(count), brief: brief(targetLength) });
  expect(check).toMatchObject({ status, message });
});

// Length and width are judged separately. 37 wide letters of 16px make 592px and fail although
// they are few; 61 narrow ones take about 397px and fail by their number, where 60 only warn.
test.each([
  ['How to build persistent memory for AI assistants in 2026', 'warn', '56 chars (~551px)'],
  ['M'.repeat(37), 'fail', '37 chars (~592px)'],
  ['i'.repeat(60), 'warn', '60 chars (~390px)'],
  ['i'.repeat(61), 'fail', '61 chars (~397px)'],
])('the title %s is as wide as search results show it', (title, status, measured) => {
  const { 'title-length': check } = checksOf('blog', { title });
  expect(check).toMatchObject({ status, message: expect.stringContaining(`brief title: ${measured}`) });
  expect(approximateTitlePx('Hello')).toBe(50);
});

// A fault of null means that the check passes. Those rows allow a capital after a colon or dash,
// capitals inside the keyword, and accented letters; the open bracket must not be read as pattern
// syntax.
test.each([
  [
    'How To Use AI',
    '',
    'function words capitalized mid-clause (should be lowercase outside the keyword): "To"',
  ],
  [
    'AI for marketing: how to start',
    'ai for marketing',
    'primary keyword "ai for marketing" should be title-cased in the title — lowercase words: "for", "marketing"',
  ],
  ['AI For Marketing: How to start — The basics', 'ai for marketing', null],
  ['Élan Vital in "Local-First" tools', 'élan vital', null],
  ['Why (beta', '(beta', null],
])('the capitals of %j with the keyword %j', (title, targetKeyword, fault) => {
  const { 'title-casing': check } = checksOf('blog', { title, targetKeyword });
  expect(check).toMatchObject(fault ? { status: 'warn', message: fault } : { status: 'pass' });
});

// The word said contains the letters ai, so the rows with it show that only the whole word counts.
test.each([
  ['# AI notes\n\nOn AI.\n\n## Why AI\n\nx', 'pass', '"ai" present in H1, first paragraph, and ≥1 H2'],
  ['# AI notes\n\n- she said\n\n## Why AI\n\nx', 'warn', '"ai" missing from: first paragraph'],
  ['# AI notes\n\n## Why\n\nx', 'warn', '"ai" only in H1 — missing first paragraph + any H2'],
  ['# Notes\n\nshe said', 'fail', '"ai" not found in H1, first paragraph, or any H2'],
])('where the keyword stands in %j', (draft, status, message) => {
  // The blanks around the keyword are trimmed off, and the messages quote it without them.
  expect(checksOf('blog', { draft, targetKeyword: ' ai ' })['target-keyword']).toMatchObject({
    status,
    message,
  });
});

test('related keywords count by their share', () => {
  // The first three stand in the draft, whatever their capitals, and a1 to a7 do not, hence a
  // score of 0.3.
  const relatedKeywords = ['Q&A', 'local-first', 'bread', 'a1', 'a2', 'a3', 'a4', 'a5', 'a6', 'a7'];
  const draft = 'Weekly q&a on local-first bread';
  expect(checksOf('blog', { draft, relatedKeywords })['related-keywords']).toMatchObject({
    status: 'warn',
    score: 0.3,
    message: '3 of 10 related keywords integrated — could weave in more where natural',
  });
});

test('links within the site count once for each page', () => {
  const site = { sitemapUrl: 'https://www.x.org/sitemap.xml', sitemapPages: [{ url: '', title: '' }] };
  // The first three links lead to one page, since www, the fragment and the relative form make no
  // difference, and the fourth leads to another site. One page scores 0.5.
  const once = '[a](https://x.org/p#top) [b](https://www.x.org/p) [c](/p) [d](https://y.org/p)';
  expect(checksOf('blog', { ...site, draft: once }).interlinks).toMatchObject({ status: 'warn', score: 0.5 });
  // An HTML link counts like a Markdown one and brings the second page.
  const draft = `${once} <a href="https://x.org/q">e</a>`;
  expect(checksOf('blog', { ...site, draft }).interlinks?.message).toBe('2 internal links to www.x.org');
  // No host can be read from this sitemap address, so the check warns, but with half a weight.
  expect(checksOf('blog', { ...site, sitemapUrl: 'x' }).interlinks).toMatchObject({
    status: 'warn',
    weight: 0.5,
  });
});

test('sources are cited by links to their pages', () => {
  // The first source counts as cited although scheme, www, closing slash and query differ from the
  // link, and brackets in the address do not end it early. The last has no address and is left out
  // of the three. A long label is shortened, and where there is none the host stands in.
  const sources = [
    source('https://www.x.org/a_(b)/?utm=1'),
    source('https://y.org/z', `${'n'.repeat(38)} long name`),
    source('https://www.z.org/'),
    source(''),
  ];
  const draft = 'See [this](http://x.org/a_(b)).';
  expect(checksOf('blog', { draft, sources })['sources-cited']).toMatchObject({
    status: 'warn',
    message: `1 of 3 linkable sources cited inline — still bare: ${'n'.repeat(38)}…; z.org`,
  });
  expect(checksOf('blog', { draft, sources: [source('')] })['sources-cited']).toMatchObject({
    weight: 0.5,
    message: '1 source attached as background (none have URLs to link inline)',
  });
});

// A repeated phrase counts each time but is named once. Three finds fail in a short draft and only
// warn among two thousand words, so their density matters.
test.each([
  [`Moreover, and moreover. ${words(10)}`, 'warn', '2 clichés detected: moreover'],
  [`It's not magic, it's a myriad of pivotal things.`, 'fail', '3 clichés detected'],
  [
    `Moreover, a myriad of pivotal things. ${words(2000)}`,
    'warn',
    '3 clichés detected: moreover, myriad, pivotal',
  ],
  ['It’s important to note: clean.', 'pass', 'Clean'],
])('stock phrases in %j', (draft, status, message) => {
  expect(checksOf('blog', { draft })['llm-isms']).toMatchObject({
    status,
    message: expect.stringContaining(message),
  });
});

// A puffed-up word passes inside a quotation and counts in the release's own prose. Spellings with
// and without the hyphen fall under one name, so three finds are listed as two terms. Datelines
// may use a hyphen, a short month or accented capitals, while a date within a sentence is none.
test.each([
  ['dateline', 'Austin, Texas - Sept. 3 2026 - x', 'pass', 'Dateline present'],
  ['dateline', 'MALMÖ — March 3, 2026 — x', 'pass', 'Dateline present'],
  ['dateline', 'On March 3, 2026 we opened', 'fail', 'No standard dateline'],
  ['dateline', 'CITY, STATE — March 3, 2026 —', 'warn', 'placeholder'],
  ['attributed-quotes', 'Jane said Chief Executive, Acme: “Come.”', 'pass', '0 attributed quotes found ✓'],
  ['attributed-quotes', '“Come,” said Jane. [QUOTE: CEO]', 'fail', 'placeholder'],
  ['attributed-quotes', '“Come,” said Émile.', 'pass', '1 attributed quote found ✓'],
  ['attributed-quotes', '“Come.”', 'fail', 'No attributed quotes'],
  ['puffery', '“It is revolutionary,” she said.', 'pass', 'No marketing puffery'],
  [
    'puffery',
    'Our state of the art, world-class, worldclass bread',
    'fail',
    '3 marketing-cliché terms in release prose: "world-class" (×2), "state-of-the-art". Outlets',
  ],
])('%s of a press release: %j', (id, draft, status, message) => {
  expect(checksOf('press_release', { draft })[id]).toMatchObject({
    status,
    message: expect.stringContaining(message),
  });
});
