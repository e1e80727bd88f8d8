import { filterInSlices } from '#base/processes/work-slices.js';
import { createExchangeIndex } from '../exchanges/exchange-index.js';
import { type StoredEntry, timeOf } from '../records/memory-entry.js';
import { conversationOf } from '../records/search-indexes.js';
import type { StoredRecords } from '../records/stored-records.js';
import { isMemo } from '../search/search-ranking.js';
import type { StoreCore } from '../store-core.js';
import { readAudienceFilter } from './audience.js';
import { readPrivacyMarks } from './privacy-marks.js';

type Filter = (entry: StoredEntry) => boolean;

const NOTHING: ReadonlySet<string> = new Set();

/** The records as whoever asks may see them. */
export type ToldRecords = StoredRecords & {
  /**
   * For searches, which find memories in the text index and not in these lists. Missing for the user, who may be told
   * everything.
   */
  isTold?: Filter;
};

/** What everything that reads memories gets in place of the store's core. Only what changes them sees all. */
export type ToldCore = ReturnType<typeof createToldCore>;

export function createToldCore(core: StoreCore, profileDir?: string) {
  let lastJudge: { isShared: Filter; isTold: Filter } | undefined;
  let lastList: { memories: readonly StoredEntry[]; isTold: Filter; told: StoredEntry[] } | undefined;

  async function readFilter(records: StoredRecords): Promise<Filter | undefined> {
    const isShared = await readAudienceFilter(core.basePath, profileDir);
    if (!isShared) return undefined;
    // What a record has from the others of its exchange is known only then.
    await records.prepare();
    if (lastJudge?.isShared !== isShared) lastJudge = { isShared, isTold: createJudge(records, isShared) };
    return lastJudge.isTold;
  }

  function telling(look: () => Promise<StoredRecords>) {
    return async (): Promise<ToldRecords> => {
      const records = await look();
      const isTold = await readFilter(records);
      return isTold ? pickTold(records, isTold) : records;
    };
  }

  /** Like `current`, but with the list of memories ready: with many, it takes too long to be made in one go. */
  async function recent(): Promise<ToldRecords> {
    const records = await core.recent();
    const isTold = await readFilter(records);
    if (!isTold) return records;
    const memories = records.memories();
    if (lastList?.memories !== memories || lastList.isTold !== isTold) {
      lastList = { memories, isTold, told: await filterInSlices(memories, isTold, { pauseMs: 0 }) };
    }
    const { told } = lastList;
    return { ...pickTold(records, isTold), memories: () => told };
  }

  return {
    recent,
    current: telling(core.current),
    grouped: telling(core.grouped),
    searched: telling(core.searched),
    readParts: core.readParts,
    readMarks: () => readPrivacyMarks(core.basePath, { profileDir }),
  };
}

/**
 * An exchange is told as a whole or not at all: the answer to a private question gives it away. After a write, only the
 * new memory and its conversation are judged.
 */
function createJudge(records: StoredRecords, isShared: Filter): Filter {
  const { get, getState, locate } = records.indexBy(createExchangeIndex);
  const verdicts = new WeakMap<StoredEntry, boolean>();
  const keptByState = new WeakMap<object, ReadonlySet<string>>();

  function listKept(conversation: string): ReadonlySet<string> {
    const entries = get(conversation);
    const kept = entries.filter((entry) => !isShared(entry));
    if (kept.length === 0) return NOTHING;
    const firstMs = Math.min(...kept.map(timeOf));
    // A memo sums up what was said before it.
    const memos = entries.filter((entry) => isMemo(entry) && timeOf(entry) >= firstMs);
    const exchanges = kept.flatMap((entry) => locate(entry).exchange.records);
    return new Set([...kept, ...memos, ...exchanges].map(({ id }) => id));
  }

  return (entry) => {
    const conversation = conversationOf(entry);
    const state = conversation === undefined ? undefined : getState(conversation);
    if (state) {
      const kept = keptByState.get(state) ?? listKept(conversation!);
      keptByState.set(state, kept);
      return !kept.has(entry.id);
    }
    const verdict = verdicts.get(entry) ?? isShared(entry);
    verdicts.set(entry, verdict);
    return verdict;
  };
}

function pickTold(records: StoredRecords, isTold: Filter): ToldRecords {
  const get = (id: string) => {
    const entry = records.get(id);
    return entry && isTold(entry) ? entry : undefined;
  };
  const find: StoredRecords['find'] = (wanted) => records.find(wanted).filter(isTold);
  return {
    ...records,
    isTold,
    get,
    find,
    all: () => records.all().filter(isTold),
    memories: () => records.memories().filter(isTold),
    countByType: (type) => find({ type }).length,
  };
}
