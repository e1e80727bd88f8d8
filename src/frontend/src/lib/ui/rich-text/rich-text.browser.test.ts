/*
 * Drives the editor in a real browser with keys, clicks and made-up clipboard events, and compares
 * what it reads, rewrites and reports. Most tests share one page that is opened while the module
 * loads, so they begin by replacing the text that the test before has left. Tests that change to
 * HTML change back at their end, because the others expect Markdown. Reports pile up over the
 * whole run, which is why they are searched for an entry and not compared as a whole.
 */
import { readFile } from 'node:fs/promises';
import { expect, test } from 'vitest';
import { openPage } from '#desktop/testing/browser.js';
import { servePage } from '#desktop/testing/serve-page.js';
import { markdownToHtml as importMarkdown } from '#desktop/utils/knowledge/notebook/markdown-import/markdown-to-html.js';

const address = await servePage('src/frontend/src/lib/ui/testing/gallery-page.tsx');
const page = await openPage();
await page.goto(`${address}?part=richText`);
const text = page.getByRole('textbox', { name: 'Article' });
await text.waitFor();

/**
 * Code given as a string runs in the page, where `richText` and `reports` are globals. Texts are
 * put in with `JSON.stringify`, so that quotes and line breaks arrive as a valid literal.
 */
const read = (): Promise<string> => page.evaluate('richText.current.read()');
const replace = (content: string) => page.evaluate(`richText.current.replace(${JSON.stringify(content)})`);
const reports = (): Promise<string[]> => page.evaluate('reports');

/** The content in the editor's own markup. */
const rewrite = (content: string): Promise<string> =>
  page.evaluate(`richText.current.rewrite(${JSON.stringify(content)})`);

/**
 * Fires a paste event with the given types and with PNG files that hold a single letter. The
 * browser itself does nothing on a made-up event, so whatever appears in the text was put there by
 * the editor's handlers.
 */
async function paste(data: Record<string, string>, images: string[] = []): Promise<void> {
  await page.evaluate(
    ({ data, images }) => {
      const clipboardData = new DataTransfer();
      for (const [type, content] of Object.entries(data)) clipboardData.setData(type, content);
      for (const name of images) clipboardData.items.add(new File(['x'], name, { type: 'image/png' }));
      const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
      document.querySelector('.ProseMirror')!.dispatchEvent(event);
    },
    { data, images },
  );
}

// These texts are already in the markup that the editor writes, so rewriting must give back each
// letter: escapes, formulas, elements it has no button for, and the star of a second list that
// keeps it apart from the first.
test.each([
  'snake_case, 2 * 3 * 4, ~5 minutes, AT&T, a < b and C:\\temp',
  '**bold** *italic* ***both*** ~~gone~~ `code` **a _b_ c _d_** one\ntwo',
  '比2023年**增长**12%, 3*x* + 2*y* = 7, 2*3*4 m, __init__ and 5**th**',
  'https://example.org/a_b?c=d&e=f, [`a`](https://example.org/a_(b) "title") and `` a`b ``',
  '[a](zotero://select/items/1_AB) [b](file:///C:/My%20plan.pdf) [c](slack://channel?id=1)',
  '$V_{max}$ **$a*b$** 35\\,\\% \\(x \\, y\\) $5 \\$a*b*c$\n$$\na_1 \\\\\n- b*c*d &= 1\n$$\n\n| $|x|$ |\n| --- |\n| $\\|x\\|$ |',
  '- a\n  - b\n\n* another list\n\n3. three\n4. four',
  '- [x] done\n- [ ]',
  '| a | b |\n| --- | ---: |\n| 1 \\| 2 | x<br>y |',
  '> quote\n>\n> - list\n\n````md\n```\ncode\n\n```\n````',
  'H<sub>2</sub>O, <u>as <abbr title="that is">i.e.</abbr></u> by <your-name> <!-- a note --> <a id="end"></a>',
  '---\ntitle: Tides\n---\n\n<details>\n<summary>More</summary>\n</details>\n\n[^1]: https://example.org/\n[bay]: /bay',
])('%j stays as it is', async (markdown) => {
  expect(await rewrite(markdown)).toBe(markdown);
});

// Signs that would change their meaning are escaped or replaced by elements. `**“So”**he` would
// not end its bold text, as the closing stars stand between a quotation mark and a letter, so
// `<strong>` is written. An exclamation mark before a link would make an image of it, hence
// `News\!`.
test.each([
  [
    '<p># no heading</p><p>1. no list<br>- nor here<br>---</p>',
    '\\# no heading\n\n1\\. no list\n\\- nor here\n\\---',
  ],
  ['<p>*a* _b_ `c` [d](e) &lt;f&gt; &amp;amp;</p>', '\\*a\\* \\_b\\_ \\`c\\` \\[d](e) \\<f> \\&amp;'],
  ['<p><strong>a </strong><em>b</em></p>', '**a** *b*'],
  ['<p><strong>a</strong><em>b</em></p>', '**a**<em>b</em>'],
  ['<p>1<strong>2</strong>3*<em>4</em></p>', '1<strong>2</strong>3\\*<em>4</em>'],
  ['<p><strong>“So”</strong>he said</p>', '<strong>“So”</strong>he said'],
  ['<p>News!<a href="https://example.org/">More</a></p>', 'News\\![More](https://example.org/)'],
  ['\uFEFF# Saved on Windows', '# Saved on Windows'],
  ['<p>above</p>\n## Below HTML\n**text**', 'above\n\n## Below HTML\n\n**text**'],
])('%j is written as %j, and reads the same', async (content, markdown) => {
  expect(await rewrite(content)).toBe(markdown);
  // Rewriting the result must change nothing more. If it did, a text would drift a little further
  // each time that it is opened and saved.
  expect(await rewrite(markdown)).toBe(markdown);
});

test('a text goes through the editor without a changed letter, and an edit changes its own line alone', async () => {
  const names = ['accepts', 'docx', 'marked', 'sharp', 'zod'].map((name) => `node_modules/${name}/README.md`);
  const texts = await Promise.all(['README.md', ...names].map((name) => readFile(name, 'utf8')));
  // The last text is the first one again with Windows line ends, which must come back just as they
  // were.
  for (const article of [...texts, texts[0]!.replaceAll('\n', '\r\n')]) {
    await replace(article);
    await expect.poll(() => read()).toBe(article);
    // What the editor would make of it in its own signs says the same, and stays.
    const written = await rewrite(article);
    expect(await rewrite(written)).toBe(written);
  }

  // The second row lacks a cell, which the editor adds to the document it shows. Typing below the
  // table must not bring that cell into the source.
  const drawn = '<table>\n<tr><td>Pier</td><td>Quay</td></tr>\n<tr><td>Bench</td></tr>\n</table>\n\nBelow';
  await replace(drawn);
  await text.getByText('Below').click();
  await page.keyboard.press('End');
  await page.keyboard.type('!');
  await expect.poll(() => read()).toBe(`${drawn}!`);

  const table = '| wide   | a |\n|--------|---|\n| one    | 1 |\n';
  await replace(`Title\n=====\nBelow:\n* star\n    * inner\n    * other\n\n${table}\n__so bold__ ends\n`);
  // The three edits hit a nested item, a table row and a paragraph. `last()` picks the latest
  // match in the document, since an enclosing element can contain the same word.
  for (const word of ['other', 'one', 'ends']) {
    await text.getByText(word).last().dblclick();
    await page.keyboard.press('End');
    await page.keyboard.type('!');
  }
  // The edited row is written anew and loses its padding, while the title row and the line below
  // it keep their widths. In the same way `__so bold__` gets stars because its own line has
  // changed, but the underlined title and the starred list stay.
  const edited = table.replace('| one    | 1 |', '| one! | 1 |');
  await expect
    .poll(() => read())
    .toBe(`Title\n=====\nBelow:\n* star\n    * inner\n    * other!\n\n${edited}\n**so bold** ends!\n`);
});

test('what is typed arrives formatted, and undoing never leads into the text before', async () => {
  await replace('First page');
  await text.click();
  await page.keyboard.press('Control+End');
  await page.keyboard.type(' with **more**');
  await page.keyboard.type(' for 4 * 5 m and __init__');
  // Reports may come some time after the typing, so the list is polled. Stars in `4 * 5` and
  // underscores in `__init__` must arrive without formatting anything.
  await expect.poll(reports).toContain('First page with **more** for 4 * 5 m and __init__');
  await page.keyboard.type(' 这是**重点**后面');
  await expect.poll(reports).toContain('First page with **more** for 4 * 5 m and __init__ 这是**重点**后面');

  // The text is replaced right after these keys, before a report is due. What was typed last must
  // still be reported, and as part of the first page.
  await page.keyboard.type('! $V_{max} = a*b*c$');
  await replace('Second page');
  await expect
    .poll(() => reports())
    .toContain('First page with **more** for 4 * 5 m and __init__ 这是**重点**后面! $V_{max} = a*b*c$');
  // A plain replacement opens another text and leaves nothing to undo. Three steps back must
  // therefore end at the second page and not bring up the first.
  for (let time = 0; time < 3; time++) await page.keyboard.press('Control+z');
  await expect.poll(() => read()).toBe('Second page');

  await page.getByRole('button', { name: 'Heading 2' }).click();
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+k');
  // The dialog has to refuse this address with a message and stay open, so that the next one can
  // be filled in.
  await page.getByLabel('URL *').fill('javascript:alert(1)');
  await page.getByText('An address that runs or shows something by itself cannot be linked.').waitFor();
  await page.getByLabel('URL *').fill('https://example.org/');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // Typed directly behind the new link, these letters must not become part of it.
  await page.keyboard.type(' end');
  await expect.poll(() => read()).toBe('## Second page\n\nhttps://example.org/ end');
});

test('a formula that is typed line by line is one', async () => {
  await replace('');
  await text.click();
  // Stars, `&`, `<` and the leading dash would be formatted or escaped in a usual line. Within the
  // dollar signs they have to stay, and the Enter key must start a new line of the formula and not
  // a paragraph.
  const formula = '$$\na^* &= b*c \\\\\n- d_{1} &< e \\,\n$$';
  await page.keyboard.type(`${formula}\nEnd`);
  await expect.poll(() => read()).toBe(`${formula}\n\nEnd`);
});

test('a date that begins a line begins no list, and a list goes on where it has ended', async () => {
  await replace('');
  await text.click();
  // 1618 and 12 begin no list, and get a backslash so that they begin none when read again. `1.
  // One` does begin one; Enter on its empty third item leaves it. After "Between" the number 3
  // follows on the 2 items before and is accepted.
  await page.keyboard.type('1618. War\n12. Januar 2027\nDear Ann\n1. One\nTwo\n\nBetween\n3. Three');
  await expect
    .poll(() => read())
    .toBe('1618\\. War\n\n12\\. Januar 2027\n\nDear Ann\n\n1. One\n2. Two\n\nBetween\n\n3. Three');
  await replace('');
  // A 1 can begin a list, as the case above shows, so here it is the month behind it that must
  // make the line a date.
  await page.keyboard.type('1. März 2027\nDear Ann');
  await expect.poll(() => read()).toBe('1\\. März 2027\n\nDear Ann');
});

test('empty lines and blanks that somebody has typed are there again after the next opening', async () => {
  const shown = () => text.locator('p').evaluateAll((lines) => lines.map((line) => line.textContent));
  const lines = ['Town:     Bay', '', '', 'Ann', '          Quay 5'];
  for (const format of ['html', 'markdown']) {
    // The button bears the name of the present format, so a click on "markdown" leads to HTML and
    // one on "html" back again. After both rounds the page is in Markdown, as the next test needs
    // it.
    if (format === 'html') await page.getByRole('button', { name: 'markdown' }).click();
    else await page.getByRole('button', { name: 'html' }).click();
    await text.waitFor();
    await replace('');
    await text.click();
    await page.keyboard.type(`${lines.join('\n')}\n\n`);
    const written = await read();
    // Replacing a text touches just what differs. With an unrelated text in between, the written
    // one has to be read from its source, and the old paragraphs cannot simply stay.
    await replace('Another text that has nothing in common with this one');
    await replace(written);
    const opened = await shown();
    // The two line breaks at the end may add further paragraphs, so five are compared. Blanks that
    // must stay visible can be non-breaking ones, and count as usual blanks here.
    expect(opened.slice(0, 5).map((line) => line?.replaceAll('\u00a0', ' '))).toEqual(lines);
    await text.getByText('Ann').click();
    await page.keyboard.press('End');
    await page.keyboard.type('!');
    await expect.poll(() => read()).toBe(written.replace('Ann', 'Ann!'));
  }
});

test('what changes in the text from outside leaves the cursor and the undoing alone', async () => {
  await replace('# Old\n\nFirst part\n\n- one\n- two');
  await text.getByText('First part').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' typed');
  // The text changes before, around and behind the cursor, which has to stay behind "typed": the
  // next letter shows where it is.
  await replace('# Old\n\nNew first part typed\n\n- one\n- and a half\n- two\n\nNew end');
  await page.keyboard.type('!');
  await expect
    .poll(() => read())
    .toBe('# Old\n\nNew first part typed!\n\n- one\n- and a half\n- two\n\nNew end');
  // One step back takes the user's own " typed!" and nothing else. The words, the item and the end
  // that came from outside remain.
  await page.keyboard.press('Control+z');
  await expect.poll(() => read()).toBe('# Old\n\nNew first part\n\n- one\n- and a half\n- two\n\nNew end');

  // With `isUndoable` the replacement is a step of its own: the first undo takes back the "!", the
  // second the revision.
  await page.evaluate(`richText.current.replace('# New\\n\\nA revision', { isUndoable: true })`);
  await page.keyboard.type('!');
  await page.keyboard.press('Control+z');
  await expect.poll(() => read()).toBe('# New\n\nA revision');
  await page.keyboard.press('Control+z');
  await expect.poll(() => read()).toBe('# Old\n\nNew first part\n\n- one\n- and a half\n- two\n\nNew end');
});

// Each case gives what is typed first, what is typed after the change from outside, and the
// result. The stored text shows neither the blank at the end nor the new empty line, so the text
// that comes back lacks them, too.
test.each([
  ['a blank', 'One more ', ' word', 'New first line\n\nA harbour. One more word\n\nBelow'],
  ['a new line', '\n', 'Mine', 'New first line\n\nA harbour.\n\nMine\n\nBelow'],
])(
  'after %s the user writes on at the same place while others change the text',
  async (_, typed, next, result) => {
    await replace('First line\n\nThe harbour.');
    await text.click();
    await page.keyboard.press('Control+End');
    await page.keyboard.type(typed === '\n' ? typed : ` ${typed}`);
    const written = await read();
    await replace(`${written.replace('First', 'New first').replace('The', 'A')}\n\nBelow`);
    // The blank before "word" is cut off here. "One more word" can therefore only come out if the
    // blank typed earlier has survived the replacement.
    await page.keyboard.type(next.trim());
    await expect.poll(() => read()).toBe(result);
  },
);

test('words that change before and behind the cursor leave it between its own', async () => {
  await replace('The boat lies in the harbour.\n\nBelow');
  // The double click selects the word under that point, and the arrow key puts the cursor behind
  // it. The check of "boat now lies" below makes sure that it was the right word.
  await text.getByText('The boat').dblclick({ position: { x: 50, y: 10 } });
  await page.keyboard.press('ArrowRight');
  await page.keyboard.type(' now');
  const written = await read();
  expect(written).toContain('boat now lies');
  await replace(`Above\n\n${written.replace('The', 'An old').replace('harbour', 'bay')}`);
  await page.keyboard.type(' still');
  await expect.poll(() => read()).toBe('Above\n\nAn old boat now still lies in the bay.\n\nBelow');
});

test('letters that follow at once on the Enter key keep their order', async () => {
  await replace('');
  await text.click();
  // Forty lines are typed without a pause, so a letter that overtook the Enter key before it would
  // show up in the wrong line.
  const lines = Array.from({ length: 40 }, (_, line) => `verse ${line}`);
  await page.keyboard.type(lines.join('\n'));
  await expect.poll(() => read()).toBe(lines.join('\n\n'));
});

test('a text from Word brings its lists and tables, and can be taken back', async () => {
  // Builds a list paragraph as Word writes it: the level stands in the style, and the sign is
  // plain text in a span marked to be ignored.
  const item = (level: number, sign: string, content: string) =>
    `<p class=MsoListParagraph style='mso-list:l0 level${level} lfo1'><![if !supportLists]><span
    style='mso-list:Ignore'>${sign}<span>&nbsp;&nbsp; </span></span><![endif]>${content}<o:p></o:p></p>`;
  const html = `<html><body><!--StartFragment--><h1 style='font-weight: 700; mso-list:l1 level1 lfo2'><span
    style='mso-list:Ignore'>7<span>&nbsp;&nbsp; </span></span>Report</h1><p class=MsoNormal>Ran <b>on
    time</b><o:p></o:p></p>${item(1, '·', 'Boats')}${item(2, 'o', 'Canoe')}${item(1, '·', 'Piers')}
    ${item(1, '3.', 'Third')}${item(1, '§ 4', 'Price')}${item(2, '(1)', 'See § 4')}
    ${item(2, '(2)', 'See 5.1')}${item(2, '5.1.', 'Sail')}<table><tr><td><p>Day</p></td><td>Mon</td></tr></table><!--EndFragment-->`;
  await replace('');
  // Word adds a picture of the text.
  await paste({ 'text/html': html, 'text/plain': 'Report' }, ['word.png']);
  // The sign decides what an item becomes. "·" and "o" give dashes, "3." and "(1)" give numbers,
  // while "§ 4" and "5.1." stay as words in a paragraph. The heading keeps its 7 as text.
  await expect
    .poll(() => read())
    .toBe(
      '# 7 Report\n\nRan **on time**\n\n- Boats\n  - Canoe\n- Piers\n\n3. Third\n\n§ 4 Price\n\n1. See § 4\n2. See 5.1\n\n5.1. Sail\n\n| Day | Mon |\n| --- | --- |',
    );
  // The whole paste, with its lists and table, must be a single step.
  await page.keyboard.press('Control+z');
  await expect.poll(() => read()).toBe('');
});

test('pictures within a text from Word come along', async () => {
  const image = (name: string) => `<p>The ${name} lies here: <img src="file:///C:/Temp/${name}.png"></p>`;
  const picture = '\\pngblip\\bliptag7{\\*\\blipuid 0a}\n89504e47\n0d0a1a0a';
  await replace('');
  // The RTF holds the same picture twice, the second time as a metafile in its `nonshppict` group.
  // It has to count once, or the numbers of names and pictures would differ and the image be given
  // up.
  await paste({
    'text/html': image('map'),
    'text/rtf': `{\\rtf1{\\*\\shppict{\\pict{\\*\\picprop}${picture}}}{\\nonshppict{\\pict\\wmetafile8 01}}}`,
  });
  await expect.poll(() => read()).toMatch(/^The map lies here: !\[\]\(\S+\)$/);
  // Where there is no telling which one is missing, the user hears of it.
  await paste({ 'text/html': image('pier') + image('quay'), 'text/rtf': `{\\rtf1{\\pict${picture}}}` });
  // Two names meet one picture, so neither image is given a file, and the message counts both.
  await page.getByText('2 pictures did not come along.').waitFor();
});

// Each case has the end of its title, the pasted HTML and the expected Markdown. In the
// spreadsheet the middle one of three columns is hidden: "Margin" goes, and "Hull", which spans
// two columns, shrinks to one and stays above no gap. In the case of the font, the first "à" is an
// arrow because of Wingdings, while the second, outside the span, remains a letter.
test.each([
  [
    'list within a list beside its item',
    '<ol><li>Pier</li><ul><li>Bench</li></ul><li>Quay</li></ol>',
    '1. Pier\n   - Bench\n2. Quay',
  ],
  ['list within a list without an item around it', '<ul><ul><li>Bench</li></ul></ul>', '- Bench'],
  [
    'list within a list that goes on below it',
    '<ol><li>Pier</li></ol><ul><ul><li>Bench</li></ul></ul><ol start="2"><li>Quay</li></ol>',
    '1. Pier\n   - Bench\n2. Quay',
  ],
  [
    'list of tasks',
    '<ul><li><input type="checkbox" checked> Varnish</li><li><input type="checkbox"> Sand</li></ul>',
    '- [x] Varnish\n- [ ] Sand',
  ],
  [
    'list of tasks with drawn boxes',
    '<ul><li role="checkbox" aria-checked="true"><img src="https://example.org/box.png"><p>Varnish</p></li></ul>',
    '- [x] Varnish',
  ],
  [
    'raised number by its style, and a quote by its element',
    '<p>10 m<span style="vertical-align: super">3</span>, <q>or more</q></p>',
    '10 m<sup>3</sup>, “or more”',
  ],
  [
    'text whose looks a style sheet tells',
    `<style><!-- p.MsoNormal, li.MsoNormal {font-family:Calibri} p.Part {mso-style-name:Part; mso-outline-level:2; font-weight:bold}
      h3 {font-style:italic} span.Loud {font-weight:bold} span {font-weight:normal} .c1 {text-decoration:line-through}
      .c2 {font-style:italic; vertical-align:baseline} .c3 {text-decoration:underline} .c4 {vertical-align:super}
      p.Warning {font-weight:700} --></style><p class=MsoTitle>Log<p class=Part>Pier<h3>Work</h3><p class=MsoNormal><span
      class=Loud>Ran</span> <span class=c1>late</span> <span class=c2>on time</span>, <span class=c3>all</span> 10 m<span
      class=c4>3</span> to <span class=c3><a href="https://example.org/">the quay</a></span><p class=Warning>Mind <span
      style='font-weight:normal'>the</span> gap`,
    '# Log\n\n## Pier\n\n### Work\n\n**Ran** ~~late~~ *on time*, <u>all</u> 10 m<sup>3</sup> to [the quay](https://example.org/)\n\n**Mind** the **gap**',
  ],
  [
    'sheet whose looks a style sheet tells',
    `<style>td {font-weight:400; text-align:general} .xl65 {font-weight:700} .xl66 {text-align:right; text-decoration:line-through}
      .xl67 {font-family:Wingdings} .font5 {font-style:italic}</style><table><tr><td>Part<td class=xl66>Price<td>Paid
      <tr><td class=xl65>Mast<td class=xl66>900<td class=xl67>ü<tr><td>Sail <font class=font5>new</font><td>80<td></table>`,
    '| Part | ~~Price~~ | Paid |\n| --- | ---: | --- |\n| **Mast** | ~~900~~ | ✓ |\n| Sail *new* | 80 |  |',
  ],
  [
    'table that comes back from another office program',
    `<meta name="generator" content="LibreOffice 7.4"/><style>p {text-align:left}</style><!--StartFragment--><table><tr><td><p>Part</p><td><p align=right>Price</p><tr><td><p>Mast</p><td><p align=right>900 €</p></table>
      <p><br/>\n</p><p>See <font color=blue><u><a href="https://example.org/">us</a></u></font><!-- Who
      is that? --></p>`,
    '| Part | Price |\n| :--- | ---: |\n| Mast | 900 € |\n\nSee [us](https://example.org/) [Comment: Who is that?]',
  ],
  [
    'sign of a font',
    '<p>Hull <span style="font-family:Wingdings"><span style="mso-symbol-font-family:Wingdings">à</span></span> à la Port',
    'Hull → à la Port',
  ],
  [
    'secret of a Word document',
    '<style><!-- @page{} span.Own {mso-style-name:Own; display:none;} --></style><p>900 €<span class=Own> bought at 600</span><span style="display:none;mso-hide:all"> or 500</span>',
    '900 €',
  ],
  [
    'secret of a spreadsheet',
    `<table><col><col width=0 style='display:none'><col><tr><td>Item<td>Margin<td>Price<tr><td colspan=2>Hull<td>900
      <tr height=0 style='display:none'><td>Mast<td>35<td>700</table>`,
    '| Item | Price |\n| --- | --- |\n| Hull | 900 |',
  ],
])('a pasted %s is still one', async (_, html, markdown) => {
  await replace('');
  await paste({ 'text/html': html });
  await expect.poll(() => read()).toBe(markdown);
});

test('a pasted column is aligned like most of its cells, and so is a row that is added', async () => {
  const row = (name: string, price: string, align: string) =>
    `<tr><td><p>${name}</p></td><td><p align=${align} style="text-align: ${align}">${price}</p></td></tr>`;
  // The cells of the price column are aligned left, right and right, so the column becomes right,
  // even against its own title.
  const rows = [row('Part', 'Price', 'left'), row('Mast', '900', 'right'), row('Boom', '80', 'right')];
  await replace('');
  await paste({ 'text/html': `<table>${rows.join('')}</table>` });
  await text.getByText('80').click();
  // In the last cell of a table the Tab key adds a row, whose cells must take over the alignment
  // of their columns.
  await page.keyboard.press('Tab');
  await page.keyboard.type('Sail');
  await page.keyboard.press('Tab');
  await page.keyboard.type('7');
  await expect
    .poll(() => read())
    .toBe('| Part | Price |\n| --- | ---: |\n| Mast | 900 |\n| Boom | 80 |\n| Sail | 7 |');
  expect(
    await text.getByText('7', { exact: true }).evaluate((cell) => getComputedStyle(cell).textAlign),
  ).toBe('right');
});

test('a text from Word brings its footnotes and comments, beside the notes that are there', async () => {
  // A note and its mark point at each other, so the same helper makes both, with the names
  // swapped. The two "Tides" links also point at each other but are a passage and its heading, and
  // must not be taken for a note.
  const link = (from: string, to: string) => `<a href="#_${to}" name="_${from}"><sup>[1]</sup></a>`;
  await replace('Old[^1]\n\n[^1]: Ibid.');
  await paste({
    'text/html': `<p>New${link('ftnref1', 'ftn1')}, see <a href="#b" name="a">Tides</a><span class=MsoCommentReference><a href="#_msocom_1" name="_msoanchor_1">[AI1]</a>&nbsp;</span>.</p>
      <div style="mso-element:footnote-list"><br clear=all><hr><p>${link('ftn1', 'ftnref1')} The log.</p></div>
      <h2><a href="#a" name="b">Tides</a></h2>
      <div style="mso-element:comment-list"><hr class=msocomoff><div style="mso-element:comment"><span style='mso-comment-author:"Ann Ito"'><a name="_msocom_1"></a></span><p>&nbsp;<a href="#_msoanchor_1">[AI1]</a>Which ones?</p></div></div>`,
  });
  // The text already has a note 1, so the pasted one becomes 2 in both places. The pattern leaves
  // open how the links around "Tides" are written.
  await expect
    .poll(() => read())
    .toMatch(
      /New\[\^2\], see .*Tides.* \\?\[Comment by Ann Ito: Which ones\?\]\.\n\n\[\^2\]: The log\.\n\n## .*Tides[^\n]*$/,
    );
});

test('out of an answer, a passage is copied as what it is, without the colours of this program', async () => {
  const answers = await openPage();
  await answers.goto(`${address}?part=answer`);
  await answers.getByText('Boats').first().waitFor();
  // Selects the last element whose whole text is the given one, which is the innermost where
  // several enclose it; an empty text selects the whole answer. The copy event is made up, so the
  // clipboard holds just what the page's own handler puts there.
  const copy = (text: string): Promise<string> =>
    answers.evaluate((text) => {
      const answer = document.querySelector('.max-w-2xl')!;
      const parts = [...answer.querySelectorAll('*')].filter(({ textContent }) => textContent === text);
      getSelection()!.selectAllChildren(text ? parts.at(-1)! : answer);
      const clipboardData = new DataTransfer();
      const event = new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true });
      answer.dispatchEvent(event);
      return clipboardData.getData('text/html');
    }, text);
  const html = await copy('');
  // The one class that may remain names the language of a code block, which the paste below needs
  // for its "ts".
  expect(html).not.toMatch(/style=|<button|class="(?!language-ts")/);
  await replace('');
  await paste({ 'text/html': html });
  await expect
    .poll(() => read())
    .toMatch(
      /^\*\*High water\*\*\n\n.*\n\n1\. Look up the \*next\* .*\n2\. .*\n\n\| Day \| Boats \| What happened \|\n\| --- \| ---: \| --- \|\n\| Monday \| 7 \| .*\*\*before six\*\* \|\n\| Tuesday .*\n\n- \[x\] Boots\n- \[ \] A chart\n\n```ts\nexport .*\n {2}return .*\n\}\n```/,
    );
  expect(html).toContain('<table border="1"');
  // With all of its text selected, a bold passage still comes with its element and not as bare
  // words.
  expect(await copy('before six')).toBe('<strong>before six</strong>');
  expect(await copy('[x] Boots')).toBe('[x] Boots');
  // A conversation is a list for those who hear it, and shows no numbers.
  await answers.evaluate(() => {
    document.querySelector('.max-w-2xl')!.innerHTML = '<ol><li>Boats?\nToday</li><li>Seven</li></ol>';
  });
  expect(await copy('')).toBe('<div><div>Boats?<br>Today</div><div>Seven</div></div>');
});

test('what is copied reads well where no formats are taken, and a few words stay words', async () => {
  const copy = (): Promise<string> =>
    page.evaluate(() => {
      const clipboardData = new DataTransfer();
      const event = new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true });
      document.querySelector('.ProseMirror')!.dispatchEvent(event);
      return clipboardData.getData('text/plain');
    });
  await replace(
    '## **Pier**\n\nOne  \ntwo\n\n- a\n  - b\n- last\n\n3. c\n4. d\n\n| Year | Ships |\n| --- | --- |\n| 1887 | 12 |',
  );
  await text.click();
  await page.keyboard.press('Control+a');
  // Marks such as bold and the heading's signs are gone, cells are parted by tabs, and lists keep
  // their dashes, numbers and indentation.
  expect(await copy()).toBe('Pier\n\nOne\ntwo\n\n- a\n  - b\n- last\n\n3. c\n4. d\n\nYear\tShips\n1887\t12');
  await text.getByText('last').dblclick();
  // A word from within an item comes without the dash of its list.
  expect(await copy()).toBe('last');
});

test('what no longer holds and what is done can be told elsewhere, and comes back as it was', async () => {
  const offer = '~~1.000 €~~ 900 €\n\n- [x] Checked\n- [ ] Signed\n  - [x] by Ida';
  await replace(offer);
  await text.click();
  await page.keyboard.press('Control+a');
  const copied = await page.evaluate(() => {
    const clipboardData = new DataTransfer();
    const event = new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true });
    document.querySelector('.ProseMirror')!.dispatchEvent(event);
    return { html: clipboardData.getData('text/html'), plain: clipboardData.getData('text/plain') };
  });
  // Plain text has no strike or check box, so tildes and drawn boxes carry the meaning: without
  // them the old price would read like one that holds.
  expect(copied.plain).toBe('~~1.000 €~~ 900 €\n\n☑ Checked\n☐ Signed\n  ☑ by Ida');
  expect(copied.html).toMatch(/<s>1\.000 €<\/s> 900 €.*<p>☑ Checked.*<p>☐ Signed/);
  expect(copied.html).not.toContain('<input');
  // Some programs keep nothing but the elements.
  for (const html of [copied.html, copied.html.replace(/ data-[\w-]+=("[^"]*"|'[^']*')/g, '')]) {
    // The second round has lost its `data-` attributes, so the drawn boxes alone must be enough to
    // make tasks again.
    await replace('');
    await paste({ 'text/html': html });
    await expect.poll(() => read()).toBe(offer);
  }
});

test('new images have their place at once, and outside ones are not asked for unseen', async () => {
  const requests: string[] = [];
  // Notes each request to the outside host and then stops it, so the test needs no network and can
  // tell exactly what was asked for.
  await page.route('https://example.org/**', (route) => {
    requests.push(route.request().url());
    return route.abort();
  });
  const stored = '![](/api/fs/raw?filePath=images%2Fbay.png&projectId=profile)';
  await replace('');
  // Three files are pasted at once, and "lost.png" is missing from the expected text: its image
  // must vanish without disturbing the order of the others.
  await paste({}, ['bay.png', 'lost.png', 'pier.png']);
  await expect.poll(read).toBe(stored + stored.replace('bay', 'pier'));

  await replace(`${stored} ![Map](https://example.org/map.png) <img src="javascript:alert(1)">`);
  const outside = page.getByAltText('Map from example.org, not loaded yet');
  await outside.waitFor();
  // The outside image keeps its address in the text although it is not loaded, while the one with
  // a `javascript:` address is dropped.
  expect(await rewrite(await read())).toBe(`${stored} ![Map](https://example.org/map.png)`);
  expect(requests).toEqual([]);
  // The click on the placeholder is what permits loading, and leads to a single request.
  await outside.click();
  await expect.poll(() => requests).toEqual(['https://example.org/map.png']);
});

test('Arabic and Hebrew run from right to left, also below the name of a company, and stay as written', async () => {
  const markdown = '# Harbour\n\nKestrelbay تفتح ميناءها الجديد\n\n- שלום\n\n2026\n\nIn English';
  await replace(markdown);
  const directions = await text
    .locator('> *')
    .evaluateAll((blocks) => blocks.map((block) => getComputedStyle(block).direction));
  // One entry for each block. The second is Arabic although it begins with a Latin name. "2026"
  // has no letters that tell a direction, and runs like the list above it.
  expect(directions).toEqual(['ltr', 'rtl', 'rtl', 'rtl', 'ltr']);
  await expect.poll(() => read()).toBe(markdown);
});

test('a page keeps what it came with, also what no button makes', async () => {
  await page.getByRole('button', { name: 'markdown' }).click();
  await text.waitFor();
  // The desktop's own importer makes HTML of these texts, so the editor is tested with what an
  // import really hands it.
  const imported = [
    '~~struck~~ **bold *both*** `code` 10<sup>3</sup> m<sup>2</sup> of H<sub>2</sub>O',
    '#### Four\n\n##### Five\n\n###### Six\n\n---',
    '3. three\n   - in it\n\n     > quoted\n4. four',
    '- [x] done\n- [ ] open',
    '| a | b |\n|:--|--:|\n| 1 | ~~2~~ |',
    '<u>u</u> <ins>i</ins> <mark>m</mark> <kbd>k</kbd> <small>s</small> <abbr title="World">W</abbr>',
    '[link](https://example.org/ "title") and ![bay](https://example.org/bay.png "The bay")',
    '```ts\nconst a = 1;\n```',
    '<h4 align="center">Four</h4>',
  ].map((markdown) => importMarkdown(markdown));
  for (const html of imported) {
    const written = await rewrite(html);
    // Reduces HTML to its marks, their text without white space, some attributes and the
    // alignment. Two texts then count as equal even if their tags are nested in other paragraphs
    // or the alignment is given as a style instead of an attribute.
    const read = (source: string) =>
      page.evaluate((source) => {
        const { body } = new DOMParser().parseFromString(source, 'text/html');
        const marks =
          'h4,h5,h6,s,em,strong,code,sup,sub,u,ins,mark,kbd,small,abbr,a,img,th,td,li,ol,hr,blockquote,pre';
        const names = ['title', 'href', 'src', 'alt', 'start', 'data-checked'];
        return Array.from(body.querySelectorAll(marks), (element) => [
          element.localName,
          element.textContent?.replace(/\s/g, ''),
          ...names.map((name) => element.getAttribute(name)),
          (element as HTMLElement).style.textAlign || element.getAttribute('align'),
        ]);
      }, source);
    // The editor writes struck text as `<s>` where the importer has `<del>`, so the expected side
    // is changed to match.
    await expect.poll(() => read(written)).toEqual(await read(html.replace(/(<\/?)del>/g, '$1s>')));
  }
  await page.getByRole('button', { name: 'html' }).click();
  await text.waitFor();
  expect(await rewrite('<p>10<sup>3</sup> m</p>')).toBe('10<sup>3</sup> m');
});

test('a page is kept as HTML, also one that came as Markdown, and loses nothing when it is left', async () => {
  await page.getByRole('button', { name: 'markdown' }).click();
  await text.waitFor();
  // While the format is HTML, Markdown is still understood when it comes in, but HTML is what is
  // written. The single line break becomes a `<br>`.
  expect(await rewrite('# Log\n\none **two**\nthree')).toBe(
    '<h1>Log</h1><p>one <strong>two</strong><br>three</p>',
  );
  const image = '<p><img src="data:image/png;base64,AAAA"></p>';
  // In HTML source a line break is just a blank, and must become one here, unlike in the Markdown
  // above. `<b>` and `<i>` turn into the editor's own elements.
  expect(await rewrite(`<p>a\n<b>b</b>\n<i>c</i></p>${image}`)).toBe(
    `<p>a <strong>b</strong> <em>c</em></p>${image}`,
  );
  await replace('<p>Kept</p>');
  await text.click();
  await page.keyboard.press('Control+End');
  await page.keyboard.type('!');
  // Changing the format directly after the typing leaves this text behind, and its last letter
  // must still reach the reports.
  await page.getByRole('button', { name: 'html' }).click();
  await expect.poll(() => reports()).toContain('<p>Kept!</p>');
});
