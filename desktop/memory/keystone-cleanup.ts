import type { JsonRecord } from '#shared/values/unknown-values.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import type { RouteContext } from '../server/route-context.js';
import type { KeystoneIndexUtils } from '../utils/knowledge/keystones/keystone-index.js';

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
 * the index no longer has. It spares those from before the index: when one was lost, they are all that is left of it.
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
  const { approved, pending = [], createdAt = '' } = await keystoneIndexUtils.readIndex(baseDir);
  const keystones = [...(approved ?? []), ...pending];
  const liveHashes = new Set(keystones.flatMap((keystone) => listHashes(keystone, keystoneIndexUtils)));
  const indexTime = approved ? timeOf({ timestamp: createdAt }) : Number.POSITIVE_INFINITY;
  const ghostIds = memories
    .filter((entry) => entry.type === 'keystone' && timeOf(entry) >= indexTime)
    .filter((entry) => isGhost(entry, liveHashes, keystoneIndexUtils))
    .map(({ id }) => id);
  if (dryRun) return { deleted: 0, ghostIds, liveKeystones: liveHashes.size };

  if (ghostIds.length > 0) await memoryManager.deleteEntriesBatch(ghostIds);
  const result = { deleted: ghostIds.length, liveKeystones: liveHashes.size };
  debugLog?.(
    `[KeystoneCleanup] Removed ${result.deleted} ghost keystone mirror(s); index has ${result.liveKeystones} live hashes`,
  );
  return result;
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
