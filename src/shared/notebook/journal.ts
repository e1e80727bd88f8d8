import type { NotebookDomain, NotebookPageMeta } from './notebook.js';

/** The folder in which Lumora and other AI partners write about their days. The user may have one of the same name. */
export const JOURNAL = 'Journal';

/**
 * Whether the page is an entry of that journal, which has a screen of its own. Those of early versions bear no mark, so all
 * pages of the folder count as entries that are not marked as the user's.
 */
export function isJournalEntry({
  breadcrumb,
  isUsersOwn,
  mobileNoteId,
  source,
}: Pick<NotebookPageMeta, 'breadcrumb' | 'isUsersOwn' | 'mobileNoteId' | 'source'>): boolean {
  return breadcrumb.domain === JOURNAL && !isUsersOwn && !mobileNoteId && source !== 'onenote';
}

/** Whether the folder is there for the journal alone, and not for the user. */
export function isJournalOnly({ name, isUsersOwn }: Pick<NotebookDomain, 'name' | 'isUsersOwn'>): boolean {
  return name === JOURNAL && !isUsersOwn;
}
