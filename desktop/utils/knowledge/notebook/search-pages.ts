import { setTimeout as delay } from 'node:timers/promises';
import { createWorkSlices, filterInSlices } from '#base/processes/work-slices.js';
import { isJournalEntry } from '#shared/memory/journal.js';
import type { NotebookPage } from '#shared/notebook/notebook.js';
import { mapInGroups } from './map-in-groups.js';
import type { NotebookManager, NotebookPageMeta } from './notebook-types.js';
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
  const searchPages: NotebookManager['searchPages'] = async (
    profileId,
    query,
    {
      titleOnly = false,
      withoutJournal = false,
      limit = SEARCH_DEFAULT_LIMIT,
      timeBudgetMs = SEARCH_DEFAULT_TIME_BUDGET_MS,
    } = {},
  ) => {
    const match = createPhraseMatch(query);
    const notebook = notebooks.find(profileId);
    if (match.isEmpty || !notebook) return [];
    const { files, index, words } = notebook;
    const endMs = performance.now() + timeBudgetMs;
    const isSearched = (page: NotebookPageMeta) => !withoutJournal || !isJournalEntry(page);
    const pages = [...(await index.read()).pages.values()].filter(isSearched);
    const titled = await filterInSlices(pages, ({ title }) => match.isInTitle(title), { pauseMs: 0 });
    const best = sortByRank(titled, ({ title }) => match.rankTitle(title)).slice(0, limit);
    const found: NotebookPage[] = await mapInGroups(best, GROUP_SIZE, async (page) => {
      return { ...page, content: await files.readText(page.id) };
    });
    if (titleOnly || found.length >= limit) return found;

    // Whoever has found nothing yet would take an early end for "there is none".
    const isLate = () => found.length > 0 && performance.now() > endMs;
    const reading = words.readParts();
    const end = delay(timeBudgetMs, null, { ref: false });
    const parts = await (found.length > 0 ? Promise.race([reading, end]) : reading);
    if (!parts) return found;
    const candidates = match.findCandidates(parts);
    for (const { id } of titled) candidates.delete(id);
    let others = sortByRank(
      pages.filter(({ id }) => candidates.has(id)),
      ({ id }) => candidates.get(id)!,
    );
    if (others.length > MANY_PAGES) others = await findHolding(others, limit - found.length);
    const slices = createWorkSlices();
    for (let start = 0; start < others.length && found.length < limit && !isLate(); start += GROUP_SIZE) {
      const group = others.slice(start, start + GROUP_SIZE);
      // One page that cannot be read must not hide the others.
      const texts = await Promise.all(group.map(({ id }) => files.readText(id).catch(() => '')));
      for (const [place, content] of texts.entries()) {
        if (slices.isOver()) await slices.next();
        if (match.isInText(content)) found.push({ ...group[place]!, content });
      }
    }
    return found.slice(0, limit);

    /** The first ones with the phrase, of pages that all hold its words. */
    async function findHolding(pages: NotebookPageMeta[], maxCount: number): Promise<NotebookPageMeta[]> {
      const ids = new Set<string>();
      await readInBatches(pages, async (batch, call) => {
        const holding = await call('filterByPhrase', files.profileDir, batch.map(nameOf), query);
        for (const id of holding) ids.add(id);
        return ids.size < maxCount && !isLate();
      });
      return pages.filter(({ id }) => ids.has(id));
    }
  };

  return { searchPages };
}

/** Pages of the same rank stay in their order. */
function sortByRank(
  pages: NotebookPageMeta[],
  rankOf: (page: NotebookPageMeta) => number,
): NotebookPageMeta[] {
  const ranks: NotebookPageMeta[][] = [[], [], []];
  for (const page of pages) ranks[rankOf(page)]!.push(page);
  return ranks.flat();
}
