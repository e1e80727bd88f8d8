/*
 * Searches a notebook in two steps: all titles are compared first, and the texts follow only while
 * more pages are wanted. For the texts, the word index names candidates, which are then read here
 * or, if they are many, by worker threads, unless the index alone is certain. Pages found by title
 * stand before those found by text, and both groups are sorted by rank. The time budget can end
 * the work on the texts early, but only once something has been found.
 */
import { setTimeout as delay } from 'node:timers/promises';
import { mapInGroups } from '#base/files/map-in-groups.js';
import { createWorkSlices, filterInSlices } from '#base/processes/work-slices.js';
import { isJournalEntry } from '#shared/notebook/journal.js';
import type { FoundNotebookPages } from '#shared/notebook/notebook.js';
import type { NotebookManager, NotebookPageMeta, SearchOptions } from './notebook-types.js';
import { nameOf, readInBatches } from './page-reader.js';
import { createPhraseMatch } from './phrase-match.js';
import type { ProfileNotebooks } from './profile-notebooks.js';

export const SEARCH_DEFAULT_LIMIT = 200;
export const SEARCH_DEFAULT_TIME_BUDGET_MS = 8000;

/** Texts that are read at a time. Between them, other requests are served. */
const GROUP_SIZE = 25;
/** More are looked through by threads of their own. */
const MANY_PAGES = 1000;

/** Finds pages by their titles, all of them, and then by their texts. */
export function createPageSearch({ notebooks }: { notebooks: ProfileNotebooks }) {
  async function search(
    profileId: string,
    query: string,
    {
      titleOnly = false,
      withoutJournal = false,
      limit = SEARCH_DEFAULT_LIMIT,
      offset = 0,
      timeBudgetMs = SEARCH_DEFAULT_TIME_BUDGET_MS,
    }: SearchOptions,
    /** How many pages are to be found before it may end. */
    wanted: number,
  ): Promise<FoundNotebookPages> {
    const match = createPhraseMatch(query);
    const notebook = notebooks.find(profileId);
    if (match.isEmpty || !notebook) return { pages: [], total: 0 };
    const { files, index, words } = notebook;
    const endMs = performance.now() + timeBudgetMs;
    const isSearched = (page: NotebookPageMeta) => !withoutJournal || !isJournalEntry(page);
    const pages = [...(await index.read()).pages.values()].filter(isSearched);
    const titled = await filterInSlices(pages, ({ title }) => match.isInTitle(title), { pauseMs: 0 });
    const found = sortByRank(titled, ({ title }) => match.rankTitle(title));
    // Whoever has found nothing yet would take an early end for "there is none".
    const isLate = (count: number) => found.length + count > 0 && performance.now() > endMs;
    // With 200 wanted and 150 found by title, the texts have to bring 50 more. They are added at
    // the end, so they never stand before a title.
    if (!titleOnly && found.length < wanted) found.push(...(await findInTexts(wanted - found.length)));
    // Only the pages of the asked section get their content; `total` counts all that were found.
    return {
      pages: await mapInGroups(found.slice(offset, offset + limit), GROUP_SIZE, async (page) => {
        return { ...page, content: await readText(page) };
      }),
      total: found.length,
    };

    /** One page that cannot be read must not hide the others. */
    function readText({ id }: NotebookPageMeta): Promise<string> {
      return files.readText(id).catch(() => '');
    }

    async function findInTexts(maxCount: number): Promise<NotebookPageMeta[]> {
      const reading = words.readParts();
      // Without `ref`, this timer does not keep the process from ending.
      const end = delay(timeBudgetMs, null, { ref: false });
      // The timer gives null, so if it comes first, the titles alone are the answer. The reading
      // itself is not stopped by that. Without a title found, the search waits for it however long
      // it takes.
      const parts = await (found.length > 0 ? Promise.race([reading, end]) : reading);
      if (!parts) return [];
      const candidates = match.findCandidates(parts);
      // Otherwise a page with the phrase in both title and text would be found twice.
      for (const { id } of titled) candidates.delete(id);
      const others = sortByRank(
        pages.filter(({ id }) => candidates.has(id)),
        ({ id }) => candidates.get(id)!,
      );
      // No text has to be read here, and the list may be longer than `maxCount`.
      if (match.isCertain) return others;
      return others.length > MANY_PAGES ? findInThreads(others, maxCount) : findHere(others, maxCount);
    }

    async function findHere(others: NotebookPageMeta[], maxCount: number): Promise<NotebookPageMeta[]> {
      const holding: NotebookPageMeta[] = [];
      const slices = createWorkSlices();
      for (let start = 0; start < others.length; start += GROUP_SIZE) {
        // Looked at between groups only, so the last group can bring more than `maxCount`: with 1
        // wanted, up to 25 may be found.
        if (holding.length >= maxCount || isLate(holding.length)) break;
        const group = others.slice(start, start + GROUP_SIZE);
        const texts = await Promise.all(group.map(readText));
        for (const [place, text] of texts.entries()) {
          if (slices.isOver()) await slices.next();
          if (match.isInText(text)) holding.push(group[place]!);
        }
      }
      return holding;
    }

    async function findInThreads(others: NotebookPageMeta[], maxCount: number): Promise<NotebookPageMeta[]> {
      const ids = new Set<string>();
      await readInBatches(others, async (batch, call) => {
        // Sends the query and not `match`, which holds functions that cannot be passed to a
        // thread; each call makes its own match from it.
        const holding = await call('filterByPhrase', files.profileDir, batch.map(nameOf), query);
        for (const id of holding) ids.add(id);
        // False keeps further batches from starting, but those already under way still add their
        // ids.
        return ids.size < maxCount && !isLate(ids.size);
      });
      // The threads may finish in any order. Filtering the sorted list keeps the order by rank.
      return others.filter(({ id }) => ids.has(id));
    }
  }

  const searchPages: NotebookManager['searchPages'] = async (profileId, query, options = {}) => {
    const { limit = SEARCH_DEFAULT_LIMIT } = options;
    return (await search(profileId, query, options, limit)).pages;
  };

  // With no number that would be enough, only the time budget can end the search of the texts
  // early.
  const searchAllPages: NotebookManager['searchAllPages'] = (profileId, query, options) =>
    search(profileId, query, options, Number.POSITIVE_INFINITY);

  return { searchPages, searchAllPages };
}

/** Pages of the same rank stay in their order. */
function sortByRank(
  pages: NotebookPageMeta[],
  rankOf: (page: NotebookPageMeta) => number,
): NotebookPageMeta[] {
  // One list for each rank from 0 to 2; any other rank would fail at `push`.
  const ranks: NotebookPageMeta[][] = [[], [], []];
  for (const page of pages) ranks[rankOf(page)]!.push(page);
  return ranks.flat();
}
