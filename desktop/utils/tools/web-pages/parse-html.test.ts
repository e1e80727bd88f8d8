/*
 * Checks the trees that parseHtml builds from careless, odd and very long markup. Most cases go
 * through describeNode, which flattens a tree into one string, so that names, attributes, nesting
 * and order are compared at once. The last two look only at the text that textOfElement takes from
 * the tree.
 */
import { expect, test } from 'vitest';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { isElement, type PageNode, textOfElement } from './page-element.js';
import { parseHtml } from './parse-html.js';

const parse = async (html: string) => (await parseHtml(html, createWorkSlices()))!;

/** As in "p[class=a](One b(two))". */
function describeNode(node: PageNode): string {
  // Texts stand bare and are joined with a space, so "One" beside b(Two) reads as "One b(Two)".
  if (!isElement(node)) return node;
  const attributes = [...node.attributes].map(([name, value]) => `[${name}=${value}]`).join('');
  return `${node.name}${attributes}(${node.children.map(describeNode).join(' ')})`;
}

test.each([
  ['items without an end', '<ul><li><p>One<li>Two</ul>Three', 'ul(li(p(One)) li(Two)) Three'],
  [
    'cells without an end',
    '<table><tr><td><p>1<td>2<tr><td>3</table>4',
    'table(tr(td(p(1)) td(2)) tr(td(3))) 4',
  ],
  ['a list within an item', '<ul><li>1<ul><li>2</ul><li>3</ul>', 'ul(li(1 ul(li(2))) li(3))'],
  ['ends in the wrong order', '<div><b>One</div>Two</b>', 'div(b(One)) Two'],
  ['an end that has no beginning', '<table><tr><td>1</div><td>2</table>', 'table(tr(td(1) td(2)))'],
  ['a tag that never ends', 'One<a class="b', 'One'],
  [
    'markup in scripts and styles',
    '<script>if (a<b) "<p>" </SCRIPT><style>a>b {}</style>One',
    'script(if (a<b) "<p>" ) style(a>b {}) One',
  ],
  ['a script that closes itself', '<script type="a" />One', 'script[type=a]() One'],
  ['comments', '1<!-- <p> > -- -->2<!---->3<!doctype html>4<?xml a?>5<!-- 6', '12345'],
  ['CDATA', 'One<![CDATA[ <p> > ]]>, two', 'One, two'],
  [
    'entities',
    '&lt;p&gt; &amp;lt; &copy 1 &euro;&#8364;&#x20AC;&#128; AT&T &x;',
    '<p> &lt; © 1 €€€€ AT&T &x;',
  ],
  [
    'attributes of all kinds',
    `<META content="a > b &amp; c" CLASS='"x">' hidden role=a/b onclick="<p>"><br/>One`,
    'meta[content=a > b & c][class="x">][hidden=][role=a/b]() br() One',
  ],
  ['signs that are no tags', '1 < 2 <3 a<b', '1 < 2 <3 a'],
])('%s are read as their author meant them', async (_, html, expected) => {
  // The root is an element named "#page", so each expectation lists only what lies within it.
  expect(describeNode(await parse(html))).toBe(`#page(${expected})`);
});

test('a long page reads the same wherever the borders of its pieces fall', async () => {
  const markup = '&amp;<!-- > --><p class="a &gt; b">One</p><script>"</p>"</script><title>&lt;</title>';
  const expected = describeNode(await parse(`-${markup}`));
  for (let place = 0; place <= markup.length; place += 1) {
    // Pieces hold 2 ** 14 characters, so the dashes push the first border to just after the
    // markup's first "place" characters. With place 3 it splits "&amp;" into "&am" and "p;". The
    // loop thus cuts once at each position, also within the comment, the attribute and the script.
    const page = await parse('-'.repeat(2 ** 14 - place) + markup);
    // Shrinks the run of dashes to the single one in the expected text; it ends at the "&" that
    // "&amp;" became.
    expect(describeNode(page).replace(/-+(?=&)/, '-')).toBe(expected);
  }
});

test('no script shows, however deep it lies', async () => {
  expect(textOfElement(await parse(`${'<font>'.repeat(300)}<script>count()</script>One`))).toBe('One');
});

test('of a page that goes on and on, the rest is read as text', async () => {
  // The pattern is tied to the end, so words of the script would break it, and so would headings
  // that run together without a space.
  const page = await parse(`${'<b>1</b>'.repeat(100_000)}<h2>One</h2><h2>Two</h2><script>count()</script>`);
  expect(textOfElement(page)).toMatch(/1 One Two$/);
});
