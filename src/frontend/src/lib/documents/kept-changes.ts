import { isRecord } from '#shared/values/unknown-values.js';
import { forget, readStored, STORAGE_KEYS, store, storedKeys } from '../window/storage.js';

/** What the user has changed of a document, and all that they may change of it as it was before. */
export type KeptChanges<Item> = { changes: Partial<Item>; since: Partial<Item> };

/** What a window has kept is its own for as long as it lives: the user goes on writing there. */
const WINDOW_ID = crypto.randomUUID();
if (globalThis.window) void navigator.locks?.request(lockOf(WINDOW_ID), () => new Promise(() => {}));

/** Writing a long text out takes too much time for every letter. */
const PAUSE_MS = 300;
const unwritten = new Map<string, () => KeptChanges<unknown>>();
globalThis.window?.addEventListener('pagehide', () => {
  for (const name of unwritten.keys()) write(name);
});

/**
 * Lies on this computer until the server has answered: no crash takes away what was typed. `name` is that of the document,
 * such as "notebook:abc".
 */
export function keepChanges<Item>(name: string, describe: () => KeptChanges<Item>): void {
  if (!unwritten.has(name)) setTimeout(() => write(name), PAUSE_MS);
  unwritten.set(name, describe);
}

function write(name: string): void {
  const describe = unwritten.get(name);
  unwritten.delete(name);
  if (describe) store(keyOf(name), JSON.stringify(describe()));
}

export function forgetChanges(name: string): void {
  unwritten.delete(name);
  const key = keyOf(name);
  if (readStored(key) !== null) forget(key);
}

/** Gives what a window that is gone has kept of a document. Whoever takes it keeps it from now on. */
export async function findKeptChanges<Item>(
  name: string,
): Promise<{ kept: KeptChanges<Item>; take: () => void } | null> {
  const found = (await listKept()).find((entry) => entry.name === name);
  const kept = found && readKept<Item>(found.key);
  if (!kept) return null;
  const take = () => {
    if (found.key === keyOf(name)) return;
    store(keyOf(name), JSON.stringify(kept));
    forget(found.key);
  };
  return { kept, take };
}

/** The names of all documents of the profile that begin so and have never reached the server. */
export async function listKeptNames(beginning: string): Promise<string[]> {
  return (await listKept()).map(({ name }) => name).filter((name) => name.startsWith(beginning));
}

async function listKept(): Promise<{ key: string; name: string }[]> {
  const beginning = beginningOfKeys();
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  const living = new Set(held.map(({ name }) => name));
  return storedKeys().flatMap((key) => {
    if (!key.startsWith(beginning)) return [];
    const end = key.lastIndexOf('#');
    const windowId = key.slice(end + 1);
    const isElsewhere = windowId !== WINDOW_ID && living.has(lockOf(windowId));
    return end < 0 || isElsewhere ? [] : [{ key, name: key.slice(beginning.length, end) }];
  });
}

function readKept<Item>(key: string): KeptChanges<Item> | null {
  try {
    const kept: unknown = JSON.parse(readStored(key) ?? 'null');
    // Written by `keepChanges`, and by nobody else.
    return isRecord(kept) && isRecord(kept.changes) && isRecord(kept.since)
      ? (kept as KeptChanges<Item>)
      : null;
  } catch {
    return null;
  }
}

function keyOf(name: string): string {
  return `${beginningOfKeys()}${name}#${WINDOW_ID}`;
}

function beginningOfKeys(): string {
  return `kestrelbay-draft:${readStored(STORAGE_KEYS.activeProfileId)}/`;
}

function lockOf(windowId: string): string {
  return `kestrelbay-window:${windowId}`;
}
