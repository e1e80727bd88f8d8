import type { NotebookPageMeta } from '#shared/notebook/notebook.js';
import type { NotebookChange, NotebookRecords } from './notebook-index.js';

const NOTEBOOK = '/api/notebook';
/** An import makes thousands of pages at once. */
const MOST_ADDRESSES = 50;

/** Where open windows show what has changed. A page's text alone, which is saved each second while somebody types, leaves the tree as it is. */
export function listChangedAnswers(
  { pages, domains, deletedPageIds, deletedDomainIds }: Required<NotebookChange>,
  before: NotebookRecords,
): string[] {
  const isTreeChanged =
    domains.length + deletedDomainIds.length + deletedPageIds.length > 0 ||
    pages.some((page) => describe(page) !== describe(before.pages.get(page.id)));
  const ids = [...pages.map(({ id }) => id), ...deletedPageIds];
  return [
    ...(isTreeChanged ? [`${NOTEBOOK}/tree`] : []),
    ...(ids.length > MOST_ADDRESSES ? [''] : ids).map((id) => `${NOTEBOOK}/pages/${id}`),
  ];
}

function describe(page: NotebookPageMeta | undefined): string {
  return JSON.stringify([page?.title, page?.breadcrumb]);
}
