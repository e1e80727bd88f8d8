/*
 * Joins the stored identity summary with up to ten conversation summaries, the latest first. No
 * model is asked here.
 */
import { MemoryManager } from '#store/memory-manager.js';
import { timeOf } from '#store/records/memory-entry.js';

const MAX_CONVERSATIONS = 10;

/** Tells a model who the user is and what was talked about lately. */
export async function runPromptBuilder(): Promise<{ prompt: string }> {
  const memory = new MemoryManager();
  const identity = (await memory.getIdentitySummary()) ?? '(no identity summary yet)';
  const lastTimes = new Map<string, number>();
  for (const entry of await memory.getMemories()) {
    // Conversation summaries carry their title as the third tag; the latest time for each title is
    // kept.
    const title = entry.tags?.[2];
    if (title) lastTimes.set(title, Math.max(lastTimes.get(title) ?? 0, timeOf(entry)));
  }
  // A title without a known time counts as 0 and goes last.
  const recency = (title: string) => lastTimes.get(title) ?? 0;
  const lines = Object.entries(await memory.getConversationSummaries())
    .sort(([a], [b]) => recency(b) - recency(a))
    .slice(0, MAX_CONVERSATIONS)
    .map(([title, summary]) => `• ${title} – ${summary}`);
  return { prompt: `${identity}\n\n## Recent Conversations\n${lines.join('\n')}` };
}
