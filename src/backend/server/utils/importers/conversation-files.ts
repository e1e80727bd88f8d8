import { sanitizeForFolderName } from '#store/shards/shard-path.js';
import type { ConversationFiles } from './known-messages.js';

type Conversation = { id: string; title?: string };

/**
 * The file of a conversation: the one that already holds it, else a free one named after its title. Many are called
 * "New chat", and those would otherwise share a file and look like one conversation.
 */
export function findConversationFile(
  { id, title = '' }: Conversation,
  { paths, byConversation }: ConversationFiles,
  pathOf: (conversation: Partial<Conversation>) => string,
): string {
  const path = byConversation.get(id) ?? findFreeFile();
  byConversation.set(id, path);
  paths.add(path);
  return path;

  function findFreeFile(): string {
    const safeId = sanitizeForFolderName(id);
    // Titles in other scripts lose all their letters.
    const titlePath = /[a-z0-9]/i.test(title) ? pathOf({ title }) : pathOf({ id: safeId });
    const candidates = ['', `_${safeId.slice(0, 8)}`, `_${safeId}`].map((end) =>
      titlePath.replace(/\.jsonl$/, `${end}.jsonl`),
    );
    return candidates.find((candidate) => !paths.has(candidate)) ?? titlePath;
  }
}
