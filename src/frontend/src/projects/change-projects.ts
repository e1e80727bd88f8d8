import { getJson, sendJson } from '#lib/server/api.js';
import { attempt, toastFailure } from '#lib/server/use-attempts.js';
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
  ProjectsToKeep,
  ProjectToForget,
} from '#shared/projects/projects.js';
import { invalidateGraphCache } from '../canvas/graph/graph-cache.js';
import { betweenSaves } from '../canvas/graph/graph-saves.js';
import { fetchAndSetProjects, setIsLoading } from './current-project.js';
import { knownProjects } from './project-list.js';
import { doInTurn } from './project-work.js';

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
  const isSettled = await askAbout(projects, ({ message, ...question }) =>
    confirm({ ...question, message: recall + message, isDestructive: true, comesUnasked }),
  );
  // A question that came after it has closed this one without an answer.
  if (!isSettled || useOpenQuestion.getState().question) return;
  const kept: ProjectsToKeep = { projectIds: projects.map(({ deletedProject }) => deletedProject.id) };
  // Without it, the next start asks again.
  await sendJson('POST', '/api/projects/keep', kept).catch(() => {});
}

/** Asks again about what was deleted before the application ended without an answer. */
export async function askOpenQuestions(): Promise<void> {
  const projects = await getJson<LeftOfProject[]>('/api/projects/open-questions').catch(() => []);
  const isUsed = ({ memoryCount, madeThere }: LeftOfProject) => memoryCount > 0 || madeThere.length > 0;
  const unused = projects.filter((project) => !isUsed(project));
  // Of canvases on which nobody has said anything there may be thousands, such as those made of imported chats.
  for (const asked of [...projects.filter(isUsed).map((project) => [project]), unused]) {
    // What the user is about to decide now comes before; the next start asks again.
    if (useOpenQuestion.getState().question) return;
    if (asked.length > 0) await offerToForget(asked, { comesUnasked: true });
  }
}

type Ask = (question: Question & { message: string }) => Promise<boolean>;

/** Answers whether all was done that the user has agreed to. */
async function askAbout(projects: LeftOfProject[], ask: Ask): Promise<boolean> {
  const left = projects.filter(({ memoryCount, hasRescueCopies }) => memoryCount > 0 || hasRescueCopies);
  const isRemembered = left.some(({ memoryCount }) => memoryCount > 0);
  if (left.length > 0) {
    const outcome = await (isRemembered ? askToForget : askToErase)(left, ask);
    if (outcome === 'unfinished') return false;
    if (outcome === 'kept' && isRemembered) return true;
  }
  const things = projects.flatMap(({ madeThere }) => madeThere);
  if (things.length > 0) await askToDelete(things, namePlaces(projects), ask);
  return true;
}

type Outcome = 'done' | 'kept' | 'unfinished';

function askToForget(remembered: LeftOfProject[], ask: Ask): Promise<Outcome> {
  const total = remembered.reduce((sum, { memoryCount }) => sum + memoryCount, 0);
  const memories = countOf(total, 'memory', 'memories');
  const question = {
    title: 'Forget what was said there, too?',
    message: `Your memory still holds ${memories} from ${namePlaces(remembered)}, and models are told of what was said there. What you have said to Lumora there goes as well, and so do the notes of agents and the rescue copies of canvas and files. This cannot be undone.`,
    confirmLabel: `Delete ${memories}`,
    cancelLabel: total === 1 ? 'Keep it' : 'Keep them',
  };
  return forgetOnceAgreed(remembered, (work) => ask({ ...question, work }), `${memories} deleted.`);
}

/** Nothing was said there, but a picture or a note may be what the user wants gone. */
function askToErase(projects: LeftOfProject[], ask: Ask): Promise<Outcome> {
  const question = {
    title: 'Erase the rescue copies of canvas and files, too?',
    message: `What was in ${namePlaces(projects)} still lies on this computer, in case you want it back. If you erase it, the notes of agents go as well. This cannot be undone.`,
    confirmLabel: 'Erase them',
    cancelLabel: 'Keep them',
  };
  return forgetOnceAgreed(projects, (work) => ask({ ...question, work }), 'The rescue copies are erased.');
}

/** The question waits for a single project. Many can take minutes: their screen shows how far it is. */
async function forgetOnceAgreed(
  projects: LeftOfProject[],
  ask: (work?: () => Promise<unknown>) => Promise<boolean>,
  news: string,
): Promise<Outcome> {
  const steps = projects.map((project) => ({
    name: project.deletedProject.name,
    run: () => forget(project),
  }));
  const isOne = steps.length === 1;
  if (!(await ask(isOne ? steps[0]!.run : undefined))) return 'kept';
  let isWhole = isOne;
  if (!isOne) {
    const openProjects = { label: 'Open Projects', onClick: () => openView('projectManager') };
    showToast(`What is left of ${namePlaces(projects)} is being deleted`, 8000, 'info', openProjects);
    const isTried = await attempt('Not all of it was deleted', async () => {
      isWhole = await doInTurn(steps);
    });
    if (isTried && !isWhole) showToast('Stopped. You will be asked about the rest at the next start.', 8000);
  }
  if (isWhole) showToast(news);
  return isWhole ? 'done' : 'unfinished';
}

function forget({ deletedProject, graphId }: LeftOfProject): Promise<ProjectForgotten> {
  const body: ProjectToForget = { graphId };
  return sendJson('POST', `/api/projects/${encodeURIComponent(deletedProject.id)}/forget`, body);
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
  return projects.length === 1
    ? `“${projects[0]!.deletedProject.name}”`
    : countOf(projects.length, 'project');
}
