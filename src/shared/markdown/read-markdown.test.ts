import { expect, test } from 'vitest';
import { createMarkdownReader } from './read-markdown.js';

const read = createMarkdownReader({});

test.each([
  ['code in a cell', '| a | b |\n|---|---|\n| 1 | `x|y` | z |', ['a', 'b', '1', '<code>x|y</code> | z']],
  ['code across two titles', '| `a|b` | c |\n|---|---|---|\n| 1 | 2 | 3 |', ['`a', 'b`', 'c', '1', '2', '3']],
])('a table with a line within %s is one', (_what, markdown, cells) => {
  const html = read(markdown).map((block) => block.html);
  expect([...html.join('').matchAll(/<t[hd]>(.*?)<\/t[hd]>/g)].map(([, cell]) => cell)).toEqual(cells);
});
