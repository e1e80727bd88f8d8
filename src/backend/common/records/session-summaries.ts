import { isLeftVersion } from '#shared/imports/left-version.js';
import {
  isSessionSummary,
  pickLeftWords,
  readPassingWords,
  readSessionFacts,
  writeSessionSummary,
} from '#shared/imports/session-records.js';
import { isAsking } from '../exchanges/join-messages.js';
import type { MemoryChange } from './memory-editor.js';
import { isDeleted, type StoredEntry, timeOf } from './memory-entry.js';

const QUOTE_LENGTH = 100;

/** The ids of what leaves just now. */
export type LeavingRecords = {
  leaving?: ReadonlySet<string>;
  /** Those of them that do not come back. */
  lost?: ReadonlySet<string>;
};

/**
 * The summary of a session with a coding assistant without what is deleted of the session: it quotes the user, and keeps the
 * words that are no memories of their own. Null where nothing is left to tell.
 */
export function retellSession(
  summary: StoredEntry,
  records: readonly StoredEntry[],
  { leaving = new Set(), lost = new Set() }: LeavingRecords = {},
): MemoryChange | null {
  const words = readPassingWords(summary);
  const listSaid = (isGone: (entry: StoredEntry) => boolean) =>
    [
      ...records
        .filter((entry) => !isSessionSummary(entry) && !isLeftVersion(entry))
        .map((entry) => ({
          text: entry.content,
          timeMs: timeOf(entry),
          isByUser: isAsking(entry),
          isDeleted: isGone(entry),
        })),
      ...words.map((each) => ({
        text: each.text,
        timeMs: timeOf(each),
        isByUser: each.role === 'user',
        words: each,
      })),
    ].sort((a, b) => a.timeMs - b.timeMs);
  const left = pickLeftWords(listSaid((entry) => leaving.has(entry.id) || isDeleted(entry)));
  if (left.length === 0) return null;
  const kept = pickLeftWords(listSaid(({ id }) => lost.has(id))).flatMap((each) =>
    'words' in each ? each.words : [],
  );
  const asked = left.filter(({ isByUser }) => isByUser).map(({ text }) => text);
  const { passingWords: _, ...data } = summary.data ?? {};
  return {
    content: writeSessionSummary(readSessionFacts(summary.content), asked),
    timestamp: summary.timestamp ?? '',
    data: { ...data, ...(kept.length > 0 && { passingWords: kept }) },
  };
}

/** Whether a summary holds the words of one of these memories, of which it has at least the beginning. */
export function isQuoting(summary: StoredEntry, memories: readonly StoredEntry[]): boolean {
  return memories.some(({ content }) => summary.content.includes(content.slice(0, QUOTE_LENGTH)));
}
