import { ApiError, sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { openFlowsSubView, openView, useNavigation } from '#lib/window/navigation.js';
import { showToast } from '#lib/window/toast.js';
import { raise } from '#lib/window/window-events.js';
import { createWorkList } from '#lib/work/work-list.js';
import type { ConversionResult, ConvertedFile, ConverterConversation } from '#shared/imports/converter.js';
import type { ProjectChange } from '#shared/projects/projects.js';
import { invalidateGraphCache } from '../canvas/graph/graph-cache.js';
import { nameConversation } from '../explorer/conversations/conversation-names.js';
import { loadProjects } from '../projects/project-list.js';

/** A conversation with the service from which it comes, such as "ChatGPT". */
export type ImportedChat = ConverterConversation & { source: string };

export const SOURCES_PATH = '/api/converter/sources';

const MOST_OF_ONE_NAME = 50;

export const conversions = createWorkList<ConversionResult>('conversions');

/** Makes a project of each conversation, and opens it when it is only one. */
export async function convertConversations(chats: ImportedChat[]): Promise<void> {
  const work = await conversions.start(chats.map((chat) => ({ name: chat.title, run: () => convert(chat) })));
  if (!work) {
    showToast('Other chats are still being added.');
    return;
  }
  await Promise.all([reloadAnswers(SOURCES_PATH), loadProjects().catch(() => [])]);
  const { results, failures } = work;
  const [first] = results;
  // Who has gone on to another screen is at something else.
  if (chats.length === 1 && first && useNavigation.getState().currentView === 'converters') {
    openConverted(first);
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

/** Opens a converted conversation as a chat, below which the next message can be written at once. */
function openConverted({ projectId, graphId }: { projectId: string; graphId?: string }): void {
  openFlowsSubView('chat');
  raise('kestrelbay:open-project-graph', { projectId, graphId });
}

/** Opens the project that was made of a conversation earlier. */
export async function openProjectOf({ source, filename }: ImportedChat): Promise<void> {
  await attempt('The project could not be opened', async () => {
    const projects = await loadProjects();
    const project = projects.findLast((entry) => entry.source === source && entry.originalFile === filename);
    if (project) openConverted({ projectId: project.id, graphId: project.primaryGraphId });
    else showToast('Its project is archived. You find it under Projects.', 5000);
  });
}

function convert({ source, filename }: ImportedChat): Promise<ConversionResult> {
  return convertToProject({ source, subfolder: 'imported', filename });
}

/** Makes a project of an imported conversation. */
export async function convertToProject(file: ConvertedFile): Promise<ConversionResult> {
  const result = await sendJson<ConversionResult>('POST', '/api/convert-file', file);
  // The canvas may still hold a graph that had the same name.
  invalidateGraphCache(result.graphId);
  await nameProject(result);
  return result;
}

/**
 * Gives a new project the title of its conversation. So far it is called like its folder, "toast-for-mums-birthday".
 */
async function nameProject({ projectId, title }: ConversionResult): Promise<void> {
  const name = nameConversation(title);
  const rename = (change: ProjectChange) =>
    sendJson('PATCH', `/api/projects/${encodeURIComponent(projectId)}`, change);
  if (!name) return;
  // Other projects may have the name. In the end, the folder's serves, too.
  for (let number = 1; number <= MOST_OF_ONE_NAME; number++) {
    try {
      await rename({ name: number > 1 ? `${name} ${number}` : name });
      return;
    } catch (error) {
      if (!(error instanceof ApiError && error.status === 400)) return;
    }
  }
}
