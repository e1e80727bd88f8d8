/*
 * Finds what came of the talk in a deleted project, such as keystones, to-dos or notebook pages,
 * and deletes what the user picks of it. Finding has two stages: opening reads all stores once,
 * and the function it returns then filters these lists for one project after another. Each find
 * carries a kind and an id, and the deletion route takes the same pairs back, so both halves must
 * agree on the kinds and on how ids are built. What is stored after the opening is not seen by the
 * finder.
 */
import { Router } from 'express';
import { shortenPath } from '#base/paths/short-path.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import type { MadeThere, ProjectEntry } from '#shared/projects/projects.js';
import { listOf, recordOf } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { createOriginFilter } from '../../memory/forget.js';
import { createScratchpads } from '../../utils/agents/scratchpad/scratchpads.js';
import { listFolders } from '../../utils/agents/session-brief/code-folder.js';
import { loadProjectFinder } from '../../utils/agents/session-brief/find-project.js';
import { removeFromApproved, removeFromPending } from '../../utils/knowledge/keystones/change-keystones.js';
import { readIndex, updateIndex } from '../../utils/knowledge/keystones/keystone-index.js';
import { isTimelineEvent } from '../../utils/knowledge/timeline/event-memory.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

type Services = Pick<
  ProjectRoutesContext,
  | 'activeProfileId'
  | 'clock'
  | 'getKeystoneBaseDir'
  | 'ideaStore'
  | 'memoryManager'
  | 'notebookManager'
  | 'projectIndexUtils'
  | 'recordChange'
  | 'resolvedPaths'
  | 'todoStore'
>;

/**
 * The result is grouped by kind and is empty if nothing came of the project.
 */
export type FindMadeThere = (project: ProjectEntry, memories: readonly StoredEntry[]) => Promise<MadeThere[]>;

/**
 * Finds what the user has made, or approved, of what was said in a project. `memories` are those that are left of it. All that
 * may come of projects is read once, as thousands of them can be deleted together.
 */
export async function openMadeThere(services: Services): Promise<FindMadeThere> {
  const { activeProfileId, getKeystoneBaseDir, ideaStore, memoryManager, notebookManager } = services;
  const { projectIndexUtils, resolvedPaths, todoStore } = services;
  const { approved = [], pending = [] } = await readIndex(getKeystoneBaseDir());
  // Goes through all memories in slices, as there can be very many and one long pass would hold up
  // other requests.
  const events = await filterInSlices(await memoryManager.getMemories(), isTimelineEvent, { pauseMs: 0 });
  const todos = todoStore.readTodos(todoStore.getProfileRoot(undefined, resolvedPaths));
  const ideas = ideaStore.readIdeas(ideaStore.getProfileRoot(undefined, resolvedPaths));
  // `find` tells whether a name still leads to a project. Pages and notes whose place it finds are
  // left out below, even if the name also fits the deleted one.
  const { find, isFolder, isSame } = await loadProjectFinder(projectIndexUtils);
  const pages = await notebookManager.listPages(activeProfileId);
  const notes = await createScratchpads(services).listOfRepositories();

  return async function findMadeThere(project, memories) {
    const { primaryGraphId } = project;
    const isFromThere = createOriginFilter(project);
    // Things that came of no conversation have null here and must not match a project.
    const isOfCanvas = (conversationId: string | null) =>
      conversationId !== null && conversationId === primaryGraphId;
    // The keys of this result, not `memories` itself, decide which ideas belong to the project.
    // With no memories left, ideas can still match by their conversation.
    const exchanges = await memoryManager.completeExchanges(memories.map(({ id }) => id));
    // The type admits null so that an idea without a source memory can be looked up: null is not
    // in the set, so it does not match.
    const memoryIds = new Set<string | null>(exchanges.keys());
    // Agents may have named the project by the folder of its code, and others may be called so, too.
    const isCalledSo = (place: string) => !find(place) && isSame(place, project.id);
    // Keystones count whether approved or still pending. A note has no id of its own, so one is
    // joined from its project and key: key `plan` in project `p1` becomes `p1/plan`, which the
    // deletion takes apart again.
    return [
      ...[...approved, ...pending]
        .filter(isFromThere)
        .map(({ id, content }) => ({ kind: 'keystone' as const, id, text: content })),
      ...events.filter(isFromThere).map(({ id, content }) => ({ kind: 'event' as const, id, text: content })),
      ...todos
        .filter((todo) => isOfCanvas(todo.conversationId))
        .map(({ id, text }) => ({ kind: 'todo' as const, id, text })),
      ...ideas
        .filter((idea) => isOfCanvas(idea.sourceConversationId) || memoryIds.has(idea.sourceMemoryId))
        .map(({ id, summary }) => ({ kind: 'idea' as const, id, text: summary })),
      ...pages
        // Decisions above all.
        .filter((page) => listFolders(page).some(isCalledSo))
        .map(({ id, title, projectId = '' }) => ({
          kind: 'page' as const,
          id,
          text: isFolder(projectId) ? `${title}, from ${shortenPath(projectId)}` : title,
        })),
      ...notes
        .filter(({ project: { name } }) => isCalledSo(name))
        .map(({ key, project: { id, name } }) => ({
          kind: 'note' as const,
          id: `${id}/${key}`,
          text: `${key}, from ${name}`,
        })),
    ];
  };
}

export function createMadeThereRoute(services: Services) {
  const { activeProfileId, getKeystoneBaseDir, ideaStore, memoryManager, notebookManager } = services;
  const { recordChange, resolvedPaths, todoStore } = services;
  const scratchpads = createScratchpads(services);
  const router = Router();

  /** What is gone already is no failure. */
  router.post('/projects/made-there/delete', async ({ body }, res) => {
    const things = listOf(recordOf(body).things).map(recordOf);
    // The body is unchecked, so ids are turned into text and doubles fall together in the set. A
    // kind that is not asked for below has no effect.
    const idsOf = (kind: MadeThere['kind']) =>
      new Set(things.filter((thing) => thing.kind === kind).map(({ id }) => String(id)));

    const keystones = idsOf('keystone');
    // As with the other kinds, nothing is written to the log of changes if none was picked.
    if (keystones.size > 0) {
      await updateIndex(getKeystoneBaseDir(), (index) => {
        // A keystone is in one list or the other, and the answer does not say which. Pending is
        // searched if approved did not have it.
        for (const id of keystones) if (!removeFromApproved(index, { id })) removeFromPending(index, { id });
      });
      recordChange('keystones', 'Deleted keystones of a deleted project');
    }
    const events = idsOf('event');
    if (events.size > 0) {
      await memoryManager.forgetEntries([...events]);
      recordChange('timeline', 'Deleted events of a deleted project');
    }
    const todoRoot = todoStore.getProfileRoot(undefined, resolvedPaths);
    const todos = idsOf('todo');
    // Walks through the stored to-dos and not the ids sent, so one that is gone already is passed
    // over without a call. The ideas below go the same way.
    for (const { id } of todoStore.readTodos(todoRoot)) {
      if (todos.has(id)) await todoStore.deleteTodo(todoRoot, id);
    }
    // Goes by what was asked for, so a change is recorded even if all of them were gone before.
    if (todos.size > 0) recordChange('todos', 'Deleted to-dos of a deleted project');
    const ideaRoot = ideaStore.getProfileRoot(undefined, resolvedPaths);
    const ideas = idsOf('idea');
    for (const { id } of ideaStore.readIdeas(ideaRoot)) {
      if (ideas.has(id)) await ideaStore.deleteIdea(ideaRoot, id);
    }
    if (ideas.size > 0) recordChange('ideas', 'Deleted ideas of a deleted project');
    const pages = idsOf('page');
    for (const id of pages) await notebookManager.deletePage(activeProfileId, id);
    if (pages.size > 0) recordChange('notebook', 'Deleted pages of a deleted project');
    const notes = idsOf('note');
    for (const id of notes) {
      // Undoes the joining in the finder: `p1/plan` opens the scratchpad `p1` and removes `plan`.
      const [folder, key = ''] = id.split('/');
      await (await scratchpads.open({ folder })).remove(key);
    }
    if (notes.size > 0) recordChange('scratchpad', 'Deleted notes on a deleted project');
    res.json({ success: true });
  });

  return router;
}
