/*
 * Goes through the chat files in the folder for phones and describes each that has lines by title,
 * line count, hash and time of change. `listChats` chooses and orders the files, and `readTurn`
 * cuts a stored record down to what the phone gets. Wanted chats then share one budget of 2 MiB,
 * so those that come first by name are served first.
 */
import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { parseJsonLines } from '#base/files/json-lines.js';
import { listNames } from '#base/files/list-names.js';
import { withoutSyncCopies } from '#base/files/sync-copies.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { withoutDeletedLines } from '#store/shards/deleted-lines.js';
import { isPhoneChats, phoneChatsFolder, titleOfPhoneChats } from '../phone-chats-folder.js';
import { createPayloads, shortHash } from './payloads.js';

const MAX_MOBILECHATS_BYTES = 2 * 1024 * 1024;

type ChatEntry = { key: string; title: string; turns: number; hash: string; updatedAt: string };

/** The phone's own chats, for a phone that was paired anew. */
export async function collectPhoneChats(memoryPath: string, wanted: readonly string[]) {
  const folder = phoneChatsFolder(memoryPath);
  const payloads = createPayloads(MAX_MOBILECHATS_BYTES);
  const convs: ChatEntry[] = [];
  const slices = createWorkSlices();
  for (const name of await listChats(folder)) {
    if (slices.isOver()) await slices.next();
    const path = join(folder, name);
    // One file that cannot be read must not hide the others.
    const text = await readFile(path).then(
      (content) => withoutDeletedLines(content).toString(),
      () => '',
    );
    // Counted before `readTurn` leaves out records, so this can be more than the entries that are
    // sent.
    const turns = text.split('\n').filter((line) => line.trim()).length;
    if (turns === 0) continue;
    const key = name.slice(0, -'.jsonl'.length);
    const entries = parseJsonLines(text).filter(isRecord).flatMap(readTurn);
    const updatedAt = await stat(path).then(
      ({ mtime }) => mtime.toISOString(),
      () => '',
    );
    // Not of the file: the night's work tags memories, and every chat would go out again.
    const hash = shortHash(JSON.stringify(entries.map(({ id, content }) => [id, content])));
    const titles = new Set(entries.map(({ conversationTitle }) => textOf(conversationTitle)));
    // Several chats may lie in one file, whose name has lost the marks of their titles.
    const [title] = titles.size === 1 ? titles : [];
    // A lone title that is empty also gives way to the one made from the file's name.
    convs.push({ key, title: title || titleOfPhoneChats(key), turns, hash, updatedAt });
    if (!wanted.includes(key)) continue;
    // The oldest entries are dropped from the front, so they must stay in the order of the file.
    // Of 25 entries that are too large, 3 go first, then 3 of the remaining 22. The hash above
    // still covers all 25.
    await payloads.addNewest(key, entries, (newest) => ({ key, entries: newest }), { isWorthless: true });
  }
  return convs.length > 0 ? { data: { convs, bootstrap: payloads.bootstrap }, count: convs.length } : null;
}

async function listChats(folder: string): Promise<string[]> {
  return withoutSyncCopies((await listNames(folder)).filter(isPhoneChats)).sort();
}

/**
 * Gives a list of one or none, so that `flatMap` drops a record without an id or with content that
 * is no text.
 */
function readTurn({ timestamp, content, conversationId, conversationTitle, ...turn }: JsonRecord) {
  const { tags: given, metadata } = turn;
  // The phone's own id comes first, so that it can recognise its turn; the stored id only stands
  // in for it.
  const id = recordOf(metadata).phoneId || turn.id;
  if (!id || typeof content !== 'string') return [];
  const tags = listOf(given).filter((tag) => typeof tag === 'string');
  // What is empty becomes undefined, which JSON leaves out, so it costs nothing of the budget.
  return [
    {
      id,
      timestamp,
      content,
      conversationId: conversationId || undefined,
      conversationTitle: conversationTitle || undefined,
      provider: tagValue(tags, 'provider:') || undefined,
      model: tagValue(tags, 'model:') || undefined,
    },
  ];
}
