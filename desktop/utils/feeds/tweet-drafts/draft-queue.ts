import { readdir, rm } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import type { DebugLog } from '../../../../src/backend/base/debug-log.js';
import { createJsonFile } from '../../../../src/backend/base/files/json-file.js';
import { fileQueue } from '../../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../../src/backend/base/files/write-atomic.js';
import { TWEET_CHAR_LIMIT, type TweetDraft } from '../../../../src/shared/tweet-drafts.js';
import { isRecord, type JsonRecord, textOf } from '../../../../src/shared/unknown-values.js';
import { makeDraftId } from './draft-id.js';

/** `threadId` is the creator's own mark. */
export type StoredDraft = TweetDraft & { threadId: string | null };

/** Those that wait for the user, each in a file of its own, newest first. */
export async function listDrafts(folder: string, debugLog: DebugLog): Promise<StoredDraft[]> {
  const names = await readdir(getPendingFolder(folder)).catch(() => []);
  const drafts: StoredDraft[] = [];
  for (const name of names.filter((each) => each.endsWith('.json'))) {
    try {
      const draft = await readDraft(folder, name.slice(0, -'.json'.length));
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
  await writeDraft(folder, draft);
  return draft;
}

/** Null when there is no such draft. */
export function editDraft(
  folder: string,
  { id, text, nowMs }: { id: string; text: string; nowMs: number },
): Promise<StoredDraft | null> {
  return withDraft(folder, id, async (draft) => {
    const editedAt = new Date(nowMs).toISOString();
    const edited = { ...draft, text: text.trim(), ...measure(text.trim()), editedAt };
    await writeDraft(folder, edited);
    return edited;
  });
}

/** Takes a draft out of the queue once `keep` has found it another place. Null when there is no such draft. */
export function removeDraft<Kept>(
  folder: string,
  id: string,
  keep: (draft: StoredDraft) => Promise<Kept>,
): Promise<Kept | null> {
  return withDraft(folder, id, async (draft) => {
    const kept = await keep(draft);
    await rm(getDraftPath(folder, id));
    return kept;
  });
}

/**
 * One change at a time: a draft that is being posted must not come back by an edit. The queue is not that of the file, for
 * which its reader waits.
 */
function withDraft<Result>(
  folder: string,
  id: string,
  change: (draft: StoredDraft) => Promise<Result>,
): Promise<Result | null> {
  return fileQueue.run(`${resolve(getDraftPath(folder, id))} change`, async () => {
    const draft = await readDraft(folder, id);
    return draft && change(draft);
  });
}

/** Null also for one that is damaged, which is set aside. */
export function readDraft(folder: string, id: string): Promise<StoredDraft | null> {
  const file = createJsonFile<StoredDraft | null>({
    path: getDraftPath(folder, id),
    parse(value) {
      if (!isRecord(value) || typeof value.text !== 'string') throw new Error('Not a draft');
      // Only this application writes drafts, so their fields are what was put in.
      return { ...value, id, generatedAt: textOf(value.generatedAt) } as StoredDraft;
    },
    empty: () => null,
  });
  return file.read();
}

function writeDraft(folder: string, draft: StoredDraft): Promise<void> {
  return writeFileAtomic(getDraftPath(folder, draft.id), `${JSON.stringify(draft, null, 2)}\n`);
}

function measure({ length }: string) {
  return { charCount: length, overLimit: length > TWEET_CHAR_LIMIT };
}

function getDraftPath(folder: string, id: string): string {
  return join(getPendingFolder(folder), `${id}.json`);
}

function getPendingFolder(folder: string): string {
  return join(folder, 'pending');
}
