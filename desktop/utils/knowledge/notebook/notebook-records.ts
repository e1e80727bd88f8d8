import type { NotebookDomain, NotebookPageMeta } from '#shared/notebook/notebook.js';
import { toNameForm } from '#shared/texts/same-name.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { PageOrigin } from './notebook-types.js';

const TEXT_ORIGINS = ['model', 'modelDisplayName', 'source', 'kind', 'mobileNoteId', 'projectId'] as const;
const MAX_READ_PAGES = 12;

type Place = { domain: string; subdomain?: string | null; path?: unknown };

/**
 * A record of `pages.json`; null for what is none. Whatever its file says, a page belongs to the profile in whose folder
 * it lies: backups come back under a new id.
 */
export function readPageRecord(value: unknown, profileId: string): NotebookPageMeta | null {
  if (!isRecord(value) || typeof value.id !== 'string') return null;
  const { domain, subdomain, path } = recordOf(value.breadcrumb);
  return {
    ...value,
    id: value.id,
    title: textOf(value.title),
    breadcrumb: breadcrumbOf(profileId, { domain: textOf(domain), subdomain: textOf(subdomain), path }),
    createdAt: textOf(value.createdAt),
    updatedAt: textOf(value.updatedAt),
  };
}

/** A record of `domains.json`, in the same way. */
export function readDomainRecord(value: unknown, profileId: string): NotebookDomain | null {
  if (!isRecord(value) || typeof value.id !== 'string' || typeof value.name !== 'string') return null;
  const subdomains = listOf(value.subdomains).filter((name) => typeof name === 'string');
  const name = toNameForm(value.name);
  return { ...value, id: value.id, name, profileId, subdomains: [...new Set(subdomains.map(toNameForm))] };
}

/** What says nothing is left out. */
export function breadcrumbOf(
  identity: string,
  { domain, subdomain, path }: Place,
): NotebookPageMeta['breadcrumb'] {
  const names = normalizePath(path);
  return {
    identity,
    domain: toNameForm(domain),
    ...(subdomain && { subdomain: toNameForm(subdomain) }),
    ...(names.length > 0 && { path: names }),
  };
}

/** For sorting: the last changed first. Those of one moment stay in the order in which they came. */
export function compareNewestFirst(a: NotebookPageMeta, b: NotebookPageMeta): number {
  if (a.updatedAt === b.updatedAt) return 0;
  return a.updatedAt < b.updatedAt ? 1 : -1;
}

export function normalizePath(path: unknown): string[] {
  return listOf(path)
    .map((name) => toNameForm(textOf(name).trim()))
    .filter(Boolean);
}

/** Writers hand over what they have; only this may reach the list of pages. */
export function pickAllowedMeta(extraMeta: unknown): PageOrigin {
  const given = recordOf(extraMeta);
  const picked: Record<string, unknown> = {};
  for (const name of TEXT_ORIGINS) {
    const value = given[name];
    if (value !== undefined && value !== null && value !== '') picked[name] = String(value);
  }
  if (Number.isFinite(given.depth)) picked.depth = given.depth;
  if (typeof given.dissent === 'boolean') picked.dissent = given.dissent;
  if (given.isUsersOwn === true) picked.isUsersOwn = true;
  const madeFrom = listOf(given.madeFrom).map(String);
  if (madeFrom.length > 0) picked.madeFrom = madeFrom;
  const pageIds = listOf(given.readPageIds).filter((id) => typeof id === 'string' && id !== '');
  if (pageIds.length > 0) picked.readPageIds = pageIds.slice(0, MAX_READ_PAGES);
  return picked;
}
