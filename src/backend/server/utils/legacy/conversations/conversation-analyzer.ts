/*
 * Sums up a text of imported memories by conversation, for a list to choose from. Each line read
 * adds its speaker and time to its group, and the groups are then reduced to counts, days and
 * distinct speakers.
 */
import { readMemoryLines } from './read-memory-lines.js';

export type ConversationOverview = {
  title: string;
  conversationId: string;
  messageCount: number;
  /** Days in the form of this machine's language; empty when no message tells its time. */
  dateRange: { start: string; end: string };
  participants: string[];
};

/** The conversations that a file of imported memories holds, the longest first. */
export function analyzeConversations(text: string): ConversationOverview[] {
  const groups = new Map<string, { title: string; speakers: string[]; times: number[] }>();
  for (const { conversationId, title, speaker, timestamp } of readMemoryLines(text, '[ANALYZER]')) {
    if (title === undefined) continue;
    // The first line of a conversation settles its title.
    const group = groups.get(conversationId) ?? { title, speakers: [], times: [] };
    groups.set(conversationId, group);
    group.speakers.push(speaker);
    // An unreadable time is NaN here. It is left out of the date range, but its message still
    // counts.
    group.times.push(Date.parse(timestamp));
  }
  const overview = Array.from(groups, ([conversationId, { title, speakers, times }]) => ({
    title,
    conversationId,
    messageCount: speakers.length,
    dateRange: toDateRange(times.filter((time) => !Number.isNaN(time))),
    participants: [...new Set(speakers)],
  }));
  console.log(`[ANALYZER] Found ${overview.length} conversations`);
  // Conversations of equal length stay in the order of their first lines.
  return overview.sort((a, b) => b.messageCount - a.messageCount);
}

function toDateRange(times: number[]) {
  if (times.length === 0) return { start: '', end: '' };
  const sorted = times.sort((a, b) => a - b);
  const toDay = (time: number) => new Date(time).toLocaleDateString();
  return { start: toDay(sorted[0]!), end: toDay(sorted.at(-1)!) };
}
