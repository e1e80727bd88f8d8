import { cutText } from '#shared/texts/cut-text.js';
import { listMarks } from '#store/privacy/marked-record.js';
import type { NotebookManager } from './notebook-types.js';
import { toToldLine } from './plain-line.js';

const MAX_CONTENT_LENGTH = 1000;

/** Lets the memory store show notebook pages among its search results, where they are known by id only. */
export function createNotebookResolver({
  notebookManager,
  activeProfileId,
}: {
  notebookManager: Pick<NotebookManager, 'getPage'>;
  activeProfileId: string;
}) {
  return async function resolveNotebookPage(pageId: string) {
    try {
      const page = await notebookManager.getPage(activeProfileId || 'default', pageId);
      if (!page) return null;
      const text = toToldLine(page.content);
      return {
        id: `nb_${pageId}`,
        type: 'notebook_page',
        content: `[Notebook: ${page.title || 'Untitled'}] ${cutText(text, MAX_CONTENT_LENGTH)}`,
        timestamp: page.updatedAt || page.createdAt,
        tags: ['notebook', `domain:${page.breadcrumb?.domain || 'unknown'}`],
        // An answer that repeats it is as private.
        data: { madeFrom: listMarks([page]) },
      };
    } catch {
      // A page that cannot be read is left out of the results.
      return null;
    }
  };
}
