import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { createJsonFile } from '#base/files/json-file.js';
import { listIds } from '#base/files/list-ids.js';
import { rm } from '#base/files/rename-and-remove.js';
import { withDefaults } from '#base/files/with-defaults.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { TWEET_CHAR_LIMIT, type TweetDraft } from '#shared/writing/tweet-drafts.js';
import { isDraftId, makeDraftId } from './draft-id.js';

/** `threadId` is the creator's own mark. */
export type StoredDraft = TweetDraft & { threadId: string | null };

const DEFAULTS: StoredDraft = {
  id: '',
  text: '',
  source: 'manual',
  generatedAt: '',
  model: null,
  charCount: 0,
  overLimit: false,
  metadata: null,
  threadId: null,
};

/** Those that wait for the user, each in a file of its own, newest first. Rejects when nobody can tell which there are. */
export async function listDrafts(folder: string, debugLog: DebugLog): Promise<StoredDraft[]> {
  const ids = await listIds(getPendingFolder(folder), isDraftId);
  const drafts: StoredDraft[] = [];
  for (const id of ids) {
    try {
      const draft = await readDraft(folder, id);
      if (draft) drafts.push(draft);
    } catch {
      debugLog('[tweet-drafts] a draft could not be read');
    }
  }
  return drafts.sort((a, b) => b.generatedAt.localeCompare(a.generatedAt));
}

/** `fields` are a creator's: who it is, its model, and what the draft was written from. */
export async function createDraft(
  folder: string,
  { text, fields, nowMs }: { text: string; fields: JsonRecord; nowMs: number },
): Promise<StoredDraft> {
  const draft = {
    id: makeDraftId(nowMs),
    text: text.trim(),
    source: textOf(fields.source) || 'manual',
    generatedAt: new Date(nowMs).toISOString(),
    model: textOf(fields.model) || null,
    threadId: textOf(fields.threadId) || null,
    metadata: (fields.metadata ?? null) as StoredDraft['metadata'],
    ...measure(text.trim()),
  };
  await openDraft(folder, draft.id).update(() => draft);
  return draft;
}

/** Puts one back that had left the queue. */
export async function restoreDraft(
  folder: string,
  { text, editedAt, ...draft }: Omit<StoredDraft, 'charCount' | 'overLimit'>,
): Promise<StoredDraft> {
  const restored = { ...draft, text, ...measure(text), ...(editedAt && { editedAt }) };
  await openDraft(folder, draft.id).update(() => restored);
  return restored;
}

/** Null when there is no such draft. */
export function editDraft(
  folder: string,
  { id, text, nowMs }: { id: string; text: string; nowMs: number },
): Promise<StoredDraft | null> {
  const editedAt = new Date(nowMs).toISOString();
  return openDraft(folder, id).update(
    (draft) => draft && { ...draft, text: text.trim(), ...measure(text.trim()), editedAt },
  );
}

/**
 * Takes a draft out of the queue once `keep` has found it another place. Null when there is no such draft. Edits wait
 * meanwhile: a draft that is being posted must not come back by one.
 */
export async function removeDraft<Kept>(
  folder: string,
  id: string,
  keep: (draft: StoredDraft) => Promise<Kept>,
): Promise<Kept | null> {
  const file = openDraft(folder, id);
  let kept: Kept | null = null;
  await file.update(async (draft) => {
    if (!draft) return null;
    kept = await keep(draft);
    await rm(file.path);
    return null;
  });
  return kept;
}

/** Null also for one that cannot be read, which is set aside. */
export function readDraft(folder: string, id: string): Promise<StoredDraft | null> {
  return openDraft(folder, id).read();
}

function openDraft(folder: string, id: string) {
  return createJsonFile<StoredDraft | null>({
    path: join(getPendingFolder(folder), `${id}.json`),
    parse(value) {
      if (!isRecord(value) || typeof value.text !== 'string') throw new Error('Not a draft');
      return { ...withDefaults(value, DEFAULTS), id };
    },
    empty: () => null,
  });
}

function measure({ length }: string) {
  return { charCount: length, overLimit: length > TWEET_CHAR_LIMIT };
}

function getPendingFolder(folder: string): string {
  return join(folder, 'pending');
}
