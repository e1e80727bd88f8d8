import { existsSync, readdirSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { exists } from '#base/files/json-file.js';
import { rename, rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { temporaryName } from '#base/files/write-atomic.js';
import type { MemoryEntry } from '../records/memory-entry.js';
import { LINE_END, readPieces, splitLines } from '../shards/growing-file.js';
import { readRowId } from './vector-rows.js';

export function getVectorPaths(basePath: string) {
  return {
    monthsDir: join(basePath, 'vectors', 'embeddings'),
    /** The one file of versions that did not yet part the vectors by months. */
    legacyPath: join(basePath, 'vectors', 'embeddings.jsonl'),
    /** The first versions wrote below the folder in which they were started. */
    workingPath: resolve('kestrelbay', 'vectors', 'embeddings.jsonl'),
  };
}

/**
 * Every vector file of a store in the order of reading: the months, then the one file of older versions. Each search asks
 * for them, and the way through the thread pool would take longer than the look.
 */
export function listVectorShardFiles(basePath: string): string[] {
  const { monthsDir, legacyPath, workingPath } = getVectorPaths(basePath);
  const paths = listNames(monthsDir)
    .filter((name) => name.endsWith('.jsonl'))
    .sort()
    .map((name) => join(monthsDir, name));
  if (existsSync(legacyPath)) paths.push(legacyPath);
  if (paths.length > 0) return paths;
  return existsSync(workingPath) ? [workingPath] : [];
}

function listNames(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}

/** The file that gets the vectors of a record. */
export function vectorShardPath(basePath: string, { timestamp }: MemoryEntry): string {
  const month = timestamp?.match(/^\d{4}-\d{2}/)?.[0] ?? new Date().toISOString().slice(0, 7);
  return join(getVectorPaths(basePath).monthsDir, `${month}.jsonl`);
}

/** Hands over every line that is not blank. A line is valid only during the call. */
export async function streamJsonl(path: string, onLine: (line: Buffer) => void): Promise<void> {
  const file = await open(path, 'r');
  try {
    for await (const piece of readPieces(file.fd)) {
      for (const line of splitLines(piece)) if (!isBlank(line)) onLine(line);
    }
  } finally {
    await file.close();
  }
}

/** Drops the rows whose id the predicate wants dropped; answers how many those were. Damaged lines stay. */
export function streamRewriteVectorFile(path: string, isDropped: (id: string) => boolean): Promise<number> {
  return fileQueue.run(resolve(path), async () => {
    if (!(await exists(path))) return 0;
    const temporaryPath = temporaryName(path);
    try {
      const droppedCount = await copyRows(path, temporaryPath, isDropped);
      if (droppedCount > 0) await rename(temporaryPath, path);
      return droppedCount;
    } finally {
      await rm(temporaryPath, { force: true });
    }
  });
}

async function copyRows(from: string, to: string, isDropped: (id: string) => boolean): Promise<number> {
  const source = await open(from, 'r');
  const target = await open(to, 'w');
  let droppedCount = 0;
  try {
    for await (const piece of readPieces(source.fd)) {
      const kept: Buffer[] = [];
      for (const line of splitLines(piece)) {
        if (isBlank(line)) continue;
        const id = readRowId(line);
        if (id !== undefined && isDropped(id)) droppedCount += 1;
        else kept.push(line, LINE_END);
      }
      await target.writeFile(Buffer.concat(kept));
    }
    // Without this a power cut after the rename can leave an empty file under the final name.
    if (droppedCount > 0) await target.sync();
    return droppedCount;
  } finally {
    await Promise.all([source.close(), target.close()]);
  }
}

function isBlank(line: Buffer): boolean {
  return line.length === 0 || (line[0]! <= 0x20 && line.toString().trim() === '');
}
