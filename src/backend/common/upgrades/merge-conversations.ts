import { readFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { readFolder } from '#base/files/read-folder.js';
import { rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { addToGroup } from '#shared/values/group-by.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { parseRecord } from '../records/parse-record.js';
import { LINE_END, splitLines } from '../shards/growing-file.js';
import { storeLog } from '../store-log.js';

type Line = { bytes: Buffer; key: string; timestamp: string; conversation?: string };

const GROUP_SUFFIX = /__([a-z0-9]+)\.jsonl$/i;
/** What the store names such a file today; the id keeps its letter case. */
const CANONICAL_NAME = /^[a-z0-9_-]+__[A-Za-z0-9]+\.jsonl$/;

/** One conversation may have got several files, named by older rules. Each group becomes its canonical file. */
export async function dedupeConversationFiles(basePath: string): Promise<void> {
  const folder = join(basePath, 'Kestrelbay', 'conversations');
  const entries = await readFolder(folder).catch(() => []);
  // What a link points to may be in the same group, and would be deleted as its own copy.
  const names = entries.filter((entry) => !entry.isSymbolicLink()).map(({ name }) => name);
  const groups = new Map<string, string[]>();
  for (const name of names.sort()) {
    const key = GROUP_SUFFIX.exec(name)?.[1]?.toLowerCase();
    if (key) addToGroup(groups, key, name);
  }
  for (const [key, group] of groups) {
    if (group.length > 1) await mergeGroup(folder, key, group);
  }
}

async function mergeGroup(folder: string, key: string, group: string[]): Promise<void> {
  const canonical = group.find((name) => CANONICAL_NAME.test(name));
  if (!canonical) {
    storeLog.warn(
      `Dedup skipped for group __${key}: no canonical lowercase filename in [${group.join(', ')}]. Manual review needed.`,
    );
    return;
  }
  const others = group.filter((name) => name !== canonical);
  const paths = [canonical, ...others].map((name) => join(folder, name));
  try {
    const count = await whileLocked(paths, () => mergeFiles(paths));
    if (count === undefined) return;
    storeLog.info(
      `Deduped conversations/__${key}: merged ${group.length} files (${count} unique entries) → ${canonical}, removed ${others.length} duplicate(s)`,
    );
  } catch (error) {
    storeLog.error(`Dedup failed for group __${key}:`, error);
  }
}

/**
 * Merges into the first file. Any file that cannot be read ends it before something is written or deleted. Nothing is
 * done for different conversations: a file name holds only the beginning of an id, and ids may be made from names.
 */
async function mergeFiles(paths: string[]): Promise<number | undefined> {
  const contents = await Promise.all(paths.map((path) => readFile(path)));
  const lines = new Map<string, Line>();
  for (const bytes of contents.flatMap((content) => [...splitLines(content)])) {
    const line = describeLine(bytes);
    if (line && !lines.has(line.key)) lines.set(line.key, line);
  }
  const conversations = new Set([...lines.values()].flatMap(({ conversation }) => conversation ?? []));
  if (conversations.size > 1) return undefined;
  const merged = [...lines.values()].sort((a, b) => a.timestamp.localeCompare(b.timestamp));
  const text = Buffer.concat(merged.flatMap(({ bytes }) => [bytes, LINE_END]));
  // A file whose lines were all deleted must still not pass for one that never got any: see `rewriteShard`.
  const emptied = contents.find(({ length }) => length > 0);
  await writeFileAtomic(paths[0]!, text.length > 0 ? text : (emptied ?? text));
  // A copy that cannot be deleted does no harm: the next start merges it again.
  for (const path of paths.slice(1)) await rm(path).catch(() => {});
  return merged.length;
}

/**
 * Lines that are no records are carried over as they are, byte by byte: they may be all that is left of something. A
 * record repeats another one only if it says the same: ids were given twice, and both sides of a talk may say "yes".
 */
function describeLine(bytes: Buffer): Line | undefined {
  const text = bytes.toString().trim();
  if (text === '') return undefined;
  const { id, timestamp, content, tags, metadata } = parseRecord(text) ?? {};
  const names = listOf(tags).map(String);
  const speaker = tagValue(names, 'speaker:') ?? recordOf(metadata).messageRole;
  // Lines that are not UTF-8 read alike, whatever they say, so only their bytes tell them apart.
  const isReadable = typeof content === 'string' && !text.includes('\uFFFD');
  return {
    bytes,
    key: isReadable ? JSON.stringify([id || timestamp, speaker, content]) : bytes.toString('latin1'),
    timestamp: textOf(timestamp),
    conversation: tagValue(names, 'conversation:')?.toLowerCase(),
  };
}

/** Holds every file's lock, so that no line is appended between reading and deleting. */
function whileLocked<T>([path, ...others]: string[], task: () => Promise<T>): Promise<T> {
  if (path === undefined) return task();
  return fileQueue.run(resolve(path), () => whileLocked(others, task));
}
