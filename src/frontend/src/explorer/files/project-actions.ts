import type { ConversionResult } from '../../../../shared/converter.js';
import type { SourceFile } from '../../../../shared/memory-sources.js';
import type { ProjectEntry } from '../../../../shared/projects.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { invalidateGraphCache } from '../../canvas/graph/graph-cache.js';
import { sendJson } from '../../lib/api.js';
import { confirm } from '../../lib/confirm.js';
import { openView } from '../../lib/navigation.js';
import { showToast } from '../../lib/toast.js';
import { deleteWithGraph } from '../../projects/change-projects.js';
import { fetchAndSetProjects, useCurrentProject } from '../../projects/current-project.js';
import { loadProjects } from '../../projects/project-list.js';
import type { SourceRay } from '../sources/memory-source.js';

/** Makes a project of an imported conversation and opens it on the canvas. */
export async function convertFileToProject({ name }: SourceFile, ray: SourceRay): Promise<void> {
  try {
    const { projectId, graphId } = await sendJson<ConversionResult>('POST', '/api/convert-file', {
      ...ray,
      filename: name,
    });
    // The canvas may still hold a graph that had the same name.
    if (graphId) invalidateGraphCache(graphId);
    await openProject(projectId);
  } catch (error) {
    console.error('[3D Context Explorer] Error converting file:', error);
    showToast(`The conversation could not be converted: ${errorMessage(error)}`, 5000, 'error');
  }
}

/** Opens the project that a graph file belongs to. */
export async function openGraphFile(file: SourceFile): Promise<void> {
  try {
    const project = await findProjectOf(file);
    if (project) await openProject(project.id);
    else showToast('This graph belongs to no project any more.', 5000);
  } catch (error) {
    showToast(errorMessage(error), 5000, 'error');
  }
}

/** Asks first. `whileDeleting` is given the deletion once the user has agreed. */
export async function deleteProjectOfGraphFile(
  file: SourceFile,
  whileDeleting: (deletion: Promise<void>) => Promise<void>,
): Promise<void> {
  try {
    const project = await findProjectOf(file);
    if (!project) {
      showToast('Unable to find the associated project for deletion.', 5000, 'error');
      return;
    }
    const name = project.name || project.id;
    const isConfirmed = await confirm({
      title: 'Delete this project?',
      message: `Are you sure you want to delete project: '${name}'? This will delete its graph and workspace data.`,
      confirmLabel: 'Delete',
      isDestructive: true,
    });
    if (isConfirmed) await whileDeleting(deleteProject(project.id, name));
  } catch (error) {
    showToast(`Error deleting project: ${errorMessage(error)}`, 5000, 'error');
  }
}

async function deleteProject(projectId: string, name: string): Promise<void> {
  const answer = await deleteWithGraph(projectId);
  showToast(answer?.message || `Project ${name} deleted successfully.`);
  // The canvas must not go on with what is gone.
  if (useCurrentProject.getState().currentProjectId === projectId) await fetchAndSetProjects();
  else await loadProjects().catch(() => []);
}

async function findProjectOf({ name }: SourceFile): Promise<ProjectEntry | undefined> {
  const graphId = name.replace(/\.jsonl?$/, '');
  const projects = await loadProjects().catch((error) => {
    throw new Error(`Failed to fetch projects: ${errorMessage(error)}`);
  });
  return projects.find(({ primaryGraphId }) => primaryGraphId === graphId || primaryGraphId === name);
}

async function openProject(projectId: string): Promise<void> {
  console.log('[App] ContextExplorer requested navigation to project:', projectId);
  await fetchAndSetProjects(projectId);
  openView('flows');
}
