import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing } from '../../src/backend/base/files/json-file.js';
import type { StoredEntry } from '../../src/backend/common/memory-entry.js';
import { type JsonRecord, recordOf } from '../../src/shared/records.js';
import type { RouteContext } from '../server/route-context.js';
import type { KeystoneIndexUtils } from '../utils/keystones/keystone-index.js';

type CleanupContext = Partial<
  Pick<RouteContext, 'keystoneIndexUtils' | 'getKeystoneBaseDir' | 'debugLog'>
> & {
  memoryManager?: Pick<RouteContext['memoryManager'], 'getMemories' | 'deleteEntriesBatch'>;
};

export type CleanupResult = {
  deleted: number;
  liveKeystones: number;
  /** Only in a dry run. */
  ghostIds?: string[];
};

/**
 * Every keystone is copied into the memory store, where searches find it. This removes the copies of keystones that
 * the index no longer has.
 */
export async function cleanupGhostKeystones(
  { memoryManager, keystoneIndexUtils, getKeystoneBaseDir, debugLog }: CleanupContext,
  { dryRun = false }: { dryRun?: boolean } = {},
): Promise<CleanupResult> {
  if (!memoryManager || !keystoneIndexUtils || !getKeystoneBaseDir) {
    throw new Error(
      'cleanupGhostKeystones requires memoryManager, keystoneIndexUtils and getKeystoneBaseDir',
    );
  }
  const baseDir = getKeystoneBaseDir();
  if (!baseDir) throw new Error('cleanupGhostKeystones: no keystone base dir');

  const memories = await memoryManager.getMemories();
  // Read last, so that a keystone which is added meanwhile keeps its copy.
  const liveHashes = await readLiveHashes(keystoneIndexUtils, baseDir);
  const ghostIds = memories
    .filter((entry) => entry.type === 'keystone' && isGhost(entry, liveHashes, keystoneIndexUtils))
    .map(({ id }) => id);
  if (dryRun) return { deleted: 0, ghostIds, liveKeystones: liveHashes.size };

  if (ghostIds.length > 0) await memoryManager.deleteEntriesBatch(ghostIds);
  const result = { deleted: ghostIds.length, liveKeystones: liveHashes.size };
  debugLog?.(
    `[KeystoneCleanup] Removed ${result.deleted} ghost keystone mirror(s); index has ${result.liveKeystones} live hashes`,
  );
  return result;
}

async function readLiveHashes(keystoneIndex: KeystoneIndexUtils, baseDir: string): Promise<Set<string>> {
  await refuseDamagedIndex(baseDir);
  const { approved = [], pending = [] } = await keystoneIndex.readIndex(baseDir);
  return new Set([...approved, ...pending].flatMap((keystone) => listHashes(keystone, keystoneIndex)));
}

/**
 * The index module reads a damaged file as an empty index, and sets it aside when the next keystone comes. The copies of
 * all others would go, which are then the last that can be read.
 */
async function refuseDamagedIndex(baseDir: string): Promise<void> {
  const folder = join(baseDir, 'Keystone');
  try {
    const names = await readdir(folder);
    if (names.some((name) => name.startsWith('keystone_index.json.damaged-')))
      throw new Error('It was damaged');
    const text = await readFile(join(folder, 'keystone_index.json'), 'utf8');
    const { approved, pending = [], deleted = [] } = recordOf(JSON.parse(text));
    if (![approved, pending, deleted].every(Array.isArray)) throw new Error('It holds no keystones');
  } catch (error) {
    if (isMissing(error)) return;
    throw new Error('cleanupGhostKeystones: the keystone index cannot be read', { cause: error });
  }
}

function listHashes({ hash, content }: JsonRecord, keystoneIndex: KeystoneIndexUtils): string[] {
  return [
    ...(typeof hash === 'string' && hash ? [hash] : []),
    ...(typeof content === 'string' && content ? [keystoneIndex.hashText(content)] : []),
  ];
}

function isGhost(
  { content }: StoredEntry,
  liveHashes: Set<string>,
  keystoneIndex: KeystoneIndexUtils,
): boolean {
  return !content || !liveHashes.has(keystoneIndex.hashText(content));
}
