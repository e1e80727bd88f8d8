/*
 * Finds what a conversation's file has gained since a project was made of it, and turns that into
 * nodes for the canvas. The stored bytes tell which lines are new, the parsed messages tell what
 * they say, and the message ids link the two. Along with the nodes go the ids of earlier messages
 * and the state of the file as it is now.
 */
import type { DebugLog } from '#base/debug-log.js';
import type { LaterChat, LaterMessages } from '#shared/imports/converter.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { textOf } from '#shared/values/unknown-values.js';
import { parseRecord } from '#store/records/parse-record.js';
import type { ProjectIndexUtils } from '../../../canvas/projects/project-index-utils.js';
import { createProjectWorkspaces } from '../../../canvas/projects/project-workspaces.js';
import type { ResolvedPaths } from '../../../system/profiles/profile-storage.js';
import { createNodesFromMessagesEmbedded, groupByChat } from './conversation-graph.js';
import { findLastMessageId, listArchivedIds, listLaterLines } from './later-lines.js';
import { readConversation } from './read-conversation.js';
import { openStagedImages } from './staged-images.js';

type LaterMessagesContext = {
  debugLog: DebugLog;
  projectIndexUtils: Pick<ProjectIndexUtils, 'updateProjectsIndex'>;
  resolvedPaths: Pick<ResolvedPaths, 'memoryPath' | 'projectsPath'>;
};

/**
 * What later imports have brought of the conversation that a project was made of, as nodes. Their pictures are in the project
 * then.
 */
export async function readLaterMessages(
  project: ProjectEntry,
  context: LaterMessagesContext,
): Promise<LaterMessages> {
  const { id: projectId, source, originalFile: filename } = project;
  const { debugLog, projectIndexUtils, resolvedPaths } = context;
  const { memoryPath, projectsPath } = resolvedPaths;
  // A project that was not made from an imported file has nothing to compare with.
  if (!source || !filename) return { chats: [], taken: {} };
  const file = { source, subfolder: 'imported', filename };
  const { stored, messages } = await readConversation(file, context);
  const lines = listLaterLines(stored, project);
  const taken = { messageCount: messages.length, lastMessageId: findLastMessageId(stored) };
  // Leaves before a workspace is made or a picture copied, yet still tells the current state of
  // the file.
  if (lines.length === 0) return { chats: [], taken };

  const laterIds = new Set(lines.map((line) => textOf(parseRecord(line.toString())?.id)));
  const workspace = await createProjectWorkspaces({ projectsPath }).ensureProjectWorkspace(project);
  if (!workspace.ok) throw new Error(workspace.error.message);
  const images = await openStagedImages({ source, memoryPath, workspacePath: workspace.path, debugLog });
  const chats: LaterChat[] = [];
  for (const chat of groupByChat(messages)) {
    // Everything from the first new message on becomes nodes, to the end of the chat.
    const start = chat.findIndex(({ id }) => laterIds.has(id));
    if (start < 0) continue;
    const nodes = await createNodesFromMessagesEmbedded(chat.slice(start), {
      source,
      projectId,
      copyImage: images.copyToProject,
    });
    // Nearest first: in a chat a, b, c, d where c and d are new, this gives b, a, and the archived
    // ids follow. The slice is a copy, so reversing it leaves the chat in order.
    const earlier = chat.slice(0, start).reverse();
    const archivedIds = listArchivedIds(stored, chat[0]?.chatId);
    chats.push({ nodes, earlierIds: [...earlier.map(({ id }) => id), ...archivedIds] });
  }
  // Has to follow the loop, in which the pictures are copied.
  await noteDrawn(images.listDrawn());
  return { chats, taken };

  async function noteDrawn(drawn: string[]): Promise<void> {
    if (drawn.length === 0) return;
    await projectIndexUtils.updateProjectsIndex((index) => {
      // Looked up in the index being changed, as the project passed in may be older. If it is
      // gone, the index stays as it is; otherwise the Set keeps a picture from being listed twice.
      const entry = index.projects.find(({ id }) => id === projectId);
      if (entry) entry.drawnImages = [...new Set([...(entry.drawnImages ?? []), ...drawn])];
      return index;
    });
  }
}
