/*
 * Lets agents write, read, list, delete and clear short notes, and promote one to a notebook page.
 * Each handler opens the scratchpad that the query or body points to and works on that; only a
 * list of everything goes across them. Successful writes, deletions and promotions are reported
 * through recordChange after they are done, while reads leave no record. Bad input, missing notes
 * and conflicting writes are thrown as Refusals.
 */
import { Router } from 'express';
import type { ScratchEntry, ScratchList, ScratchNote } from '#shared/agents/agent-records.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { ABOUT_NOTHING } from '../utils/agents/change-registry/change-registry.js';
import { isScratchKey } from '../utils/agents/scratchpad/scratchpad.js';
import { createScratchpads, type ScratchpadServices } from '../utils/agents/scratchpad/scratchpads.js';
import { findOrigin } from '../utils/agents/session-brief/find-project.js';
import { Refusal } from '../utils/system/http/refusal.js';

type ScratchpadContext = ScratchpadServices & Pick<RouteContext, 'notebookManager' | 'recordChange'>;

/** Notes that agents keep for themselves while they work: one scratchpad for all, and one for each project. */
export function createScratchpadRoutes(context: ScratchpadContext) {
  const { notebookManager, recordChange } = context;
  const { open, listAll } = createScratchpads(context);
  const router = Router();

  router.post('/scratchpad/write', async (req, res) => {
    const body = recordOf(req.body);
    const key = requireKey(body.key);
    const { content, ifUpdatedAt } = body;
    // Only a missing or null content is refused; 0, false and an empty text can be written.
    if (content === undefined || content === null) throw new Refusal(400, 'Missing content');
    const scratchpad = await open(body);
    // Whoever adds to a note tells which state they have read (null: none), or would drop what others added meanwhile.
    const isExpected = (stored: ScratchEntry | null) =>
      ifUpdatedAt === undefined || ifUpdatedAt === (stored?.updatedAt ?? null);
    // The check is handed to write, which returns no entry when the state is not the expected one.
    // Without ifUpdatedAt any state passes, null passes only if the key is still free, and a time
    // passes only if it equals the stored one.
    const entry = await scratchpad.write(key, toText(content), isExpected);
    if (!entry) {
      const problem = ifUpdatedAt === null ? 'is there already' : 'has changed';
      throw new Refusal(409, `Scratch entry "${key}" ${problem}. Read it again before you replace it.`);
    }
    // The change points to the project, else to the folder, else to nothing.
    recordChange('scratchpad', `Wrote: ${key}`, textOf(body.projectId || body.folder) || ABOUT_NOTHING);
    const { size, createdAt, updatedAt } = entry;
    res.json({ success: true, key, size, createdAt, updatedAt });
  });

  router.get('/scratchpad/read', async ({ query }, res) => {
    res.json((await readNote(query)) satisfies ScratchNote);
  });

  router.get('/scratchpad/list', async ({ query }, res) => {
    // Only the exact text "true" counts; anything else lists the one scratchpad.
    const isAll = query.everywhere === 'true';
    const entries = isAll ? await listAll() : await (await open(query)).list();
    res.json({ entries, count: entries.length } satisfies ScratchList);
  });

  router.delete('/scratchpad/note', async ({ query }, res) => {
    const key = requireKey(query.key);
    const isGone = await (await open(query)).remove(key);
    if (!isGone) throw new Refusal(404, `Scratch entry "${key}" not found`);
    recordChange('scratchpad', `Deleted: ${key}`);
    res.json({ success: true });
  });

  router.delete('/scratchpad/clear', async ({ query }, res) => {
    const cleared = await (await open(query)).clear();
    // A null result is not recorded, yet the request still succeeds and reports 0.
    if (cleared !== null) recordChange('scratchpad', `Cleared ${cleared} entries`);
    res.json({ success: true, cleared: cleared ?? 0 });
  });

  router.post('/scratchpad/promote', async (req, res) => {
    const body = recordOf(req.body);
    // Checked again in readNote; doing it here too names a bad key before any other missing field.
    requireKey(body.key);
    // Stops at the first one missing, in this order. The cast is needed because map forgets that
    // there are exactly three.
    const [profileId, domain, title] = ['profileId', 'domain', 'title'].map((name) => {
      const text = textOf(body[name]);
      if (!text) throw new Refusal(400, `Missing ${name}`);
      return text;
    }) as [string, string, string];
    // The note is only read, so it stays in the scratchpad after its promotion.
    const { key, content } = await readNote(body);
    const origin = await findOrigin(context.projectIndexUtils, textOf(body.projectId));
    const page = await notebookManager.createPage(profileId, domain, null, title, content, [], origin);
    // Recorded once for each side, both pointing to the new page, and only after the page exists.
    recordChange('scratchpad', `Promoted: ${key}`, page.id);
    recordChange('notebook', `Promoted from scratchpad: ${key}`, page.id);
    res.json({ success: true, notebookPageId: page.id, domain, title });
  });

  // Shared by reading, where the fields come from the query, and promoting, where they come from
  // the body.
  async function readNote(asked: JsonRecord) {
    const key = requireKey(asked.key);
    const note = await (await open(asked)).read(key);
    if (!note) throw new Refusal(404, `Scratch entry "${key}" not found`);
    return note;
  }

  return router;
}

function requireKey(key: unknown): string {
  if (isScratchKey(key)) return key;
  throw new Refusal(400, 'Invalid key. Use 1-100 alphanumeric characters, hyphens, or underscores.');
}

/**
 * Objects and arrays become indented JSON, other values plain text: 42 gives "42". A null would
 * come out as "null", but the write route has refused it before.
 */
function toText(content: unknown): string {
  return typeof content === 'object' ? JSON.stringify(content, null, 2) : String(content);
}
