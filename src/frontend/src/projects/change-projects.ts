import { sendJson } from '#lib/server/api.js';
import { toastFailure } from '#lib/server/use-attempts.js';
import { confirm } from '#lib/window/confirm.js';
import { openView } from '#lib/window/navigation.js';
import { showToast } from '#lib/window/toast.js';
import type {
  NewProject,
  ProjectDeleted,
  ProjectEntry,
  ProjectForgotten,
  ProjectToForget,
} from '#shared/projects/projects.js';
import { invalidateGraphCache } from '../canvas/graph/graph-cache.js';
import { betweenSaves } from '../canvas/graph/graph-saves.js';
import { fetchAndSetProjects, setIsLoading } from './current-project.js';
import { knownProjects } from './project-list.js';

/** Gives whether there is such a project now. Where there is none, a toast has said why. */
export async function createProject(name: string, categoryId?: string): Promise<boolean> {
  const projectName = name.trim();
  if (!projectName) {
    showToast('Project name cannot be empty.', 3000, 'error');
    return false;
  }
  setIsLoading(true);
  try {
    const body: NewProject = { projectName, ...(categoryId ? { categoryId } : {}) };
    const project = await sendJson<ProjectEntry>('POST', '/api/projects/create', body);
    showToast(`Project '${project.name}' created successfully!`, 3000, 'success');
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
  let deleted: DeletedProject;
  try {
    deleted = await deleteWithGraph(projectId);
  } catch (error) {
    console.error(`[App] Error deleting project ${projectId}:`, error);
    toastFailure(error, 'Error deleting project');
    return;
  }
  showToast('Project deleted successfully.', 3000, 'success');
  await fetchAndSetProjects();
  await offerToForget([deleted]);
}

type DeletedProject = ProjectDeleted & ProjectToForget;

/** No copy and no save of the project's graph may outlive it, or it came back under a later project of the same name. */
export async function deleteWithGraph(
  projectId: string,
  graphId = knownProjects().find(({ id }) => id === projectId)?.primaryGraphId,
): Promise<DeletedProject> {
  const sendDeletion = async () => {
    const answer = await sendJson<ProjectDeleted>('DELETE', `/api/projects/${encodeURIComponent(projectId)}`);
    return { ...answer, graphId };
  };
  if (!graphId) return sendDeletion();
  return betweenSaves(graphId, async () => {
    const answer = await sendDeletion();
    invalidateGraphCache(graphId);
    return answer;
  });
}

/** What was said in a project outlasts it, and models go on being told of it, unless the user wants that gone as well. */
export async function offerToForget(projects: DeletedProject[]): Promise<void> {
  const remembered = projects.filter(({ memoryCount }) => memoryCount > 0);
  const [first] = remembered;
  if (!first) return;
  const total = remembered.reduce((sum, { memoryCount }) => sum + memoryCount, 0);
  const memories = total === 1 ? '1 memory' : `${total} memories`;
  const places = remembered.length === 1 ? `“${first.deletedProject.name}”` : `${remembered.length} projects`;
  const isForgotten = await confirm({
    title: 'Forget what was said there, too?',
    message: `Your memory still holds ${memories} from ${places}, and tells models of them where they fit. Deleting them cannot be undone. Keystones stay, and so does the rescue copy of the canvas on your disk, of which no model is told.`,
    confirmLabel: `Delete ${memories}`,
    cancelLabel: 'Keep them',
    isDestructive: true,
    async work() {
      for (const { deletedProject, graphId } of remembered) {
        const body: ProjectToForget = { graphId };
        const path = `/api/projects/${encodeURIComponent(deletedProject.id)}/forget`;
        await sendJson<ProjectForgotten>('POST', path, body);
      }
    },
  });
  if (isForgotten) showToast(`${memories} deleted.`);
}
