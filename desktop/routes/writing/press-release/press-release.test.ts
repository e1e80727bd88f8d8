/*
 * Checks the press release helpers on plain strings, with no server or model involved. The first
 * tests share one profile: they build a tail from it, strip tails off again, fill in the dateline
 * and assemble the structured data. The later ones run drafts through `enforceQuotePreservation`
 * and look at both the text and the list of changes, since a quote can be reported and still stay
 * as it is.
 */
import { expect, test } from 'vitest';
import type { PressProfile, QuotationItem } from '#shared/writing/writing.js';
import { detectDraftFormat } from '../draft-text/draft-format.js';
import { enforceQuotePreservation } from './quote-preservation.js';
import { buildPressReleaseSchema } from './schema.js';
import { buildPressReleaseTail, injectPressDatelineCity, stripPressReleaseTail } from './tail.js';

/**
 * The boilerplate has marks, an ampersand, a single line break, a blank line and an address with a
 * query, so that escaping, links and paragraphs all come into play. Of the contact only the email
 * is filled in, which leaves one line below its heading.
 */
const profile: PressProfile = {
  id: 'pp_1',
  label: 'Acme',
  createdAt: '',
  updatedAt: '',
  boilerplate: 'Acme makes "things" & more.\nSee "https://acme.example/a?b&c".\n\nSince 1999.',
  organization: {
    name: 'Acme',
    url: 'https://acme.example',
    logoUrl: '',
    foundingYear: '1999',
    location: 'Lyon, Rhône, France',
    industry: '',
  },
  mediaContact: { name: '', email: 'press@acme.example', phone: '', role: '' },
};

test('the tail in Markdown and in HTML', () => {
  expect(buildPressReleaseTail(profile)).toBe(
    `## About Acme\n\n${profile.boilerplate}\n\n**Media Contact:**\npress@acme.example\n\n###`,
  );
  // Text is escaped before its addresses become links, so `&` turns into `&amp;` just once and the
  // closing `&quot;` stays outside the link.
  expect(buildPressReleaseTail(profile, 'html')).toBe(
    '<h2>About Acme</h2><p>Acme makes &quot;things&quot; &amp; more.<br>See &quot;' +
      '<a target="_blank" rel="noopener noreferrer" href="https://acme.example/a?b&amp;c">https://acme.example/a?b&amp;c</a>' +
      '&quot;.</p><p>Since 1999.</p><p><strong>Media Contact:</strong><br>press@acme.example</p><p>###</p>',
  );
  expect([buildPressReleaseTail(null), buildPressReleaseTail(null, 'html')]).toEqual(['###', '<p>###</p>']);
});

// Each row is a body that must survive and a tail that must go. A possible start counts only if
// all headings from there on belong to a tail: "About the study" is passed over, and the cut comes
// at "About Acme". An end mark counts only at the very end, so the `###` before "More text."
// stays.
test.each([
  ['Text.', buildPressReleaseTail(profile)],
  ['<p>Text.</p>', buildPressReleaseTail(profile, 'html')],
  ['Text.', 'Media Contact:\nJane\n\n-30-\n'],
  ['Text.', 'Media Contact:'],
  ['Text.', '**About Acme**\nIt makes things.'],
  ['Text.\n\n## About the study\n\nIt ran.\n\n## Results\n\nGood.', '## About Acme\n\nThings.\n\n###'],
  ['Text.\n\n## About 300 jobs will be created\n\nIn Lyon.', '## About the Company\n\nThings.\n\n###'],
  ['Text.\n\n###\n\nMore text.', '<h2></h2><p></p>'],
  // Some models end in line breaks without end, which must not hold up all other requests.
  ['Text.', `${'\n'.repeat(30_000)}###`],
])('%j loses its tail only', (body, tail) => {
  expect(stripPressReleaseTail(`${body}${detectDraftFormat(body) === 'html' ? '' : '\n\n'}${tail}`)).toBe(
    body,
  );
});

test('only the paragraph about the organisation itself is written anew', () => {
  const partner = 'Text.\n\n## About Beta Ltd\n\nIt makes other things.';
  // With a profile, only its own name counts, in any case. Without one, "Beta Ltd" would pass for
  // the company, being two words with capitals, and the cut would come too early.
  expect(stripPressReleaseTail(`${partner}\n\n## About ACME`, profile)).toBe(partner);
});

test.each([
  ['## About the New Ferry\n\nIt is 60 metres long.', null],
  ['## About the New Ferry\n\nIt is 60 metres long.', profile],
  ["## About Acme's New Ferry\n\nIt is 60 metres long.", profile],
  // Nothing would take their place.
  ['## About Acme\n\nWe have made things since 1999.\n\n**Media Contact:**\nJo, 555 0100', null],
])("the author's last section stays: %s", (section, pressProfile) => {
  const draft = `Text.\n\n${section}`;
  // The draft is also passed as the author's own text, so only the added `###` may go. In the last
  // row "About Acme" would otherwise be taken for a tail, but there is no profile to replace it
  // from.
  expect(stripPressReleaseTail(`${draft}\n\n###`, pressProfile, draft)).toBe(draft);
});

test('the dateline gets the city of the profile', () => {
  // Only the placeholder in capitals is replaced. The city is put in capitals, the region is not,
  // and the country, as third part of the location, is dropped.
  expect(injectPressDatelineCity('**CITY,STATE** — City, State', profile)).toBe(
    '**LYON, Rhône** — City, State',
  );
  expect(injectPressDatelineCity('CITY, STATE', null)).toBe('CITY, STATE');
});

test('structured data names who issues the release, and when', () => {
  const publisher = {
    '@type': 'Organization',
    name: 'Acme',
    url: 'https://acme.example',
    foundingDate: '1999',
  };
  const piece = { title: 'Working title', releaseDate: '' };
  // Half past midnight in local time: east of Greenwich the UTC day is still 31 December, so a
  // date read in UTC would fail here.
  const newYear = new Date(2026, 0, 1, 0, 30);
  expect(buildPressReleaseSchema(piece, '## Sub\n\n# Acme opens\n', profile, newYear.getTime())).toEqual({
    '@context': 'https://schema.org',
    '@type': 'NewsArticle',
    headline: 'Acme opens',
    datePublished: '2026-01-01',
    publisher,
    author: publisher,
    spatialCoverage: { '@type': 'Place', name: 'Lyon, Rhône' },
  });
  expect(buildPressReleaseSchema({ ...piece, releaseDate: '2026-05-17' }, 'x', profile)).toMatchObject({
    headline: 'Working title',
    datePublished: '2026-05-17',
  });
  expect(buildPressReleaseSchema(piece, 'x', null)).toBeNull();
});

const SAID = 'We opened the shop because our neighbours asked for it.';
const LONG = `${SAID} ${'And then we went on to tell many other stories about everything else. '.repeat(3)}`;

function quotation(text: string): QuotationItem {
  return { id: '', text, speakerName: '', speakerRole: '' };
}

// A draft, the text expected (null if it stays) and the type of change. In the first row all five
// longer words of the supplied quote recur, a score of 1, and its full stop becomes the comma of
// the draft. "Our shop has the best prices in town," shares only "shop" out of four, 0.25, which
// is below 0.6 and thus invented.
test.each([
  [
    '“We opened this shop because neighbours asked for it,” she said.',
    `“${SAID.replace('.', ',')}” she said.`,
    'restored',
  ],
  ['He said: "We opened the shop as our neighbours asked for it."', `He said: "${SAID}"`, 'restored'],
  ['<p>"We opened a shop because our neighbours asked."</p>', `<p>"${SAID}"</p>`, 'restored'],
  [
    '„We opened a shop because our neighbours asked“, sagte sie.',
    `„${SAID.slice(0, -1)}“, sagte sie.`,
    'restored',
  ],
  [
    '“We opened a shop because neighbours asked?” she said.',
    `“${SAID.replace('.', ',')}” she said.`,
    'restored',
  ],
  ['“We opened the shop because our neighbours asked for it,” she said.', null, undefined],
  ['„because our neighbours\nasked for it‟', null, undefined],
  [
    '„We opened this shop because neighbours asked for it,“ she said.\n\nA second paragraph.\n\nIt was “grand”.',
    `„${SAID.replace('.', ',')}“ she said.\n\nA second paragraph.\n\nIt was “grand”.`,
    'restored',
  ],
  ['“We opened the shop, neighbours asked.\n\nA second paragraph.\n\nIt was grand”.', null, undefined],
  ['“Our shop has the best prices in town,” she said.', null, 'invented'],
  ['A 27" screen next to a 32" screen, and “short”.', null, undefined],
])('a quote in %j', (draft, expected, change) => {
  // A row pasted with its marks must give the same result as one without, or the draft would end
  // up with double marks.
  for (const rows of [[quotation(SAID)], [quotation(`“${SAID}”`)]]) {
    const result = enforceQuotePreservation(draft, 'ignored while there are rows', rows);
    expect(result.draft).toBe(expected ?? draft);
    expect(result.changes.map(({ type }) => type)).toEqual(change ? [change] : []);
  }
});

test.each([
  [
    '« La ville a changé, et le port avec elle. »',
    '« Le port a bien changé, la ville avec elle. », dit-elle.',
  ],
  ['我们知道费用会上升,但没想到这么快。', '她说:“我们知道费用将会上升,却没料到这么快。”'],
  [
    '高くなることは分かっていたが、これほど早いとは思わなかった。',
    '「高くなると分かっていたが、こんなに早いとは思わなかった」と述べた。',
  ],
  [
    "It's not cheap, but the harbour's worth it.",
    '‘It’s not that cheap, but this harbour’s worth it,’ she said.',
  ],
  ['كنا نعلم أن التكلفة سترتفع كثيراً.', 'قالت: «كنا نعلم أن هذه التكلفة سترتفع».'],
])('%s keeps its words in the marks of its language', (said, draft) => {
  const { draft: kept } = enforceQuotePreservation(draft, '', [quotation(said)]);
  // Where the sentence ends, the text around it says.
  expect(kept).toContain(said.replace(/[.。]$/, ''));
  // A second run must find nothing to do, even where the first has changed the last mark of the
  // sentence.
  expect(enforceQuotePreservation(kept, '', [quotation(said)])).toEqual({ draft: kept, changes: [] });
});

test('an answer much longer than the quote does not swamp it', () => {
  const draft = '“We opened that shop because neighbours asked”';
  // Five of the six longer words match, so the quote is recognised, but 265 letters are more than
  // twice the 44 of the passage.
  expect(enforceQuotePreservation(draft, '', [quotation(LONG)])).toEqual({
    draft,
    changes: [
      {
        type: 'skipped-too-large',
        original: draft.slice(1, -1),
        candidateLen: LONG.trim().length,
        draftLen: draft.length - 2,
      },
    ],
  });
});

test('quotes are found in notes of any form, and several are put right at once', () => {
  const notes = `All quotes below: Jane Doe\n\nQ1: Why did you open the shop because neighbours asked?\nA: "${SAID}"\n\n"Every morning begins with fresh bread," said Jane.`;
  const draft =
    '“We opened the shop because neighbours asked,” said Jane. “Each morning begins with fresh warm bread.”';
  // Only an empty list of rows lets the notes be read. The paragraphs starting with "All quotes
  // below" and "Q1:" are no candidates as a whole; the answer is found by its marks and its "A:".
  const result = enforceQuotePreservation(draft, notes, []);
  expect(result.draft).toBe(
    `“${SAID.replace('.', ',')}” said Jane. “Every morning begins with fresh bread.”`,
  );
  expect(result.changes).toHaveLength(2);
});
