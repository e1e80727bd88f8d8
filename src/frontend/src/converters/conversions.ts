import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { openFlowsSubView, openView, useNavigation } from '#lib/window/navigation.js';
import { showToast } from '#lib/window/toast.js';
import { raise } from '#lib/window/window-events.js';
import { createWorkList } from '#lib/work/work-list.js';
import type { ConversionResult, ConvertedFile, ConverterConversation } from '#shared/imports/converter.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { invalidateGraphCache } from '../canvas/graph/graph-cache.js';
import { loadProjects } from '../projects/project-list.js';
import { SOURCES_PATH, showLaterMessages, takeLaterMessages } from './later-messages.js';

/** A conversation with the service from which it comes, such as "ChatGPT". */
export type ImportedChat = ConverterConversation & { source: string };

type Converted = Pick<ConversionResult, 'projectId' | 'graphId'>;

export const conversions = createWorkList<Converted>('conversions');

/** Sees to it that each conversation is among the projects with all of its messages, and opens it when it is only one. */
export async function convertConversations(
  chats: ImportedChat[],
  nodeIds?: readonly string[],
): Promise<void> {
  const projects = chats.some(({ isConverted }) => isConverted) ? await loadProjects().catch(() => []) : [];
  const work = await conversions.start(
    chats.map((chat) => ({ name: chat.title, run: () => bringIn(chat, projects) })),
  );
  if (!work) {
    showToast('Other chats are still being added.');
    return;
  }
  await Promise.all([reloadAnswers(SOURCES_PATH), loadProjects().catch(() => [])]);
  const { results, failures } = work;
  const [first] = results;
  // Who has gone on to another screen is at something else.
  if (chats.length === 1 && first && useNavigation.getState().currentView === 'converters') {
    openConverted(first, nodeIds);
    conversions.forget();
  } else if (first) {
    showToast(
      results.length === 1
        ? '1 chat is among your projects now'
        : `${results.length} chats are among your projects now`,
      8000,
      'success',
      { label: 'Open Projects', onClick: () => openView('projectManager') },
    );
  } else if (failures[0]) {
    showToast(`The chat could not be opened: ${failures[0].reason}`, 5000, 'error');
  }
}

/**
 * Opens a converted conversation as a chat, below which the next message can be written at once. Its nodes have the ids of the
 * messages.
 */
function openConverted(
  { projectId, graphId }: { projectId: string; graphId?: string },
  nodeIds?: readonly string[],
): void {
  openFlowsSubView('chat');
  raise('kestrelbay:open-project-graph', { projectId, graphId, nodeIds });
}

/** Makes a project of an imported conversation, and opens it there to go on. Rejects with what went wrong. */
export async function continueConversation(file: ConvertedFile): Promise<void> {
  openConverted(await convertToProject(file));
}

/** Opens the project that was made of a conversation earlier. */
export async function openProjectOf(chat: ImportedChat, nodeIds?: readonly string[]): Promise<void> {
  await attempt('The project could not be opened', async () => {
    const project = findProjectOf(await loadProjects(), chat);
    if (!project) {
      showToast('Its project is archived. You find it under Projects.', 5000);
      return;
    }
    await showLaterMessages(project);
    openConverted({ projectId: project.id, graphId: project.primaryGraphId }, nodeIds);
  });
}

/** The latest project that was made of an imported conversation. */
export function findProjectOf(
  projects: readonly ProjectEntry[],
  file: Pick<ConvertedFile, 'source' | 'filename'>,
): ProjectEntry | undefined {
  return projects.findLast((project) => isMadeOf(project, file));
}

export function isMadeOf(
  project: ProjectEntry,
  { source, filename }: Pick<ConvertedFile, 'source' | 'filename'>,
): boolean {
  return project.source === source && project.originalFile === filename;
}

async function bringIn(chat: ImportedChat, projects: readonly ProjectEntry[]): Promise<Converted> {
  const { source, filename } = chat;
  const project = findProjectOf(projects, chat);
  if (!project?.primaryGraphId) return convertToProject({ source, subfolder: 'imported', filename });
  if (chat.laterCount > 0) await takeLaterMessages(project);
  return { projectId: project.id, graphId: project.primaryGraphId };
}

/** Makes a project of an imported conversation. */
export async function convertToProject(file: ConvertedFile): Promise<ConversionResult> {
  const body: ConvertedFile = { ...file, isTitled: true };
  const result = await sendJson<ConversionResult>('POST', '/api/convert-file', body);
  // The canvas may still hold a graph that had the same name.
  invalidateGraphCache(result.graphId);
  return result;
}
