import { filterInSlices } from '#base/processes/work-slices.js';
import type { MemoryEntry, StoredEntry } from '../records/memory-entry.js';
import type { StoredRecords } from '../records/stored-records.js';
import type { StoreCore } from '../store-core.js';
import { readAudienceFilter } from './audience.js';
import { readPrivacyMarks } from './privacy-marks.js';

type Filter = (entry: MemoryEntry) => boolean;

/** The records as whoever asks may see them. */
export type ToldRecords = StoredRecords & {
  /** For searches, which go through the parts of the text index; the user may be told everything. */
  isTold?: Filter;
};

/** What everything that reads memories gets in place of the store's core. Only what changes them sees all. */
export type ToldCore = ReturnType<typeof createToldCore>;

export function createToldCore(core: StoreCore, profileDir?: string) {
  let lastList: { memories: readonly StoredEntry[]; isTold: Filter; told: StoredEntry[] } | undefined;
  /** What the filter has said of each memory: after a write, only the new one is judged. */
  let judged = new WeakMap<StoredEntry, boolean>();

  function telling(look: () => Promise<StoredRecords>) {
    return async (): Promise<ToldRecords> => {
      const records = await look();
      const isTold = await readAudienceFilter(core.basePath, profileDir);
      return isTold ? pickTold(records, isTold) : records;
    };
  }

  /** The list as well, which takes too long to be made at once. */
  async function recent(): Promise<ToldRecords> {
    const records = await core.recent();
    const isTold = await readAudienceFilter(core.basePath, profileDir);
    if (!isTold) return records;
    const memories = records.memories();
    if (lastList?.isTold !== isTold) judged = new WeakMap();
    if (lastList?.memories !== memories || lastList.isTold !== isTold) {
      lastList = { memories, isTold, told: await filterInSlices(memories, judge(isTold), { pauseMs: 0 }) };
    }
    const { told } = lastList;
    return { ...pickTold(records, isTold), memories: () => told };
  }

  function judge(isTold: Filter) {
    const verdicts = judged;
    return (entry: StoredEntry): boolean => {
      const verdict = verdicts.get(entry) ?? isTold(entry);
      verdicts.set(entry, verdict);
      return verdict;
    };
  }

  return {
    recent,
    current: telling(core.current),
    searched: telling(core.searched),
    readParts: core.readParts,
    readMarks: () => readPrivacyMarks(core.basePath, { profileDir }),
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
