/*
 * Holds `toPageContent` and `toNoteBody` to exact texts: the first table goes from note to page
 * and back, the second only from an edited page to the phone.
 */
import { expect, test } from 'vitest';
import { toNoteBody, toPageContent } from './note-text.js';

// Notes without signs stay plain, as in the first row. "1. 2. 2026" would be read as a list, so it
// is wrapped in a paragraph.
test.each([
  ['Milk, eggs\nBread\n\nhttps://example.org/a', 'Milk, eggs\nBread\n\nhttps://example.org/a'],
  ['5*3=15 & 2*4=8\nCode __4711__', '<p>5*3=15 &amp; 2*4=8<br>Code __4711__</p>'],
  ['<Mum> "rings"\n\n\n\nb', '<p>&lt;Mum&gt; &quot;rings&quot;</p><p></p><p>b</p>'],
  ['1. 2. 2026', '<p>1. 2. 2026</p>'],
  ['$5 and $6', '<p>$5 and $6</p>'],
  [' a   b\u00a0c &nbsp;', '<p>&#160;a&#160;&#160; b\u00a0c &amp;nbsp;</p>'],
  [
    '~3 km~ https://example.org/a_b.',
    '<p>~3 km~ <a target="_blank" rel="noopener noreferrer" href="https://example.org/a_b">https://example.org/a_b</a>.</p>',
  ],
  ['Ada\t7\tdone', '<p>Ada\u20037\u2003done</p>'],
  ['<p>From <b>here</b></p>\nand there', '<p>From <b>here</b></p>\nand there'],
])('the note %j comes back as it was typed', (body, content) => {
  expect(toPageContent(body)).toBe(content);
  expect(toNoteBody(content)).toBe(body);
});

// Formats keep a page as it is stored. A single held blank, as in "10 km", stays, while a run of
// three becomes three plain ones.
test.each([
  ['<p>5*3=15 ok</p><p>"x"</p>', '5*3=15 ok\n\n"x"'],
  ['<p>Plain<br>text</p><p>ok</p>', 'Plain\ntext\n\nok'],
  ['<p>&nbsp;- one<br>&nbsp;&nbsp; - 10&nbsp;km&nbsp;</p>', ' - one\n   - 10\u00a0km '],
  ['<p>&lt;p&gt;typed&lt;/p&gt;</p>', '<p>&lt;p&gt;typed&lt;/p&gt;</p>'],
  ['<p>5*3 is <strong>15</strong></p>', '<p>5*3 is <strong>15</strong></p>'],
  ['<p>5*3 <a href="https://example.org">here</a></p>', '<p>5*3 <a href="https://example.org">here</a></p>'],
])('of the edited page %j, the phone gets %j', (content, body) => {
  expect(toNoteBody(content)).toBe(body);
});
