import { readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { toFileVersion } from '#base/files/file-version.js';
import { findStats } from '#base/files/find-stats.js';
import { getScriptPath } from '#base/processes/script-path.js';
import { openWorkerCalls } from '#base/processes/worker-calls.js';
import { createFactsReader, type RecordFacts } from '#store/words/text-part.js';
import { createNotebookFiles } from './notebook-files.js';
import type { NotebookPageMeta } from './notebook-types.js';
import { createPhraseMatch } from './phrase-match.js';
import { toPlainLine } from './plain-line.js';

type PageName = Pick<NotebookPageMeta, 'id' | 'title'>;
type PageReader = ReturnType<typeof openPageReader>;

const BATCH_SIZE = 5000;
/** One processor stays free for the requests. */
const MAX_READERS = Math.max(1, Math.min(4, availableParallelism() - 1));

/** What looks through the texts of thousands of pages. */
export const pageFunctions = {
  /** What a search asks of the pages, and the versions of the texts that it was read from. */
  readWords(profileDir: string, pages: readonly PageName[]): { facts: RecordFacts; versions: string[] } {
    // Before the texts: what is written meanwhile is read again.
    const versions = pageFunctions.listVersions(
      profileDir,
      pages.map(({ id }) => id),
    );
    const readText = openTexts(profileDir);
    const facts = createFactsReader();
    for (const [number, { id, title }] of pages.entries()) {
      const text = readText(id);
      // Another program holds it: the next search tries again.
      if (text === null && versions[number]) versions[number] = 'not read';
      facts.add({ type: 'notebook_page', content: `${title}\n${toPlainLine(text ?? '')}` });
    }
    return { facts: facts.finish(), versions };
  },

  /** A text that has changed has another version. None is read, so no path has to be proved, which would take longest. */
  listVersions(profileDir: string, ids: readonly string[]): string[] {
    const folder = join(profileDir, 'notebooks', 'content');
    return ids.map((id) => toFileVersion(findStats(join(folder, `${id}.html`))));
  },

  /** The ids of those that hold the phrase. */
  filterByPhrase(profileDir: string, pages: readonly PageName[], phrase: string): string[] {
    const readText = openTexts(profileDir);
    const match = createPhraseMatch(phrase);
    return pages.flatMap(({ id }) => (match.isInText(readText(id) ?? '') ? [id] : []));
  },
};

/** One after the other: with many small files, every wait for one takes longer than its reading. */
function openTexts(profileDir: string) {
  const { locateText } = createNotebookFiles(profileDir);
  return (id: string): string | null => {
    try {
      return readFileSync(locateText(id), 'utf8');
    } catch {
      // The page is still found by its title.
      return null;
    }
  };
}

/**
 * Has several threads go through the pages, which are taken in their order. Once `read` answers false, no further batch is
 * begun.
 */
export async function readInBatches(
  pages: readonly NotebookPageMeta[],
  read: (batch: NotebookPageMeta[], call: PageReader['call']) => Promise<boolean>,
): Promise<void> {
  let start = 0;
  const count = Math.min(MAX_READERS, Math.ceil(pages.length / BATCH_SIZE));
  await Promise.all(
    Array.from({ length: count }, async () => {
      const { call, close } = openPageReader();
      try {
        while (start < pages.length) {
          const batch = pages.slice(start, start + BATCH_SIZE);
          start += batch.length;
          if (!(await read(batch, call))) start = pages.length;
        }
      } finally {
        close();
      }
    }),
  );
}

/** All that a reader needs of a page. */
export function nameOf({ id, title }: PageName): PageName {
  return { id, title };
}

export function openPageReader() {
  const scriptPath = getScriptPath('page-worker.js', import.meta.dirname);
  return openWorkerCalls(scriptPath, () => pageFunctions);
}
