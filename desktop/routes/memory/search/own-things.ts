import { isOutside } from '#store/privacy/audience.js';
import type { MemoryEntry } from '#store/records/memory-entry.js';
import { countHeld, type QueryWord } from '#store/words/query-words.js';
import { createAttachedTexts } from '../../../utils/knowledge/own-texts/attached-texts.js';
import { createTextShelf, joinTexts } from '../../../utils/knowledge/own-texts/text-shelf.js';
import { createWrittenTexts } from '../../../utils/knowledge/own-texts/written-texts.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';

type ThingsContext = Pick<
  MemoryRoutesContext,
  'getProfileDir' | 'ideaStore' | 'projectIndexUtils' | 'resolvedPaths' | 'todoStore'
>;

/**
 * Finds what the user has planned, written and read outside of memory, in the form of memories. Programs outside ask where it is
 * kept, and hear there only what they may.
 */
export function createThingsFinder(context: ThingsContext) {
  const { getProfileDir, ideaStore, projectIndexUtils, resolvedPaths, todoStore } = context;
  const { memoryPath, projectsPath } = resolvedPaths;
  const findWritten = createTextShelf(createWrittenTexts({ memoryPath, getProfileDir }));
  const findAttached =
    projectIndexUtils &&
    createTextShelf(createAttachedTexts({ projectIndexUtils, memoryPath, projectsPath }));

  async function findPlans(words: readonly QueryWord[], maxCount: number): Promise<MemoryEntry[]> {
    const todos = todoStore?.readTodos(todoStore.getProfileRoot(undefined, resolvedPaths)) ?? [];
    const ideas = ideaStore?.readIdeas(ideaStore.getProfileRoot(undefined, resolvedPaths)) ?? [];
    const plans = [
      ...todos.map(({ id, text, notes, createdAt }) => {
        return { id, type: 'todo', content: joinTexts(text, notes), timestamp: createdAt };
      }),
      ...ideas.map(({ id, summary, notes, createdAt }) => {
        return { id, type: 'idea', content: joinTexts(summary, notes), timestamp: createdAt };
      }),
    ];
    return plans.filter(({ content }) => countHeld(content, words) === words.length).slice(0, maxCount);
  }

  /** Each kind by itself, since one may fail. */
  return function findOwnThings(
    text: string,
    words: readonly QueryWord[],
    maxCount: number,
  ): Promise<MemoryEntry[]>[] {
    if (isOutside() || words.length === 0) return [];
    return [
      findPlans(words, maxCount),
      findWritten(text, maxCount),
      ...(findAttached ? [findAttached(text, maxCount)] : []),
    ];
  };
}
