import type { NotebookManager, NotebookPageMeta } from './notebook-types.js';

type Notebook = Pick<NotebookManager, 'listDomains'>;

/** The names of the folders that the user keeps from programs outside. */
export async function listPrivateFolders(notebookManager: Notebook, profileId: string): Promise<Set<string>> {
  const domains = await notebookManager.listDomains(profileId);
  return new Set(domains.flatMap(({ name, isPrivate }) => (isPrivate ? name : [])));
}

/** Whether the user keeps a folder from who asks: `actor` is set for programs outside. */
export async function isKeptFrom(
  actor: string | undefined,
  notebookManager: Notebook,
  { profileId, folder }: { profileId: string; folder: string },
): Promise<boolean> {
  return actor !== undefined && (await listPrivateFolders(notebookManager, profileId)).has(folder);
}

/** What a program outside may see of these pages. */
export async function withoutPrivatePages<Page extends NotebookPageMeta>(
  notebookManager: Notebook,
  profileId: string,
  pages: Page[],
): Promise<Page[]> {
  const folders = await listPrivateFolders(notebookManager, profileId);
  return folders.size === 0 ? pages : pages.filter(({ breadcrumb }) => !folders.has(breadcrumb.domain));
}
