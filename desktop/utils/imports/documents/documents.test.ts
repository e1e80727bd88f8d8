import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { runInWorker } from '#base/processes/run-in-worker.js';
import { buildTestPdf } from './build-test-pdf.js';
import { readDocumentText } from './document-text.js';
import { extractPdfText } from './pdf-text.js';

const FIXTURES = join(import.meta.dirname, 'fixtures');
const TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml';

const WORD_DOCUMENT = buildZip([
  {
    name: '[Content_Types].xml',
    content: `<Types><Override PartName="/word/document2.xml" ContentType="${TYPE}.document.main+xml"/>
      <Override ContentType="${TYPE}.footnotes+xml" PartName="/word/footnotes.xml"/></Types>`,
  },
  {
    name: 'word/document2.xml',
    content: `<w:p><w:t>A day costs </w:t><w:del w:id="1"><w:r><w:delText>35</w:delText></w:r></w:del><w:ins><w:t>30 &#8364;</w:t></w:ins>
<w:instrText xml:space="preserve"> HYPERLINK "x" </w:instrText></w:p><mc:AlternateContent><mc:Choice><w:p><w:t>Box &amp;lt;</w:t></w:p></mc:Choice><mc:Fallback><w:p><w:t>Box</w:t></w:p></mc:Fallback></mc:AlternateContent>`,
  },
  { name: 'word/footnotes.xml', content: '<w:footnote><w:p><w:t>Without jackets.</w:t></w:p></w:footnote>' },
]);

const WIKI_PAGE = `Date: Fri, 1 May 2026 08:00:00 +0000
MIME-Version: 1.0
Content-Type: multipart/related; boundary="--x"

----x
Content-Type: text/html; charset=UTF-8
Content-Transfer-Encoding: quoted-printable

<h1>K=C3=A4se</h1><p>5 =
=E2=82=AC</p>
----x
Content-Type: image/png

...
----x--`;

test.each<[string, Buffer | string, string | null]>([
  ['letter.docx, as its readers see it', WORD_DOCUMENT, 'A day costs 30 €\n\nBox &lt;\n\nWithout jackets.'],
  [
    'note.rtf of Word',
    String.raw`{\rtf1\ansi\ansicpg1252\uc1{\fonttbl{\f0 Times;}}{\info{\author Ida}}\pard{\ltrch Dear B\'f6rje,
\par {\field{\*\fldinst {HYPERLINK "x"}}{\fldrslt our page}}: 40 \u8364\'80\line Zofia \u321?ab\u281?dzka{\pict\bin3 }{}}\par\pard\intbl Port\cell\pard\intbl Hull\cell\row}}` +
      '\0',
    'Dear Börje,\nour page: 40 €\nZofia Łabędzka\n\nPort\tHull',
  ],
  [
    'note.doc in a Russian code page',
    String.raw`{\rtf1\ansi\ansicpg1251\cocoartf2822 \'cf\'f0\'e8\'e2\'e5\'f2\
\uc0\u9973 \{\'95\}}`,
    'Привет\n⛵{•}',
  ],
  ['wiki.doc, a page with pictures', WIKI_PAGE, '# Käse\n\n5 €'],
  ['exported.md', `![A photo](data:image/png;base64,${'A'.repeat(2000)})\n\nGreen`, 'A photo\n\nGreen'],
  ['saved.html', '<style>p{}</style><ol start=3><li>Tor<li>Steg</ol>', '3. Tor\n4. Steg'],
  [
    'best.html',
    '<ol reversed><li>Tor<li>Steg</ol><ol><li>May<li value=7>June</ol>',
    '2. Tor\n1. Steg\n\n1. May\n7. June',
  ],
  ['ticket.doc, a page', ' <html><p>Sch&auml;kel</p></html>', 'Schäkel'],
  ['wiki.eml, a mail', WIKI_PAGE, WIKI_PAGE],
  ['list.txt in another encoding', Buffer.from('Sch\xE4kel \x96 7 \x80', 'latin1'), 'Schäkel – 7 €'],
  ['sheet.docx, which is something else', buildZip([{ name: 'xl/workbook.xml' }]), null],
])('the words are read of %s', async (title, file, text) => {
  expect(await readDocumentText(Buffer.from(file as string), title.split(/[, ]/)[0]!)).toBe(text);
});

/** Written by an office program in each of its formats, in German, Japanese and Arabic. */
test.each(['docx', 'odt', 'epub', 'doc', 'rtf'])('no word of harbour.%s is lost', async (format) => {
  const name = `harbour.${format}`;
  const text = (await readDocumentText(await readFile(join(FIXTURES, name)), name))?.replace(/\s+/g, ' ');
  expect(text).toContain('Die Fähre fuhr 2019‑2020 nur mit Donaudampfschiff. Äpfel & Öl.');
  expect(text).toContain('日本語の文章です。港は北にあります。 النص العربي يبدأ من اليمين.');
  // The others keep no numbers.
  if (/docx|odt|rtf/.test(format)) {
    expect(text).toContain('1. Erstens a. unter a b. unter b 2. Zweitens • Punkt');
    expect(text).toMatch(/Mit Fußnote\[\^1\] im Satz\. \[\^1\]: ?Quelle: Hafenamt\.$/);
  } else expect(text).toMatch(/Mit Fußnote¹? im Satz\. ¹?Quelle: Hafenamt\.$/);
});

const run = (text: string, properties = '') => `<w:r><w:rPr>${properties}</w:rPr><w:t>${text}</w:t></w:r>`;
const RAISED = '<w:vertAlign w:val="superscript"/>';
const span = (text: string, style: string) => `<text:span text:style-name="${style}">${text}</text:span>`;
const letterStyle = (name: string, properties: string) =>
  `<style:style style:name="${name}" style:family="text"><style:text-properties ${properties}/></style:style>`;

test.each<[string, Buffer | string]>([
  [
    'war.docx',
    buildZip([
      {
        name: 'word/document.xml',
        content: `<w:p>${run('In 1627')}${run('3', RAISED)}${run(', 10')}${run('2', '<w:position w:val="8"/>')}${run(' H')}${run(
          '2',
          '<w:vertAlign w:val="subscript"/>',
        )}${run('O, ')}${run('4', '<w:strike/>')}${run(' May ', '<w:strike w:val="true"/>')}${run('5 May', '<w:strike w:val="0"/>')}</w:p>`,
      },
    ]),
  ],
  [
    'war.odt',
    buildZip([
      {
        name: 'content.xml',
        content: `${letterStyle('up', 'style:text-position="super 58%"')}${letterStyle('low', 'style:text-position="-33% 58%"')}${letterStyle(
          'out',
          'style:text-line-through-style="solid"',
        )}<text:p>In 1627${span('3', 'up')}, 10${span('2', 'up')} H${span('2', 'low')}O, ${span('4 May', 'out')} 5 May</text:p>`,
      },
    ]),
  ],
  ['war.rtf', String.raw`{\rtf1 In 1627{\super 3}, 10\up6 2\up0  H{\sub 2}O, \strike 4 May\strike0  5 May}`],
  [
    'war.html',
    '<p>In 1627<sup><a href="#3">3</a></sup>, 10<sup>2</sup> H<sub>2</sub>O, <s>4 <b>May</b></s> 5 May',
  ],
])(
  'in %s, no raised digit becomes part of a number, and what is struck out is marked',
  async (name, file) => {
    expect(await readDocumentText(Buffer.from(file as string), name)).toBe(
      'In 1627³, 10² H2O, ~~4 May~~ 5 May',
    );
  },
);

/** A list item that a customer has deleted, one that they have commented on, a sign of a font, and hidden words. */
const RETURNED_OFFER = buildZip([
  {
    name: '[Content_Types].xml',
    content: ['document.main', 'comments', 'numbering', 'styles']
      .map((type) => `<Override PartName="/word/${type}.xml" ContentType="${TYPE}.${type}+xml"/>`)
      .join(''),
  },
  {
    name: 'word/numbering.xml',
    content:
      '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>',
  },
  {
    name: 'word/styles.xml',
    content:
      '<w:style w:type="character" w:styleId="Own"><w:rPr><w:vanish/></w:rPr></w:style><w:style w:type="paragraph" w:styleId="Note"><w:basedOn w:val="Own"/></w:style>',
  },
  {
    name: 'word/comments.xml',
    content: `<w:comment w:id="5" w:author="Dr. Ito"><w:p>${run('Two')}</w:p><w:p>${run('days?')}</w:p></w:comment>`,
  },
  {
    name: 'word/document.main.xml',
    content:
      [
        ['<w:del/>', `<w:del><w:r><w:delText>Plan</w:delText></w:r></w:del>`],
        ['', `${run('Hull')}<w:r><w:sym w:font="Wingdings" w:char="F0E0"/></w:r>${run('Port')}`],
        ['<w:vanish/>', run('Margin 35 %', '<w:vanish/>')],
        // Its end alone was deleted.
        ['<w:del/>', run('Train')],
        [
          '',
          `${run('ing')}<w:r><w:commentReference w:id="5"/></w:r>${run('Margin 35 %', '<w:rStyle w:val="Own"/>')}`,
        ],
      ]
        .map(
          ([end, text]) =>
            `<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr><w:rPr>${end}</w:rPr></w:pPr>${text}</w:p>`,
        )
        .join('') +
      `<w:p><w:pPr><w:pStyle w:val="Note"/></w:pPr>${run('Margin 35 %')}</w:p>` +
      `<w:tr><w:trPr><w:del/></w:trPr><w:tc><w:p><w:pPr><w:rPr><w:del/></w:rPr></w:pPr></w:p></w:tc></w:tr>`,
  },
]);

test.each<[string, Buffer | string]>([
  ['offer.docx', RETURNED_OFFER],
  [
    'offer.odt',
    buildZip([
      {
        name: 'content.xml',
        content: `<style:font-face style:name="W1" svg:font-family="Wingdings"/>${letterStyle('own', 'text:display="none"')}${letterStyle('sign', 'style:font-name="W1"')}
          <text:p>1. Hull${span('à', 'sign')}Port${span('Margin 35 %', 'own')}</text:p><text:section text:display="none"><text:p>Margin</text:p></text:section>
          <text:p>2. <office:annotation office:name="a"><dc:creator>Dr. Ito</dc:creator><dc:date>2027</dc:date><text:p>Two</text:p><text:p>days?</text:p></office:annotation>Training<office:annotation-end office:name="a"/></text:p>`,
      },
    ]),
  ],
  ...[
    String.raw`\froman\fprq2\fcharset2 Wingdings`,
    String.raw`\fbidi \fnil\fcharset2\fprq2{\*\panose 05000000000000000000}Wingdings`,
  ].map((font): [string, string] => [
    'offer.rtf',
    String.raw`{\rtf1{\fonttbl{\f0\fswiss\fcharset0 Arial;}{\f6${font};}}1. Hull{\f6\'e0}Port{\v Margin 35 %}\par
{\v Margin 35 %\par }2. Training{{\*\atnid I}{\*\atnauthor Dr. Ito}\chatn{\*\annotation{\*\atndate -94}Two\par days?}}}`,
  ]),
  [
    'offer.html',
    '<p>1. Hull<span style="font-family:Wingdings;mso-char-type:symbol"><span style="mso-symbol-font-family:Wingdings">à</span></span>Port<span style="display:none;mso-hide:all">Margin 35 %</span><p>2. Training [Comment by Dr. Ito: Two days?]',
  ],
])(
  'of %s, one reads the comments and the signs, and nothing that is hidden or deleted',
  async (name, file) => {
    const text = await readDocumentText(Buffer.from(file as string), name);
    expect(text?.split(/\n+/)).toEqual(['1. Hull→Port', '2. Training [Comment by Dr. Ito: Two days?]']);
  },
);

test.each([
  [
    'prices.ods',
    buildZip([
      {
        name: 'content.xml',
        content: `<style:style style:name="own" style:family="table"><style:table-properties table:display="false"/></style:style>
          <table:table table:style-name="own"><table:table-row><table:table-cell><text:p>Margin</text:p></table:table-cell></table:table-row></table:table>
          <table:table><table:table-column/><table:table-column table:visibility="collapse"/><table:table-column/>
          ${['Hull Margin 900', 'Port Margin 700']
            .map((row) => row.replace(/\S+/g, '<table:table-cell><text:p>$&</text:p></table:table-cell>'))
            .map(
              (cells, row) =>
                `<table:table-row table:visibility="${row ? 'visible' : 'collapse'}">${cells}</table:table-row>`,
            )
            .join('')}</table:table>`,
      },
    ]),
    'Port\t700',
  ],
  [
    'prices.html',
    Buffer.from(
      '<table><col><col style="display:none"><col><tr style="display:none"><td>Hull<td>Margin<td>900<tr><td colspan=2>Port<td>700<tr><td>Ayr<td>Margin<td>800</table>',
    ),
    '| Port | 700 |\n| --- | --- |\n| Ayr | 800 |',
  ],
])('hidden rows and columns of %s stay hidden', async (name, file, text) => {
  expect(await readDocumentText(file, name)).toBe(text);
});

const math = (name: string, ...parts: string[]) => `<m:${name}>${parts.join('')}</m:${name}>`;
const letters = (text: string) => `<m:r><m:t>${text}</m:t></m:r>`;
const WORD_FORMULA = math(
  'oMath',
  letters('V=2'),
  math('f', math('num', letters('3')), math('den', letters('4'))),
  letters(' L, '),
  math('rad', '<m:deg/>', math('e', letters('16'))),
  letters(', '),
  math('sSup', math('e', math('d', math('e', letters('a+b')))), math('sup', letters('-6'))),
  letters(', '),
  math('bar', '<m:barPr><m:pos m:val="top"/></m:barPr>', math('e', letters('x'))),
);
const WEB_FORMULA = `<math><semantics><mrow><mi>V</mi><mo>=</mo><mn>2</mn><mfrac><mn>3</mn><mn>4</mn></mfrac>
  <mi>L</mi><mo>,</mo><mspace width="1em"/><msqrt><mn>16</mn></msqrt><mo>,</mo><mspace width="1em"/>
  <msup><mrow><mo>(</mo><mi>a</mi><mo>+</mo><mi>b</mi><mo>)</mo></mrow><mrow><mo>-</mo><mn>6</mn></mrow></msup>
  <mo>,</mo><mspace width="1em"/><mover><mi>x</mi><mo>¯</mo></mover></mrow><annotation>\\frac{3}{4}</annotation></semantics></math>`;

test.each<[string, Buffer | string]>([
  [
    'a.docx',
    buildZip([{ name: 'word/document.xml', content: `<w:p>${run('So ')}${WORD_FORMULA}${run('.')}</w:p>` }]),
  ],
  [
    'a.odt',
    buildZip([
      { name: 'content.xml', content: '<text:p>So <draw:object xlink:href="./Object 1"/>.</text:p>' },
      {
        name: 'META-INF/manifest.xml',
        content:
          '<file-entry full-path="Object 1/" media-type="application/vnd.oasis.opendocument.formula"/>',
      },
      { name: 'Object 1/content.xml', content: WEB_FORMULA },
    ]),
  ],
  // Many pages show a picture of the formula, or draw it with single letters.
  ['a.html', `<p>So <span style="display:none">${WEB_FORMULA}</span><img>.</p>`],
  ['b.html', `<p>So <b><i>${WEB_FORMULA}</i><i aria-hidden="true">V=234</i></b>.</p>`],
  [
    'a.rtf',
    String.raw`{\rtf1 So {\mmath{\*\moMath{\mr V=2}{\mf{\mnum{\mr\mscr0 3}}{\mden{\mr 4}}}{\mr  L, }{\mrad{\mdeg}{\me{\mr 16}}}{\mr , }` +
      String.raw`{\msSup{\me{\md{\mdPr{\mbegChr (}}{\me{\mr a+b}}}}{\msup{\mr -6}}}{\mr , }{\mbar{\mbarPr{\mpos top}}{\me{\mr x}}}}{\mmathPict 7}}.}`,
  ],
])('in %s, a formula keeps its signs', async (name, file) => {
  expect(await readDocumentText(Buffer.from(file as string), name)).toMatch(
    /^So V=2 3\/4 L, √\(16\), \(a\+b\)⁻⁶, x\u0304\.$/,
  );
});

const cell = (text: string, properties = '') => `<w:tc>${properties}<w:p>${run(text)}</w:p></w:tc>`;

test.each<[string, Buffer | string, string]>([
  [
    'a.docx',
    buildZip([
      {
        name: 'word/document.xml',
        content: `<w:tr>${cell('2019', '<w:tcPr><w:gridSpan w:val="2"/></w:tcPr>')}${cell('2020')}</w:tr><w:tr>${cell('1')}${cell('')}${cell('3')}</w:tr>`,
      },
    ]),
    '2019\t\t2020\n1\t\t3',
  ],
  [
    'a.ods',
    buildZip([
      {
        name: 'content.xml',
        content:
          '<table-row><table-cell><text:p>2019</text:p></table-cell><covered-table-cell/><table-cell><text:p>2020</text:p></table-cell></table-row>' +
          '<table-row><table-cell number-columns-repeated="2"><text:p>1</text:p></table-cell><table-cell><text:p>3</text:p></table-cell><table-cell number-columns-repeated="999"/></table-row>',
      },
    ]),
    '2019\t\t2020\n1\t1\t3',
  ],
  [
    'a.html',
    '<table><tr><th rowspan=2>At<th colspan=2>2019<th>2020<tr><td>1<td><td>3</table>',
    '| At | 2019 |  | 2020 |\n| --- | --- | --- | --- |\n|  | 1 |  | 3 |',
  ],
])('in the table of %s, each value stays below its title', async (name, file, text) => {
  const written = await readDocumentText(Buffer.from(file as string), name);
  expect(written?.replace(/\s*\n\s*/g, '\n')).toBe(text);
});

test('a long RTF document is read soon, though each of its paragraphs names its font', async () => {
  const paragraph = String.raw`\pard\f0\fs24 The boats lie in the harbour all winter\par`;
  const text = await readDocumentText(Buffer.from(`{\\rtf1 ${paragraph.repeat(10_000)}}`), 'boats.rtf');
  expect(text?.match(/boats/g)).toHaveLength(10_000);
});

/** What a diagram and a chart say lies in files of their own. */
const GRAPHICS = [
  {
    name: 'diagrams/data1.xml',
    content: `<dgm:pt modelId="1" type="doc"/>${['Crew', 'Ann', 'Boats']
      .map(
        (word, index) =>
          `<dgm:pt modelId="${index + 2}"><dgm:t><a:p><a:r><a:t>${word}</a:t></a:r></a:p></dgm:t></dgm:pt>`,
      )
      .join('')}
      <dgm:cxn srcId="1" destId="2" srcOrd="1"/><dgm:cxn srcId="2" destId="3" srcOrd="0"/><dgm:cxn srcId="1" destId="4" srcOrd="0"/>
      <dgm:cxn type="presOf" srcId="1" destId="3" srcOrd="0"/>`,
  },
  {
    name: 'charts/chart1.xml',
    content: `<c:title><a:t>Tides</a:t></c:title><c:ser><c:tx><c:f>B1</c:f><c:v>High</c:v></c:tx>
      <c:cat><c:formatCode>d/m/yyyy</c:formatCode><c:pt idx="0"><c:v>46390</c:v></c:pt><c:pt idx="1"><c:v>46391</c:v></c:pt></c:cat>
      <c:val><c:formatCode>0%</c:formatCode><c:pt idx="1"><c:v>0.29</c:v></c:pt></c:val></c:ser>
      <c:ser><c:val><c:formatCode>Standard "years"</c:formatCode><c:pt idx="0"><c:v>3</c:v></c:pt></c:val></c:ser>`,
  },
];
const SHOWN_GRAPHICS = '<dgm:relIds r:dm="r1"/><c:chart r:id="r2"/>';
const RELATIONS = `<Relationship Id="r1" Type="x/diagramData" Target="../word/diagrams/data1.xml"/>
  <Relationship Id="r2" Type="x/chart" Target="/word/charts/chart1.xml"/>`;

test.each([
  [
    'crew.docx',
    [
      { name: 'word/document.xml', content: `<w:p>${run('Below')}${SHOWN_GRAPHICS}</w:p>` },
      { name: 'word/_rels/document.xml.rels', content: RELATIONS },
    ],
  ],
  [
    'crew.pptx',
    [
      { name: 'ppt/presentation.xml', content: '<p:sldId r:id="s"/>' },
      { name: 'ppt/_rels/presentation.xml.rels', content: '<Relationship Id="s" Target="slide1.xml"/>' },
      { name: 'ppt/slide1.xml', content: `<a:p><a:t>Below</a:t></a:p>${SHOWN_GRAPHICS}` },
      { name: 'ppt/_rels/slide1.xml.rels', content: RELATIONS },
    ],
  ],
])('of %s, one reads what its diagrams and charts say', async (name, parts) => {
  const graphics = GRAPHICS.map((part) => ({ ...part, name: `word/${part.name}` }));
  const text = await readDocumentText(buildZip([...parts, ...graphics]), name);
  expect(text?.split(/\n+/)).toEqual([
    'Below',
    '- Boats',
    '- Crew',
    '  - Ann',
    'Tides',
    '\tHigh\t',
    '2027-01-03\t\t3',
    '2027-01-04\t29%',
  ]);
});

test('boxes in an RTF document are read, and once where they are kept twice', async () => {
  const box = String.raw`{\shp{\*\shpinst\shpleft0{\sp{\sn fFilled}{\sv 0}}{\shptxt \pard In the {\b box}\par}}{\shprslt{\*\do{\dptxbxtext \pard In the box\par}}}}`;
  const file = Buffer.from(String.raw`{\rtf1\pard Above${box} it\par{\*\do{\dptxbxtext \pard Old\par}}End}`);
  expect((await readDocumentText(file, 'box.rtf'))?.split(/\n+/)).toEqual([
    'Above',
    'In the box',
    ' it',
    'Old',
    'End',
  ]);
});

test('slides are read with their notes', async () => {
  const text = await readDocumentText(await readFile(join(FIXTURES, 'plan.pptx')), 'plan.pptx');
  expect(text).toBe('Hafenplan für Köln\n\n港の計画\n\nLangsam sprechen\n\nخطة الميناء');
});

test('groups without an end are no document', async () => {
  const bytes = Buffer.from(`{\\rtf1${'{'.repeat(30_000)}`);
  await expect(readDocumentText(bytes, 'bomb.rtf')).rejects.toThrow('damaged');
});

test('parts within parts without an end are no document', async () => {
  const document = buildZip([{ name: 'word/document.xml', content: '<w:p>'.repeat(100_000) }]);
  await expect(readDocumentText(document, 'deep.docx')).rejects.toThrow('damaged');
});

test('a small file that unpacks to more than any document has is refused, also part by part', async () => {
  const notes = `<Override PartName="/word/notes.xml" ContentType="${TYPE}.footnotes+xml"/>`;
  const document = buildZip([
    { name: '[Content_Types].xml', content: notes.repeat(9) },
    { name: 'word/document.xml', content: '<w:p/>' },
    { name: 'word/notes.xml', content: Buffer.alloc(8 * 2 ** 20, ' ') },
  ]);
  await expect(readDocumentText(document, 'bomb.docx')).rejects.toThrow('too large');
});

test('the words are read of a document from before 2007', async () => {
  const letter = await readFile(join(FIXTURES, 'letter.doc'));
  expect(await readDocumentText(letter, 'letter.doc')).toBe(
    'Dear Zofia Łabędzka,\nthe key’s place is new – 40 €.',
  );
  // The container alone tells of no text.
  await expect(readDocumentText(letter.subarray(0, 600), 'letter.doc')).rejects.toThrow(
    'not a Word document',
  );
});

test('a document from before 2007 keeps to itself what is hidden, and tells of its comments', async () => {
  const offer = await readFile(join(FIXTURES, 'offer.doc'));
  expect(await readDocumentText(offer, 'offer.doc')).toBe(
    '1. Hull→Port\n2. Training\n\n[Comment: Two days?]',
  );
});

test('a PDF gives the text of each page, and none for a picture', async () => {
  expect(await extractPdfText(buildTestPdf(['One (1)', '', 'Three']))).toBe('One (1)\n\n\n\nThree');
  expect(await extractPdfText(buildTestPdf(['']))).toBe('');
  expect(await extractPdfText(buildTestPdf(['In 1627^3 and 14^45 ships^1,2, 10^-6 mol']))).toBe(
    'In 1627³ and 14⁴⁵ ships¹,², 10⁻⁶ mol',
  );
});

test('what readers have noted in a PDF stands where they have noted it', async () => {
  const note = (kind: string, place: string, text: string, more = '') =>
    `<< /Type /Annot /Subtype /${kind} /Rect [${place}] /T (Dr. Ito) /Contents (${text}) ${more}>>`;
  const notes = [
    note('Highlight', '20 97 52 112', 'Two\n days?'),
    note('Text', '500 10 520 30', 'Call me'),
    note('Text', '20 97 40 112', 'Accepted', '/F 2 '),
    note('Link', '20 97 52 112', 'Page 4'),
    note('StrikeOut', '84 97 96 112', '', '/QuadPoints [84 112 96 112 84 97 96 97] '),
  ];
  expect(await extractPdfText(buildTestPdf(['Training for all'], notes.join('')))).toBe(
    'Training [Comment by Dr. Ito: Two days?] for ~~all~~ [Comment by Dr. Ito: Call me]',
  );
});

const field = (kind: string, place: string, more: string) =>
  `<< /Type /Annot /Subtype /Widget /F 4 /FT /${kind} /T (${place}) /Rect [${place}] ${more} >>`;

test('what is filled in on a form stands beside its label', async () => {
  const fields = [
    field('Tx', '100 145 200 162', '/V (Ann Ito)'),
    field('Tx', '300 130 400 145', '/V (Kiel\\rPort)'),
    field('Tx', '300 90 400 104', '/V (secret) /Ff 8192'),
    field('Tx', '100 90 200 104', '/V (unseen) /F 2'),
    field('Btn', '20 117 32 129', '/V /On /AS /On'),
    field('Btn', '100 117 112 129', '/AS /Off'),
    field('Ch', '100 70 200 84', '/Ff 131072 /V (DE) /Opt [[(FR) (France)] [(DE) (Germany)]]'),
    ...['50 36', '36 22'].flatMap((rows, row) =>
      ['20 98', '100 198', '200 298'].map((columns, column) => {
        const [[top, bottom], [left, right]] = [rows.split(' '), columns.split(' ')];
        const value = row === 0 && column === 1 ? '' : `/V (${row}.${column})`;
        return field('Tx', `${left} ${bottom} ${right} ${top}`, value);
      }),
    ),
    field('Sig', '300 5 400 19', '/V << /Type /Sig /Name (Ann) >>'),
  ];
  const page =
    '@20,150 Name:@300,150 Home@36,120 Sail@116,120 Row@20,93 Password:@20,73 Country:@20,54 Port@100,54 Boats@200,54 Days@220,8 Signed:';
  const text = await extractPdfText(buildTestPdf([page], '', fields));
  expect(text).toContain('\nPort\tBoats\tDays\n0.0\t\t0.2\n1.0\t1.1\t1.2\n');
  expect(text.replace(/[\t\n]+/g, ' ').trim()).toMatch(
    /^Name: Ann Ito Home Kiel Port \[x\] Sail \[ \] Row Password: Country: Germany Port .* Signed: \[Signature\]$/,
  );
});

test('where the labels of a form stand below its fields, no value goes to the label of an empty one', async () => {
  const fields = [field('Tx', '20 150 200 166', ''), field('Tx', '20 118 200 134', '/V (Dock 3)')];
  const text = await extractPdfText(buildTestPdf(['@20,138 Name@20,106 Street'], '', fields));
  expect(text).toBe('Name\nDock 3\nStreet');
});

test('letters that a PDF only draws are no text', async () => {
  const page = Array.from('The tide comes in', (letter) =>
    String.fromCharCode(letter.charCodeAt(0) % 29),
  ).join('');
  expect(await extractPdfText(buildTestPdf([page]))).toBe('');
  expect(await extractPdfText(buildTestPdf(['Ebb', page]))).toMatch(/^Ebb\n\n\[The letters of this page/);
});

test('in a PDF, an empty cell moves no value to another column, and a fraction is no number', async () => {
  const table =
    '@20,150 Station@150,150 March@230,150 April@310,150 May@20,130 K1@120,130 7.35@280,130 6.02@20,110 K2@280,110 1.10';
  const columns =
    '@20,90 A fine day with@220,90 wind from the west.@20,70 All boats are out.@220,70 Rain comes later.';
  // As far apart as the words of a line that is filled.
  const titles = '@20,150 post@80,150 spot@140,150 stop@20,130 9:00@140,130 ink@20,110 10:00@80,110 ink';
  const fraction = '@20,40 V =@60,46 3@60,33 4';
  expect(await extractPdfText(buildTestPdf([table, columns, titles, fraction]))).toBe(
    [
      'Station\tMarch\tApril\tMay\nK1\t7.35\t\t6.02\nK2\t\t\t1.10',
      'A fine day with wind from the west.\nAll boats are out. Rain comes later.',
      'post\tspot\tstop\n9:00\t\tink\n10:00\tink',
      'V =\n3\n4',
    ].join('\n\n'),
  );
});

test('an Arabic PDF keeps the order of letters that share a sign, and its brackets open what they close', async () => {
  const text = await extractPdfText(await readFile(join(FIXTURES, 'arabic.pdf')));
  expect(text.split('\n')).toEqual(['مُحَمَّد يقول: لا إله (نعم) 😀', '«الإسلام»']);
});

test.each([
  [0, 'empty PDF buffer'],
  [10, 'This is not a PDF file, or it is damaged'],
  [104_857_601, 'PDF too large to parse (100 MB exceeds the 100 MB cap)'],
  [157_286_400, 'PDF too large to parse (150 MB exceeds the 100 MB cap)'],
])('a PDF of %i zero bytes is refused', async (size, message) => {
  await expect(extractPdfText(new Uint8Array(size))).rejects.toThrow(message);
});

test('a reader that never ends is ended', async () => {
  const timeLimit = { ms: 200, message: 'PDF parse timed out' };
  await expect(runInWorker('for (;;);', { input: {}, timeLimit })).rejects.toThrow(timeLimit.message);
});

test('a small table of cells that stand for a hundred each does not fill the memory', async () => {
  const cell = `<table:table-cell table:number-columns-repeated="100"><text:p>${'Ebb and flow '.repeat(20)}</text:p></table:table-cell>`;
  const content = `<office:body>${`<table:table-row>${cell}</table:table-row>`.repeat(2000)}</office:body>`;
  const file = buildZip([
    { name: 'mimetype', content: 'application/vnd.oasis.opendocument.spreadsheet' },
    { name: 'content.xml', content },
  ]);
  expect((await readDocumentText(file, 'tides.ods'))!.length).toBeLessThan(12_000_000);
});
