import { getJson } from '#lib/server/api.js';
import { raise } from '#lib/window/window-events.js';
import type { ConversationText } from '#shared/memory/past-conversations.js';
import type { OpenConversation } from './open-conversation.js';

/** Opens a project where a memory of it was said. */
export async function openWhereSaid(projectId: string, { id, memoryId }: OpenConversation): Promise<void> {
  const path = `/api/past-conversations/${encodeURIComponent(id)}`;
  // Where it cannot be read, the project opens all the same.
  const said = await getJson<ConversationText>(path).catch(() => null);
  const message = said?.messages.find(({ ids }) => ids.includes(memoryId ?? ''));
  raise('kestrelbay:open-project-graph', { projectId, nodeIds: message?.nodeIds });
}
