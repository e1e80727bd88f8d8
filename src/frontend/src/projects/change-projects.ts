import type { NewProject, ProjectDeleted, ProjectEntry } from '../../../shared/projects.js';
import { invalidateGraphCache } from '../canvas/graph/graph-cache.js';
import { betweenSaves } from '../canvas/graph/graph-saves.js';
import { sendJson } from '../lib/api.js';
import { openView } from '../lib/navigation.js';
import { showToast } from '../lib/toast.js';
import { toastFailure } from '../lib/use-attempts.js';
import { fetchAndSetProjects, setIsLoading } from './current-project.js';
import { knownProjects } from './project-list.js';

/** Gives whether there is such a project now. Where there is none, a toast has said why. */
export async function createProject(name: string, categoryId?: string): Promise<boolean> {
  const projectName = name.trim();
  if (!projectName) {
    showToast('Project name cannot be empty.');
    return false;
  }
  setIsLoading(true);
  try {
    const body: NewProject = { projectName, ...(categoryId ? { categoryId } : {}) };
    const project = await sendJson<ProjectEntry>('POST', '/api/projects/create', body);
    showToast(`Project '${project.name}' created successfully!`);
    await fetchAndSetProjects(project.id);
    openView('flows');
    return true;
  } catch (error) {
    console.error('[App] Error creating new project:', error);
    toastFailure(error, 'Error creating project');
    return false;
  } finally {
    setIsLoading(false);
  }
}

export async function deleteProject(projectId: string | null): Promise<void> {
  if (!projectId) {
    showToast('No project selected.');
    return;
  }
  console.log(`[App] Attempting to delete project: ${projectId}`);
  try {
    await deleteWithGraph(projectId);
  } catch (error) {
    console.error(`[App] Error deleting project ${projectId}:`, error);
    toastFailure(error, 'Error deleting project');
    return;
  }
  showToast('Project deleted successfully.');
  await fetchAndSetProjects();
}

/** No copy and no save of the project's graph may outlive it, or it came back under a later project of the same name. */
export async function deleteWithGraph(
  projectId: string,
  graphId = knownProjects().find(({ id }) => id === projectId)?.primaryGraphId,
): Promise<ProjectDeleted> {
  const sendDeletion = () =>
    sendJson<ProjectDeleted>('DELETE', `/api/projects/${encodeURIComponent(projectId)}`);
  if (!graphId) return sendDeletion();
  return betweenSaves(graphId, async () => {
    const answer = await sendDeletion();
    invalidateGraphCache(graphId);
    return answer;
  });
}
