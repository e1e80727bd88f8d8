import { sendJson } from '#lib/server/api.js';
import { attempt } from '#lib/server/use-attempts.js';
import { confirm } from '#lib/window/confirm.js';
import { countOf } from '#lib/words/count-of.js';
import type { ProjectCategory, ProjectChange, ProjectEntry } from '#shared/projects/projects.js';
import { deleteWithGraph, offerToForget } from '../change-projects.js';
import { fetchAndSetProjects, useCurrentProject } from '../current-project.js';
import { knownProjects } from '../project-list.js';
import { doInTurn } from '../project-work.js';
import { reloadProjects } from './use-categories.js';

/** Rejects with the reason, as when another project has the name already. */
export async function updateProject({ id }: ProjectEntry, change: ProjectChange): Promise<void> {
  await sendJson('PATCH', pathOf(id), change);
  await reloadProjects();
}

export function setFavorite({ id }: ProjectEntry, favorited: boolean): Promise<boolean> {
  return changeAll([id], (path) => sendJson('PATCH', `${path}/favorite`, { favorited }));
}

export function setArchived(ids: string[], archived: boolean): Promise<boolean> {
  return changeAll(ids, (path) => sendJson('PATCH', path, { archived } satisfies ProjectChange));
}

export function setPrivate({ id }: ProjectEntry, isPrivate: boolean): Promise<boolean> {
  return changeAll([id], (path) => sendJson('PATCH', path, { isPrivate } satisfies ProjectChange));
}

/** Puts the projects into the category, or takes them out of it. */
export function setCategory(ids: string[], categoryId: string, isMember: boolean): Promise<boolean> {
  const method = isMember ? 'POST' : 'DELETE';
  return changeAll(ids, (path) => sendJson(method, `${path}/categories/${encodeURIComponent(categoryId)}`));
}

export async function deleteProjects(projects: ProjectEntry[]): Promise<void> {
  const [first] = projects;
  const isOne = projects.length === 1;
  const isConfirmed = await confirm({
    title: isOne ? `Delete “${first!.name}”?` : `Delete ${countOf(projects.length, 'project')}?`,
    message: `${isOne ? 'Its canvas and files go with it' : 'Their canvases and files go with them'}. What was said stays in your memory until you delete that, too.`,
    confirmLabel: 'Delete',
    isDestructive: true,
  });
  if (!isConfirmed) return;
  const graphIds = new Map(projects.map(({ id, primaryGraphId }) => [id, primaryGraphId]));
  const deleted: Awaited<ReturnType<typeof deleteWithGraph>>[] = [];
  await changeAll(
    [...graphIds.keys()],
    async (_path, id) => deleted.push(await deleteWithGraph(id, graphIds.get(id))),
    isOne ? 'The project was not deleted' : 'Not all projects were deleted',
  );
  const { currentProjectId } = useCurrentProject.getState();
  // The canvas must not go on with what is gone.
  if (projects.some(({ id }) => id === currentProjectId)) await fetchAndSetProjects();
  await offerToForget(deleted);
}

export async function deleteCategory({ id, name }: ProjectCategory): Promise<boolean> {
  const isConfirmed = await confirm({
    title: `Delete the category “${name}”?`,
    message: 'Its shared notes go with it. The projects in it stay.',
    confirmLabel: 'Delete',
    isDestructive: true,
  });
  if (!isConfirmed) return false;
  return attempt('The category was not deleted', async () => {
    await sendJson('DELETE', `/api/projects/categories/${encodeURIComponent(id)}`);
    await reloadProjects();
  });
}

/**
 * One after another, as each of them changes the same list. What is done stays when one fails, or when the user stops it.
 * Answers whether none has failed.
 */
function changeAll(
  ids: string[],
  change: (path: string, id: string) => Promise<unknown>,
  failure = 'The change was not saved',
): Promise<boolean> {
  return attempt(failure, async () => {
    const names = new Map(knownProjects().map(({ id, name }) => [id, name]));
    const steps = ids.map((id) => ({ name: names.get(id) ?? '', run: () => change(pathOf(id), id) }));
    try {
      // A single one, such as a star that is set, need not wait for many others.
      if (steps.length === 1) await steps[0]!.run();
      else await doInTurn(steps);
    } finally {
      await reloadProjects();
    }
  });
}

function pathOf(projectId: string): string {
  return `/api/projects/${encodeURIComponent(projectId)}`;
}
