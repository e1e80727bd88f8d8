import { getJson, sendJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import type { NotebookBreadcrumb } from '#shared/notebook/notebook.js';

export const NOTEBOOK = '/api/notebook';

/** Where pages lie, and where a new one would. An empty `domain` stands for no folder at all. */
export type Location = NotebookBreadcrumb;

type NotebookRequest = {
  /** Said where the server does not explain itself, as in "Save failed (HTTP 500)". */
  failure: string;
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE';
  body?: unknown;
};

export function askNotebook<T>(path: string, { failure, method = 'GET', body }: NotebookRequest): Promise<T> {
  const address = NOTEBOOK + path;
  const answer = method === 'GET' ? getJson<T>(address) : sendJson<T>(method, address, body);
  return answer.catch(failWith({ otherwise: `${failure} (HTTP {status})` }));
}

/** The page that the user has changed last, wherever it lies. */
export function findNewestPage(profileId: string): Promise<string | null> {
  const path = `/tree/newest?profileId=${encodeURIComponent(profileId)}`;
  return askNotebook(path, { failure: 'Load failed' });
}

export function pagePath(profileId: string, pageId: string, part = ''): string {
  return `/pages/${encodeURIComponent(pageId)}${part}?profileId=${encodeURIComponent(profileId)}`;
}

/** After folders or pages have come, gone or moved: for the tree, and for all who count pages. */
export function reloadTree(): Promise<void> {
  return reloadAnswers(`${NOTEBOOK}/tree`);
}
