import { readdir, readFile, rm } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { fileQueue } from '../base/files/work-queue.js';
import { writeFileAtomic } from '../base/files/write-atomic.js';
import { tagValue } from './memory-entry.js';
import { parseRecord } from './parse-record.js';
import { storeLog } from './store-log.js';

type Line = { text: string; key: string; timestamp: string; conversation?: string };

const GROUP_SUFFIX = /__([a-z0-9]+)\.jsonl$/i;
/** What the store names such a file today; the id keeps its letter case. */
const CANONICAL_NAME = /^[a-z0-9_-]+__[A-Za-z0-9]+\.jsonl$/;

/** One conversation may have got several files, named by older rules. Each group becomes its canonical file. */
export async function dedupeConversationFiles(basePath: string): Promise<void> {
  const folder = join(basePath, 'Kestrelbay', 'conversations');
  const names = await readdir(folder).catch(() => []);
  const groups = new Map<string, string[]>();
  for (const name of names.sort()) {
    const key = GROUP_SUFFIX.exec(name)?.[1]?.toLowerCase();
    if (key) groups.set(key, [...(groups.get(key) ?? []), name]);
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
  const texts = await Promise.all(paths.map((path) => readFile(path, 'utf8')));
  const lines = new Map<string, Line>();
  for (const line of texts.flatMap((text) => text.split(/\r?\n/)).filter((text) => text.trim())) {
    const described = describeLine(line);
    if (!lines.has(described.key)) lines.set(described.key, described);
  }
  const conversations = new Set([...lines.values()].flatMap(({ conversation }) => conversation ?? []));
  if (conversations.size > 1) return undefined;
  const merged = [...lines.values()].sort((a, b) => a.timestamp.localeCompare(b.timestamp));
  await writeFileAtomic(paths[0]!, merged.map(({ text }) => `${text}\n`).join(''));
  // A copy that cannot be deleted does no harm: the next start merges it again.
  for (const path of paths.slice(1)) await rm(path).catch(() => {});
  return merged.length;
}

/** Lines that are no records are carried over as they are: they may be all that is left of something. */
function describeLine(text: string): Line {
  const value = parseRecord(text);
  const timestamp = typeof value?.timestamp === 'string' ? value.timestamp : '';
  const tags = Array.isArray(value?.tags) ? value.tags.map(String) : [];
  const described = { text, timestamp, conversation: tagValue(tags, 'conversation:')?.toLowerCase() };
  if (value?.id) return { ...described, key: `id:${value.id}` };
  if (typeof value?.content === 'string') return { ...described, key: `tc:${timestamp}|${value.content}` };
  return { ...described, key: `line:${text}` };
}

/** Holds every file's lock, so that no line is appended between reading and deleting. */
function whileLocked<T>([path, ...others]: string[], task: () => Promise<T>): Promise<T> {
  if (path === undefined) return task();
  return fileQueue.run(resolve(path), () => whileLocked(others, task));
}
