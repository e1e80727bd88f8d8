/*
 * Pins down which stretches of a text count as formulas, which only look like one, and that hiding
 * them can be undone. The two tables compare substrings, cut out by the offsets that
 * `findFormulas` returns. The last test sends one text through `hideFormulas` and back through
 * `showFormulas`.
 */
import { expect, test } from 'vitest';
import { findFormulas, hideFormulas, showFormulas } from './formulas.js';

const found = (text: string) => findFormulas(text).map(({ start, end }) => text.slice(start, end));

// In the third row, `$5` begins a formula, but `5 per L` reads as prose, so the dollar behind the
// L begins anew and gives `$^{-1}$`.
test.each([
  ['$K_m$ and $\\{1,2\\}$, **V:**$a*b*c$', ['$K_m$', '$\\{1,2\\}$', '$a*b*c$']],
  ['\\( V \\\\ \\text{if $x$} \\) and \\[ a_{1} \\]', ['\\( V \\\\ \\text{if $x$} \\)', '\\[ a_{1} \\]']],
  ['NO$_3^-$ costs $5 per L$^{-1}$ or CO$_2$', ['$_3^-$', '$^{-1}$', '$_2$']],
  ['so\n$$\na_1 = b\n- c\n$$\nend, $$ x $$', ['$$\na_1 = b\n- c\n$$', '$$ x $$']],
  ['35\\,\\% of \\hat{V}_{max}, x_{1} and \\bar{x}_1', ['\\,', '\\%', '_', '_', '_']],
])('%j has the formulas %j', (text, formulas) => expect(found(text)).toEqual(formulas));

test.each([
  '$5 and $7, US$ 3–4 $, 3$ or 4$, $5 for *each* or 6$, US$5/$6',
  'C:\\(x) and C:\\[a], \\[1\\], \\[sic\\], \\[ \\] eggs, \\(two escaped *words*\\)',
  '- Luigi ($$)\n- Mario ($$)\n\n| $$ | nice | $$ |',
  '$HOME and `$a` or `b$`, \\$a_b\\$, https://example.org/$a_b$ [a](/$b_c$)',
  '$a\n\nb$, $a<br>b$, _{name}_ is a name',
])('%j has no formula', (text) => expect(found(text)).toEqual([]));

test('hidden formulas come back to the letter', () => {
  const text = '> $$\n> a_1 < *b* \\\\\n> $$\n\n| $|x|$ | `$a$` | $b$ $c$';
  const hidden = hideFormulas(text);
  expect(hidden).toMatch(/^> \$[^*_<\\|>]*\n> [^*_<\\|>]*\n> [^*_<\\|>]*\n\n\| \$[^|]*x[^|]* \| /);
  // The first dollar of a hidden formula still stands there, and must not pair with a later one.
  expect(hideFormulas(hidden)).toBe(hidden);
  expect(showFormulas(hidden)).toBe(text);
});
