import {
  appendFileSync,
  closeSync,
  mkdirSync,
  openSync,
  readFileSync,
  readSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { deserialize, serialize } from 'node:v8';
import { crc32 } from 'node:zlib';
import { renameSync, rmSync } from '#base/files/rename-and-remove.js';
import { temporaryName } from '#base/files/write-atomic.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { isAsNoted } from '../shards/file-stats.js';
import type { IndexedShards } from './store-jobs.js';

type Snapshot = {
  /** The shards' paths from the store's folder on, so that a copied profile never shows the memories of the first one. */
  names: string[];
  /** The user's home folder, from which the folders of their projects are named. */
  home: string;
  shards: IndexedShards;
};

/** What stands before the content: its sum, and the build that wrote it. */
const SUM_LENGTH = 4;
const HEAD_LENGTH = SUM_LENGTH + 8;

/** Snapshots of another build do not count, since it may have read the same lines otherwise. */
const BUILD = statSync(import.meta.filename).mtimeMs;

/** Keeps what was read of many shards, so that the next start need not read them. Answers whether that worked. */
export function saveShards(
  path: string,
  basePath: string,
  { paths, shards }: { paths: readonly string[]; shards: IndexedShards },
): boolean {
  const temporary = temporaryName(path);
  try {
    const names = paths.slice(0, shards.sizes.length).map((each) => each.slice(basePath.length + 1));
    const content = serialize({ names, home: homedir(), shards } satisfies Snapshot);
    const head = Buffer.alloc(HEAD_LENGTH);
    head.writeUInt32LE(crc32(content));
    head.writeDoubleLE(BUILD, SUM_LENGTH);
    mkdirSync(dirname(path), { recursive: true });
    // Not flushed: the sum tells when a power cut has spoiled it.
    writeFileSync(temporary, head);
    appendFileSync(temporary, content);
    renameSync(temporary, path);
    return true;
  } catch {
    rmSync(temporary, { force: true });
    return false;
  }
}

/** Reads a snapshot. Where it is damaged, or one of its shards has changed since, it is deleted, and the answer is nothing. */
export function loadShards(
  path: string,
  basePath: string,
): { paths: string[]; shards: IndexedShards } | undefined {
  try {
    // After an update, all of them are in vain.
    if (readHead(path).readDoubleLE(SUM_LENGTH) !== BUILD) throw new Error('of another build');
    const bytes = readFileSync(path);
    const content = bytes.subarray(HEAD_LENGTH);
    if (bytes.readUInt32LE() !== crc32(content)) throw new Error('damaged');
    const { names, home, shards }: Snapshot = deserialize(content);
    if (home !== homedir()) throw new Error('of another user');
    const paths = names.map((name) => join(basePath, name));
    if (!paths.every((each, number) => isSame(each, number, shards))) throw new Error('outdated');
    return { paths, shards: withOwnBuffers(shards) };
  } catch {
    rmSync(path, { force: true });
    return undefined;
  }
}

function readHead(path: string): Buffer {
  const head = Buffer.alloc(HEAD_LENGTH);
  const file = openSync(path, 'r');
  try {
    readSync(file, head);
  } finally {
    closeSync(file);
  }
  return head;
}

function isSame(path: string, number: number, shards: IndexedShards): boolean {
  // A shard that could not be read is no part of the snapshot.
  return Number.isNaN(shards.sizes[number]) || isAsNoted(path, number, shards);
}

/**
 * Copies the lists of numbers. As they were read, they are parts of one buffer, which would stay in memory as long as
 * any of them, and can be handed over once only.
 */
function withOwnBuffers<Value>(value: Value): Value;
function withOwnBuffers(value: unknown): unknown {
  if (ArrayBuffer.isView(value)) return (value as Uint8Array).slice();
  if (!isRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, withOwnBuffers(part)]));
}
