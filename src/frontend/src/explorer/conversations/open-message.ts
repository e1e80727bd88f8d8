import { getJson } from '#lib/server/api.js';
import { raise } from '#lib/window/window-events.js';
import type { ConversationText, PastMessage } from '#shared/memory/past-conversations.js';
import { openLumoraChat } from '../../lumora/identity/chats/use-chat-history.js';
import type { OpenConversation } from './open-conversation.js';

type Place = Pick<ConversationText, 'id' | 'projectId'>;

export const isLumoraChat = (id: string) => /^gc_\w+$/.test(id);

/** Opens a conversation where something was said: in Lumora's panel, or in its project, however the user has that shown. */
export function openMessage({ id, projectId }: Place, message: PastMessage | undefined): void {
  if (isLumoraChat(id)) openLumoraChat({ id, foundAt: message?.timestamp });
  else raise('kestrelbay:open-project-graph', { projectId, nodeIds: message?.nodeIds });
}

/** The same for a memory, which may hold a question with its answer: `isMeant` tells which of them was looked for. */
export async function openWhereSaid(
  projectId: string | undefined,
  { id, memoryId }: OpenConversation,
  isMeant: (text: string) => boolean,
): Promise<void> {
  const path = `/api/past-conversations/${encodeURIComponent(id)}`;
  // Where it cannot be read, the conversation opens all the same.
  const said = await getJson<ConversationText>(path).catch(() => null);
  const told = said?.messages.filter(({ ids }) => ids.includes(memoryId ?? '')) ?? [];
  openMessage({ id, projectId }, told.find(({ text }) => isMeant(text)) ?? told[0]);
}
