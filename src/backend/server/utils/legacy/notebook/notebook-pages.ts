/*
 * Creates, reads, changes, lists and searches pages. A page is kept in two parts, a record in the
 * `pages` list and an HTML file named after its id, and most answers join the two. Creating and
 * updating write the text before the list; deleting goes the other way round. Reading for display
 * turns an unreadable text into an empty one, but an update must not, because it writes back what
 * it has read.
 */
import { readIfPresent } from '#base/files/json-file.js';
import { rm } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { generateSafePathId } from '#base/paths/path-policy.js';
import type { NotebookBreadcrumb, NotebookPage, NotebookPageMeta } from '#shared/notebook/notebook.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { changeIndex, findBody, loadIndex } from './notebook-files.js';

/** Tags are answered to who has set them, and stored nowhere. */
type TaggedPage = NotebookPage & { tags?: string[] };

/**
 * What is undefined stays as it is. A breadcrumb is replaced whole, not merged.
 */
type PageUpdates = { content?: string; title?: string; breadcrumb?: NotebookBreadcrumb; tags?: string[] };

export async function createPage(
  profileId: string,
  domain: string,
  subdomain: string | null | undefined,
  title: string,
  content = '',
  path?: string[],
): Promise<TaggedPage> {
  if (!profileId || !textOf(domain).trim()) {
    throw new Error('Identity (profileId) and Domain are required to create a page');
  }
  if (!textOf(title).trim()) throw new Error('Page title is required');
  const breadcrumb = toBreadcrumb(profileId, domain, subdomain, path);
  console.log('[NotebookManager] Creating page with breadcrumb:', JSON.stringify(breadcrumb));
  const now = new Date().toISOString();
  const page = { id: generateSafePathId(), title: title.trim(), breadcrumb, createdAt: now, updatedAt: now };
  // The text goes first, so a page that appears in the list already has its file.
  await writeFileAtomic(findBody(page.id), content);
  await changeIndex('pages', (pages) => [...pages, page]);
  return { ...page, content, tags: [] };
}

/**
 * Null means that the list holds no such page, which is also the answer while the list cannot be
 * read.
 */
export async function getPage(_profileId: string, pageId: string): Promise<TaggedPage | null> {
  const page = (await loadIndex('pages')).find(({ id }) => id === pageId);
  return page ? { ...page, content: await readBody(pageId) } : null;
}

export async function updatePage(
  _profileId: string,
  pageId: string,
  { content, title, breadcrumb, tags }: PageUpdates,
): Promise<TaggedPage> {
  const page = (await loadIndex('pages')).find(({ id }) => id === pageId);
  if (!page) throw new Error('Page not found');
  // A breadcrumb of null fails here as well; only undefined means that none was given.
  if (breadcrumb !== undefined && !(breadcrumb?.identity && breadcrumb.domain)) {
    throw new Error('Identity and Domain are required when updating breadcrumb');
  }
  // Spreading false or undefined adds no key, so a field that was not given cannot overwrite the
  // stored one.
  const changes = {
    ...(title !== undefined && { title: title.trim() }),
    ...(breadcrumb && { breadcrumb }),
    updatedAt: new Date().toISOString(),
  };
  // A text that cannot be read now fails the update, which would otherwise empty the page.
  const path = findBody(pageId);
  // An empty string counts as given and clears the page; `??` turns to the stored text only when
  // there is no content.
  const body = content ?? (await readIfPresent(path)) ?? '';
  await writeFileAtomic(path, body);
  // The server notes more about a page than this library knows.
  await changeIndex('pages', (pages) =>
    pages.map((record) => (record.id === pageId ? { ...record, ...changes } : record)),
  );
  // Tags are merely handed back here; they are not among the changes that reach the list.
  return { ...page, ...changes, content: body, ...(tags && { tags }) };
}

export async function deletePage(_profileId: string, pageId: string): Promise<void> {
  // Built before the list is touched, so an id that `findBody` refuses leaves the record in place.
  const path = findBody(pageId);
  // The text goes last: when the list cannot be changed, the page is still whole.
  await changeIndex('pages', (pages) => pages.filter(({ id }) => id !== pageId));
  await rm(path, { force: true });
}

/** Newest change first. An empty subdomain asks for pages without one, and an empty path for any. */
export async function listPages(
  profileId: string,
  domain?: string | null,
  subdomain?: string | null,
  path: string[] = [],
): Promise<NotebookPageMeta[]> {
  // Compared as JSON, so a path must match in full and in order, not just at its start. A path of
  // [' '] is normalized to [] and so finds the pages without a path, whereas [] itself sets no
  // condition.
  const wantedPath = path.length > 0 ? JSON.stringify(normalizePath(path)) : null;
  // For the subdomain, undefined means any, while null and '' both ask for pages that have none.
  return (await loadIndex('pages'))
    .filter(
      ({ breadcrumb }) =>
        breadcrumb?.identity === profileId &&
        (!domain || breadcrumb.domain === domain) &&
        (subdomain === undefined || (breadcrumb.subdomain ?? '') === (subdomain ?? '')) &&
        (wantedPath === null || JSON.stringify(breadcrumb.path ?? []) === wantedPath),
    )
    .sort((a, b) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt));
}

/** Leaves the page's path behind. */
export function movePage(
  profileId: string,
  pageId: string,
  newDomain: string,
  newSubdomain?: string | null,
): Promise<TaggedPage> {
  // Built from scratch, so the old subdomain goes too unless a new one is given, and the identity
  // becomes that of the caller.
  const breadcrumb = {
    identity: profileId,
    domain: newDomain,
    ...(newSubdomain && { subdomain: newSubdomain }),
  };
  return updatePage(profileId, pageId, { breadcrumb });
}

/** Pages of all profiles with the text in their title or in what is written on them. */
export async function searchPages(_profileId: string, query: string): Promise<TaggedPage[]> {
  const wanted = query.toLowerCase();
  const found: TaggedPage[] = [];
  for (const page of await loadIndex('pages')) {
    // One page that cannot be opened must not hide the others.
    const content = await readBody(page.id).catch(() => '');
    // Tags give way to a space, so their attributes are not searched and the words around them do
    // not run together: '<p class="foam">High</p>' is found by 'high' but not by 'foam'.
    const texts = [page.title, content.replace(/<[^<>]*>/g, ' ')];
    if (texts.some((text) => text.toLowerCase().includes(wanted))) found.push({ ...page, content });
  }
  return found;
}

async function readBody(pageId: string): Promise<string> {
  // Outside the `try`, so a refused id rejects instead of passing for an empty page.
  const path = findBody(pageId);
  try {
    return (await readIfPresent(path)) ?? '';
  } catch (error) {
    console.error(`[NotebookManager] Error reading page ${pageId}:`, error);
    return '';
  }
}

/**
 * Leaves out empty parts instead of storing them: ' Sea ' with an empty subdomain and the path
 * ['', ' 2026 '] gives the domain 'Sea' and the path ['2026'], with no subdomain key.
 */
function toBreadcrumb(
  identity: string,
  domain: string,
  subdomain: string | null | undefined,
  path: unknown,
): NotebookBreadcrumb {
  const place = textOf(subdomain).trim();
  const names = normalizePath(path);
  return {
    identity,
    domain: domain.trim(),
    ...(place && { subdomain: place }),
    ...(names.length > 0 && { path: names }),
  };
}

/**
 * Trims before it filters, so names of nothing but spaces drop out. Storing and listing both use
 * it, which lets their paths compare equal.
 */
function normalizePath(path: unknown): string[] {
  return listOf(path)
    .map((name) => textOf(name).trim())
    .filter(Boolean);
}
