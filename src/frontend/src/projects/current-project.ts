import { create } from 'zustand';
import { ApiError, sendJson } from '#lib/server/api.js';
import { explainFailure, REASON_ALONE } from '#lib/server/explain-failure.js';
import { toastFailure } from '#lib/server/use-attempts.js';
import { openView, useNavigation } from '#lib/window/navigation.js';
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import { showToast } from '#lib/window/toast.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { findLastUsed } from './last-used.js';
import { noteOpened } from './note-use.js';
import { knownProjects, loadAllProjects, withoutArchived } from './project-list.js';

type CurrentProject = {
  currentProjectId: string | null;
  /** The graph that the Flows screen shows; usually the project's own. */
  currentGraphId: string | null;
  /** While a project opens, the opening screen covers the window. */
  isLoading: boolean;
  /** Whether the projects are known, or known to be out of reach. */
  isReady: boolean;
  loadError: string | null;
};

export const useCurrentProject = create<CurrentProject>(() => ({
  currentProjectId: null,
  currentGraphId: null,
  isLoading: true,
  isReady: false,
  loadError: null,
}));

export function setIsLoading(isLoading: boolean): void {
  useCurrentProject.setState({ isLoading });
}

/** Reloads the list and shows the preferred project, else the last selected, else the last used one. */
export async function fetchAndSetProjects(preferredId?: string): Promise<void> {
  setIsLoading(true);
  try {
    const list = await loadAllProjects();
    useCurrentProject.setState({ isReady: true, loadError: null });
    const wantedId = preferredId ?? readStored(STORAGE_KEYS.lastProjectId);
    let project = list.find(({ id }) => id === wantedId);
    if (!project) {
      project = findLastUsed(withoutArchived(list));
      console.log('[App] Using most-recently-opened project as default:', project?.id);
    }
    show(project);
    if (project) await prepare(project.id);
    if (project && project.id === preferredId) noteOpened(project.id);
  } catch (error) {
    console.error('[App] Error in fetchAndSetProjects:', error);
    toastFailure(error, 'Error loading project list');
    useCurrentProject.setState({ isReady: true, loadError: explainFailure(error, REASON_ALONE) });
    show(undefined);
  }
  setIsLoading(false);
}

/** Opens the project. The screen stays as it is. */
export async function selectProject(projectId: string): Promise<void> {
  const project = findKnown(projectId);
  if (!project) {
    showToast('Loading imported project…', 2500);
    await fetchAndSetProjects(projectId);
    return;
  }
  setIsLoading(true);
  show(project);
  await prepare(projectId);
  noteOpened(projectId);
  setIsLoading(false);
}

/**
 * Shows a project's graph at once, without the opening screen, and begins at the first of the nodes that is there. Nothing
 * happens where there is no such project.
 */
export async function openProjectGraph(
  projectId: string,
  graphId?: string,
  nodeIds: readonly string[] = [],
): Promise<void> {
  const project =
    findKnown(projectId) ?? (await loadAllProjects().catch(() => [])).find(({ id }) => id === projectId);
  if (!project) return;
  show(project, graphId || undefined);
  useNavigation.setState({ initialNodeIds: nodeIds.length > 0 ? nodeIds : null });
  openView('flows');
}

function findKnown(projectId: string): ProjectEntry | undefined {
  return knownProjects().find(({ id }) => id === projectId);
}

function show(project: ProjectEntry | undefined, graphId = project?.primaryGraphId): void {
  if (project) console.log('[App] Setting active project:', project.id);
  else console.log('[App] No active project found, clearing state');
  useCurrentProject.setState({ currentProjectId: project?.id ?? null, currentGraphId: graphId ?? null });
  if (!project) return;
  useCurrentProject.setState({ loadError: null });
  store(STORAGE_KEYS.lastProjectId, project.id);
}

/** Makes sure that the project's folder exists. Without it the project opens all the same. */
async function prepare(projectId: string): Promise<void> {
  console.log(`[App] Ensuring project workspace exists for project: ${projectId}`);
  try {
    const result = await sendJson('POST', '/api/project-workspace/ensure', { projectId });
    console.log('[App] Project workspace ensure result:', result);
  } catch (error) {
    const isRefused = error instanceof ApiError;
    console.error(
      isRefused ? 'Error ensuring project workspace:' : 'Failed to call /api/project-workspace/ensure:',
      error,
    );
  }
}
