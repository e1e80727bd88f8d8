import { isJournalEntry, isJournalOnly } from '../../../../src/shared/journal.js';
import type {
  NotebookDomain,
  NotebookPageMeta,
  NotebookTree,
  NotebookTreeRow,
} from '../../../../src/shared/notebook.js';

/** Without the journal, which has a screen of its own. Small however many pages there are, so that the folders are there at once. */
export function countPages(domains: NotebookDomain[], all: NotebookPageMeta[]): NotebookTree {
  const pages = all.filter((page) => !isJournalEntry(page));
  const counts = new Map<string, number>();
  for (const { breadcrumb } of pages) {
    const { domain, subdomain } = breadcrumb;
    for (const key of subdomain ? [domain, `${domain}\0${subdomain}`] : [domain]) {
      counts.set(key, (counts.get(key) ?? 0) + 1);
    }
  }
  return {
    pageCount: pages.length,
    domains: domains
      .filter((domain) => !isJournalOnly(domain) || counts.has(domain.name))
      .map(({ id, name, subdomains, isPrivate }) => ({
        id,
        name,
        isPrivate,
        pageCount: counts.get(name) ?? 0,
        subdomains: subdomains.map((subdomain) => ({
          name: subdomain,
          pageCount: counts.get(`${name}\0${subdomain}`) ?? 0,
        })),
      })),
  };
}

export function toTreeRow({ id, title, breadcrumb }: NotebookPageMeta): NotebookTreeRow {
  return [id, title, ...(breadcrumb.path ?? [])];
}
