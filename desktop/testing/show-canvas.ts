import { join } from 'node:path';
import type { Page, Route } from 'playwright-core';
import { build, type Rollup } from 'vite';
import type { SavedGraph } from '../../src/shared/graph/graph-records.js';

const ADDRESS = 'http://canvas.test/';

type Answers = Record<string, (route: Route) => unknown>;

let files: Promise<Map<string, string | Uint8Array>> | null = null;

export type CanvasOptions = {
  graphId?: string;
  /** What the server holds; saves arrive here. */
  graphs?: Record<string, SavedGraph>;
  /** Answers to other paths of the API, which are 404 without. An answer is the body, unless it fulfils the request. */
  answers?: Answers;
};

/** Shows the canvas by itself, with a server that exists only here. */
export async function showCanvas(
  page: Page,
  { graphId = 'trip', graphs = {}, answers = {} }: CanvasOptions,
): Promise<void> {
  files ??= buildPage();
  const built = await files;
  await page.route(`${ADDRESS}**`, async (route) => {
    const path = new URL(route.request().url()).pathname;
    const file = built.get(path);
    if (file !== undefined) {
      const contentType = CONTENT_TYPES[path.split('.').at(-1) ?? ''];
      return route.fulfill({ body: typeof file === 'string' ? file : Buffer.from(file), contentType });
    }
    const answer = answers[path] ?? answerGraphs(graphs, path);
    if (!answer) return route.fulfill({ status: 404, json: { error: 'Not found' } });
    const body = await answer(route);
    if (body !== undefined) await route.fulfill({ json: body });
  });
  await page.goto(`${ADDRESS}?graph=${graphId}`);
}

const CONTENT_TYPES: Record<string, string> = { js: 'text/javascript', css: 'text/css', '/': 'text/html' };

function answerGraphs(graphs: Record<string, SavedGraph>, path: string): Answers[string] | undefined {
  if (path === '/api/persist-graph') {
    return (route) => {
      const { graphId, graph } = route.request().postDataJSON();
      graphs[graphId] = graph;
      return { success: true };
    };
  }
  const graph = graphs[path.replace('/api/graph/', '')];
  return graph && (() => ({ graph }));
}

async function buildPage(): Promise<Map<string, string | Uint8Array>> {
  // The configuration file yields one build, and without a watcher.
  const { output } = (await build({
    configFile: 'vite.config.ts',
    logLevel: 'error',
    build: {
      write: false,
      rollupOptions: { input: join(process.cwd(), 'src/frontend/src/canvas/testing/canvas-page.tsx') },
    },
  })) as Rollup.RollupOutput;
  const built = new Map(
    output.map((file) => [`/${file.fileName}`, file.type === 'chunk' ? file.code : file.source]),
  );
  const entry = output.find((file) => file.type === 'chunk' && file.isEntry)!.fileName;
  const styles = output.filter(({ fileName }) => fileName.endsWith('.css'));
  const links = styles.map(({ fileName }) => `<link rel="stylesheet" href="/${fileName}">`).join('');
  built.set(
    '/',
    `<!doctype html><html lang="en"><head>${links}</head>
    <body><div id="root"></div><script type="module" src="/${entry}"></script></body></html>`,
  );
  return built;
}
