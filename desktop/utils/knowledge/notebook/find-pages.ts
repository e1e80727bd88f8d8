import { createWorkSlices } from '../../../../src/backend/base/processes/work-slices.js';
import { isFormOf, type QueryWord, readQueryWords } from '../../../../src/backend/common/query-words.js';
import { foldText, WORD } from '../../../../src/backend/common/words/fold-letters.js';
import type { NotebookManager, NotebookPageMeta } from './notebook-types.js';
import type { ProfileNotebooks } from './profile-notebooks.js';
import { SEARCH_DEFAULT_TIME_BUDGET_MS } from './search-pages.js';
import { toSearchText } from './search-text.js';

/** Texts that are read at a time. */
const GROUP_SIZE = 25;
/** How much of a question a page must hold. */
const MIN_SHARE = 0.4;

type Candidate = { page: NotebookPageMeta; isPhrase: boolean; held: boolean[] };

/** Finds the pages that answer a question, which seldom hold it word for word. */
export function createPageFinder({ notebooks }: { notebooks: ProfileNotebooks }) {
  const findPages: NotebookManager['findPages'] = async (
    profileId,
    question,
    { domain, timeBudgetMs = SEARCH_DEFAULT_TIME_BUDGET_MS } = {},
  ) => {
    const phrase = foldText(question.trim());
    const notebook = notebooks.find(profileId);
    if (!phrase || !notebook) return [];
    const words = readQueryWords(question);
    const endMs = performance.now() + timeBudgetMs;
    const all = [...(await notebook.index.read()).pages.values()];
    const pages = domain ? all.filter(({ breadcrumb }) => breadcrumb.domain === domain) : all;

    const candidates: Candidate[] = [];
    const slices = createWorkSlices();
    for (let start = 0; start < pages.length; start += GROUP_SIZE) {
      const group = pages.slice(start, start + GROUP_SIZE);
      // Pages that there is no time to read are still found by their titles.
      const isLate = performance.now() > endMs;
      const texts = await Promise.all(
        group.map(({ id }) => (isLate ? '' : notebook.files.readText(id).catch(() => ''))),
      );
      for (const [place, page] of group.entries()) {
        if (slices.isOver()) await slices.next();
        const text = foldText(`${page.title}\n${toSearchText(texts[place]!)}`);
        candidates.push({ page, isPhrase: text.includes(phrase), held: findWords(text, words) });
      }
    }
    return rank(candidates);
  };

  return { findPages };
}

/** Which of the words the text holds. */
function findWords(text: string, words: QueryWord[]): boolean[] {
  let ownWords: string[] | undefined;
  return words.map((word) => {
    if (!text.includes(word.stem)) return false;
    ownWords ??= [...new Set(text.match(WORD))];
    return ownWords.some((own) => isFormOf(own, word));
  });
}

/** Pages with the whole question first. A word counts the more the fewer pages hold it, and not at all where none does. */
function rank(candidates: Candidate[]): NotebookPageMeta[] {
  const weights = (candidates[0]?.held ?? []).map((_, word) => {
    const count = candidates.filter(({ held }) => held[word]).length;
    return count > 0 ? Math.log(1 + candidates.length / count) : 0;
  });
  const total = weights.reduce((sum, weight) => sum + weight, 0);
  return candidates
    .map(({ page, isPhrase, held }) => {
      const weight = weights.reduce((sum, weight, word) => sum + (held[word] ? weight : 0), 0);
      return { page, score: (isPhrase ? 1 : 0) + (total > 0 ? weight / total : 0) };
    })
    .filter(({ score }) => score >= MIN_SHARE)
    .sort((a, b) => b.score - a.score)
    .map(({ page }) => page);
}
