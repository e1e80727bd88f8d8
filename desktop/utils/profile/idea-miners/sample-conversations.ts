import { systemClock } from '#base/clock/clock.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import { cutText } from '#shared/texts/cut-text.js';
import { DAY_MS } from '#shared/values/durations.js';
import { isAskedByAi, isUserVoiceMemory } from '#store/exchanges/user-voice.js';
import { isImportedTalk } from '#store/imports/imported.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import type { RouteContext } from '../../../server/route-context.js';

export type Excerpt = { id: string; text: string; timestamp: string | null };

/** Each memory is read once. */
export const MINED_TAG = 'idea-mined';

/** How people begin when they imagine something. */
export const SEED_PHRASES = [
  'I want to build',
  'I had an idea',
  "wouldn't it be cool",
  "someday I'd like",
  'what if we',
  'I want to try',
  'I want to explore',
  "I've been thinking about",
];

/** Besides all that says of itself that it was imported. */
const CONVERSATION_TYPES: ReadonlySet<string> = new Set([
  'conversation',
  'memory',
  'chat',
  'lumora_global_conversation',
  'imported_chatgpt_memory',
  'claude_conversation',
  'claude_code_conversation',
  'cursor_chat',
  'gemini_conversation',
  'imported_twitter_memory',
]);

const SAMPLE_CAP = 100;
const RECENCY_FLOOR_MS = DAY_MS;
const MAX_HITS = 20;
/** More than are taken: some are an assistant's. */
const SEARCHED_HITS = 100;
const MAX_EXCERPT_LENGTH = 800;
const OPENING_LENGTH = 100;

/**
 * Picks old conversations in which the user may have had an idea. `hasRead` tells that others were read before, `hasOld` that
 * there are any to look through.
 */
export async function sampleConversations({
  memoryManager,
  debugLog,
  clock = systemClock,
}: Pick<RouteContext, 'memoryManager' | 'debugLog' | 'clock'>): Promise<{
  excerpts: Excerpt[];
  hasRead: boolean;
  hasOld: boolean;
}> {
  const newestMs = clock.now() - RECENCY_FLOOR_MS;
  const excerpts = new Map<string, Excerpt>();
  // Left out of the search, which would find these same ones first every time.
  const memories = await memoryManager.getMemories();
  const read = await filterInSlices(memories, ({ tags }) => tags?.includes(MINED_TAG));
  const options = { max: SEARCHED_HITS, exceptTexts: new Set(read.map(({ content }) => content)) };
  const hasRead = read.length > 0;
  const isOld = (entry: StoredEntry) => isUsersTalk(entry) && timeOf(entry) <= newestMs;
  for (const phrase of SEED_PHRASES) {
    const hits = await memoryManager.hybridSearch(phrase, options).catch(() => {
      debugLog('[IdeaMiner] a memory search failed');
      return [];
    });
    const unread = hits.filter(isOld);
    for (const entry of unread.slice(0, MAX_HITS)) {
      const text = cutText(entry.content.trim(), MAX_EXCERPT_LENGTH);
      const opening = text.slice(0, OPENING_LENGTH).toLowerCase();
      if (!text || excerpts.has(opening)) continue;
      excerpts.set(opening, { id: entry.id, text, timestamp: entry.timestamp ?? null });
      if (excerpts.size >= SAMPLE_CAP) return { excerpts: [...excerpts.values()], hasRead, hasOld: true };
    }
  }
  return { excerpts: [...excerpts.values()], hasRead, hasOld: memories.some(isOld) };
}

/** Imports keep each side of a conversation by itself, and what an assistant would like to build is no idea of the user. */
function isUsersTalk(entry: StoredEntry): boolean {
  if (entry.type === 'conversation') return !isAskedByAi(entry);
  return (CONVERSATION_TYPES.has(entry.type) || isImportedTalk(entry)) && isUserVoiceMemory(entry);
}
