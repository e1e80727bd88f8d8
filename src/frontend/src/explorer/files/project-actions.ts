/*
 * Carries out what the file rows offer on projects: converting a conversation, opening a graph and
 * deleting a project with its graph. Graph files are first traced to their project through a
 * freshly requested list. Opening reports its own failures, whereas converting and deleting reject
 * and leave the report to the caller. Deletion takes two calls, first the question and then the
 * work, so that the caller can mark only the work as running.
 */
import { failWith } from '#lib/server/explain-failure.js';
import { attempt } from '#lib/server/use-attempts.js';
import { confirm } from '#lib/window/confirm.js';
import { openView } from '#lib/window/navigation.js';
import { showToast } from '#lib/window/toast.js';
import type { SourceFile } from '#shared/memory/memory-sources.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { convertToProject } from '../../converters/conversions.js';
import { deleteWithGraph, offerToForget } from '../../projects/change-projects.js';
import { fetchAndSetProjects, useCurrentProject } from '../../projects/current-project.js';
import { loadProjects } from '../../projects/project-list.js';
import type { SourceRay } from '../sources/memory-source.js';

/** Makes a project of an imported conversation and opens it on the canvas. Rejects with what went wrong. */
export async function convertFileToProject(
  filename: string,
  { source, subfolder }: SourceRay,
): Promise<void> {
  try {
    const { projectId } = await convertToProject({ source, subfolder, filename });
    await openProject(projectId);
  } catch (error) {
    // Logged here and thrown on, because the caller still has to tell the user.
    console.error('[3D Context Explorer] Error converting file:', error);
    throw error;
  }
}

/** Opens the project that a graph file belongs to. */
export async function openGraphFile(file: SourceFile): Promise<void> {
  await attempt('The project could not be opened', async () => {
    const project = await findProjectOf(file);
    if (project) await openProject(project.id);
    else showToast('This graph belongs to no project any more.', 5000);
  });
}

/** Gives the project that a graph file belongs to, once the user has agreed that it goes; else null. */
export async function askToDeleteProjectOf(file: SourceFile): Promise<ProjectEntry | null> {
  const project = await findProjectOf(file);
  // The caller stops silently on null, so a missing project has to be reported here. A refusal
  // gives null as well but needs no message.
  if (!project) {
    showToast('Unable to find the associated project for deletion.', 5000, 'error');
    return null;
  }
  const isConfirmed = await confirm({
    title: 'Delete this project?',
    message: `Are you sure you want to delete project: '${project.name || project.id}'? This will delete its graph and workspace data.`,
    confirmLabel: 'Delete',
    isDestructive: true,
  });
  return isConfirmed ? project : null;
}

/**
 * Asks nothing itself, so askToDeleteProjectOf must have been answered with yes before.
 */
export async function deleteProject({ id, name }: ProjectEntry): Promise<void> {
  const answer = await deleteWithGraph(id);
  showToast(answer.message || `Project ${name || id} deleted successfully.`);
  // The canvas must not go on with what is gone.
  if (useCurrentProject.getState().currentProjectId === id) await fetchAndSetProjects();
  else await loadProjects().catch(() => []);
  // Not awaited, so the caller can reload its list without waiting for this to end.
  void offerToForget([answer]);
}

async function findProjectOf({ name }: SourceFile): Promise<ProjectEntry | undefined> {
  // Both "g1.json" and "g1.jsonl" become "g1". The full name is compared as well, for an id that
  // includes the ending.
  const graphId = name.replace(/\.jsonl?$/, '');
  // A failed request must reject here. Taken as an empty list, it would look as if the graph had
  // no project.
  const projects = await loadProjects().catch(failWith('Failed to fetch projects'));
  return projects.find(({ primaryGraphId }) => primaryGraphId === graphId || primaryGraphId === name);
}

async function openProject(projectId: string): Promise<void> {
  console.log('[App] ContextExplorer requested navigation to project:', projectId);
  // The project is made current before the view changes, and a failure here leaves the user where
  // they are.
  await fetchAndSetProjects(projectId);
  openView('flows');
}
