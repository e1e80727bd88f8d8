import type { Page, Route } from 'playwright-core';
import type { SavedGraph } from '#shared/graph/graph-records.js';
import { serveCanvasPage } from './canvas-page.js';

type Answers = Record<string, (route: Route) => unknown>;

export type CanvasOptions = {
  graphId?: string;
  /** Where a link has led that was followed on another screen. */
  nodeId?: string;
  /** What the server holds; saves arrive here. */
  graphs?: Record<string, SavedGraph>;
  /** Answers to other paths of the API, which are 404 without. An answer is the body, unless it fulfils the request. */
  answers?: Answers;
};

/** Shows the canvas by itself, with a server that exists only here. */
export async function showCanvas(
  page: Page,
  { graphId = 'trip', nodeId, graphs = {}, answers = {} }: CanvasOptions,
): Promise<void> {
  // The browser tests share one page, which their set-up serves.
  process.env.CANVAS_PAGE ??= await serveCanvasPage();
  const address = process.env.CANVAS_PAGE;
  await page.route(`${address}api/**`, async (route) => {
    const path = new URL(route.request().url()).pathname;
    const answer = answers[path] ?? answerGraphs(graphs, path);
    if (!answer) return route.fulfill({ status: 404, json: { error: 'Not found' } });
    const body = await answer(route);
    if (body !== undefined) await route.fulfill({ json: body });
  });
  await page.goto(`${address}?${new URLSearchParams({ graph: graphId, ...(nodeId && { node: nodeId }) })}`);
}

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
