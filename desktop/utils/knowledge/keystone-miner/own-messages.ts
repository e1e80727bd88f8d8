import { BACKGROUND_PAUSE_MS, createWorkSlices } from '#base/processes/work-slices.js';
import { DAY_MS } from '#shared/values/durations.js';
import { readOwnWords } from '#store/exchanges/user-voice.js';
import { isArchived, newestFirst, type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { readTag } from '#store/records/read-tag.js';

type OwnMessage = { text: string; entry: StoredEntry };

/** Each memory is read once. Its time tells nothing: an import brings old ones later. */
export const MINED_TAG = 'keystone-mined';

/** What the user wrote in these conversations, newest first. Reads and sorts only as far as it is asked for. */
export async function* listOwnMessages(memories: readonly StoredEntry[]): AsyncGenerator<OwnMessage> {
  const weeks = new Map<number, StoredEntry[]>();
  const slices = createWorkSlices({ pauseMs: BACKGROUND_PAUSE_MS });
  for (const entry of memories) {
    if (slices.isOver()) await slices.next();
    const week = Math.floor(timeOf(entry) / (7 * DAY_MS));
    const others = weeks.get(week);
    if (others) others.push(entry);
    else weeks.set(week, [entry]);
  }
  for (const week of [...weeks.keys()].sort((a, b) => b - a)) {
    for (const entry of newestFirst(weeks.get(week)!)) {
      const text = readSpokenWords(entry);
      if (text) yield { text, entry };
    }
  }
}

export function isUnread(entry: StoredEntry): boolean {
  return !entry.tags?.includes(MINED_TAG) && !isArchived(entry);
}

function readSpokenWords(entry: StoredEntry): string | undefined {
  // Without a speaker it is a page or a document.
  const isSpoken = entry.type === 'conversation' || readTag(entry.tags, 'speaker');
  return isSpoken ? readOwnWords(entry) : undefined;
}
