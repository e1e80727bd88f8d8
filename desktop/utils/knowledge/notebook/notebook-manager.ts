/*
 * Joins page, domain, search and find operations into one manager. They all get the same
 * `notebooks` object, made once per manager, so they work on the same profiles and indexes. The
 * options are checked first, so a wrong setup fails when the manager is created and not at the
 * first read.
 */
import { systemClock } from '#base/clock/clock.js';
import { createDomainOperations } from './domain-operations.js';
import { createPageFinder } from './find-pages.js';
import type { NotebookManager } from './notebook-types.js';
import { createPageOperations } from './page-operations.js';
import { createProfileNotebooks, type ProfileNotebooksOptions } from './profile-notebooks.js';
import { createPageSearch } from './search-pages.js';

export { PRETTY_INDEX_MAX_PAGES } from './notebook-index.js';
export { pickAllowedMeta } from './notebook-records.js';
export { SEARCH_DEFAULT_LIMIT, SEARCH_DEFAULT_TIME_BUDGET_MS } from './search-pages.js';

type NotebookManagerOptions = ProfileNotebooksOptions & {
  /** Makes the ids of new pages. */
  newId?: () => string;
};

/** The one object through which everything reads and writes notebook pages. */
export function createNotebookManager(options: NotebookManagerOptions): NotebookManager {
  // The optional chaining lets a missing registry end in this TypeError too.
  if (typeof options.runtimeProfileRegistry?.resolveSelection !== 'function') {
    throw new TypeError('runtimeProfileRegistry with resolveSelection() is required');
  }
  if (typeof options.getActiveDataRoot !== 'function') {
    throw new TypeError('getActiveDataRoot must be a function');
  }
  const { clock = systemClock, newId } = options;
  const notebooks = createProfileNotebooks(options);
  // These are spread into one object, so a method name used by two groups would silently keep the
  // later one.
  return {
    ...createPageOperations({ notebooks, clock, newId }),
    ...createDomainOperations({ notebooks, clock }),
    ...createPageSearch({ notebooks }),
    ...createPageFinder({ notebooks }),
    async writeIndexFiles() {
      // Folds run side by side. If one fails, the call rejects at once, while the others still run
      // on.
      await Promise.all(notebooks.all().map(({ index }) => index.fold()));
    },
  };
}
