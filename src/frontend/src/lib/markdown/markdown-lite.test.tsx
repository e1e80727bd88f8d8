/*
 * Renders Markdown to static HTML and compares it with what a reader should see. Most cases go
 * through `render`, which strips the looks, so a change of style breaks nothing here while a
 * change of structure does. The table at the start pairs a text with its exact HTML; the tests
 * after it take up tables, search marks, addresses, images and long or hostile texts, which need
 * looser checks or a clock.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { measureWorkMs } from '#desktop/testing/measure-work.js';
import { highlightMatches } from './highlight-matches.js';
import { MarkdownLite } from './markdown-lite.js';

/** Without styles: the structure is what the reader sees. */
function render(text: string, highlightTerm?: string): string {
  // The outer `div` goes first, then each `div` that holds just a button, then the looks. `href`,
  // `title` and `start` stay, so the cases check them too.
  return renderToStaticMarkup(<MarkdownLite text={text} highlightTerm={highlightTerm} />)
    .replace(/^<div[^>]*>|<\/div>$/g, '')
    .replace(/<div[^>]*><button.*?<\/button><\/div>/g, '')
    .replace(/ (class|dir|data-\w+)="[^"]*"/g, '');
}

// Near misses stand beside what counts: 0, 1, 3 gives a list from 0 and another from 3, yet 1, 1
// stays one list, and years such as 1618 begin none.
test.each([
  ['- one\n* two', '<ul><li>one</li><li>two</li></ul>'],
  [
    '1. one\r\n2. two\n\n3. three',
    '<ol start="1"><li>one</li><li>two</li></ol><ol start="3"><li>three</li></ol>',
  ],
  [
    '0. zero\n1. one\n3. three\n\n1. a\n1. b',
    '<ol start="0"><li>zero</li><li>one</li></ol><ol start="3"><li>three</li></ol><ol start="1"><li>a</li><li>b</li></ol>',
  ],
  ['1618. War\n1619. Still\n\n1648\\. Peace', '<p>1618. War</p><p>1619. Still</p><p>1648. Peace</p>'],
  ['- dot\n1. number', '<ul><li>dot</li></ul><ol start="1"><li>number</li></ol>'],
  ['   ## Title\n#tag', '<p>Title</p><p>#tag</p>'],
  [
    '> Dear *all*,\n> yes\n---\n5 > 3',
    '<blockquote><p>Dear <em>all</em>,</p><p>yes</p></blockquote><hr/><p>5 &gt; 3</p>',
  ],
  ['**x** is *so* `y`', '<p><strong>x</strong> is <em>so</em> <code>y</code></p>'],
  ['这是***重点。***后面', '<p>这是<strong><em>重点。</em></strong>后面</p>'],
  ['On ~~4 May~~ 5 May, 5 ~~ 6 ~~', '<p>On <s>4 May</s> 5 May, 5 ~~ 6 ~~</p>'],
  ['_so_ is snake_case_name', '<p><em>so</em> is snake_case_name</p>'],
  ['a*b*c and **open', '<p>a<em>b</em>c and **open</p>'],
  [
    '```sh\n# all\n\n- rm *.a *.b\n```\n# End',
    '<div><div><span>```</span>sh</div><div># all</div><div></div><div>- rm *.a *.b</div><div><span>```</span></div></div><p>End</p>',
  ],
  ['4 * 5 m cost 3 * 200, 2 ** 3 ** 4', '<p>4 * 5 m cost 3 * 200, 2 ** 3 ** 4</p>'],
  ['**$a*b*c$** \\hat{V}_{max} \\bar{x}_{1}', '<p><strong>$a*b*c$</strong> \\hat{V}_{max} \\bar{x}_{1}</p>'],
  ['$$\na^* = b*c\n- d\n$$', '<p>$$</p><p>a^* = b*c</p><p>- d</p><p>$$</p>'],
  ['5*3=15 and 2*4=8, 5**th**', '<p>5*3=15 and 2*4=8, 5<strong>th</strong></p>'],
  [
    '([a](https://a.org/b_(c)).',
    '<p>([a](<a href="https://a.org/b_(c)" title="https://a.org/b_(c)" target="_blank" rel="noopener noreferrer">https://a.org/b_(c)</a>).</p>',
  ],
  ['**a `b`** <b>c</b>', '<p><strong>a `b`</strong> &lt;b&gt;c&lt;/b&gt;</p>'],
])('%j', (text, html) => expect(render(text)).toBe(html));

// Splitting at the opening tags of a row and dropping all other tags leaves the text of each line,
// which must still have its pipes, the rule and the leading space.
test('a table is drawn with lines, and copied as it was written', () => {
  const lines = ['| a | **b\\|** |', '|---|:-:|', ' | 1'];
  const html = render(lines.join('\n'));
  expect(html).toContain('<strong>b\\|</strong>');
  const rows = html.split('<div><span><span>').slice(1);
  expect(rows.map((row) => row.replace(/<[^<>]*>/g, ''))).toEqual(['| a | b\\| |', ...lines.slice(1)]);
});

// Terms are taken literally: `a.b` must not find "axb", and `[x` alone would be an invalid
// pattern. Within bold, nothing is marked.
test('what the user looks for is marked as it stands, in any letter case', () => {
  expect(render('$V_{max}$ *so*', 'v_{')).toBe('<p>$<mark>V_{</mark>max}$ <em>so</em></p>');
  expect(render('axb A.B **a.b**', 'a.b')).toBe('<p>axb <mark>A.B</mark> <strong>a.b</strong></p>');
  expect(renderToStaticMarkup(highlightMatches('[x] [X]', '[x'))).toMatch(/^<mark[^>]*>\[x<\/mark>\] <mark/);
});

test('an address that the desktop does not open can be copied', () => {
  expect(
    render('See http://localhost:3000/ and http://localhost:8765/api/scheduled-tasks/1/output/'),
  ).toMatch(
    /^<p>See <span title="http:\/\/localhost:3000\/">http:.*aria-label="Copy address".*<a href="http:\/\/localhost:8765/,
  );
});

test('an image from the internet is written out, and not loaded', () => {
  const html = render('See ![map](https://example.org/?q=secret)');
  expect(html).toContain('![map](https://example.org/?q=secret)');
  expect(html).not.toContain('<img');
});

// Each part has 7120 characters, 5600 of them code with blank lines in it. A cut at one of those
// would change the structure.
test('a long text is the same as its parts, and hostile ones take no time', async () => {
  const part = `${'word '.repeat(300)}\n\n1. item\n\n\`\`\`\n${'# code\n\n'.repeat(700)}\`\`\`\n\n`;
  expect(render(part.repeat(20))).toBe(render(part).repeat(20));
  const workMs = await measureWorkMs(() => {
    // Each of these opens markup that is never completed, 60,000 times over, where a careless
    // pattern would search to the end from every start. The limit below holds for all ten
    // together.
    for (const half of ['https://(', '![', '![](http://', '**a', '** a', '*a ', '*', '_a ', '`', '~~a '])
      render(half.repeat(60_000));
  });
  expect(workMs).toBeLessThan(15_000);
});
