/*
 * Runs the importer on real folders in the temporary directory and checks what it reports, which
 * events it sends and what the notebook then holds. Each test fills its own `root` through
 * `write`, calls `run`, and looks at the pages through the notebook manager. The notebook is new
 * for each test but lasts through it, so a second `run` meets the pages of the first. The last two
 * tests leave the folder out and call the converter directly.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { measureWorkMs } from '#desktop/testing/measure-work.js';
import type { MarkdownImportEvent } from '#shared/imports/markdown-import.js';
import type { NotebookManager } from '../notebook-types.js';
import { createTestNotebook } from '../test-notebook.js';
import { importMarkdownFolder, type MarkdownImportOptions } from './import-markdown-folder.js';
import { markdownToHtml } from './markdown-to-html.js';

/**
 * Two folders around the exported notebook. The places expected below begin with "Boathouse", so
 * neither "md" nor the folder with the time may show up in them.
 */
const RUN = 'md/Boathouse-20261108 18-40';
/**
 * Without a time zone this is local time. The test turns it into ISO form the same way as the
 * importer, so it holds in any zone.
 */
const CREATED = '2019-01-20T19:00:00';

/**
 * All roots and profiles lie in here, so one removal at the end takes everything. It is also the
 * parent of each root, which makes it the place for a file that an import must not reach.
 */
const folder = mkdtempSync(join(tmpdir(), 'markdown-'));
afterAll(() => rmSync(folder, { recursive: true }));

let root: string;
let notebookManager: NotebookManager;
let events: MarkdownImportEvent[];

beforeEach(() => {
  root = mkdtempSync(join(folder, 'export-'));
  notebookManager = createTestNotebook().open();
  events = [];
});

/**
 * Makes the folders on the way, so a test can name a deep path at once. The default text serves
 * where only the place of a page matters.
 */
function write(path: string, content: string | Buffer = 'Text') {
  mkdirSync(dirname(join(root, path)), { recursive: true });
  writeFileSync(join(root, path), content);
}

/**
 * The options come last and can replace the root or add a profile folder. Events of several runs
 * in one test gather in the same array.
 */
function run(options: Partial<MarkdownImportOptions> = {}) {
  const send = (event: MarkdownImportEvent) => void events.push(event);
  return importMarkdownFolder({ root, profileId: 'anna', notebookManager, send, ...options });
}

async function listPlaces(): Promise<string[]> {
  const pages = await notebookManager.listPages('anna');
  return pages
    .map(({ title, breadcrumb: { domain, subdomain, path = [] } }) =>
      [domain, subdomain, ...path, title].join(' / '),
    )
    .sort();
}

/**
 * As latin1, `\x89` is the single byte 0x89. UTF-8 would make two bytes of it and spoil the
 * signature of the PNG.
 */
const PNG = Buffer.from('\x89PNG\r\n\x1a\n an oar', 'latin1');

test('pictures beside a page and within it come along, and nothing from elsewhere', async () => {
  const profileDir = mkdtempSync(join(folder, 'profile-'));
  write('Book/Boats/resources/100% oar.PNG', PNG);
  write('Book/Boats/notes.txt', 'secret');
  writeFileSync(join(folder, 'outside.png'), PNG);
  // As the application itself exports a page: a photo is longer than all texts.
  const photo = Buffer.concat([PNG, Buffer.alloc(200_000)]).toString('base64');
  write(
    'Book/Boats/Canoe.md',
    `![An oar](<resources/100% oar.PNG>) ![](notes.txt) ![](../../../outside.jpg) ![](https://a.org/b.png) ![A photo](data:image/png;base64,${photo}) **Green**`,
  );
  // The second run skips the page but reads it again, so it must report the same things left out.
  for (const _run of [1, 2]) {
    const { leftOut } = await run({ profileDir });
    // "notes.txt" is told twice: as a file attached beside the page, and as one of two images that
    // are no usable picture. The other is the path that climbs three folders from "Book/Boats" and
    // so leaves the root.
    expect(leftOut).toEqual({
      files: { count: 1, example: 'notes.txt' },
      pictures: { count: 2, example: expect.any(String) },
    });
  }
  const [page] = await notebookManager.searchPages('anna', 'Canoe');
  const images = readdirSync(join(profileDir, 'files/images'));
  const shown = [...page!.content.matchAll(/imported_\w+\.png/g)].map(([name]) => name);
  // Two files for two shown pictures: the second run has left no further copies behind.
  expect(shown.toSorted()).toEqual(images.toSorted());
  expect(page?.content.replaceAll(/imported_\w+/g, 'x')).toBe(
    '<p><img src="/api/fs/raw?filePath=images%2Fx.png&amp;projectId=profile" alt="An oar"> ' +
      '![](notes.txt) ![](../../../outside.jpg) <img src="https://a.org/b.png" alt=""> ' +
      '<img src="/api/fs/raw?filePath=images%2Fx.png&amp;projectId=profile" alt="A photo"> <strong>Green</strong></p>',
  );
  expect(readFileSync(join(profileDir, 'files/images', shown[0]!))).toEqual(PNG);
});

test('notes of a vault keep their pictures, their links and the titles that stand above them', async () => {
  const profileDir = mkdtempSync(join(folder, 'profile-'));
  write('Book/files/oar 1.png', PNG);
  // The date in the file name does not tell the title, so the title must come back as a heading,
  // with its doubled quotation mark made single. The links cover a width, a heading within a page,
  // a name with dots that is no file type, a real file type, and code that must stay as written.
  write(
    'Book/Diary/2026-07-11.md',
    "---\ntitle: 'Skipper''s trip'\n---\n![[oar 1.png|200]] See [[Boats/My canoe#Varnish|the boat]], [[11.07.2026]], [[Log.pdf]] and `[[x]]`.",
  );
  // About 133,000 characters in one paragraph, which must arrive whole and in one piece.
  const chapter = `<p>${'The tide comes in. '.repeat(7000).trim()}</p>`;
  // Within a table, the bars of a link stand behind a backslash, since a bare one would end the
  // cell. "Oar" becomes the alternative text, and the width 90 is dropped.
  write('Book/Crew.md', '| Boat |\n|--|\n| ![[oar 1.png\\|Oar\\|90]] [[My canoe\\|hers]] |\n\n[[Party :)]]');
  // The slice takes off `<p>` and `</p>`, three and four characters, which leaves the bare text.
  write('Book/Novel.md', `## One\n\n${chapter.slice(3, -4)}\n\n![[oar 1.png]]`);
  await run({ profileDir });
  const [novel] = await notebookManager.searchPages('anna', 'Novel');
  expect(novel?.content.split('\n')).toEqual([
    '<h2>One</h2>',
    chapter,
    expect.stringMatching(/^<p><img src="\/api/),
  ]);
  const [crew] = await notebookManager.searchPages('anna', 'Crew');
  expect(crew?.content.match(/<(?:img|a) .*/g)).toEqual([
    expect.stringMatching(/^<img src="\/api.* alt="Oar"> <a href="My%20canoe.md">hers<\/a><\/td>$/),
    '<a href="Party%20:).md">Party :)</a></p>',
  ]);
  const [page] = await notebookManager.searchPages('anna', '2026 07 11');
  expect(page?.content.replaceAll(/imported_\w+/g, 'x')).toBe(
    '<h1>Skipper&#39;s trip</h1>\n<p><img src="/api/fs/raw?filePath=images%2Fx.png&amp;projectId=profile" alt=""> ' +
      'See <a href="Boats/My%20canoe.md">the boat</a>, <a href="11.07.2026.md">11.07.2026</a>, <a href="Log.pdf">Log.pdf</a> and <code>[[x]]</code>.</p>',
  );
});

test('an exported notebook arrives with its folders, titles and dates', async () => {
  // The line ends are those of Windows. The header is recognised only because reading turns them
  // into plain line feeds first.
  const header = (title: string) =>
    `---\r\ntitle: ${title}\r\nupdated: ${CREATED}\r\ncreated: ${CREATED}\r\n---\r\n\r\n`;
  write(
    `${RUN}/Boathouse/Boats/Canoe.md`,
    `${header('Canoe')}Green, **five metres**.\r\n\r\nKeep old_start_list.`,
  );
  write(`${RUN}/Boathouse/Boats/Canoe/Varnish.md`);
  // The header says "Canoe", but the file name has a number more. The title must stay "Canoe (1)",
  // or this page would count as the first one and be skipped.
  write(`${RUN}/Boathouse/Boats/Canoe (1).md`, header('Canoe'));
  // The file name is cut short and has "_" for "/". Its letters begin the title in the header, so
  // the full title is taken, without its outer marks and backslashes.
  write(
    `${RUN}/Boathouse/2026-07-11 Regatta/Fees – adults_child.md`,
    header('"Fees – \\"adults/children\\""'),
  );
  // Folders named after a span of dates must stay sections of their own, or the three pages called
  // "Notes" would fall together.
  for (const week of ['2024-05-01 - 2024-05-08', '2024-05-08 - 2024-05-15', '2024-05-15 - 05-22'])
    write(`${RUN}/Boathouse/${week}/Notes.md`);
  write('Loose_page.md');
  write('resources/picture.png');
  write('.trash/Deleted.md');
  write('Boats/._Canoe.md');
  // Eight are Canoe, Varnish, Canoe (1), Fees, three times Notes, and the loose page. The picture
  // is no page, and the two names with a leading dot are passed over.
  expect(await run()).toMatchObject({ count: 8, skipped: 0, errorCount: 0, total: 8, aborted: false });
  expect(await listPlaces()).toEqual(
    [
      'Boathouse / 2026-07-11 Regatta / Fees – "adults/children"',
      'Boathouse / Boats / Canoe',
      'Boathouse / Boats / Canoe (1)',
      'Boathouse / Boats / Canoe / Varnish',
      'Boathouse / 2024-05-01 - 2024-05-08 / Notes',
      'Boathouse / 2024-05-08 - 2024-05-15 / Notes',
      'Boathouse / 2024-05-15 - 05-22 / Notes',
      `${basename(root)} /  / Loose page`,
    ].sort(),
  );
  const [canoe] = await notebookManager.searchPages('anna', 'five metres');
  expect(canoe).toMatchObject({
    content: '<p>Green, <strong>five metres</strong>.</p>\n<p>Keep old_start_list.</p>',
    createdAt: new Date(CREATED).toISOString(),
    source: 'onenote',
  });
  // Eight files fit into one chunk, hence a single progress event.
  expect(events.map(({ type }) => type)).toEqual(['discovery-start', 'discovery-done', 'progress', 'done']);

  expect(await run()).toMatchObject({ count: 0, skipped: 8 });
});

test('a stopped import goes on where it was', async () => {
  for (const name of ['a', 'b', 'c', 'd', 'e']) write(`Boats/${name}.md`);
  // Turns true after the first chunk, so of five files exactly two are made before the next check
  // ends the run.
  const isAborted = () => events.some(({ type }) => type === 'progress');
  expect(await run({ isAborted, chunkSize: 2 })).toMatchObject({ count: 2, aborted: true });
  // Somebody clicks twice.
  const [first, second] = await Promise.all([run(), run()]);
  // The runs wait for each other: the first makes the three that are left, and the second already
  // finds all five.
  expect([first, second]).toMatchObject([
    { count: 3, skipped: 2 },
    { count: 0, skipped: 5 },
  ]);
  expect(await listPlaces()).toHaveLength(5);
});

test('files are read in the encoding that they were saved in', async () => {
  const marked = Buffer.from('\uFEFFŁódź', 'utf16le');
  write('Towns/Little.md', marked);
  // `swap16` changes a buffer in place, so it gets a copy.
  write('Towns/Big.md', Buffer.from(marked).swap16());
  write('Towns/Marked.md', '\uFEFFŁódź');
  // Single bytes such as 0xFC for "ü" are not valid UTF-8 here, which leads to windows-1252.
  write('Towns/Old.md', Buffer.from('Gr\xFC\xDFe aus K\xF6ln', 'latin1'));
  const { encodings } = await run();
  expect(encodings).toEqual({ utf8: 0, 'utf8-bom': 1, 'utf16-le': 1, 'utf16-be': 1, 'windows-1252': 1 });
  expect(await notebookManager.searchPages('anna', '<p>Łódź</p>')).toEqual([]);
  expect(await notebookManager.searchPages('anna', 'Łódź')).toHaveLength(3);
  expect(await notebookManager.searchPages('anna', 'Grüße aus Köln')).toHaveLength(1);
});

test('what cannot be taken over is told', async () => {
  write('Boats/Hidden.md', `<!-- ${'x'.repeat(50)} -->`);
  // The notebook takes no page without a title.
  write('Boats/-.md');
  // The page of the hidden comment is still made and only counted as suspect. The other has an
  // empty title, so "?" stands in place of its name.
  expect(await run()).toMatchObject({
    count: 1,
    suspect: 1,
    errors: [{ file: '?', error: 'domain and title are required' }],
  });
  // 59 is 5 characters of opening, 50 of "x" and 4 of closing, just above the 50 from which an
  // empty result is suspect.
  expect(events).toContainEqual(
    expect.objectContaining({ type: 'warning', file: 'Boats/Hidden.md', markdownChars: 59 }),
  );
  // A missing folder ends in a summary with an error, not in a rejected promise.
  expect(await run({ root: join(root, 'nowhere') })).toMatchObject({
    count: 0,
    error: expect.stringMatching(/^Discovery failed: ENOENT/),
  });
});

// Each row is Markdown and the HTML expected of it. The last has a matcher instead: no "<" may
// stand there unless it begins `<p>` or `</p>`.
test.each([
  [
    '[a_b](http://x.org/c_d_e) `f_g_h` i_j_k',
    '<p><a href="http://x.org/c_d_e">a_b</a> <code>f_g_h</code> i_j_k</p>',
  ],
  ['```js {2}\nif (a < b) {\n\n}\n```', '<pre><code class="language-js">if (a &lt; b) {\n\n}</code></pre>'],
  [
    '[a](zotero://select/items/1) <a class="big" href="file:///C:/plan.pdf">b</a>',
    '<p><a href="zotero://select/items/1">a</a> <a href="file:///C:/plan.pdf">b</a></p>',
  ],
  ['- [x] done', '<ul data-type="taskList"><li data-type="taskItem" data-checked="true">done</li></ul>'],
  ['![map](resources/map.png)', '<p>![map](resources/map.png)</p>'],
  ['a <T> b<br>c', '<p>a &lt;T&gt; b<br>c</p>'],
  ['[x](javascript:alert(1)) <a href="java&#x73;cript:alert(1)">y</a>', '<p><a>x</a> <a>y</a></p>'],
  ['<b onclick="alert(1)" title="&lt;b">x</b><script>alert(1)</script>', '<p><b title="&lt;b">x</b></p>'],
  ['<b title="a > b">x</b>', '<p><b title="a &gt; b">x</b></p>'],
  [
    'x <scr<!-- -->ipt>alert(1)</scr<!-- -->ipt><img src="x>" onerror="alert(1)">',
    expect.not.stringMatching(/<(?!\/?p>)/),
  ],
])('%j becomes harmless HTML', (markdown, html) => {
  // `toEqual` also accepts the matcher of the last row, which `toBe` would compare by identity.
  expect(markdownToHtml(markdown)).toEqual(html);
});

test('no text keeps the application busy', async () => {
  const workMs = await measureWorkMs(() => {
    // Openings that are never closed, each repeated to 90,000 characters: "[" 90,000 times,
    // "<script " 11,250 times. They punish patterns that search to the end again from every start.
    for (const text of ['**_a', '<!--', '<script ', '<a "', '> ', '[']) {
      markdownToHtml(text.repeat(90_000 / text.length));
    }
  });
  // Some of them would take a minute, each.
  expect(workMs).toBeLessThan(20_000);
});
