import { join, resolve } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { appendJsonLines, parseJsonLines } from '#base/files/json-lines.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { PostedTweet, PostedTweetList } from '#shared/writing/tweet-drafts.js';
import type { StoredDraft } from './draft-queue.js';

const POSTED_LIST_CAP = 100;

/** With all that the draft needs should it come back. */
type LoggedTweet = PostedTweet & Partial<Pick<StoredDraft, 'metadata' | 'threadId'>>;

/** The latest, newest first, and how many there are. */
export async function listPosted(folder: string, limit = 0): Promise<PostedTweetList> {
  const entries = await readLog(folder);
  const posted = entries
    .slice(-Math.max(POSTED_LIST_CAP, limit))
    .reverse()
    .map(({ metadata, threadId, ...tweet }) => tweet);
  return { posted, total: entries.length };
}

/** The oldest entry of this id, as `removePosted` takes it away. */
export async function findPosted(folder: string, id: string): Promise<LoggedTweet | undefined> {
  return (await readLog(folder)).find((entry) => entry.id === id);
}

async function readLog(folder: string): Promise<LoggedTweet[]> {
  const text = (await readIfPresent(getLogPath(folder))) ?? '';
  // Only this application writes the log, so its entries are what was put in.
  return parseJsonLines(text).filter(isRecord) as LoggedTweet[];
}

export async function addPosted(
  folder: string,
  { draft, postedUrl, nowMs }: { draft: StoredDraft; postedUrl: string; nowMs: number },
): Promise<PostedTweet> {
  const { id, text, source, generatedAt, editedAt = null, model, metadata, threadId } = draft;
  const postedAt = new Date(nowMs).toISOString();
  const entry = {
    id,
    text,
    source,
    generatedAt,
    editedAt,
    postedAt,
    postedUrl: postedUrl.trim() || null,
    model,
  };
  // The draft is deleted next.
  const logged: LoggedTweet = { ...entry, metadata, threadId };
  await appendJsonLines(getLogPath(folder), [logged], { isFlushed: true });
  return entry;
}

/** Removes the oldest entry of this id. Lines that cannot be read stay as they are. */
export function removePosted(folder: string, id: string): Promise<'removed' | 'no-entry' | 'no-log'> {
  const path = getLogPath(folder);
  return fileQueue.run(resolve(path), async () => {
    const text = await readIfPresent(path);
    if (text === null) return 'no-log';
    const lines = text.split('\n').filter(Boolean);
    const index = lines.findIndex((line) =>
      parseJsonLines(line).some((entry) => isRecord(entry) && entry.id === id),
    );
    if (index < 0) return 'no-entry';
    const kept = lines.toSpliced(index, 1);
    await writeFileAtomic(path, kept.map((line) => `${line}\n`).join(''));
    return 'removed';
  });
}

function getLogPath(folder: string): string {
  return join(folder, 'posted.jsonl');
}
