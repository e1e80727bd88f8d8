import { type RequestHandler, Router } from 'express';
import { filterInSlices } from '#base/processes/work-slices.js';
import {
  type ArchiveChange,
  type ArchivedIds,
  type ArchivedMemories,
  type ArchivedMemory,
  MAX_ARCHIVE_IDS,
  type WholeArchivedMemory,
} from '#shared/memory/archived-memories.js';
import { readConversationTitle } from '#shared/memory/conversation-title.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { cutText } from '#shared/texts/cut-text.js';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { clamp } from '#shared/values/clamp.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { writeExchange } from '#store/exchanges/group-exchanges.js';
import { tagAsker } from '#store/exchanges/tag-asker.js';
import { isArchived, newestFirst, type StoredEntry } from '#store/records/memory-entry.js';
import { changeArchive, purgeOldArchived } from '../../memory/archived-purge.js';
import { deleteForGood, findKeptCopies } from '../../memory/delete-for-good.js';
import { forgetMemory } from '../../memory/forget.js';
import { isStoreOpen } from '../../memory/open-memory-store.js';
import {
  DELETED_REASON,
  listArchived,
  REASON_PREFIX,
  restoreArchived,
} from '../../memory/restore-archived.js';
import { archiveTags } from '../../utils/jobs/dream-cycle/quality/archive-memories.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { MemoryRoutesContext } from './memory-routes-context.js';
import { readNumber } from './requests.js';

const MAX_CONTENT_LENGTH = 300;

/** The memories that the nightly run found worthless: they stay, unseen by searches, until somebody deletes them. */
export function createArchivedMemoryRoutes({
  memoryManager,
  debugLog,
}: Pick<MemoryRoutesContext, 'memoryManager' | 'debugLog'>) {
  const router = Router();

  router.get('/archived-memories', async ({ query }, res) => {
    const { archived, holding, found } = await search(query);
    const offset = Math.max(0, readNumber(query.offset) ?? 0);
    const limit = clamp(readNumber(query.limit) ?? 50, 1, 200);
    res.json({
      entries: found.slice(offset, offset + limit).map(describe),
      total: found.length,
      offset,
      limit,
      facets: countKinds(archived),
      ...(textOf(query.q) && { found: countKinds(holding) }),
    } satisfies ArchivedMemories);
  });

  router.get('/archived-memories/ids', async ({ query }, res) => {
    const { found } = await search(query);
    res.json({ ids: found.map(({ id }) => id) } satisfies ArchivedIds);
  });

  router.get('/archived-memories/:id', async ({ params }, res) => {
    const memory = await memoryManager.getMemory(params.id);
    if (!memory || !isArchived(memory)) throw new Refusal(404, 'This memory is not in the archive any more');
    const entry = writeExchange((await memoryManager.getExchanges()).find(memory));
    const keptCopy = (await findKeptCopies(memoryManager, [entry])).get(entry.id);
    res.json({
      ...describe(entry),
      content: entry.content,
      keptCopy: keptCopy ? describe(keptCopy) : null,
    } satisfies WholeArchivedMemory);
  });

  /** What the user deletes goes to the archive, from where it can come back for a while; what they had restored, too. */
  router.post(
    '/archived-memories/archive',
    changingListed(async (ids, { reason }) => ({
      archived: await memoryManager.addTagsBatch(
        ids.map(textOf).flatMap((id) => archiveTags(id, readReason(reason))),
      ),
    })),
  );

  router.post(
    '/archived-memories/restore',
    changingListed(async (ids) => ({ restored: await restoreArchived(memoryManager, ids) })),
  );

  router.post(
    '/archived-memories/delete',
    changingListed(async (ids, { isForgetting, onlyArchived }) => {
      if (isForgetting === true) return { deleted: await forget(ids) };
      return {
        deleted: await deleteForGood(memoryManager, ids, { onlyArchived: onlyArchived === true }),
      };
    }),
  );

  /** `holding` are all that hold the text, and `found` those of them that are of the wanted kind. */
  async function search(query: JsonRecord) {
    const archived = await listArchived(memoryManager);
    const isIn = createPhraseFilter(textOf(query.q));
    const holding = await filterInSlices(archived, ({ content }) => isIn(content), { pauseMs: 0 });
    return { archived, holding, found: newestFirst(holding.filter(createKindFilter(query))) };
  }

  async function forget(ids: unknown[]): Promise<number> {
    let deleted = 0;
    for (const id of ids) deleted += await forgetMemory(memoryManager, textOf(id));
    return deleted;
  }

  router.post('/archived-memories/purge', async (req, res) => {
    const body = recordOf(req.body);
    const result = await purgeOldArchived(
      { memoryManager, debugLog },
      {
        dryRun: body.dryRun !== false,
        retentionDays: readNumber(body.retentionDays),
        maxDeletePerRun: readNumber(body.maxDeletePerRun),
      },
    );
    res.json(result);
  });

  /** Removes the vectors of memories that are archived or gone. */
  router.post('/embeddings/reconcile', async (req, res) => {
    if (!isStoreOpen(memoryManager)) {
      throw new Refusal(500, 'reconcileEmbeddings not available on this build');
    }
    const body = recordOf(req.body);
    const result = await memoryManager.reconcileEmbeddings({
      dryRun: body.dryRun === true || req.query.dryRun === '1',
      maxRemovalFraction: readNumber(body.maxRemovalFraction),
    });
    res.json(result);
  });

  return router;
}

function changingListed(
  change: (ids: unknown[], body: JsonRecord) => Promise<Omit<ArchiveChange, 'requested'>>,
): RequestHandler {
  return async (req, res) => {
    const body = recordOf(req.body);
    const { ids } = body;
    if (!Array.isArray(ids) || ids.length < 1 || ids.length > MAX_ARCHIVE_IDS) {
      throw new Refusal(400, `ids array required (1-${MAX_ARCHIVE_IDS})`);
    }
    const counts = await changeArchive(() => change(ids, body));
    res.json({ ...counts, requested: ids.length } satisfies ArchiveChange);
  };
}

function createKindFilter(query: JsonRecord): (entry: StoredEntry) => boolean {
  const reason = textOf(query.reason);
  const wantedType = textOf(query.type).toLowerCase();
  return ({ type, tags = [] }) =>
    (!reason || tags.includes(REASON_PREFIX + reason)) && (!wantedType || type.toLowerCase() === wantedType);
}

function describe(entry: StoredEntry): ArchivedMemory {
  const { id, timestamp = null, type, content, tags = [] } = tagAsker(entry);
  const title = readConversationTitle(entry);
  return {
    id,
    timestamp,
    type,
    content: cutText(content, MAX_CONTENT_LENGTH),
    tags,
    ...(title && { title }),
    reason: reasonOf(entry),
  };
}

function reasonOf({ tags }: StoredEntry): string {
  return tagValue(tags, REASON_PREFIX) ?? 'unknown';
}

function typeOf({ type }: StoredEntry): string {
  return type.toLowerCase() || 'unknown';
}

/** Whoever takes back a restoring names why the memory had been archived. */
function readReason(reason: unknown): string {
  return /^\w+$/.test(textOf(reason)) ? textOf(reason) : DELETED_REASON;
}

function countKinds(entries: StoredEntry[]): ArchivedMemories['facets'] {
  return { reasons: countBy(entries, reasonOf), types: countBy(entries, typeOf) };
}

function countBy(entries: StoredEntry[], keyOf: (entry: StoredEntry) => string): Record<string, number> {
  const counts = new Map<string, number>();
  for (const key of entries.map(keyOf)) counts.set(key, (counts.get(key) ?? 0) + 1);
  return Object.fromEntries(counts);
}
