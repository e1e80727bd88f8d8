import { getJson, sendJson } from '#lib/server/api.js';
import { toastFailure } from '#lib/server/use-attempts.js';
import { confirm, type Question, useOpenQuestion } from '#lib/window/confirm.js';
import { openView } from '#lib/window/navigation.js';
import { showToast } from '#lib/window/toast.js';
import { countOf } from '#lib/words/count-of.js';
import type {
  LeftOfProject,
  MadeThere,
  MadeThereToDelete,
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
export async function offerToForget(projects: LeftOfProject[], { comesUnasked = false } = {}): Promise<void> {
  // Long after the deletion, each question recalls it first.
  const recall = comesUnasked ? `You have deleted ${namePlaces(projects)}. ` : '';
  await askAbout(projects, ({ message, ...question }) =>
    confirm({ ...question, message: recall + message, isDestructive: true, comesUnasked }),
  );
  // A question that came after it has closed this one without an answer.
  if (useOpenQuestion.getState().question) return;
  for (const { deletedProject } of projects) {
    // Without it, the next start asks again.
    await sendJson('POST', `/api/projects/${encodeURIComponent(deletedProject.id)}/keep`).catch(() => {});
  }
}

/** Asks again about what was deleted before the application ended without an answer. */
export async function askOpenQuestions(): Promise<void> {
  const projects = await getJson<LeftOfProject[]>('/api/projects/open-questions').catch(() => []);
  for (const project of projects) {
    // What the user is about to decide now comes before; the next start asks again.
    if (useOpenQuestion.getState().question) return;
    await offerToForget([project], { comesUnasked: true });
  }
}

type Ask = (question: Question & { message: string }) => Promise<boolean>;

async function askAbout(projects: LeftOfProject[], ask: Ask): Promise<void> {
  const left = projects.filter(({ memoryCount, hasRescueCopies }) => memoryCount > 0 || hasRescueCopies);
  if (left.some(({ memoryCount }) => memoryCount > 0)) {
    if (!(await askToForget(left, ask))) return;
  } else if (left.length > 0) await askToErase(left, ask);
  const things = projects.flatMap(({ madeThere }) => madeThere);
  if (things.length > 0) await askToDelete(things, namePlaces(projects), ask);
}

async function askToForget(remembered: LeftOfProject[], ask: Ask): Promise<boolean> {
  const total = remembered.reduce((sum, { memoryCount }) => sum + memoryCount, 0);
  const memories = countOf(total, 'memory', 'memories');
  const isForgotten = await ask({
    title: 'Forget what was said there, too?',
    message: `Your memory still holds ${memories} from ${namePlaces(remembered)}, and models are told of what was said there. What you have said to Lumora there goes as well, and so do the notes of agents and the rescue copies of canvas and files. This cannot be undone.`,
    confirmLabel: `Delete ${memories}`,
    cancelLabel: total === 1 ? 'Keep it' : 'Keep them',
    work: () => forget(remembered),
  });
  if (isForgotten) showToast(`${memories} deleted.`);
  return isForgotten;
}

/** Nothing was said there, but a picture or a note may be what the user wants gone. */
async function askToErase(projects: LeftOfProject[], ask: Ask): Promise<void> {
  const isErased = await ask({
    title: 'Erase the rescue copies of canvas and files, too?',
    message: `What was in ${namePlaces(projects)} still lies on this computer, in case you want it back. If you erase it, the notes of agents go as well. This cannot be undone.`,
    confirmLabel: 'Erase them',
    cancelLabel: 'Keep them',
    work: () => forget(projects),
  });
  if (isErased) showToast('The rescue copies are erased.');
}

async function forget(projects: LeftOfProject[]): Promise<void> {
  for (const { deletedProject, graphId } of projects) {
    const body: ProjectToForget = { graphId };
    const path = `/api/projects/${encodeURIComponent(deletedProject.id)}/forget`;
    await sendJson<ProjectForgotten>('POST', path, body);
  }
}

const KINDS: Record<MadeThere['kind'], string> = {
  keystone: 'Keystone',
  event: 'Event on your timeline',
  todo: 'To-do',
  idea: 'Idea',
  page: 'Page of your notebook',
  note: 'Note of an agent',
};

/** These are the user's own, so that each is named before it can go. */
async function askToDelete(things: MadeThere[], places: string, ask: Ask): Promise<void> {
  const list = things.map(({ kind, text }) => `• ${KINDS[kind]}: ${text}`).join('\n');
  const isOne = things.length === 1;
  const isDeleted = await ask({
    title: `Delete what came of ${places}, too?`,
    message: `Models are still told of ${isOne ? 'this' : 'these'}:\n\n${list}\n\nDeleting ${isOne ? 'it' : 'them'} cannot be undone.`,
    confirmLabel: isOne ? 'Delete it' : `Delete all ${things.length}`,
    cancelLabel: isOne ? 'Keep it' : 'Keep them',
    work: () => sendJson('POST', '/api/projects/made-there/delete', { things } satisfies MadeThereToDelete),
  });
  if (isDeleted) showToast(isOne ? 'Deleted.' : `All ${things.length} deleted.`);
}

function namePlaces(projects: LeftOfProject[]): string {
  return projects.length === 1 ? `“${projects[0]!.deletedProject.name}”` : `${projects.length} projects`;
}
