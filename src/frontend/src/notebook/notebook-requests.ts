import { getJson, sendJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import type { NotebookBreadcrumb, NotebookPage } from '#shared/notebook/notebook.js';
import { decodeAddress } from '#shared/texts/decode-address.js';
import { lettersOf } from '#shared/texts/same-name.js';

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

/** The page to which the link of a note leads, such as "Boats/My%20canoe.md": imported notes name each other by their files. */
export async function findLinkedPage(profileId: string, address: string): Promise<string | null> {
  const file = decodeAddress(address).split('/').at(-1)!;
  const title = file.replace(/\.md(?:#.*)?$/i, '').replace(/[-_]/g, ' ');
  const query = new URLSearchParams({ profileId, q: title, titleOnly: '1' });
  const pages = await askNotebook<NotebookPage[]>(`/pages/search?${query}`, { failure: 'Load failed' });
  // An import takes the whole title of a note from its text, such as "What is it? A tale".
  const named = pages.filter((page) => lettersOf(page.title).startsWith(lettersOf(title)));
  return (named.find((page) => lettersOf(page.title) === lettersOf(title)) ?? named[0])?.id ?? null;
}

export function pagePath(profileId: string, pageId: string, part = ''): string {
  return `/pages/${encodeURIComponent(pageId)}${part}?profileId=${encodeURIComponent(profileId)}`;
}

/** After folders or pages have come, gone or moved: for the tree, and for all who count pages. */
export function reloadTree(): Promise<void> {
  return reloadAnswers(`${NOTEBOOK}/tree`);
}
