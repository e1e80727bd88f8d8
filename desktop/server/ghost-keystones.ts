import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isRecord } from '../../src/shared/records.js';
import type { RouteContext } from './route-context.js';
import type { ServiceModules } from './service-modules.js';

type CleanupContext = Pick<
  RouteContext,
  'memoryManager' | 'keystoneIndexUtils' | 'getKeystoneBaseDir' | 'debugLog'
>;

/** Removes the memories of keystones that no longer exist. */
export async function cleanUpGhostKeystones(
  { memoryManager, keystoneIndexUtils, getKeystoneBaseDir, debugLog }: CleanupContext,
  { cleanupGhostKeystones }: ServiceModules['keystoneCleanup'],
): Promise<void> {
  // An index that cannot be read looks like one without keystones, and the memories of all of them would go.
  if (!(await isKeystoneIndexReadable(getKeystoneBaseDir()))) return;
  await cleanupGhostKeystones({ memoryManager, keystoneIndexUtils, getKeystoneBaseDir, debugLog });
}

async function isKeystoneIndexReadable(baseDir: string): Promise<boolean> {
  try {
    const text = await readFile(join(baseDir, 'Keystone', 'keystone_index.json'), 'utf8');
    const index: unknown = JSON.parse(text);
    return isRecord(index) && Array.isArray(index.approved);
  } catch {
    return false;
  }
}
