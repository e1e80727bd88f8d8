import { readdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing, readIfPresent } from '../../../../src/backend/base/files/json-file.js';
import { writeFileAtomic } from '../../../../src/backend/base/files/write-atomic.js';
import { isRecord, textOf } from '../../../../src/shared/unknown-values.js';

/** The copy of one store of one phone. */
type PhoneStore = { store: string; deviceId: string; updatedAt: string; data: unknown };

/**
 * `<store>.json` is the newest copy. One of another phone is kept beside it under the name of that phone: a second phone
 * begins with empty stores, and would else replace what the first one has saved.
 */
export async function writePhoneStore(
  profileRoot: string,
  { store, deviceId, data }: { store: string; deviceId: string /** As JSON. */; data: string },
): Promise<void> {
  const folder = folderOf(profileRoot);
  const path = join(folder, `${store}.json`);
  const newest = await readCopy(folder, `${store}.json`);
  if (newest && newest.deviceId !== deviceId) await rename(path, join(folder, nameOf(newest)));
  const about = JSON.stringify({ updatedAt: new Date().toISOString(), deviceId });
  await writeFileAtomic(path, `${about.slice(0, -1)},"data":${data}}`);
  await rm(join(folder, nameOf({ store, deviceId })), { force: true });
}

/** For each store the phone's own copy. A phone that is new gets the newest one there is. */
export async function readPhoneStores(profileRoot: string, deviceId: string): Promise<PhoneStore[]> {
  const folder = folderOf(profileRoot);
  const chosen = new Map<string, PhoneStore>();
  for (const name of await listNames(folder)) {
    const copy = await readCopy(folder, name);
    const other = copy && chosen.get(copy.store);
    if (copy && (!other || isBetter(copy, other))) chosen.set(copy.store, copy);
  }
  return [...chosen.values()];

  function isBetter(copy: PhoneStore, other: PhoneStore): boolean {
    const isOwn = copy.deviceId === deviceId;
    return isOwn === (other.deviceId === deviceId) ? copy.updatedAt > other.updatedAt : isOwn;
  }
}

async function listNames(folder: string): Promise<string[]> {
  try {
    return (await readdir(folder)).filter((name) => name.endsWith('.json')).sort();
  } catch (error) {
    if (isMissing(error)) return [];
    throw error;
  }
}

/** Null for a copy that is missing or damaged. */
async function readCopy(folder: string, name: string): Promise<PhoneStore | null> {
  const text = await readIfPresent(join(folder, name));
  try {
    const copy: unknown = JSON.parse(text ?? '');
    if (!isRecord(copy) || copy.data === undefined) return null;
    const { deviceId, updatedAt, data } = copy;
    return { store: name.split('.')[0]!, deviceId: textOf(deviceId), updatedAt: textOf(updatedAt), data };
  } catch {
    return null;
  }
}

function nameOf({ store, deviceId }: Pick<PhoneStore, 'store' | 'deviceId'>): string {
  return `${store}.${deviceId.replace(/[^\w-]/g, '') || 'unknown'}.json`;
}

function folderOf(profileRoot: string): string {
  return join(profileRoot, 'mobile-backup');
}
