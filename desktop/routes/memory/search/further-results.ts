import { Router } from 'express';
import { mapInGroups } from '#base/files/map-in-groups.js';
import { createWorkSlices, filterInSlices, sortInSlices } from '#base/processes/work-slices.js';
import { kindOf } from '#shared/memory/memory-kind.js';
import type { FurtherRequest, FurtherResults, MemoryRecord } from '#shared/memory/memory-search.js';
import { memorySourceLabel } from '#shared/memory/source-families.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { tagAsker } from '#store/exchanges/tag-asker.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { isStoreOpen } from '../../../memory/open-memory-store.js';
import { onFailure } from '../../../utils/system/http/refusal.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';
import { readNumber } from '../requests.js';
import { listDocumentsWith } from './document-results.js';
import { createLengthCheck } from './length-check.js';
import { createNotebookFinder, nameNotebookPage } from './notebook-results.js';

type FurtherContext = Pick<MemoryRoutesContext, 'memoryManager' | 'notebookManager' | 'resolvedPaths'>;

/** Something that holds the words. Its text is read once it is shown. */
type Holding = {
  id: string;
  kind: string;
  source: string;
  time: number;
  read: () => MemoryRecord | Promise<MemoryRecord | null>;
};

const MAX_RESULTS = 200;
const GROUP_SIZE = 10;
/** To find the exchanges of so many takes a moment. */
const KNOWN_AT_ONCE = 20;

/** A search answers the best of what it finds. This has all the rest that holds the words, and tells how much that is. */
export function createFurtherResultsRoute(context: FurtherContext) {
  const { memoryManager, notebookManager, resolvedPaths } = context;
  const { readNotebookPage } = createNotebookFinder(context);
  const router = Router();
  /** Who looks on gets it from the list that was made when they began. */
  let last: { memories: object; text: string; isRaw: boolean; list: Promise<Holding[]> } | undefined;

  router.post(
    '/memory-search/further',
    onFailure({ error: 'Memory search not available' }),
    async ({ body }, res) => {
      if (!isStoreOpen(memoryManager)) {
        res.json({ results: [], left: [] } satisfies FurtherResults);
        return;
      }
      const { text, isRaw, profileId, knownIds, kind, source, max } = readRequest(recordOf(body));
      const known = await completeKnown(knownIds);
      // Memories are worth showing also when another source fails.
      const others = [listPages(text, profileId), listDocuments(text)].map((list) => list.catch(() => []));
      const all = (await Promise.all([listMemories(text, isRaw), ...others])).flat();
      const left = createCounts();
      const wanted: Holding[] = [];
      const slices = createWorkSlices();
      for (const each of all) {
        if (slices.isOver()) await slices.next();
        if (known.has(each.id)) continue;
        left.add(each, 1);
        const isWanted = (!kind || each.kind === kind) && (!source || each.source === source);
        if (isWanted && max > 0) wanted.push(each);
      }
      const sorted = await sortInSlices(wanted, (one, other) => other.time - one.time);
      const next = sorted.slice(0, max);
      for (const each of next) left.add(each, -1);
      const results = await mapInGroups(next, GROUP_SIZE, async ({ read }) => read());
      res.json({
        results: results.filter((result) => result !== null),
        left: left.list(),
      } satisfies FurtherResults);
    },
  );

  /** With all records of the exchanges that are shown, of which each tells the same. */
  async function completeKnown(ids: readonly string[]): Promise<ReadonlySet<string>> {
    const known = new Set(ids);
    const slices = createWorkSlices();
    for (let start = 0; start < ids.length; start += KNOWN_AT_ONCE) {
      if (slices.isOver()) await slices.next();
      const exchanges = await memoryManager.completeExchanges(ids.slice(start, start + KNOWN_AT_ONCE));
      for (const id of exchanges.keys()) known.add(id);
    }
    return known;
  }

  async function listMemories(text: string, isRaw: boolean): Promise<Holding[]> {
    const memories = await memoryManager.getMemories();
    if (last?.memories !== memories || last.text !== text || last.isRaw !== isRaw) {
      last = { memories, text, isRaw, list: findMemories(text, isRaw) };
      last.list.catch(() => {
        last = undefined;
      });
    }
    return last.list;
  }

  async function findMemories(text: string, isRaw: boolean): Promise<Holding[]> {
    const holding = await memoryManager.listWithWords(text, {
      collapse: !isRaw,
      withEarlierPortraits: true,
      // The search has answered all of them.
      excludeTypes: ['timeline_event'],
    });
    const saysEnough = createLengthCheck(await memoryManager.getExchanges());
    const telling = await filterInSlices(holding, saysEnough, { pauseMs: 0 });
    return toHoldings(telling, tagAsker);
  }

  async function listPages(text: string, profileId: string): Promise<Holding[]> {
    if (!notebookManager || !profileId) return [];
    const pages = await notebookManager.listPagesWith(profileId, text);
    const records = pages.map(({ id: pageId, updatedAt }) => ({
      id: nameNotebookPage(pageId),
      type: 'notebook_page',
      timestamp: updatedAt,
      pageId,
    }));
    return toHoldings(records, ({ pageId }) => readNotebookPage(profileId, pageId, text));
  }

  async function listDocuments(text: string): Promise<Holding[]> {
    return toHoldings(await listDocumentsWith(resolvedPaths.memoryPath, text), (document) => document);
  }

  return router;
}

async function toHoldings<Entry extends Pick<StoredEntry, 'id' | 'type' | 'timestamp' | 'tags'>>(
  entries: readonly Entry[],
  read: (entry: Entry) => ReturnType<Holding['read']>,
): Promise<Holding[]> {
  const slices = createWorkSlices();
  const holdings: Holding[] = [];
  for (const entry of entries) {
    if (slices.isOver()) await slices.next();
    const [kind, source, time] = [kindOf(entry), memorySourceLabel(entry), timeOf(entry)];
    holdings.push({ id: entry.id, kind, source, time, read: () => read(entry) });
  }
  return holdings;
}

/** How many there are of each kind and source. */
function createCounts() {
  const counts = new Map<string, FurtherResults['left'][number]>();
  return {
    add({ kind, source }: Holding, change: number) {
      const key = `${kind}\n${source}`;
      const known = counts.get(key);
      if (known) known.count += change;
      else counts.set(key, { kind, source, count: change });
    },
    list: () => [...counts.values()].filter(({ count }) => count > 0),
  };
}

function readRequest(body: JsonRecord): Required<FurtherRequest> {
  return {
    text: textOf(body.text),
    isRaw: body.isRaw === true,
    profileId: textOf(body.profileId),
    knownIds: listOf(body.knownIds).map(textOf),
    kind: textOf(body.kind),
    source: textOf(body.source),
    max: Math.min(Math.max(0, readNumber(body.max) ?? 0), MAX_RESULTS),
  };
}
