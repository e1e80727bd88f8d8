/*
 * Checks the HTML and the sources that `createMarkdownReader` gives where plain Markdown rules
 * would lose or change what was written: lines within code in tables, numbers of lists, and stars
 * beside numbers or signs. One reader without a renderer of its own serves all tests, so they
 * compare the library's own HTML.
 */
import { expect, test } from 'vitest';
import { createMarkdownReader } from './read-markdown.js';

const read = createMarkdownReader({});

// The first table has two columns, so the line before `z` would open a third cell and is escaped
// instead. In the second, the ruler has three columns: joining the code would leave two titles,
// which is no table, so the first reading stands.
test.each([
  ['code in a cell', '| a | b |\n|---|---|\n| 1 | `x|y` | z |', ['a', 'b', '1', '<code>x|y</code> | z']],
  ['code across two titles', '| `a|b` | c |\n|---|---|---|\n| 1 | 2 | 3 |', ['`a', 'b`', 'c', '1', '2', '3']],
])('a table with a line within %s is one', (_what, markdown, cells) => {
  const html = read(markdown).map((block) => block.html);
  expect([...html.join('').matchAll(/<t[hd]>(.*?)<\/t[hd]>/g)].map(([, cell]) => cell)).toEqual(cells);
});

// A list may count past 999 but not begin there: 1000 follows 999 and stays an item, while 1618 is
// not the next number and becomes a paragraph.
test.each([
  ['1618. War\n1627. Loss\n\n1648. Peace', '<p>1618. War<br>1627. Loss</p><p>1648. Peace</p>'],
  [
    '1. a\n1. b\n\nc\n\n9. d\n10. e',
    '<ol><li>a</li><li>b</li></ol><p>c</p><ol start="9"><li>d</li><li>e</li></ol>',
  ],
  [
    '3. May\n   1. Morning\n   2. Noon\n7. May\n   Late',
    '<ol start="3"><li>May<ol><li>Morning</li><li>Noon</li></ol></li></ol><ol start="7"><li>May<br>Late</li></ol>',
  ],
  [
    '1. May\n\t- **Noon**\n\t\t1. Late\n2. June',
    '<ol><li>May<ul><li><strong>Noon</strong><ol><li>Late</li></ol></li></ul></li><li>June</li></ol>',
  ],
  ['999. a\n1000. b\n1618. War', '<ol start="999"><li>a</li><li>b</li></ol><p>1618. War</p>'],
  ['12. Januar 2027\n\nSehr geehrte', '<p>12. Januar 2027</p><p>Sehr geehrte</p>'],
  [
    '1. März: a\n14. Feb. b\n15. února c\n\n3. 5. 2027',
    '<p>1. März: a<br>14. Feb. b<br>15. února c</p><p>3. 5. 2027</p>',
  ],
  ['12. Mai: a\n13. Mai: b', '<p>12. Mai: a<br>13. Mai: b</p>'],
  [
    '1. April figures\n   - a\n\n2. May',
    '<ol><li><p>April figures</p><ul><li>a</li></ul></li><li><p>May</p></li></ol>',
  ],
  ['1. May I?\n\n3. Jan Novak', '<ol><li>May I?</li></ol><ol start="3"><li>Jan Novak</li></ol>'],
])('of %j, each line keeps its number', (markdown, html) => {
  const blocks = read(markdown);
  expect(blocks.map((block) => block.html.replaceAll('\n', '')).join('')).toBe(html);
  // Also where a list was cut at a false number, no letter may get lost between the blocks.
  expect(blocks.map(({ source }) => source).join('')).toBe(markdown);
});

// In `2023**12**月` numbers touch both sides of the first stars, so all four stay, as in a sum.
// `**5**th` has no number before its stars and turns bold.
test.each([
  ['5*3=15, 2**3 and 2**4 = x*3', '5*3=15, 2**3 and 2**4 = x*3'],
  ['a*b*c, **5**th and *12*', 'a<em>b</em>c, <strong>5</strong>th and <em>12</em>'],
  ['3*x* + 2*y*, 2023年**增长**12%', '3<em>x</em> + 2<em>y</em>, 2023年<strong>增长</strong>12%'],
  ['2023**12**月，共**三个**部分', '2023**12**月，共<strong>三个</strong>部分'],
  ['**「重要」**です。これは*「大事」*な', '<strong>「重要」</strong>です。これは<em>「大事」</em>な'],
  [
    '**Fig.**3 in **__init__** of src/*.ts',
    '<strong>Fig.</strong>3 in <strong>__init__</strong> of src/*.ts',
  ],
  ['<b>$a < b$</b> `$<i>$`', '<b>$a &lt; b$</b> <code>$&lt;i&gt;$</code>'],
  ['*so* $a*b$ > \\(c*d \\, e\\)', '<em>so</em> $a*b$ &gt; \\(c*d \\, e\\)'],
])('%j has only the signs that form no text', (markdown, html) => {
  expect(read(markdown).map((block) => block.html.trim())).toEqual([`<p>${html}</p>`]);
});
