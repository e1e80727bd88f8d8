/*
 * Checks the export routes from outside: a piece is created on a test server, downloaded as
 * Markdown, Word or PDF, and compared with what was expected. Word files are unzipped and judged
 * by their XML, PDFs by the HTML page that was handed to the printer. Web pictures come from
 * handlers that a test puts into `writing.web`. The tests share one server, so a printed page is
 * read as the last entry of `writing.printed`, straight after its download.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { fromBufferPromise } from 'yauzl';
import { readDocumentText } from '../../../utils/imports/documents/document-text.js';
import { startWriting } from '../writing-test-server.js';

/**
 * Started once for the whole file, so web handlers and printed pages of earlier tests are still
 * there in later ones.
 */
const writing = await startWriting();
const { createPiece, request } = writing;

/**
 * Gives back an image without a format; the caller chooses PNG, JPEG or GIF.
 */
const picture = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: 'teal' } });

async function download(id: string, ending: string) {
  // The fixed date makes the file names predictable.
  const response = await request(`/content/pieces/${id}/export.${ending}?dateprefix=2026-05-01`);
  const name = response.headers.get('content-disposition');
  return { status: response.status, name, file: Buffer.from(await response.arrayBuffer()) };
}

/** What the main part of a Word document says, each paragraph with its style. */
async function readWord(file: Buffer) {
  // The archive stays open while its entries are read one after the other, and is closed by hand
  // after the loop.
  const archive = await fromBufferPromise(file, { autoClose: false });
  const parts: Record<string, string> = {};
  for await (const entry of archive.eachEntry()) {
    // Pictures in the archive are passed over, as their bytes would make no sense as text.
    if (entry.fileName.endsWith('.xml') || entry.fileName.endsWith('.rels')) {
      parts[entry.fileName] = await text(await archive.openReadStreamPromise(entry));
    }
  }
  archive.close();
  const xml = parts['word/document.xml']!;
  // What follows the last closing tag belongs to no paragraph and is dropped. Paragraphs in table
  // cells count like the others, in the order of the file.
  const paragraphs = xml
    .split('</w:p>')
    .slice(0, -1)
    .map((paragraph) => {
      const style = /<w:pStyle w:val="(\w+)"/.exec(paragraph)?.[1] ?? '';
      const list = /<w:numId w:val="(\w+)"/.exec(paragraph)?.[1] ?? '';
      // The space or bracket after `w:t` keeps out longer tag names such as `w:tbl`. Joining with
      // a bar shows where one run ends and the next begins, and the text keeps its XML escapes, so
      // "<p>" is expected as "&lt;p&gt;".
      const words = Array.from(paragraph.matchAll(/<w:t[ >][^<]*?>?([^<>]*)<\/w:t>/g), ([, word]) => word);
      return { style, list, text: words.join('|') };
    });
  return { parts, xml, paragraphs };
}

test('a draft becomes a Word document', async () => {
  // Its height is twice the 700 that is allowed, so the picture must shrink to half: 200 by 700.
  const tall = (await picture(400, 1400).png().toBuffer()).toString('base64');
  // The handler reads `wide` when the picture is asked for, and by then the next line has run.
  writing.web['/wide.jpg'] = () => ({ headers: { 'content-type': 'image/jpeg' }, body: wide });
  const wide = await picture(1000, 500).jpeg().toBuffer();
  // The draft packs many cases together: a label before a heading, formatting that is never
  // closed, links with brackets in the address, lists numbered "1." throughout, a listing with a
  // comment, and a picture address that is no picture.
  const { id } = await createPiece({
    title: 'Plans\f & more',
    draft: `# Big\n## AB-01 — Second\nOne **two [three](https://a.org/x_(y))** *four*\n\\*five\\* \`six\` _seven_ **eight [nine](file:///x)
1. a
1. b\n\nBetween\n\n1. c\n2. d
  - e
---
~~~sh
# install

  ls *a* | b
~~~
#### Deep
![Wide](https://a.org/wide.jpg)
![Tall](data:image/png;base64,${tall})
![Gone](/api/settings)
\`<p>&\``,
  });
  const { status, name, file } = await download(id, 'docx');
  expect({ status, name }).toEqual({
    status: 200,
    name: 'attachment; filename="2026-05-01-plans-more.docx"',
  });
  const { paragraphs, xml, parts } = await readWord(file);
  const lists = paragraphs.map(({ list }) => list);
  // The title "Plans" is not among these, as the draft has a heading of its own. The listing is
  // one paragraph: its empty line is an empty run, hence the two bars after "# install".
  expect(paragraphs.map(({ style, text }) => `${style}:${text}`)).toEqual([
    'Heading1:Big',
    'Heading2:Second',
    ':One |two |three| |four|*five* |six| |seven| **eight |nine',
    'ListParagraph:a',
    'ListParagraph:b',
    ':Between',
    'ListParagraph:c',
    'ListParagraph:d',
    'ListParagraph:e',
    `:${'—'.repeat(40)}`,
    ':# install||  ls *a* | b',
    'Heading4:Deep',
    ':',
    ':',
    ':[Image not available: Gone]',
    ':&lt;p&gt;&amp;',
  ]);
  // Items a and b are both written as "1." and still belong to one list; c comes after a paragraph
  // and starts another.
  expect(lists[3]).toBe(lists[4]);
  expect(lists[6]).not.toBe(lists[4]);
  // Word measures pictures in units of which 9525 make one pixel, so dividing gives back pixels.
  const sizes = Array.from(xml.matchAll(/<wp:extent cx="(\d+)" cy="(\d+)"/g), ([, x, y]) => [
    +x! / 9525,
    +y! / 9525,
  ]);
  expect(sizes).toEqual([
    [500, 250],
    [200, 700],
  ]);
  // The bracket that closes "(y" is part of the address and must not be taken for the end of the
  // link.
  expect(parts['word/_rels/document.xml.rels']).toContain('Target="https://a.org/x_(y)"');
  expect(parts['docProps/core.xml']).toContain('<dc:title>Plans &amp; more</dc:title>');
});

// Each format is asked for three times: with 'ask' it is refused and names the site, with
// 'leave-out' it goes through without the picture, and without a choice the picture is fetched.
test('no picture is fetched from the web before the user has agreed to its site', async () => {
  let requestCount = 0;
  // Counts the requests that reach the site, which is the one sure sign that nothing was fetched.
  writing.web['/counted.png'] = () => {
    requestCount++;
    return { headers: { 'content-type': 'image/png' }, body: dot };
  };
  const dot = await picture(1, 1).png().toBuffer();
  const { id } = await createPiece({
    draft: `![Map](https://a.org/counted.png?words=all) ![Dot](data:image/png;base64,${dot.toString('base64')})`,
  });
  for (const ending of ['docx', 'pdf']) {
    const ask = (query = '') => request(`/content/pieces/${id}/export.${ending}${query}`);
    const asked = await ask('?webPictures=ask');
    expect(asked.status).toBe(409);
    // The embedded dot is not listed: it has no site to agree to.
    expect(await asked.json()).toMatchObject({ pictureSites: ['a.org'] });
    expect((await ask('?webPictures=leave-out')).status).toBe(200);
    expect(requestCount).toBe(0);
    expect((await ask()).status).toBe(200);
    expect(requestCount).toBe(1);
    // Set back for the PDF, which has to bring the count to 1 again by fetching the picture
    // itself.
    requestCount = 0;
  }
});

// The table has one row with a cell too few and one with a cell too many. The first is filled up
// with an empty cell; in the second, the surplus joins the last cell as "3 | or so".
test('tables, quotes and lists within lists look in Word as in the editor', async () => {
  const { id } = await createPiece({
    draft: `1. a
   - b
     goes on
2. c

> A **mast**
> - in a quote

| Part | Age |
| :--- | ---: |
| Stay \\| shroud | 14<br>years |
| Mast |
| \`up|down\` | 3 | or so |

1. <strong>“d”</strong>e ~~f~~

<table><tr></tr><td>Boom</td></table>`,
  });
  const { xml, paragraphs } = await readWord((await download(id, 'docx')).file);
  expect(paragraphs.map(({ text }) => text)).toEqual([
    'a',
    'b|goes on',
    'c',
    'A |mast',
    'in a quote',
    'Part',
    'Age',
    'Stay | shroud',
    '14|years',
    'Mast',
    '',
    'up|down',
    '3 | or so',
    '',
    '“d”|e |f',
    'Boom',
    '',
  ]);
  // One digit for each list item in order: a, b, c, the one in the quote and the last. Only b lies
  // one level deeper.
  expect(Array.from(xml.matchAll(/<w:ilvl w:val="(\d)"/g), ([, depth]) => depth).join('')).toBe('01000');
  // Items a and c share a list although b stands between them, while the "1." after the table
  // opens a new one.
  expect([paragraphs[0]!.list, paragraphs[14]!.list]).toEqual([
    paragraphs[2]!.list,
    expect.not.stringMatching(`^${paragraphs[0]!.list}$`),
  ]);
  // Four rows come from the Markdown table and one from the HTML table, whose empty row leaves
  // nothing.
  expect(xml.match(/<w:tr>/g)).toHaveLength(5);
  expect(xml).toMatch(/<w:jc w:val="right"\/>.*14/);
});

// The asterisks in "4 * 5" and "3 * 200" have spaces around them and must stay signs, not turn the
// words between them into italics.
test('signs, links, lists and pictures within a line mean in Word what they mean in the editor', async () => {
  // The two pictures differ in size on purpose: 8 by 8 stays within its sentence, while 300 by 200
  // gets a line to itself.
  const dot = (await picture(8, 8).png().toBuffer()).toString('base64');
  const map = (await picture(300, 200).png().toBuffer()).toString('base64');
  const { id } = await createPiece({
    title: 'Costs',
    draft: `For 4 * 5 m it costs 3 * 200 euros, says [the **new** \`list\` [2]](https://a.org/b). See https://a.org/c.

1. one\n2. two\n\nThen\n\n1) three\n\n5. five

A dot ![dot](data:image/png;base64,${dot}) in a line, and <a href="https://a.org/d">HTML</a>.

A map: ![map](data:image/png;base64,${map}) Below it.

\`\`\`html\n<p>A <b>bold</b> step</p>\n\`\`\``,
  });
  const { xml, parts, paragraphs } = await readWord((await download(id, 'docx')).file);
  expect(paragraphs.map(({ text }) => text)).toEqual([
    // Of its own field: the draft has none.
    'Costs',
    'For 4 * 5 m it costs 3 * 200 euros, says |the |new| |list| [2]|. See |https://a.org/c|.',
    'one',
    'two',
    'Then',
    'three',
    'five',
    'A dot | in a line, and |HTML|.',
    'A map: |Below it.',
    '&lt;p&gt;A &lt;b&gt;bold&lt;/b&gt; step&lt;/p&gt;',
  ]);
  // The places are those of "one", "three" and "five". A paragraph parts the first two, and the
  // change from "1)" to "5." parts the others.
  expect(new Set([2, 5, 6].map((place) => paragraphs[place]!.list)).size).toBe(3);
  expect(parts['word/numbering.xml']).toContain('<w:start w:val="5"/>');
  // 76200 is 8 pixels of 9525 units, so the small picture keeps its size.
  expect(xml).toMatch(/A dot <\/w:t>.*<wp:extent cx="76200" cy="76200"/);
  // The editor shows a picture on a line of its own.
  expect(xml).toMatch(/A map: <\/w:t><\/w:r><w:r><w:br\/>.*<\/w:drawing><\/w:r><w:r><w:br\/><w:t[^>]*>Below/);
  const links = parts['word/_rels/document.xml.rels']!.match(/https:\/\/a\.org\/\w/g);
  // The labelled link, the bare address and the HTML link all have to become real links.
  expect(links).toEqual(['https://a.org/b', 'https://a.org/c', 'https://a.org/d']);
});

// The draft mixes both directions: an Arabic paragraph that begins with a Latin name, a table, and
// a paragraph in English.
test('an Arabic document runs from right to left, and says its language', async () => {
  const draft = `# الميناء\n\nKestrelbay تفتح ميناءها الجديد.\n\n| البند | الخطة |\n| --- | --- |\n| رصيف | 12 |\n\nIn English.`;
  const { id } = await createPiece({ draft }, 'press_release');
  const { xml, parts } = await readWord((await download(id, 'docx')).file);
  expect(parts['word/styles.xml']).toContain('<w:lang w:bidi="ar-SA"/>');
  // Turns the order of the columns round, so that the first one stands on the right.
  expect(xml).toContain('<w:bidiVisual/>');
  // Names in other letters are no part of what is turned round.
  expect(xml).toMatch(/<w:bidi\/><\/w:pPr><w:r><w:t [^>]*>Kestrelbay<\/w:t><\/w:r><w:r><w:rPr><w:rtl\/>/);
  // A paragraph without properties has no mark for right to left, so the English one keeps its own
  // direction.
  expect(xml).toMatch(/<w:p><w:r><w:t [^>]*>In English/);
  await download(id, 'pdf');
  const page = writing.printed.at(-1)!;
  expect(page).toContain('<html lang="ar-SA" dir="rtl">');
  expect(page).toMatch(/<p dir="rtl">Kestrelbay.*<table dir="rtl">.*<p dir="ltr">In English/s);
});

test('footnotes have numbers, in Word at the foot of their page, and none of their words is lost', async () => {
  const { id } = await createPiece({
    title: 'Notes',
    draft: `One[^b] and two.[^1] One again[^b], and \`[^1]\` or [^nowhere].[^todo]

[^1]: The **second** note.
[^b]: The first,
on two lines.

    In two paragraphs.

[^todo]:

[^unused]: Nobody calls it.`,
  });
  const { xml, parts, paragraphs } = await readWord((await download(id, 'docx')).file);
  const calls = Array.from(xml.matchAll(/<w:footnoteReference w:id="(\d)"\/>/g), ([, number]) => number);
  // Three references for four calls that have a note: the second call of `b` is not a reference of
  // its own but shows up below as the plain text 1.
  expect(calls).toEqual(['1', '2', '3']);
  const footnotes = parts['word/footnotes.xml']!;
  // Word opens no document with a note that holds nothing.
  expect(footnotes).toMatch(/<w:footnote w:id="3"><w:p>/);
  const notes = footnotes.replace(/<[^>]*>/g, '');
  expect(notes.trimEnd()).toBe(' The first,on two lines.In two paragraphs. The second note.');
  // The title is cut off first. What looks like a call but stands in code, or has no note, stays
  // as it was written, and the note that nobody calls becomes a paragraph.
  expect(paragraphs.map(({ text }) => text).slice(1)).toEqual([
    'One| and two.| One again|1|, and |[^1]| or |[^nowhere]|.',
    '[^unused]: Nobody calls it.',
  ]);
  await download(id, 'pdf');
  const page = writing.printed.at(-1)!;
  expect(page).toContain('One<sup><a href="#note-1">1</a></sup> and two.<sup><a href="#note-2">2</a></sup>');
  expect(page).toContain('<li id="note-2"><p>The <strong>second</strong> note.</p>');
});

// Goes there and back again. The name of the note becomes its number, and the inner item comes
// back without its indent.
test('what was written to a Word document is read from it, with its numbers', async () => {
  const { id } = await createPiece({
    title: 'Port',
    draft: '1. Pier[^a]\n   1. Bench\n2. Quay\n\n[^a]: Of oak.',
  });
  const { file } = await download(id, 'docx');
  const text = await readDocumentText(file, 'port.docx');
  // Splitting at runs of line breaks leaves open how many empty lines stand between the parts.
  expect(text?.split(/\n+/)).toEqual(['Port', '1. Pier[^1]', '1. Bench', '2. Quay', '[^1]: Of oak.']);
});

test('a wide table keeps its figures whole, and links lead to the web or nowhere', async () => {
  const row = (cells: string[]) => `| ${cells.join(' | ')} |`;
  // Twelve characters without a space, so a column that is too narrow would have to break inside
  // the number.
  const figures = Array.from({ length: 6 }, () => '1,204,500.00');
  const table = [
    row(['Item', 'Remark', ...figures.map((_, index) => `Year ${index}`)]),
    row(['---', '---', ...figures.map(() => '---:')]),
    row(['Quay', 'It took longer than anybody thought', ...figures]),
  ];
  const { id } = await createPiece({ draft: `${table.join('\n')}\n\n[Minutes](minutes/12.md) [7](#note-7)` });
  const { xml, parts } = await readWord((await download(id, 'docx')).file);
  // The first two widths belong to Item and Remark; the figures start at the third.
  const widths = Array.from(xml.matchAll(/<w:gridCol w:w="(\d+)"/g), ([, width]) => Number(width));
  // Twelve letters of 8 points, in twentieths of a point.
  expect(Math.min(...widths.slice(2))).toBeGreaterThan(900);
  // Narrow columns are not the only danger: together they must not be wider than the room on the
  // page, in the same twentieths of a point.
  expect(widths.reduce((sum, width) => sum + width)).toBeLessThanOrEqual(9026);
  // The address "#note-7" looks like that of a footnote, yet no note belongs to it.
  expect(xml).not.toContain('footnoteReference');
  // Outline levels count from zero, so a heading of the second level has 1.
  expect(parts['word/styles.xml']).toMatch(/w:styleId="Heading2".*?<w:outlineLvl w:val="1"\/>/);
  await download(id, 'pdf');
  const page = writing.printed.at(-1)!;
  expect(page).toMatch(/<table style="width: 100%; table-layout: fixed; font-size: \d+/);
  // A relative path and a place within the page lead nowhere in a PDF, so the words stay and the
  // address goes.
  expect(page).toContain('<a>Minutes</a> <a>7</a>');

  // One long remark is enough: browsers would give it the room of the others, and put "12" on two lines.
  const diary = await createPiece({
    draft: `${row(['Day', 'No.', 'Remark'])}\n${row(['---', '---', '---'])}\n${row(['Mon', '12', 'It rained. '.repeat(20)])}`,
  });
  await download(diary.id, 'pdf');
  expect(writing.printed.at(-1)).toContain('table-layout: fixed');
});

test('a document holds all its photos, however large they are', async () => {
  // Noise compresses badly, which is what makes the file large.
  const noise = { type: 'gaussian', mean: 128, sigma: 40 } as const;
  const photo = sharp({ create: { width: 3400, height: 2600, channels: 3, background: 'teal', noise } });
  const large = await photo.jpeg({ quality: 97 }).toBuffer();
  // Guards the test itself: with a small file, the checks below would pass without showing
  // anything about size.
  expect(large.length).toBeGreaterThan(7.8e6);
  const names = Array.from({ length: 3 }, (_, index) => `photo-${index}.jpg`);
  for (const name of names) await writeFile(join(writing.memoryPath, name), large);
  // The address under which the program serves its own files, as opposed to a picture held in the
  // draft itself.
  const own = (name: string) => `![${name}](/api/fs/raw?filePath=${name}&projectId=profile)`;
  const embedded = `![embedded](data:image/jpeg;base64,${large.toString('base64')})`;
  const { id } = await createPiece({ draft: `${names.map(own).join('\n')}\n\nText with ${embedded} in it` });
  await download(id, 'pdf');
  // Three files and the embedded picture make four.
  expect(writing.printed.at(-1)!.match(/<img src="data:image\/jpeg/g)).toHaveLength(4);
  const { xml } = await readWord((await download(id, 'docx')).file);
  // 3400 by 2600 is brought to a width of 500, which gives a height of 382; times 9525 that is
  // 4762500 by 3638550.
  expect(xml.match(/<wp:extent cx="4762500" cy="3638550"/g)).toHaveLength(4);

  // Other programs cannot ask this one for a picture.
  const markdown = (await download(id, 'md')).file.toString();
  expect(markdown.match(/!\[photo-\d\.jpg\]\(data:image\/jpeg;base64,/g)).toHaveLength(3);
  expect(markdown).toContain(embedded);
  expect(markdown).not.toContain('/api/fs/raw');

  // The address of the first picture is the beginning of the second one's.
  const both = ['novel', 'novel-2'].map(
    (project) => `![](/api/fs/raw?filePath=photo-0.jpg&projectId=${project})`,
  );
  // Swapping addresses by plain text would also hit the beginning of the second and leave "-2"
  // behind its data. The pattern below wants the bracket right after the data, so such a remainder
  // fails.
  const novels = await createPiece({ draft: both.join('\n\n') });
  const exported = (await download(novels.id, 'md')).file.toString();
  expect(exported.match(/\(data:image\/jpeg;base64,[\w+/=]+\)/g)).toHaveLength(2);
});

// The header carries two names: a plain one, in which the Japanese letters become "_", and an
// encoded one that keeps them. In the text, the label "**AB-1:**" goes and the title comes on top.
test('Markdown is the draft itself below its title, under a name in any script', async () => {
  const { id } = await createPiece({ title: '日本 café', draft: '**AB-1:** Text\n' });
  expect(await download(id, 'md')).toEqual({
    status: 200,
    name: `attachment; filename="2026-05-01-_-cafe.md"; filename*=UTF-8''2026-05-01-${encodeURIComponent('日本-café')}.md`,
    file: Buffer.from('# 日本 café\n\nText\n'),
  });
});

// Most Markdown programs run single line breaks together, so the export ends such lines with two
// spaces. Code, tables and lines before an empty one must come out unchanged.
test('a letter keeps its lines, also in other programs, and the space for its signature', async () => {
  const letter = `Ann Marlow
3. Stock, Quay 5
Bay

12. Januar 2027

- a\n  goes on\n- b\n  1. c

| a |\n| --- |\n| b |

    code\n    more

> Yours
> \`\`\`\n> x\n> y\n> \`\`\`

\u00a0

\u00a0

Town:\u00a0\u00a0\u00a0 Bay\\\nEnd`;
  const { id } = await createPiece({ title: 'Letter', draft: `# Letter\n\n${letter}` });
  const written = (await download(id, 'md')).file.toString();
  // Each `replace` changes the first match, which gives the three places where spaces are due:
  // after "Marlow", after "Quay 5" and after the item "a".
  expect(written).toBe(
    `# Letter\n\n${letter.replace('Marlow', 'Marlow  ').replace('5', '5  ').replace('- a', '- a  ')}`,
  );
  const { paragraphs } = await readWord((await download(id, 'docx')).file);
  // The paragraphs that hold just a hard space are the room for the signature, so they must not be
  // dropped as empty.
  expect(paragraphs.slice(-3).map(({ text }) => text)).toEqual([
    '\u00a0',
    '\u00a0',
    'Town:\u00a0\u00a0\u00a0 Bay|End',
  ]);
  // A number with a dot begins this line, but it is a date and must not become a list item.
  expect(paragraphs[2]).toEqual({ style: '', list: '', text: '12. Januar 2027' });
});

const LEAD = 'OSLO, NO — The pier opens in May. “We are glad,” says Ines Marlow.';

// In the first two cases nothing counts as a headline and the title goes on top. In the third,
// "Harbour opens pier" does, so the text starts as it was written.
test.each([
  ['a short paragraph is no headline', `${LEAD}\n\nCome at 9 a.m.`, /^# A new pier\n\nOSLO/],
  ['nor is a heading further down', `${LEAD}\n\n## About the harbour`, /^# A new pier\n\nOSLO/],
  ['a headline without marks is one', `Embargoed\n\nHarbour opens pier\n\n${LEAD}`, /^Embargoed/],
])('a press release goes out under its headline: %s', async (_, draft, start) => {
  const { id } = await createPiece({ title: 'A new pier', draft }, 'press_release');
  expect((await download(id, 'md')).file.toString()).toMatch(start);
});

test('a printed page shows the text and its own pictures, and reaches nothing', async () => {
  const dot = await picture(2, 2).gif().toBuffer();
  // Tags are nested in one another here, since taking out the inner one joins the halves around it
  // into a new tag. The form is left open to show that the text after it survives.
  const { id } = await createPiece({
    title: 'A "title"',
    draft: `<p>Hi</p>\n**bold**\n\n<img onerror=x src="data:image/gif;base64,${dot.toString('base64')}" alt='"'> <img src="/api/settings">
<script>alert(1)</script><scr<script>x</script>ipt>alert(2)</script><me<meta>ta http-equiv=refresh content="0;url=//x">
<iframe src="//x"></iframe><b style="background:url(//x)" onclick=x>b</b> <form>never closed

    <p style="color:red">code</p>

###`,
  });
  expect((await download(id, 'pdf')).status).toBe(200);
  // The head of the page has styles and tags of its own, so the checks look at the body alone.
  const [, body = ''] = writing.printed.at(-1)!.split('<body>');
  expect(body).toContain('<strong>Meta Title:</strong> A &quot;title&quot;');
  expect(body).toContain('<strong>bold</strong>');
  // Three signs without words are the end mark of a release and not an empty heading.
  expect(body).toContain('<p>###</p>');
  expect(body).toContain('<b>b</b> never closed');
  // Four spaces make a code block, in which the tag is shown as text instead of being carried out.
  expect(body).toContain('&lt;p style=&quot;color:red&quot;&gt;code&lt;/p&gt;');
  // The one picture left was given as GIF and comes out as PNG, so it was encoded anew and lost
  // its handler on the way.
  expect(body.match(/<img[^>]*>/g)).toEqual([
    expect.stringMatching(/^<img src="data:image\/png;base64,[^"]+" alt="&quot;">$/),
  ]);
  expect(body).toContain('<em>[Image not available]</em>');
  expect(body).not.toMatch(/<(?:script|meta|iframe|form)|<[^>]*(?:onclick|background)/i);

  // A piece without content is refused rather than printed as an empty page.
  const empty = await createPiece();
  expect((await download(empty.id, 'pdf')).status).toBe(422);
});
