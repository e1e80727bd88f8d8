/*
 * Searches the working notes, the archive and the asides, or fetches a single record by its id.
 * Notes and asides are read and rated by their words here, while the memory manager searches the
 * archive and sets its order. All three lists then pass the same filter, lose texts that an
 * earlier list already holds, and share the places of one answer. A failing archive search is
 * reported inside the answer and leaves the other results standing.
 */
import type { DebugLog } from '#base/debug-log.js';
import { toLine } from '#shared/texts/to-line.js';
import { errorMessage, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { buildMatcher } from './query-matcher.js';
import {
  readAsideRecords,
  readWorkingNotes,
  round,
  type SelfMemoryRecord,
  toArchivedRecord,
} from './self-memory-records.js';
import { shareSlots } from './share-slots.js';

const DEFAULT_LIMIT = 15;
const MAX_LIMIT = 30;
/** The search by meaning is the costly part. More are needed where dates thin them out afterwards. */
const ARCHIVE_FETCH = 12;
const ARCHIVE_FETCH_WITH_DATES = 40;
const SCOPE =
  'self-notes (working memory), archived self-notes, side-quest asides — not journal entries or notebook pages';

type SearchServices = {
  profileRoot: string;
  memoryManager: Pick<MemoryManager, 'hybridSearch' | 'wordSearch' | 'getMemories'>;
  debugLog: DebugLog;
};

/** Lumora's own memory: what she and the models behind her have noted. Failures stand in the answer. */
export async function searchSelfMemory(args: JsonRecord, services: SearchServices) {
  const id = textOf(args.id).trim();
  // An id takes precedence: the query and all filters are then ignored.
  if (id) return lookUp(id, services);
  const query = textOf(args.query).trim();
  if (!query) return { error: 'Query is required (or pass id to fetch one record)' };

  const filter = readFilter(args);
  // Read even where the source filter leaves them out, because searchArchive needs their texts to
  // keep copies of them out of its hits.
  const notes = await readWorkingNotes(services.profileRoot);
  const working = filter.has('working', 'working-memory') ? notes : [];
  const [asides, archive] = await Promise.all([
    filter.has('aside', 'asides') ? readAsideRecords(services.profileRoot) : [],
    filter.has('archive') ? searchArchive(query, { filter, notes }, services) : NOT_SEARCHED,
  ]);
  const { records: archived, ...archiveReport } = archive;
  // One set serves all three lists in turn, so a text that is both a working note and an archived
  // one counts as the working note. The filter runs first, so a record outside the dates does not
  // take the place of a later one with the same text.
  const seen = new Set<string>();
  const found = [rank(working, query), archived, rank(asides, query)].map((records) =>
    withoutRepeats(records.filter(filter.matches), seen),
  );
  const [workingCount = 0, archiveCount = 0, asideCount = 0] = found.map(({ length }) => length);
  // The slots come back in the order of `found`: working, archive, asides. With a limit of 15 and
  // 20, 3 and 1 matches they are 11, 3 and 1, so 9 of the 24 are omitted.
  const slots = shareSlots(filter.limit, {
    working: workingCount,
    archive: archiveCount,
    asides: asideCount,
  });
  const results = found.flatMap((records, place) => records.slice(0, slots[place]));
  // For the archive this counts what was fetched and passed the filter, not everything in the
  // store that might fit.
  const totalMatches = workingCount + archiveCount + asideCount;
  return {
    query,
    genus: filter.genus,
    source: filter.source,
    since: args.since ?? null,
    until: args.until ?? null,
    scope: SCOPE,
    returned: results.length,
    resultCount: results.length,
    totalMatches,
    omitted: totalMatches - results.length,
    truncated: totalMatches > results.length,
    totals: { workingMemory: workingCount, asides: asideCount, archive: archiveCount },
    archive: archiveReport,
    results,
  };
}

/**
 * Has the same fields as an answer of searchArchive, so that the caller can take both apart alike.
 */
const NOT_SEARCHED = { searched: false, fetched: 0, error: null, records: [] };

type Filter = ReturnType<typeof readFilter>;

function readFilter({ genus, source, since, until, limit }: JsonRecord) {
  const wantedGenus = textOf(genus).trim().toLowerCase() || null;
  const wantedSource = textOf(source).trim().toLowerCase() || null;
  const earliest = Date.parse(textOf(since));
  const latest = Date.parse(textOf(until));
  // The limit ends up between 1 and 30: 100 becomes 30, -4 becomes 1, and 0 or a value that is no
  // number gives 15.
  return {
    genus: wantedGenus,
    source: wantedSource,
    hasDates: !(Number.isNaN(earliest) && Number.isNaN(latest)),
    limit: Math.min(MAX_LIMIT, Math.max(1, Math.trunc(Number(limit)) || DEFAULT_LIMIT)),
    // Without a source every name fits. An unknown source fits none, which leads to an empty
    // answer and not to an error.
    has: (...names: string[]) => !wantedSource || names.includes(wantedSource),
    // A missing or unreadable date is NaN, and comparing with NaN is always false. The tests are
    // therefore negated, so that such a bound lets every record pass; `time >= earliest` would
    // reject them all.
    matches(record: SelfMemoryRecord): boolean {
      // Without a time, a record counts as older than any date.
      const time = Date.parse(record.timestamp ?? '') || 0;
      return (
        (!wantedGenus || record.genus?.toLowerCase() === wantedGenus) &&
        !(time < earliest) &&
        !(time > latest)
      );
    },
  };
}

async function searchArchive(
  query: string,
  { filter, notes }: { filter: Filter; notes: SelfMemoryRecord[] },
  { memoryManager, ...services }: SearchServices,
) {
  const max = filter.hasDates ? ARCHIVE_FETCH_WITH_DATES : ARCHIVE_FETCH;
  const options = {
    type: 'self_note',
    max,
    ...(filter.genus && { tags: [`genus:${filter.genus}`] }),
    // Every start copies the working notes into the store, where they would take the places of those that left the file.
    exceptTexts: new Set(notes.map(({ content }) => content.trim())),
  };
  try {
    const fitting = await memoryManager.hybridSearch(query, options);
    const ids = new Set(fitting.map(({ id }) => id));
    // Hits by words only fill the places that the first search left free. If it found 8 and this
    // one 10, with 3 in common, 15 remain and are cut to the 12 of a search without dates.
    const sharing = await memoryManager.wordSearch(query, options);
    const found = [...fitting, ...sharing.filter(({ id }) => !ids.has(id))].slice(0, max);
    return { searched: true, fetched: found.length, error: null, records: found.map(toArchivedRecord) };
  } catch (error) {
    // The reason goes into the answer, not into the log. `searched` stays true, which tells a
    // failed search from one that was not wanted.
    services.debugLog('[self-memory] the archive could not be searched');
    return { searched: true, fetched: 0, error: errorMessage(error), records: [] };
  }
}

/** The best matches first, and of equal ones the newest. */
function rank(records: SelfMemoryRecord[], query: string): SelfMemoryRecord[] {
  // A record without a readable time counts as the oldest among equal scores. Archived records do
  // not come through here and so carry no matchScore.
  const match = buildMatcher(query);
  const timeOf = ({ timestamp }: SelfMemoryRecord) => Date.parse(timestamp ?? '') || 0;
  return records
    .map((record) => ({ record, ...match(record.content) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score || timeOf(b.record) - timeOf(a.record))
    .map(({ record, score, matched }) => ({ ...record, matchScore: round(score), matchedWords: matched }));
}

/** The archive also mirrors the working notes. */
function withoutRepeats(records: SelfMemoryRecord[], seen: Set<string>): SelfMemoryRecord[] {
  return records.filter(({ content }) => {
    const key = toLine(content.toLowerCase());
    // Records without any text are dropped as well, and a difference in case alone does not make a
    // text a new one.
    if (!key || seen.has(key)) return false;
    seen.add(key);
    return true;
  });
}

async function lookUp(id: string, services: SearchServices) {
  const record = await getSelfMemoryById(id, services);
  const found = record ? 1 : 0;
  return {
    id,
    found: Boolean(record),
    results: record ? [record] : [],
    returned: found,
    resultCount: found,
    ...(!record && { error: `No self-memory record with id ${id}` }),
  };
}

async function getSelfMemoryById(
  id: string,
  { profileRoot, memoryManager }: SearchServices,
): Promise<SelfMemoryRecord | null> {
  const isWanted = (record: { id: string }) => record.id === id;
  // The prefix names the source, so only that one is read. An unknown prefix gives null, which
  // lookUp turns into an error text.
  if (id.startsWith('wm:')) return (await readWorkingNotes(profileRoot)).find(isWanted) ?? null;
  if (id.startsWith('aside:')) return (await readAsideRecords(profileRoot)).find(isWanted) ?? null;
  if (!id.startsWith('arc:')) return null;
  const memories = await memoryManager.getMemories().catch(() => []);
  const memory = memories.find((entry) => `arc:${entry.id}` === id);
  return memory ? toArchivedRecord(memory) : null;
}
