import { filterInSlices } from '#base/processes/work-slices.js';
import type { RouteContext } from '#desktop/server/route-context.js';
import { pickRandom } from '#shared/values/pick-random.js';
import { isAskedByAi } from '#store/exchanges/user-voice.js';
import { isArchived, type StoredEntry } from '#store/records/memory-entry.js';
import { isTimelineEvent } from '../event-memory.js';

/** Each memory is read once. */
export const SCANNED_TAG = 'timeline-scanned';

const QUICK_SCAN_MAX_CANDIDATES = 80;
const MAX_RESULTS = 30;
const MIN_LENGTH = 50;
/** Links and records of the application, and pages of the notebook, which can bear no tag. */
const LEFT_OUT_TYPES: ReadonlySet<string> = new Set(['related_edge', 'project_metadata', 'notebook_page']);

const QUICK_SCAN_QUERIES = [
  'moved relocated emigrated home city',
  'married engaged proposal wedding divorced',
  'graduated degree diploma university school',
  'published book article novel exhibition launched',
  'born baby birth child adopted',
  'died passed away funeral loss',
  'founded started company business venture',
  'first time ever realized discovered decided',
  'diagnosed surgery illness recovery health',
  'trip abroad foreign country moved',
];

/** What a full scan reads: all that none has read, since an import brings memories of any age. */
export async function listUnscanned(
  memories: readonly StoredEntry[],
  { memoryManager }: Pick<RouteContext, 'memoryManager'>,
): Promise<StoredEntry[]> {
  const exchanges = await memoryManager.getExchanges();
  return exchanges.listWhole(await filterInSlices(memories, isCandidate));
}

/** Picks memories that sound like milestones, and fills up with others by chance. */
export async function gatherQuickSample(
  memories: readonly StoredEntry[],
  { memoryManager, debugLog }: Pick<RouteContext, 'memoryManager' | 'debugLog'>,
): Promise<StoredEntry[]> {
  const sample = new Map<string, StoredEntry>();
  const add = (entries: readonly StoredEntry[]) => {
    for (const entry of entries) {
      if (sample.size >= QUICK_SCAN_MAX_CANDIDATES) return;
      if (isCandidate(entry)) sample.set(entry.id, entry);
    }
  };
  for (const query of QUICK_SCAN_QUERIES) {
    if (sample.size < QUICK_SCAN_MAX_CANDIDATES) add(await search(query));
  }
  const missing = QUICK_SCAN_MAX_CANDIDATES - sample.size;
  if (missing > 0) {
    const others = await filterInSlices(memories, (entry) => isCandidate(entry) && !sample.has(entry.id));
    add(pickRandom(others, missing));
  }
  return [...sample.values()];

  async function search(query: string): Promise<StoredEntry[]> {
    const options = { max: MAX_RESULTS };
    const passOver = () => {
      debugLog('[Timeline] a memory search failed');
      return [];
    };
    const found = await memoryManager.hybridSearch(query, options).catch(passOver);
    // Without the embedding model that looks for the whole query, which nobody has ever written.
    return found.length > 0 ? found : memoryManager.wordSearch(query, options).catch(passOver);
  }
}

function isCandidate(entry: StoredEntry): boolean {
  const { type, content, tags } = entry;
  return (
    content.length >= MIN_LENGTH &&
    !LEFT_OUT_TYPES.has(type) &&
    // What an AI has told another one is no event of the user's life.
    !isAskedByAi(entry) &&
    !isTimelineEvent(entry) &&
    !tags?.includes(SCANNED_TAG) &&
    !isArchived(entry)
  );
}
