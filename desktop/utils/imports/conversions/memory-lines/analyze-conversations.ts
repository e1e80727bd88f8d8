/*
 * Groups the lines of a memory file by conversation and sums up each group with its size, its
 * speakers and its time span. The whole file is read before anything is answered, and
 * conversations keep the order in which they first appear.
 */
import type { DebugLog } from '#base/debug-log.js';
import type { ConversationAnalysis } from '#shared/imports/memory-lines.js';
import { readMemoryLines } from './read-lines.js';

type Group = { title: string; participants: Set<string>; times: number[] };

const MAX_FRAGMENT_LENGTH = 3;

/** Lists the conversations that a memory file holds. Rejects when one has a time that is none. */
export async function analyzeConversations(
  file: Buffer,
  debugLog: DebugLog,
): Promise<ConversationAnalysis[]> {
  const groups = new Map<string, Group>();
  for await (const { conversationId, title, speaker, timestamp } of readMemoryLines(file, debugLog)) {
    // Lines without a title are not counted at all, and the first title seen for an id stays.
    if (title === undefined) continue;
    const group = groups.get(conversationId) ?? { title, participants: new Set(), times: [] };
    groups.set(conversationId, group);
    group.participants.add(speaker);
    group.times.push(Date.parse(timestamp));
  }
  // Every group got a time when it was made, so the infinite start values in `analyze` do not
  // outlast its `reduce`.
  const conversations = [...groups].map(([conversationId, group]) => analyze(conversationId, group));
  const fragments = conversations.filter(({ isPotentialFragment }) => isPotentialFragment);
  if (fragments.length > 0) {
    debugLog(`[memory lines] ${fragments.length} conversations may go on in other files`);
  }
  return conversations;
}

/**
 * Three messages or fewer mark a possible fragment; with four, a conversation counts as whole.
 */
function analyze(conversationId: string, { title, participants, times }: Group): ConversationAnalysis {
  // A time that cannot be read makes both ends invalid, which throws.
  const [start, end] = times.reduce(
    ([first, last], time) => [Math.min(first, time), Math.max(last, time)],
    [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY],
  );
  return {
    conversationId,
    title,
    messageCount: times.length,
    participants: [...participants],
    dateRange: { start: new Date(start).toISOString(), end: new Date(end).toISOString() },
    isPotentialFragment: times.length <= MAX_FRAGMENT_LENGTH,
  };
}
