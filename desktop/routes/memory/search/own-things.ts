import { isOutside } from '#store/privacy/audience.js';
import type { MemoryEntry } from '#store/records/memory-entry.js';
import { countHeld, type QueryWord } from '#store/words/query-words.js';
import { listNamedNodes, type ProjectNode } from '../../../utils/canvas/projects/named-nodes.js';
import { createAttachedTexts } from '../../../utils/knowledge/own-texts/attached-texts.js';
import { createTextShelf, joinTexts } from '../../../utils/knowledge/own-texts/text-shelf.js';
import { createWrittenTexts } from '../../../utils/knowledge/own-texts/written-texts.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';

type ThingsContext = Pick<
  MemoryRoutesContext,
  'getProfileDir' | 'ideaStore' | 'projectIndexUtils' | 'resolvedPaths' | 'todoStore'
>;

type IsMeant = (said: string) => boolean;

/**
 * Finds what the user has written, read and named outside of memory, in the form of memories. Programs outside ask where it is
 * kept, and hear there only what they may.
 */
export function createThingsFinder(context: ThingsContext) {
  const { getProfileDir, ideaStore, projectIndexUtils, resolvedPaths, todoStore } = context;
  const { memoryPath, projectsPath } = resolvedPaths;
  const findWritten = createTextShelf(createWrittenTexts({ memoryPath, getProfileDir }));
  const projects = projectIndexUtils && { projectIndexUtils, memoryPath };
  const findAttached = projects && createTextShelf(createAttachedTexts({ ...projects, projectsPath }));

  async function findPlans(isMeant: IsMeant): Promise<MemoryEntry[]> {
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
    return plans.filter(({ content }) => isMeant(content));
  }

  /** What was said in them is found among the memories. */
  async function findNamedChats(isMeant: IsMeant): Promise<MemoryEntry[]> {
    const nodes = projects ? await listNamedNodes(projects) : [];
    return nodes.filter(({ name, filePath }) => !filePath && isMeant(name)).map(toChat);
  }

  /** Each kind by itself, since one may fail. */
  return function findOwnThings(
    text: string,
    words: readonly QueryWord[],
    maxCount: number,
  ): Promise<MemoryEntry[]>[] {
    if (isOutside() || words.length === 0) return [];
    const isMeant: IsMeant = (said) => countHeld(said, words) === words.length;
    return [
      findPlans(isMeant),
      findNamedChats(isMeant),
      findWritten(text, maxCount),
      ...(findAttached ? [findAttached(text, maxCount)] : []),
    ];
  };
}

function toChat({ nodeId, graphId, project, name, opening }: ProjectNode): MemoryEntry {
  return {
    id: `canvas_${graphId}_${nodeId}`,
    type: 'canvas_chat',
    content: joinTexts(name, opening),
    tags: ['source:kestrelbay', `project:${project.id}`],
    data: { title: name, nodeId },
  };
}
