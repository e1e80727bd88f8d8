import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { createJsonFile } from '#base/files/json-file.js';
import { listIds } from '#base/files/list-ids.js';
import { withDefaults } from '#base/files/with-defaults.js';
import { isPhoneId } from '#base/paths/path-names.js';
import { compareTexts } from '#base/text/compare-texts.js';
import type { BookDiscussion, DiscussionSummary } from '#shared/notebook/book-club.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { bookDir, sanitizeDiscussionId, sanitizeId } from './book-folder.js';
import { changeBook } from './book-index.js';

/** What the phone sends of a discussion: some messages, and the place of the first in the whole conversation. */
type NewMessages = { msgIdx?: unknown; messages?: unknown; startedAt?: unknown; pageAtStart?: unknown };

const EMPTY: BookDiscussion = { id: '', bookId: '', startedAt: '', pageAtStart: null, messages: [] };

/** The newest first. */
export async function listDiscussions(profileRoot: string, bookId: unknown): Promise<DiscussionSummary[]> {
  const discussions = await readDiscussions(profileRoot, bookId);
  return discussions.map(({ id, startedAt, pageAtStart, messages }) => ({
    id,
    startedAt: startedAt || null,
    pageAtStart,
    messageCount: messages.length,
  }));
}

export async function readDiscussions(profileRoot: string, bookId: unknown): Promise<BookDiscussion[]> {
  const folder = bookDir(profileRoot, bookId);
  const ids = await listIds(join(folder, 'discussions'), isPhoneId).catch(() => []);
  const discussions = await Promise.all(
    ids.map((id) =>
      openDiscussion(folder, id)
        .read()
        .catch(() => null),
    ),
  );
  return discussions
    .filter((discussion) => discussion !== null)
    .sort((a, b) => compareTexts(b.startedAt, a.startedAt));
}

export async function readDiscussion(
  profileRoot: string,
  bookId: unknown,
  discussionId: unknown,
): Promise<BookDiscussion | null> {
  return openDiscussion(bookDir(profileRoot, bookId), sanitizeDiscussionId(discussionId)).read();
}

/** Messages that were sent before are passed over, so that the phone may send any part again. */
export async function appendDiscussionMessages(
  profileRoot: string,
  bookId: unknown,
  discussionId: unknown,
  sent: NewMessages,
): Promise<{ applied: true; appended: number } | { applied: false; reason: 'already-applied' }> {
  const first = readPlace(sent.msgIdx);
  const messages = Array.isArray(sent.messages) ? (sent.messages as JsonRecord[]) : [];
  if (first === null || messages.length === 0) throw new Error('malformed discussion-append');
  const id = sanitizeDiscussionId(discussionId);
  const ofBook = sanitizeId(bookId);

  return changeBook(profileRoot, ofBook, async (folder) => {
    const file = openDiscussion(folder, id);
    const discussion = (await file.read()) ?? {
      id,
      bookId: ofBook,
      startedAt: textOf(sent.startedAt) || new Date().toISOString(),
      pageAtStart: typeof sent.pageAtStart === 'number' ? sent.pageAtStart : null,
      messages: [],
    };
    const stored = discussion.messages;
    if (first > stored.length) throw new Error('message-gap');
    const added = messages.slice(countStored(messages, stored, first));
    if (added.length === 0) return { applied: false, reason: 'already-applied' };
    await file.update(() => ({ ...discussion, messages: [...stored, ...added] }));
    return { applied: true, appended: added.length };
  });
}

/**
 * How many of the messages are here. A phone that was restored from its backup counts from an earlier place on. What is said
 * there now comes last, since by its place alone it would be taken for what was said before.
 */
function countStored(messages: JsonRecord[], stored: JsonRecord[], first: number): number {
  let place = first;
  while (!stored.slice(place).every((message, index) => saysTheSame(message, messages[index]))) place += 1;
  return stored.length - place;
}

/** True where nothing was sent for the stored one. */
function saysTheSame(stored: JsonRecord, sent: JsonRecord = stored): boolean {
  return isDeepStrictEqual([stored.role, stored.content], [sent.role, sent.content]);
}

function openDiscussion(folder: string, id: string) {
  return createJsonFile<BookDiscussion | null>({
    path: join(folder, 'discussions', `${id}.json`),
    parse(value) {
      if (!isRecord(value)) throw new Error('Not a discussion');
      return withDefaults({ ...value, id, messages: listOf(value.messages).filter(isRecord) }, EMPTY);
    },
    empty: () => null,
  });
}

function readPlace(value: unknown): number | null {
  const place = typeof value === 'string' && value !== '' ? Number(value) : value;
  return Number.isInteger(place) && Number(place) >= 0 ? Number(place) : null;
}
