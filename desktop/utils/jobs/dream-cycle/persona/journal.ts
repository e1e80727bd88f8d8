import { isJournalEntry, JOURNAL } from '#shared/notebook/journal.js';
import type { NotebookPageMeta } from '#shared/notebook/notebook.js';
import { runAs } from '#store/privacy/audience.js';
import type { NotebookManager } from '../../../knowledge/notebook/notebook-types.js';
import { toPlainLine } from '../../../knowledge/notebook/plain-line.js';

export type Journal = ReturnType<typeof openJournal>;

const REFLECTION_SOURCE = 'dream-cycle-reflection';

/** The domain of the notebook in which Lumora writes about her days. */
export function openJournal({
  notebookManager,
  activeProfileId,
}: {
  notebookManager: Pick<NotebookManager, 'createPage' | 'getPage' | 'listPages'>;
  activeProfileId: string;
}) {
  const listPages = async () =>
    (await notebookManager.listPages(activeProfileId, JOURNAL)).filter(isJournalEntry);

  return {
    listPages,

    /** Those from which others may learn of her. */
    listSharedPages: () => runAs('outside', listPages),

    /** On one line, without any markup. */
    async readText(pageId: string): Promise<string> {
      const page = await notebookManager.getPage(activeProfileId, pageId);
      return toPlainLine(page?.content ?? '');
    },

    addReflection: (title: string, content: string, origin: ReflectionOrigin) =>
      notebookManager.createPage(activeProfileId, JOURNAL, undefined, title, content, undefined, {
        ...origin,
        modelDisplayName: origin.model,
        source: REFLECTION_SOURCE,
        kind: 'reflection',
      }),
  };
}

type ReflectionOrigin = Required<
  Pick<NotebookPageMeta, 'model' | 'depth' | 'readPageIds' | 'madeFrom' | 'dissent'>
>;

/** Whether the entry is about earlier entries, rather than about a day. */
export function isReflection({ kind, source }: Pick<NotebookPageMeta, 'kind' | 'source'>): boolean {
  return kind === 'reflection' || source === REFLECTION_SOURCE;
}

/** Programs outside write into the journal too, and may have been told what to write. */
export function isByProgram(page: Pick<NotebookPageMeta, 'kind' | 'source'>): boolean {
  return Boolean(page.source) && !isReflection(page);
}

export function newestPagesFirst(pages: NotebookPageMeta[]): NotebookPageMeta[] {
  return pages.toSorted((a, b) => Number(a.createdAt < b.createdAt) - Number(a.createdAt > b.createdAt));
}

/** The model that Lumora was running on when she wrote the page. */
export function authorOf({ modelDisplayName, model }: NotebookPageMeta): string {
  return modelDisplayName || model || 'unknown model';
}
