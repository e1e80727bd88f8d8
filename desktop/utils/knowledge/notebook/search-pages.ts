import type { NotebookPage } from '../../../../src/shared/notebook.js';
import { toLine } from '../../../../src/shared/to-line.js';
import { mapInGroups } from './map-in-groups.js';
import type { NotebookManager } from './notebook-types.js';
import type { ProfileNotebooks } from './profile-notebooks.js';
import { holdsPhrase } from './search-text.js';

export const SEARCH_DEFAULT_LIMIT = 200;
export const SEARCH_DEFAULT_TIME_BUDGET_MS = 8000;

/** Texts that are read at a time. Between them, other requests are served. */
const GROUP_SIZE = 25;

/** Finds pages by their titles, all of them, and then by their texts, as far as the time suffices. */
export function createPageSearch({ notebooks }: { notebooks: ProfileNotebooks }) {
  const searchPages: NotebookManager['searchPages'] = async (
    profileId,
    query,
    { titleOnly = false, limit = SEARCH_DEFAULT_LIMIT, timeBudgetMs = SEARCH_DEFAULT_TIME_BUDGET_MS } = {},
  ) => {
    const wanted = toLine(query).toLowerCase();
    const notebook = notebooks.find(profileId);
    if (!wanted || !notebook) return [];
    const { files, index } = notebook;
    const endMs = performance.now() + timeBudgetMs;
    const pages = [...(await index.read()).pages.values()];
    const titled = new Set(pages.filter(({ title }) => title.toLowerCase().includes(wanted)).slice(0, limit));

    const found: NotebookPage[] = await mapInGroups([...titled], GROUP_SIZE, async (page) => {
      return { ...page, content: await files.readText(page.id) };
    });
    if (titleOnly) return found;

    const others = pages.filter((page) => !titled.has(page));
    for (let start = 0; start < others.length; start += GROUP_SIZE) {
      if (found.length >= limit || performance.now() > endMs) break;
      const group = others.slice(start, start + GROUP_SIZE);
      // One page that cannot be read must not hide the others.
      const texts = await Promise.all(group.map(({ id }) => files.readText(id).catch(() => '')));
      for (const [place, content] of texts.entries()) {
        if (holdsPhrase(content, wanted)) found.push({ ...group[place]!, content });
      }
    }
    return found.slice(0, limit);
  };

  return { searchPages };
}
