import { join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { listNames } from '#base/files/list-names.js';
import { parseJson } from '#base/files/parse-json.js';
import { rename, rm } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { compareAges } from '#shared/values/recorded-times.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';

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

/**
 * For each store the phone's own copy, and for a phone that is new the newest one. An empty copy is what every phone begins
 * with: one that holds something goes before it, or nobody would ever get what a lost phone had.
 */
export async function readPhoneStores(profileRoot: string, deviceId: string): Promise<PhoneStore[]> {
  const folder = folderOf(profileRoot);
  const chosen = new Map<string, PhoneStore>();
  for (const name of await listStores(folder)) {
    const copy = await readCopy(folder, name);
    const other = copy && chosen.get(copy.store);
    if (copy && (!other || isBetter(copy, other))) chosen.set(copy.store, copy);
  }
  return [...chosen.values()];

  function isBetter(copy: PhoneStore, other: PhoneStore): boolean {
    const [isFull, isOwn] = [holdsSomething(copy.data), copy.deviceId === deviceId];
    if (isFull !== holdsSomething(other.data)) return isFull;
    if (isOwn !== (other.deviceId === deviceId)) return isOwn;
    return compareAges(Date.parse(copy.updatedAt) || 0, Date.parse(other.updatedAt) || 0, Date.now()) > 0;
  }
}

/** Plain values, such as a version or the name of a deck, say nothing beside lists that are empty. */
function holdsSomething(data: unknown, levels = 50): boolean {
  // Nobody nests nothing as deeply, unless to break the search.
  if (levels === 0) return true;
  if (!isContainer(data)) return Boolean(data);
  const values = Object.values(data);
  const containers = values.filter(isContainer);
  if (containers.length > 0) return containers.some((value) => holdsSomething(value, levels - 1));
  return Array.isArray(data) ? data.length > 0 : values.some(Boolean);
}

function isContainer(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}

async function listStores(folder: string): Promise<string[]> {
  return (await listNames(folder)).filter((name) => name.endsWith('.json')).sort();
}

/** Null for a copy that is missing or damaged. */
async function readCopy(folder: string, name: string): Promise<PhoneStore | null> {
  const text = await readIfPresent(join(folder, name));
  try {
    const copy: unknown = parseJson(text ?? '');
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
