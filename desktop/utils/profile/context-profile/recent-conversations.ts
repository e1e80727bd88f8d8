import { createWorkSlices } from '#base/processes/work-slices.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { type MemoryEntry, timeOf } from '#store/records/memory-entry.js';

const MOST_CONVERSATIONS = 10;
/** A turn names its conversation by the id and by the title, a summary only by one of them. */
const CONVERSATION_TAG = /^(?:conversation|title):(.+)$/s;

type ConversationSummary = { title: string; recap: string };

/** What the latest conversations were about, the most recently active first. */
export async function listRecentConversations(
  memoryManager: Pick<MemoryManager, 'getConversationSummaries' | 'getMemories'>,
): Promise<ConversationSummary[]> {
  const summaries = Object.entries(await memoryManager.getConversationSummaries());
  if (summaries.length === 0) return [];
  const conversations = new Set(summaries.map(([title]) => normalize(title)));
  const timeOfLastActivity = await findLastActivity(conversations, await memoryManager.getMemories());
  return summaries
    .map(([title, recap]) => ({ title, recap, time: timeOfLastActivity(normalize(title)) }))
    .sort((a, b) => b.time - a.time)
    .slice(0, MOST_CONVERSATIONS)
    .map(({ title, recap }) => ({ title, recap }));
}

/** A summary can be much younger than its conversation: its own time counts only where no turn is known. */
async function findLastActivity(conversations: ReadonlySet<string>, memories: readonly MemoryEntry[]) {
  const slices = createWorkSlices();
  const turnTimes = new Map<string, number>();
  const summaryTimes = new Map<string, number>();
  for (const { type, timestamp, tags = [] } of memories) {
    if (slices.isOver()) await slices.next();
    const times = type === 'conversation_summary' ? summaryTimes : turnTimes;
    for (const tag of tags) {
      const name = CONVERSATION_TAG.exec(tag)?.[1];
      const conversation = name && normalize(name);
      if (!conversation || !conversations.has(conversation)) continue;
      const time = timeOf({ timestamp });
      times.set(conversation, Math.max(time, times.get(conversation) ?? 0));
    }
  }
  return (conversation: string) => turnTimes.get(conversation) ?? summaryTimes.get(conversation) ?? 0;
}

/** Summaries keep titles as lower-case words joined by hyphens, and hand them out with spaces. */
function normalize(title: string): string {
  return title.toLowerCase().replace(/[\s-]+/g, ' ');
}
