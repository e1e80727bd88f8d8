/*
 * Checks the text helpers behind the editor with literal inputs and outputs: removing finalising
 * blocks, turning HTML into Markdown, normalising punctuation and reading sitemaps. Many cases
 * guard what must not change, such as code, an author's own sections, German quotation marks and
 * deliberate spacing. The functions are called directly, without a server or stored state.
 */
import { expect, test } from 'vitest';
import { htmlToMarkdownLite } from '#shared/texts/html-to-markdown-lite.js';
import { parseSitemapXml } from '../sitemap.js';
import { QUESTIONS_HEADING, SUMMARY_LEAD, stripFinalizeArtifacts } from './finalize-artifacts.js';
import { normalizePunctuation, summarizePunctuationChanges } from './normalize-punctuation.js';

const SUMMARY = `${SUMMARY_LEAD}\n\n- Notes stay on your disk.\n- They are found again.\n`;
const QUESTIONS = `${QUESTIONS_HEADING}\n\n**Is it free?**\n\nYes & for good.`;
/**
 * The lead loses its Markdown asterisks here and gets a strong tag instead, as in a draft that the
 * editor has turned into HTML.
 */
const HTML_SUMMARY = `<p><strong>${SUMMARY_LEAD.slice(2, -2)}</strong></p><ul><li><p>Notes stay on your disk.</p></li></ul>`;
/**
 * Must be recognised from the Markdown questions above: without marks and entities, "Yes & for
 * good." and "Yes &amp; for good." both become "yesforgood".
 */
const HTML_QUESTIONS =
  '<h2>Frequently Asked Questions</h2><p><strong>Is it free?</strong></p><p>Yes &amp; for good.</p>';
/**
 * The heading and the run of empty lines stand in a code block, so neither may be removed or
 * shortened.
 */
const TEXT = 'Text\n\n- a list\n\n## Part\n\n```py\na\n\n\n\n## Frequently Asked Questions\n```';
/**
 * This heading ends the questions block before it, and stays because it says more than just
 * "Sources".
 */
const LATER = '## Sources and further reading\n\nA book';

test.each([
  ['Markdown', `# T\n\n${SUMMARY}\n${TEXT}\n\n${QUESTIONS}\n`, `# T\n\n${TEXT}`],
  ['a later section', `# T\n\n${TEXT}\n\n${QUESTIONS}\n\n\n${LATER}`, `# T\n\n${TEXT}\n\n${LATER}`],
  ['HTML', `<h1>T</h1>${HTML_SUMMARY}<p>x</p>${HTML_QUESTIONS}<h2>y</h2>`, '<h1>T</h1><p>x</p><h2>y</h2>'],
])('finalising takes its own blocks out again: %s', (_case, draft, body) => {
  // Without the written blocks, any block of the right shape goes; with them, only one whose lines
  // all come from them. The second check makes sure that a text already stripped is not changed
  // again.
  for (const writtenBlocks of [undefined, [SUMMARY, QUESTIONS]]) {
    expect(stripFinalizeArtifacts(draft, writtenBlocks)).toBe(body);
    expect(stripFinalizeArtifacts(body, writtenBlocks)).toBe(body);
  }
});

test('questions and sources that the author wrote stay, unless a model has woven old texts together', () => {
  const own = '# T\n\n## Frequently Asked Questions\n\nWhy?\n\n## Sources\n\n- A book';
  // The author's section comes first and has the same heading, but "Why?" is not among the written
  // lines, so the search goes on to the second one.
  expect(stripFinalizeArtifacts(`${own}\n\n${QUESTIONS}`, [SUMMARY, QUESTIONS])).toBe(own);
  // Without the list nothing tells the author's sections apart, and both go.
  expect(stripFinalizeArtifacts(own)).toBe('# T');
});

test.each([
  ['<ul><li><p>a</p><ul><li><p>b</p></li></ul></li><li>c</li></ul>', '- a\n\n- b\n\n- c'],
  ['<h2> Head </h2><p>Jane<br>CEO</p><h4>Deep</h4>', '## Head\n\nJane\n\nCEO\n\nDeep'],
  [
    '<p>See <a href="https://x.org/a_(b)"><strong>this</strong></a><img src="/p(1).png" alt="A"><img alt="B"></p>',
    'See [**this**](https://x.org/a_%28b%29)\n\n![A](/p%281%29.png)',
  ],
  [
    '<p>Run</p><pre><code class="language-sh"># all\nls &amp;&amp; cd</code></pre>',
    'Run\n\n```\n\n# all\n\nls && cd\n\n```',
  ],
  [
    '<table><tbody><tr><th><p>Day</p></th><th>Boats</th></tr><tr><td><p><b>Mon</b></p></td><td>7</td></tr></tbody></table>',
    '| Day | Boats |\n\n| --- | --- |\n\n| **Mon** | 7 |',
  ],
  [
    '<ol start="3"><li><p>In 1627<sup>2</sup></p><ul><li>H<sub>2</sub>O</li></ul></li><li><s>May</s></li></ol><blockquote><p>Lost</p><ul><li>Falke</li></ul></blockquote>',
    '3. In 1627²\n\n- H2O\n\n4. ~~May~~\n\n> Lost\n\n>\n\n> - Falke',
  ],
  ['<p>&lt;b&gt; &amp;lt; &amp; <your-name></p>', '<b> &lt; & <your-name>'],
])("the editor's %j is Markdown", (html, markdown) => {
  // Runs of line breaks are made equal first, so these cases say nothing about spacing; that is
  // why even lines of code and table rows stand apart here.
  expect(htmlToMarkdownLite(html).replace(/\n+/g, '\n\n')).toBe(markdown);
});

test('punctuation is brought to one form, and the user is told', () => {
  // Only a double hyphen with space on both sides and text after it becomes a dash, so "c--d" and
  // the one at the line's end stay. Within the tag, the entities become &quot;, since a straight
  // quote would end the attribute, and the curly quotes stay uncounted.
  const { text, changes } = normalizePunctuation(
    '&mdash;&#8212; a\u00a0-- b, c--d --\n“It’s” <a title="&ldquo;x&rdquo; “y”">&hellip;</a>',
  );
  expect(text).toBe('—— a — b, c--d --\n"It\'s" <a title="&quot;x&quot; “y”">…</a>');
  expect(summarizePunctuationChanges(changes)).toBe(
    '2× em-dash entity, 1× ellipsis entity, 2× curly-double-quote entity, 1× non-breaking space, ' +
      '1× double-hyphen → em-dash, 2× curly double quote → straight, 1× curly single quote / apostrophe → straight',
  );
  // Preserving quotes covers their entities too, while the dash is still changed.
  expect(normalizePunctuation('“a” -- &ldquo;', { quoteStyle: 'preserve' }).text).toBe('“a” — &ldquo;');
});

test('marks that belong together stay together', () => {
  // The mark “ closes a quotation here, so replacing it alone would break the pair. The nested
  // ‚teuer‘ also keeps the apostrophe in "wussten’s" curly; without such a pair, the next check
  // has it straightened.
  const german = '„Wir wussten’s“, sagte sie. „Und ‚teuer‘ war es auch.“';
  expect(normalizePunctuation(german).text).toBe(german);
  expect(normalizePunctuation('„So geht’s“').text).toBe("„So geht's“");
});

test('the space that somebody has left in a text stays', () => {
  // Lines with only a no-break space and a run of such spaces are layout, and the empty list of
  // changes shows that nothing is reported either.
  const letter = 'Yours\n\n\u00a0\n\n\u00a0\n\nAnn\nTown:\u00a0\u00a0\u00a0 Bay';
  expect(normalizePunctuation(letter)).toEqual({ text: letter, changes: [] });
});

test('punctuation within code stays', () => {
  // Covers inline code, a fenced block and an HTML code element, each with marks that would be
  // changed in prose.
  const code =
    'Run `fmt -- --check`:\n\n```sql\n-- “all” &nbsp;\nselect 1 -- x\n```\n<code>a -- “b”</code>\n';
  expect(normalizePunctuation(code)).toEqual({ text: code, changes: [] });
});

test('a sitemap gives each page once, with a title', () => {
  // The tag name may be in capitals and the address padded, but image addresses, relative paths,
  // other schemes and repeats are left out. The title comes from the last part of the path, or
  // from the host when there is none.
  const xml = `<urlset><url><LOC> https://www.x.org/local-first_notes.html </LOC><image:loc>https://x.org/i</image:loc></url>
    <loc>/relative</loc><loc>ftp://x.org</loc><loc>https://x.org/?a&amp;b</loc><loc>https://x.org/?a&amp;b</loc></urlset>`;
  expect(parseSitemapXml(xml)).toEqual({
    isIndex: false,
    pages: [
      { url: 'https://www.x.org/local-first_notes.html', title: 'Local First Notes' },
      { url: 'https://x.org/?a&amp;b', title: 'x.org' },
    ],
  });
  // An index lists further sitemaps, so its addresses must not be taken for pages.
  expect(parseSitemapXml('<sitemapindex xmlns="x"><loc>https://x.org/1.xml</loc>')).toEqual({
    isIndex: true,
    pages: [],
  });
});
