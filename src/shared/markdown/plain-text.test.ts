/*
 * Holds the three ways to strip Markdown to what each keeps. `toPreview` makes one line and drops
 * what is struck out, `toPlainText` keeps lines and `~~`, and `toTypedPreview` takes away only
 * signs that stress words. The same sign can therefore vanish in one test and has to survive in
 * another.
 */
import { expect, test } from 'vitest';
import { toPlainText, toPreview, toTypedPreview } from './plain-text.js';

// A struck-out entry goes with its bullet, as `[x] ~~milk~~` does, while `~~two~~ six rolls` loses
// only its first word. `- ~~Call Jo~~` would leave nothing, so the preview falls back to the text
// with its signs.
test.each([
  [
    '# Oak\n\nUse *green* or __air-dried__ oak, _never_ `kiln`.',
    'Oak Use green or air-dried oak, never kiln.',
  ],
  ['- eggs\n- **flour**\n\n---\n> for *two*', '• eggs • flour for two'],
  ['| hour | step |\n|---|:-:|\n| 0 | mix |', 'hour · step 0 · mix'],
  ['See [the table](https://example.org/a) ![](https://example.org/b.png) now', 'See the table now'],
  [
    'From [Büsum](https://example.org/B%C3%BCsum_(Nordsee)) by [sea](<https://example.org/a b> "Map"), `go[0]()`',
    'From Büsum by sea, go[0]()',
  ],
  ['```ts\nconst a_b = c_d * 2 * e;\n```\nDone', 'const a_b = c_d * 2 * e; Done'],
  ['By <u>Ada</u>\n\n* * *\n\nH<sub>2</sub>O in `List<u>`', 'By Ada H2O in List<u>'],
  ['On ~~4 May~~ 5 May, <del>not</del> `~~a~~`', 'On 5 May, ~~a~~'],
  ['- eggs\n- [x] ~~milk~~\n- ~~two~~ six rolls', '• eggs • six rolls'],
  ['- ~~Call Jo~~', '• ~~Call Jo~~'],
  ['2 * 3 * 4, snake_case_name, __init__ and 5 ~ 6', '2 * 3 * 4, snake_case_name, __init__ and 5 ~ 6'],
  ['5*3=15, 2**3 and 2**4 = x*3', '5*3=15, 2**3 and 2**4 = x*3'],
  [
    '*So* $a*b*c$, $|x|$ and `\\bar{x}_{1}` _is_ \\bar{x}_{1}',
    'So $a*b*c$, $|x|$ and \\bar{x}_{1} is \\bar{x}_{1}',
  ],
  [
    '**a _b_ *c*** **my_box_2** ***d*** https://a.org/_next_/ _https://b.org/_ ~~https://c.org/~~, `_a_`',
    'a b c my_box_2 d https://a.org/_next_/ https://b.org/ , _a_',
  ],
  ['**5**th of *12* and 5**un**12', '5th of 12 and 5un12'],
  ['my\\_box\\_ \\*a\\* `\\*` 2\\. note*, see\\* b*', 'my_box_ *a* \\* 2. note*, see* b*'],
])('a list shows %j as %j', (markdown, expected) => {
  expect(toPreview(markdown)).toBe(expected);
});

test('what is read aloud keeps its lines', () => {
  expect(toPlainText('## Oak\n\n- **eggs**\n- _flour_ ~~milk~~')).toBe('Oak\n\n• eggs\n• flour ~~milk~~');
});

test('what somebody has typed loses only the signs that stress words', () => {
  const typed =
    '5*3=15 __4711__ __init__ <b> 1. 2. 2026 a_b_c ~3 km~ $5 and $6 f(*args, **more) f**k s**t 长*宽*高';
  expect(toTypedPreview(`# 12\n${typed}`)).toBe(`# 12 ${typed}`);
  // The outer stars go in the first pass, the underscores within them in the second.
  expect(toTypedPreview('Wie wird **das _alte_ Dach** mit _Begrünung_ gebaut?')).toBe(
    'Wie wird das alte Dach mit Begrünung gebaut?',
  );
  // Beside letters of such scripts only double stars stress words, which is why `长*宽*高` above
  // keeps its single ones.
  expect(toTypedPreview('これは**「大事」**な, 涨了**5%**左右, GDP**增长。**2026 und ***beides***')).toBe(
    'これは「大事」な, 涨了5%左右, GDP增长。2026 und beides',
  );
  // The ellipsis at the end stands in for the closing stars that were cut off.
  expect(toTypedPreview('Why is **the old roof of my…')).toBe('Why is the old roof of my…');
});
