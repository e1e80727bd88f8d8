/*
 * Opens a canvas in a browser with one graph of file, image, SVG, code and shell nodes in many
 * states, and takes two screenshots of it for a person to look at. The `answers` map plays the
 * server, and picks its reply by the path or file name that a node asks for, so the names in the
 * node data decide which node loads, fails or stays empty. After a first wait some of the nodes
 * are resized and laid out in a grid from within the page, which must happen before the first
 * picture. Nothing is asserted: the test ends well when no step throws.
 */
import sharp from 'sharp';
import { test } from 'vitest';
import { openCanvas } from '../../../../../../desktop/testing/open-canvas.js';

/**
 * Builds a graph node. `data` is spread after `projectId`, so a node could name another project,
 * and `extra` lands on the node itself, which is where `style` and `width` belong.
 */
const n = (id: string, type: string, x: number, y: number, data: any, extra: any = {}) => ({
  id,
  type,
  position: { x, y },
  data: { projectId: 'p', ...data },
  ...extra,
});
/**
 * Ten lines taken three times, so thirty lines of code. It is both the content of the `code` node
 * and the reply for read files whose path does not end in "html".
 */
const ts =
  `import { readFile } from 'node:fs/promises';\n\n/** Reads a plan. */\nexport async function readPlan(path: string): Promise<Plan> {\n  // It may be missing\n  const text = await readFile(path, 'utf8');\n  return JSON.parse(text) as Plan;\n}\n\nconst DAYS = 12;\n`.repeat(
    3,
  );
/**
 * The yellow background and the heading tell the rendered page from its source at a glance.
 */
const html =
  '<!doctype html><html><head><title>x</title></head><body style="font:16px sans-serif;background:#fde68a"><h1>Hello page</h1></body></html>';
/**
 * The text has a "%", a "#" and an "é", which break an image address built from the markup without
 * encoding. The script would change the title of the document if it ran.
 */
const svg =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 200"><rect x="20" y="20" width="100" height="160" fill="#3b82f6"/><circle cx="260" cy="100" r="70" fill="#f97316"/><text x="30" y="100" font-size="20" fill="white">50% # é</text><script>document.title="x"</script></svg>';
test('look', async () => {
  // A plain blue picture made in memory, so that the test needs no image file beside it.
  const photo = await sharp({ create: { width: 512, height: 340, channels: 3, background: '#7dd3fc' } })
    .png()
    .toBuffer();
  // The ids matter further down: `sizes` picks nodes by them. Modification times come in several
  // forms on purpose of variety, as ISO text, as local text and as "Unknown", and some nodes leave
  // out fields that others have.
  const nodes = [
    n('pick', 'file', 0, 0, {
      label: 'Select File...',
      filePath: '',
      fileName: 'Click to select file',
      fileSize: 0,
      fileType: 'application/octet-stream',
      lastModified: new Date().toISOString(),
      status: 'idle',
      isPreviewMode: false,
    }),
    n(
      'drag',
      'file',
      300,
      0,
      {
        label: 'notes.html',
        filePath: 'context/notes.html',
        fileName: 'notes.html',
        fileSize: 2048,
        fileType: 'File',
        lastModified: '3/14/2026, 10:00:00 AM',
        status: 'attached',
        isPreviewMode: false,
      },
      { style: { width: 300, height: 200 } },
    ),
    n(
      'prev',
      'file',
      640,
      0,
      {
        label: 'plan.ts',
        filePath: 'plan.ts',
        fileName: 'plan.ts',
        fileSize: 20480,
        fileType: 'text/plain',
        lastModified: '2026-03-14T10:00:00Z',
        status: 'loading',
        isPreviewMode: true,
      },
      { style: { width: 300, height: 200 } },
    ),
    n('gone', 'file', 980, 0, {
      label: 'gone.md',
      filePath: 'gone.md',
      fileName: 'gone.md',
      fileSize: 2,
      fileType: 'text/markdown',
      lastModified: 'Unknown',
      status: 'loading',
      isPreviewMode: true,
      bypassed: true,
    }),
    n('dir', 'fileBrowser', 1320, 0, {
      label: 'File Explorer',
      currentPath: '.',
      status: 'idle',
      graphId: 'trip',
    }),
    n('dir2', 'fileBrowser', 1620, 0, {
      label: 'File Explorer',
      currentPath: 'none',
      status: 'idle',
      graphId: 'trip',
    }),
    n('dir3', 'fileBrowser', 1920, 0, {
      label: 'File Explorer',
      currentPath: 'empty',
      status: 'idle',
      graphId: 'trip',
    }),
    n(
      'img',
      'imageContext',
      0,
      420,
      {
        label: 'lake.png',
        filePath: 'images/lake.png',
        fileName: 'lake.png',
        fileSize: 1234567,
        lastModified: '3/14/2026, 10:00:00 AM',
        status: 'idle',
      },
      { width: 320 },
    ),
    n(
      'imgx',
      'imageContext',
      360,
      420,
      {
        label: 'missing.png',
        filePath: 'images/missing.png',
        fileName: 'missing.png',
        fileSize: 0,
        lastModified: '2026-03-14T10:00:00Z',
        status: 'idle',
      },
      { width: 320 },
    ),
    n(
      'imgb',
      'imageContext',
      720,
      420,
      {
        label: 'odd.bmp',
        filePath: 'images/odd.bmp',
        fileName: 'odd.bmp',
        fileSize: 100,
        lastModified: '2026-03-14T10:00:00Z',
        status: 'idle',
        bypassed: true,
      },
      { width: 320 },
    ),
    n(
      'svg',
      'svgDisplay',
      1080,
      420,
      {
        label: 'Shapes',
        title: 'Two shapes',
        svg,
        caption: 'Drawn by a model to show two shapes.',
        status: 'ready',
        filePath: 'generated-svgs/a.svg',
        fileName: 'a.svg',
        createdBy: 'claude',
      },
      { style: { width: 560 } },
    ),
    n('svge', 'svgDisplay', 1680, 420, { label: 'Shapes', svg, status: 'error' }, { style: { width: 300 } }),
    n('svg0', 'svgDisplay', 1680, 560, { label: 'Shapes' }, { style: { width: 300 } }),
    n(
      'code',
      'codeFile',
      0,
      860,
      {
        label: 'extracted-1.ts',
        filePath: 'src/extracted-1.ts',
        language: 'ts',
        content: ts,
        version: 1,
        status: 'draft',
        createdBy: 'auto-extract',
      },
      { style: { width: 520, height: 400 } },
    ),
    n(
      'page',
      'codeFile',
      560,
      860,
      {
        label: 'a',
        filePath: 'pages/hello.html',
        content: html,
        version: 0,
        status: 'final',
        createdBy: 'claude',
      },
      { style: { width: 450, height: 350 } },
    ),
    n(
      'new',
      'codeFile',
      1050,
      860,
      {
        label: 'Code File',
        filePath: 'untitled.ts',
        language: 'typescript',
        content: '',
        version: 1,
        status: 'draft',
        createdBy: 'user',
      },
      { style: { width: 450, height: 350 } },
    ),
    n(
      'run',
      'shellOutput',
      1540,
      860,
      {
        command: 'npm run build -- --watch --verbose --long-option',
        output: '',
        status: 'running',
        startedAt: new Date(Date.now() - 65_000).toISOString(),
        workingDirectory: '/home/me/project',
      },
      { style: { width: 520, height: 300 } },
    ),
    n(
      'done',
      'shellOutput',
      1540,
      1200,
      {
        command: 'npm test',
        output: 'ok 1 - reads\n'.repeat(60),
        exitCode: 1,
        status: 'failed',
        startedAt: '2026-03-14T10:00:00Z',
        completedAt: '2026-03-14T10:01:00Z',
        workingDirectory: '/home/me/project',
        createdBy: 'claude',
      },
      { style: { width: 520, height: 300 } },
    ),
  ];
  // Carries the page from the stage request to the later request for its address. It is empty
  // until something has been staged.
  let staged = '';
  // A handler either returns a plain object as its answer or calls `fulfill` itself where the
  // status or the content type matters.
  const page = await openCanvas({
    graphs: { trip: { nodes, edges: [], viewport: { x: 20, y: 80, zoom: 1 } } } as any,
    answers: {
      '/api/fs/raw': (r: any) => {
        // The path is in the query here, while the read request below has it in its JSON body.
        const path = new URL(r.request().url()).searchParams.get('filePath')!;
        if (path.includes('missing'))
          return r.fulfill({ status: 404, json: { error: `File not found: ${path}` } });
        // "images/odd.bmp" gets the text "no image" under the type of a PNG, so the request
        // succeeds but the browser cannot decode it. That is another failure than the 404 of
        // "images/missing.png".
        return r.fulfill({ body: path.includes('odd') ? 'no image' : photo, contentType: 'image/png' });
      },
      '/api/fs/read': (r: any) => {
        const { filePath } = r.request().postDataJSON();
        if (filePath === 'gone.md')
          return r.fulfill({ status: 404, json: { error: 'File not found: gone.md' } });
        // "context/notes.html" gets the page and "plan.ts" the code.
        return { content: filePath.endsWith('html') ? html : ts };
      },
      '/api/fs/write': () => ({ success: true }),
      '/api/fs/list': (r: any) => {
        // The three explorer nodes differ in `currentPath` alone: "none" fails, "empty" has no
        // items, and "." falls through to the long list.
        const path = new URL(r.request().url()).searchParams.get('path');
        if (path === 'none') return r.fulfill({ status: 404, json: { error: 'Directory not found: none' } });
        if (path === 'empty') return { items: [] };
        // Each item is one line of text and not an object. Among the 24 are a folder, a name with
        // parentheses of its own, an entry with neither size nor date, and twenty chapters to make
        // the list long.
        return {
          items: [
            'images (Directory, Modified: 3/14/2026, 10:00:00 AM)',
            'notes (old).md (File, 12 bytes, Modified: 3/14/2026, 10:00:00 AM)',
            'lake.png (File, 1200 bytes, Modified: 3/14/2026, 10:00:00 AM)',
            'secret (Error accessing)',
            ...Array.from(
              { length: 20 },
              (_, i) => `chapter-${i}.md (File, 12 bytes, Modified: 3/14/2026, 10:00:00 AM)`,
            ),
          ],
        };
      },
      '/api/preview/stage': (r: any) => {
        staged = r.request().postDataJSON().html;
        return { url: '/preview/abc' };
      },
      '/preview/abc': (r: any) => r.fulfill({ body: staged, contentType: 'text/html' }),
    },
  });
  // Errors in the page are printed and do not fail the test.
  page.on('console', (m) => m.type() === 'error' && console.log(m.text().slice(0, 400)));
  page.on('pageerror', (m) => console.log('PAGEERROR', m.message));
  // Gives the page three desktop functions to call. Copying an image answers with a failure, the
  // other two with success.
  await page.evaluate(
    `window.kestrelbay = { copyImageToClipboard: async () => ({ok:false,error:'Could not decode image'}), saveImageAs: async () => ({ok:true}), revealPath: async () => ({ok:true}) }`,
  );

  await page.setViewportSize({ width: 1400, height: 900 });
  await page.waitForTimeout(1000);
  // This function runs in the browser and cannot see the variables of the test, so `sizes` has to
  // be declared inside it.
  await page.evaluate(() => {
    const c = (window as any).openGraph().canvas;
    // Width and height by node id. It is also the choice of nodes: those without an entry are
    // filtered out, which leaves seven of the eighteen.
    const sizes: any = {
      img: [300, 230],
      svg: [300, 180],
      code: [400, 250],
      drag: [220, 140],
      dir: [250, 200],
      run: [400, 200],
      imgx: [280, 200],
    };
    // Counts the kept nodes, three to a row. `x` must be worked out before `y`, which moves the
    // counter on: `img` is third, so 2 gives x 880 and y 180, and `imgx` with 3 starts the next
    // row at x 0 and y 450.
    let i = 0;
    // The old `style` is dropped so that its size does not compete with the new one. `imgx` now
    // points to "lake.png", which the raw handler answers with the photo.
    c.setNodes((l: any[]) =>
      l
        .filter((n) => sizes[n.id])
        .map((n) => ({
          ...n,
          style: undefined,
          width: sizes[n.id][0],
          height: sizes[n.id][1],
          selected: n.id === 'img',
          position: { x: (i % 3) * 440, y: 180 + Math.floor(i++ / 3) * 270 },
          data: {
            ...n.data,
            isLocked: n.id === 'code',
            ...(n.id === 'imgx' && { filePath: 'lake.png', status: 'loading' }),
          },
        })),
    );
  });
  await page.waitForTimeout(600);
  await page.screenshot({ path: '/tmp/mine/z1.png' });
  // Wheel events go to whatever is under the pointer, so it is first put in the middle of the 1400
  // by 900 window.
  await page.mouse.move(700, 450);
  // Six steps of 250, so 1500 pixels of wheel movement before the second picture.
  for (let i = 0; i < 6; i++) await page.mouse.wheel(0, 250);
  await page.waitForTimeout(600);
  await page.screenshot({ path: '/tmp/mine/z2.png' });
}, 120000);
