/*
 * Checks what becomes of an answer's content on the canvas: long code is cut out into files, steps
 * are laid out in columns, and tool results turn into nodes or fill nodes that wait for them. A
 * stubbed fetch plays the server, with listing as the directory it reports and written as what it
 * was told to store. Canvas tests run against a test canvas and compare its nodes and edges
 * afterwards.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CustomNodeDefinition } from '#shared/graph/custom-nodes.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import { createTestCanvas } from '../controller/test-canvas.js';
import { findFreeFilePath } from '../files/free-file-path.js';
import { extractCodeFiles, spawnCodeFileNodes } from './code-files.js';
import { extractCodeBlocks, listMovedCode } from './extract-code-blocks.js';
import { layoutResultNodes } from './layout-result-nodes.js';
import { createCapturePreviewNodes, createSvgDisplayNodes } from './side-nodes.js';
import { fillWaitingNodes } from './waiting-nodes.js';

/** Names in the project's workspace; null when the server cannot tell. */
let listing: string[] | null;
/**
 * Not emptied between tests, so the exact list of names expected below holds only while no earlier
 * test writes a file.
 */
const written: Record<string, string> = {};

beforeEach(() => {
  listing = [];
  // The stub reads listing at the time of each call, so a test can change the directory halfway
  // through.
  vi.stubGlobal('fetch', async (path: string, options?: { body: string }) => {
    if (path === '/api/fs/write') {
      const { filePath, content } = JSON.parse(options!.body);
      written[filePath] = content;
      return Response.json({ success: true });
    }
    if (!listing) return Response.json({ error: 'No disk' }, { status: 500 });
    // Details stand in brackets behind the name, and 'a (1).md' below has brackets in the name
    // itself.
    return Response.json({
      items: listing.map((name) => `${name} (File, 12 bytes, Modified: 1/2/2026, 9:00:00 AM)`),
    });
  });
});

/**
 * The number is the line count that an extracted block reports: code(20) holds 19 lines of x, and
 * the empty rest after the last line break counts as the 20th.
 */
const code = (lines: number, language = '') => `\`\`\`${language}\n${'x\n'.repeat(lines - 1)}\`\`\``;

test('long code is cut out of an answer and named by its language', () => {
  // Builds both the input and the expected output, so everything around the cut-out blocks must
  // stay as it was. The blocks of 10 and 19 lines remain in place, while the one of 20 is just
  // long enough to go.
  const write = (...blocks: string[]) =>
    ['Look:', code(10, 'ts'), blocks[0], 'And:', code(19), ...blocks.slice(1), 'Done.'].join('\n');
  const text = write(code(30, 'YML'), code(40, 'dockerfile'), code(20));
  const { modifiedContent, extractedBlocks } = extractCodeBlocks(text);
  // The number in a name is the position among the extracted blocks: Dockerfile uses up 2 without
  // showing it, so the next is 3.
  const references = ['extracted-1.yaml (30', 'Dockerfile (40', 'extracted-3.txt (20'];
  expect(modifiedContent).toBe(write(...references.map((file) => `**[Code extracted -> ${file} lines)]**`)));
  expect(extractedBlocks.map(({ language }) => language)).toEqual(['YML', 'dockerfile', 'text']);
});

const prose = 'Some words.\n'.repeat(25);
const lines = 'x = 1\n'.repeat(20);

// Each row holds a name, a text and the contents to be cut out of it. In the cut-off case,
// slice(0, -3) removes the closing fence of the js block, so only the ts block after it counts,
// with its 19 lines of x.
test.each<[string, string, string[]]>([
  ['prose between two short blocks of C++', `${code(5, 'c++')}\n${prose}${code(5, 'c++')}`, []],
  ['code of any language', `\`\`\`c++ title="a.cpp"\n${lines}\`\`\``, [lines]],
  [
    'a document with code in it',
    `\`\`\`markdown\n${prose}\`\`\`bash\nnpm i\n\`\`\`\n${prose}\`\`\`\nThat is all.`,
    [`${prose}\`\`\`bash\nnpm i\n\`\`\`\n${prose}`],
  ],
  [
    'a document with a longer fence',
    `\`\`\`\`md\n${prose}\`\`\`\nnpm i\n\`\`\`\n\`\`\`\``,
    [`${prose}\`\`\`\nnpm i\n\`\`\`\n`],
  ],
  [
    'code below a numbered list',
    `1. Run:\n   \`\`\`py\n${'   if x:\n     y()\n'.repeat(10)}   \`\`\`\n2. Stop`,
    ['if x:\n  y()\n'.repeat(10)],
  ],
  [
    'code that was cut off, and whole code after it',
    `${code(30, 'js').slice(0, -3)}${code(20, 'ts')}`,
    ['x\n'.repeat(19)],
  ],
  ['backticks within code', `\`\`\`js\n${lines}a = '\`\`\`';\n\`\`\``, [`${lines}a = '\`\`\`';\n`]],
])('%s is taken for what it is', (_case, text, extracted) => {
  const { extractedBlocks, modifiedContent } = extractCodeBlocks(text);
  expect(extractedBlocks.map(({ content }) => content)).toEqual(extracted);
  // Putting the code back must give the very same text, including the indentation that the
  // extracted content has lost in the list case.
  expect(restoreCode(modifiedContent, { movedCode: listMovedCode(text, extractedBlocks) })).toBe(text);
});

test('cut-out code overwrites no file, neither of the user nor of another answer', async () => {
  // Names that differ only in case count as taken: extracted-1 and Extracted-1-2 are there, so the
  // next free one ends in -3.
  listing = ['extracted-1.ts', 'Extracted-1-2.ts', 'a (1).md', 'pier.jpg'];
  const text = [code(20, 'ts'), code(40, 'dockerfile'), code(100, 'dockerfile')].join('\n');
  // Both answers look for names at the same time and see the same listing, so the second can get
  // -4 only if names already given out are remembered apart from it.
  const answers = await Promise.all([extractCodeFiles(text, 'p'), extractCodeFiles(code(20, 'ts'), 'p')]);
  expect(answers.flatMap(({ extractedBlocks }) => extractedBlocks.map(({ fileName }) => fileName))).toEqual([
    'extracted-1-3.ts',
    'Dockerfile',
    'Dockerfile-2',
    'extracted-1-4.ts',
  ]);
  expect(answers[0].modifiedContent).toContain('extracted-1-3.ts (20 lines)');
  expect(await findFreeFilePath('context/a (1).md', 'p')).toBe('context/a (1)-2.md');
  // It is stored as a JPEG.
  expect(await findFreeFilePath('context/Pier.HEIC', 'p')).toBe('context/Pier-2.HEIC');
  // As a Mac tells it, where one may also be called so.
  listing = ['Küche_.md'.normalize('NFD'), '_con.md'];
  // The listed name differs in case and in its decomposed ü, and the question mark becomes an
  // underscore, yet the two must be seen as equal.
  expect(await findFreeFilePath('context/küche?.md', 'p')).toBe('context/küche_-2.md');
  // Windows reserves the name con, hence the underscore in front; as _con.md is taken too, a
  // number follows.
  expect(await findFreeFilePath('context/con.md', 'p')).toBe('context/_con-2.md');
  // The stub now answers with status 500. With no way to tell which names are free, six random
  // characters take the place of a number.
  listing = null;
  expect(await findFreeFilePath('context/notes.md', 'p')).toMatch(/^context\/notes-[\w-]{6}\.md$/);

  const anchor = { id: 'answer', position: { x: 10, y: 20 }, data: {} };
  const { canvas } = createTestCanvas({ nodes: [anchor] });
  spawnCodeFileNodes(canvas, anchor, answers[0]);
  // The first node is the answer itself. The others stand below one another with a gap of 40: 20 +
  // 480 + 40 = 540, and 540 + 600 + 40 = 1180.
  const [, ...files] = canvas.getNodes();
  // Beside the answer: below it, the conversation goes on.
  expect(files.map(({ position, style }) => [position.x, position.y, style!.height])).toEqual([
    [424, 20, 480],
    [424, 540, 600],
    [424, 1180, 600],
  ]);
  expect(canvas.getEdges().map(({ source, target }) => [source, target])).toEqual(
    files.map(({ id }) => ['answer', id]),
  );
  // The name extracted-1-4.ts was given out but is not here, because nodes were spawned for the
  // first answer only.
  expect(Object.keys(written)).toEqual(['extracted-1-3.ts', 'Dockerfile', 'Dockerfile-2']);
});

test('the steps of an answer are placed below the input node, in columns', () => {
  const text = { type: 'assistantText', content: `${'x'.repeat(1170)}${'\n'.repeat(29)}x` };
  const places = layoutResultNodes({ position: { x: 0, y: 0 }, height: 285 }, [
    { type: 'assistantText', content: 'Hi' },
    text,
    { type: 'toolCallGroup' },
  ]);
  // The first step starts at 285 + 80 = 365 and moves y to 365 + 150 + 100 + 40 = 655. The long
  // text is 300 + 200 wide and capped at 400 high; it would end at 1055, so it opens column 1. The
  // group would start at 905 and opens column 2.
  expect(places).toEqual([
    { position: { x: 0, y: 365 }, width: 300, height: 150 },
    { position: { x: 700, y: 365 }, width: 500, height: 400 },
    { position: { x: 1400, y: 365 }, width: 500, height: 300 },
  ]);
});

test('pictures and drawings of tools become nodes, and failed ones add nothing', () => {
  const outcome = (toolName: string, result: unknown) => ({ toolName, result, projectId: 'p' });
  // Each of these three calls breaks one condition: success, a drawing that is not empty, and the
  // right tool.
  expect(createSvgDisplayNodes(outcome('render_svg', { success: false, svg: '<svg/>' }))).toEqual([]);
  expect(createSvgDisplayNodes(outcome('render_svg', { success: true, svg: '' }))).toEqual([]);
  expect(createSvgDisplayNodes(outcome('other', { success: true, svg: '<svg/>' }))).toEqual([]);
  expect(createCapturePreviewNodes(outcome('capture_preview', '{broken'))).toEqual([]);

  // The entry without a path is dropped, a backslash separates folders as a slash does, and a
  // missing viewport is labelled desktop.
  const screenshots = [
    { imagePath: 'shots\\a.png', viewport: 'phone' },
    { label: 'Lost' },
    { imagePath: 'b.png' },
  ];
  // Passed as JSON text here, while the drawings above came as objects; both forms are accepted.
  const result = JSON.stringify({ success: true, screenshots });
  const pictures = createCapturePreviewNodes(outcome('capture_preview', result));
  expect(pictures.map(({ data }) => data)).toMatchObject([
    { label: 'Screenshot: phone', fileName: 'a.png', projectId: 'p' },
    { label: 'Screenshot: desktop', fileName: 'b.png' },
  ]);
});

test('a node of the user’s own that waits for a tool shows what a model gets from it, and keeps what it has', () => {
  // The first node has no result and waits; the second has one, which must survive.
  const nodes = [{}, { toolResult: 'old' }].map((data, index) => ({
    ...{ id: `${index}`, type: 'customNode-bed', position: { x: 0, y: 0 }, data },
  }));
  const { canvas, store } = createTestCanvas({ nodes });
  const bed = { id: 'bed', name: 'Bed', toolMapping: { 'plant-list': true } };
  store.setState({ customNodes: [bed as unknown as CustomNodeDefinition] });
  // The tool fs-read is not in the node's mapping. If it filled the node anyway, plant-list would
  // find nothing left waiting.
  for (const toolName of ['fs-read', 'plant-list']) {
    fillWaitingNodes(canvas, { toolName, toolArgs: { bed: 'north' }, toolResult: toolName });
  }
  expect(canvas.getNodes().map(({ data }) => data)).toEqual([
    { toolName: 'plant-list', toolArgs: { bed: 'north' }, toolResult: 'plant-list', status: 'success' },
    { toolResult: 'old' },
  ]);
});
