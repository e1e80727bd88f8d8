/*
 * Turns page records into what the folder tree shows: counts for each domain and subdomain, and
 * compact rows for single pages. Counting takes one pass over the pages, and the domains then look
 * up their numbers.
 */
import { isJournalEntry, isJournalOnly } from '#shared/notebook/journal.js';
import type {
  NotebookDomain,
  NotebookPageMeta,
  NotebookTree,
  NotebookTreeRow,
} from '#shared/notebook/notebook.js';

/**
 * Without the journal, which has a screen of its own. Small however many pages there are, so that the folders are there at
 * once.
 */
export function countPages(domains: NotebookDomain[], pages: Iterable<NotebookPageMeta>): NotebookTree {
  const counts = new Map<string, number>();
  let pageCount = 0;
  for (const page of pages) {
    if (isJournalEntry(page)) continue;
    pageCount += 1;
    const { domain, subdomain } = page.breadcrumb;
    // A page in Home/Garden raises both `Home` and `Home\0Garden`, so a domain's number includes
    // its subdomains. The separator keeps such a key apart from a plain domain name.
    for (const key of subdomain ? [domain, `${domain}\0${subdomain}`] : [domain]) {
      counts.set(key, (counts.get(key) ?? 0) + 1);
    }
  }
  return {
    pageCount,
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
