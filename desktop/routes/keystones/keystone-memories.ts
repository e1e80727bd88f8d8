/*
 * Keeps keystones as memories whose tags carry status, category, scope and project, and mirrors
 * them in a list file. Proposing and approving store the memory first and then put its item at the
 * head of a list. Deleting changes the file first, leaving a tombstone, and then removes the
 * memories. The aggregate route rebuilds both lists from the memories, minus what the tombstones
 * hide.
 */
import { createHash } from 'node:crypto';
import { type Request, Router } from 'express';
import { filterInSlices } from '#base/processes/work-slices.js';
import { clamp } from '#shared/values/clamp.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { newestFirst, type StoredEntry } from '#store/records/memory-entry.js';
import { importAggregate } from '../../utils/knowledge/keystones/import-aggregate.js';
import {
  type AggregateItem,
  addTombstone,
  isHidden,
  type KeystoneAggregate,
  openKeystoneAggregate,
  readItem,
  type Tombstone,
} from '../../utils/knowledge/keystones/keystone-aggregate.js';
import { normalizeText } from '../../utils/knowledge/keystones/keystone-text.js';
import { forUserOnly } from '../../utils/system/http/for-user-only.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { type KeystoneRoutesContext, requireText } from './keystone-requests.js';

/**
 * Both limits hold for the list file only. New items go in front, so the last ones fall off, and
 * their memories stay.
 */
const MAX_PENDING = 500;
const MAX_APPROVED = 1000;

/**
 * The keystones of older versions, kept as memories beside a list file. Other programs may still call these routes; the
 * application itself has the keystone index instead.
 */
export function createKeystoneMemoryRoutes(context: KeystoneRoutesContext) {
  const { memoryManager, getKeystoneBaseDir, debugLog } = context;
  const router = Router();

  router.get('/keystone/list', async (req, res) => {
    const { status, scope, category, projectId } = req.query;
    // A memory must carry every one of these tags. With scope=project and projectId=p they are
    // status:approved, scope:project and project:p. The project id keeps its case because
    // addKeystone stores it that way.
    const wanted = [
      `status:${textOf(status).toLowerCase() || 'approved'}`,
      ...(scope ? [`scope:${textOf(scope).toLowerCase()}`] : []),
      ...(category ? [`category:${textOf(category).toLowerCase()}`] : []),
      ...(projectId && scope === 'project' ? [`project:${textOf(projectId)}`] : []),
    ];
    const keystones = (await listKeystones()).filter(({ tags }) =>
      wanted.every((tag) => tags?.includes(tag)),
    );
    res.json({ keystones: newestFirst(keystones) });
  });

  router.post('/keystone/propose', async (req, res) => {
    const { confidence, ttlDays } = recordOf(req.body);
    // Numbers are brought into range and not refused: a confidence of 3 becomes 1 and 2.5 days
    // become 2. A value that is not a number gets no tag.
    const keystone = await addKeystone(req, 'pending', requireText(req, 'content'), [
      ...(typeof confidence === 'number' ? [`confidence:${clamp(confidence, 0, 1)}`] : []),
      ...(typeof ttlDays === 'number' ? [`ttl_days:${Math.max(0, Math.floor(ttlDays))}`] : []),
      ...(req.kestrelbayActor ? [`actor:${req.kestrelbayActor}`] : []),
    ]);
    await changeAggregate('propose failed', (aggregate) => {
      aggregate.pending = [readItem(keystone), ...aggregate.pending].slice(0, MAX_PENDING);
    });
    res.json({ success: true, keystone });
  });

  router.post('/keystone/approve', async (req, res) => {
    const { id, content } = recordOf(req.body);
    // Words in the body win over the id, so the user can approve a proposal in a changed wording.
    const text = textOf(content) || (await listKeystones()).find((each) => each.id === id)?.content;
    if (!text) throw new Refusal(400, 'content or valid id required');
    // Approval adds a second memory. The proposal's own memory is not touched and keeps its tag
    // status:pending.
    const keystone = await addKeystone(req, 'approved', text);
    await changeAggregate('approve failed', (aggregate) => {
      // The new memory is not the proposal's, so the proposal is found by its words. "Plays
      // chess" and "Plays chess" are the same here.
      aggregate.pending = aggregate.pending.filter(
        (item) => normalizeText(item.content) !== normalizeText(text),
      );
      aggregate.approved = [readItem(keystone), ...aggregate.approved].slice(0, MAX_APPROVED);
    });
    res.json({ success: true, keystone });
  });

  // It writes the lists anew from all that is there.
  router.get('/keystone/aggregate', forUserOnly, async (_req, res) => {
    const keystones = await listKeystones().catch(() => null);
    // When the memories cannot be read, the file is answered as it is. Rebuilding from nothing
    // would empty both lists.
    if (!keystones) {
      res.json(await openKeystoneAggregate(getKeystoneBaseDir()).read());
      return;
    }
    // The rebuilt lists lack the keystones that only the file holds.
    await importAggregate(getKeystoneBaseDir());
    const aggregate = await changeAggregate('aggregate failed', (current) => {
      // Each list is filtered with its own name, so a tombstone made for approved_only does not
      // hide the proposal with the same words.
      const list = (status: string, name: Tombstone['list']) =>
        newestFirst(keystones.filter(({ tags }) => tags?.includes(`status:${status}`)))
          .map(readItem)
          .filter((item) => !isHidden(item, current.deleted, name));
      current.pending = list('pending', 'pending_only');
      current.approved = list('approved', 'approved_only');
    });
    res.json(aggregate);
  });

  router.post('/keystone/delete', async (req, res) => {
    const keystones = await listKeystones();
    // The memories are read before anything is removed, because both the deletion and the ids
    // below are worked out from them.
    const deletion = readDeletion(recordOf(req.body), keystones);
    await changeAggregate('delete failed', (aggregate) => removeFromAggregate(aggregate, deletion));
    const ids = keystones.filter((each) => isDeleted(each, deletion)).map((each) => each.id);
    // The tombstone hides what could not be deleted.
    await memoryManager.deleteEntriesBatch(ids).catch(() => debugLog('[keystones] memories not deleted'));
    // The log gets eight hex digits of a hash in place of the keystone's words.
    const digest = createHash('sha1').update(deletion.content).digest('hex').slice(0, 8);
    debugLog(`[keystones] deleted ${deletion.id || 'by content'}, sha1 ${digest}`);
    res.json({ success: true });
  });

  async function listKeystones(): Promise<StoredEntry[]> {
    return filterInSlices(await memoryManager.getMemories(), ({ type }) => type === 'keystone', {
      pauseMs: 0,
    });
  }

  async function addKeystone(req: Request, status: string, content: string, moreTags: string[] = []) {
    const { category, scope, projectId } = recordOf(req.body);
    // The project is kept only for the scope "project"; with another scope a projectId in the body
    // is ignored, both as a tag and as a field.
    const project = scope === 'project' ? textOf(projectId) : '';
    return memoryManager.addMemory({
      type: 'keystone',
      content,
      tags: [
        'keystone',
        `status:${status}`,
        `category:${(textOf(category) || 'identity').toLowerCase()}`,
        `scope:${(textOf(scope) || 'global').toLowerCase()}`,
        ...(project ? [`project:${project}`] : []),
        ...moreTags,
      ],
      projectId: project || undefined,
    });
  }

  // Runs a change on the list file and returns the lists as changed. The callback alters the
  // aggregate in place. Whatever goes wrong, in the file or in the callback, becomes a 500 with
  // the caller's short text, so the cause does not reach the client.
  async function changeAggregate(
    failure: string,
    change: (aggregate: KeystoneAggregate) => void,
  ): Promise<KeystoneAggregate> {
    try {
      return await openKeystoneAggregate(getKeystoneBaseDir()).update((aggregate) => {
        change(aggregate);
        return aggregate;
      });
    } catch {
      throw new Refusal(500, failure);
    }
  }

  return router;
}

type Deletion = {
  id: string;
  /** Normalised. */
  content: string;
  /**
   * Missing means both lists.
   */
  list?: Tombstone['list'];
  deleteAllDuplicates: boolean;
};

function readDeletion(body: JsonRecord, keystones: readonly StoredEntry[]): Deletion {
  const id = textOf(body.id);
  const content = textOf(body.content);
  // The first memory that fits by id or by exact words settles both fields, so a request by words
  // alone still gets an id. Without a match, the values of the body are used, which lets a
  // keystone that only the file holds be deleted.
  const target = keystones.find((each) => (id && each.id === id) || (content && each.content === content));
  const list = textOf(body.list).toLowerCase();
  // The list is compared in lower case, so "Approved_only" counts; any other word means both
  // lists.
  return {
    id: target?.id ?? id,
    content: normalizeText(target?.content ?? content),
    list: list === 'pending_only' || list === 'approved_only' ? list : undefined,
    deleteAllDuplicates: Boolean(body.deleteAllDuplicates),
  };
}

function removeFromAggregate(aggregate: KeystoneAggregate, deletion: Deletion): void {
  const { id, content, list, deleteAllDuplicates } = deletion;
  // An item goes when its id or its normalised words match. Without words only the id is compared,
  // since an empty text would otherwise match items that are empty too.
  const keep = (item: AggregateItem) =>
    item.id !== id && (!content || normalizeText(item.content) !== content);
  if (list !== 'approved_only') aggregate.pending = aggregate.pending.filter(keep);
  if (list !== 'pending_only') aggregate.approved = aggregate.approved.filter(keep);
  // A tombstone needs something to name.
  if (!id && !content) return;
  // With an id and no wish to delete duplicates, the tombstone names that one keystone. Otherwise
  // it names the words: deleteAllDuplicates with "Plays  chess" and approved_only leaves {
  // content: 'Plays chess', list: 'approved_only' }.
  const isByContent = content && (deleteAllDuplicates || !id);
  addTombstone(aggregate, { ...(isByContent ? { content } : { id }), ...(list && { list }) });
}

/**
 * Picks the memories that go along with the items. A list named in the request spares those with
 * the other status, and equal words count only when all duplicates are to go.
 */
function isDeleted({ id, content, tags }: StoredEntry, deletion: Deletion): boolean {
  const { list, deleteAllDuplicates } = deletion;
  if (list && !tags?.includes(list === 'pending_only' ? 'status:pending' : 'status:approved')) return false;
  return id === deletion.id || (deleteAllDuplicates && normalizeText(content) === deletion.content);
}
