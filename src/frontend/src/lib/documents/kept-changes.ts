import { isRecord } from '#shared/values/unknown-values.js';
import { forget, readStored, STORAGE_KEYS, store, storedKeys } from '../window/storage.js';

/** What the user has changed in a document, and, as `since`, all that they can change in it as it was before. */
export type KeptChanges<Item> = { changes: Partial<Item>; since: Partial<Item> };

/**
 * Each window keeps changes under its own id and holds a lock of that name for as long as it lives. Until then, no
 * other window takes them over: the user may still be writing there.
 */
const WINDOW_ID = crypto.randomUUID();
if (globalThis.window) void navigator.locks?.request(lockOf(WINDOW_ID), () => new Promise(() => {}));

/** A long text takes too long to be stored anew for every letter. */
const PAUSE_MS = 300;
const unwritten = new Map<
  string,
  { describe: () => KeptChanges<unknown>; timer: ReturnType<typeof setTimeout> }
>();
globalThis.window?.addEventListener('pagehide', () => {
  for (const name of unwritten.keys()) writeChanges(name);
});

/**
 * Keeps changes on this computer until the server has them, so that no crash takes away what was typed. `name` is that
 * of the document, such as "notebook:abc". With a delay, the server mostly has them before they are written here.
 */
export function keepChanges<Item>(name: string, describe: () => KeptChanges<Item>, delayMs = 0): void {
  const timer = unwritten.get(name)?.timer ?? setTimeout(() => writeChanges(name), PAUSE_MS + delayMs);
  unwritten.set(name, { describe, timer });
}

/** Writes down at once what `keepChanges` was told last. */
export function writeChanges(name: string): void {
  const next = unwritten.get(name);
  putAside(name);
  if (next) store(keyOf(name), JSON.stringify(next.describe()));
}

export function forgetChanges(name: string): void {
  putAside(name);
  const key = keyOf(name);
  if (readStored(key) !== null) forget(key);
}

function putAside(name: string): void {
  clearTimeout(unwritten.get(name)?.timer);
  unwritten.delete(name);
}

/** Finds the changes of a document that a closed window has left behind. `take` makes them this window's own. */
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

/**
 * The names, with this beginning, of all of the profile's documents whose changes a window has left behind. What is being
 * written, here or in another window, is not among them.
 */
export async function listLeftNames(beginning: string): Promise<string[]> {
  const names = (await listKept()).map(({ name }) => name);
  return names.filter((name) => name.startsWith(beginning) && !isKeptHere(name));
}

const isKeptHere = (name: string) => unwritten.has(name) || readStored(keyOf(name)) !== null;

async function listKept(): Promise<{ key: string; name: string }[]> {
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  const living = new Set(held.map(({ name }) => name));
  return storedKeys().flatMap((key) => {
    if (!key.startsWith(STORAGE_KEYS.draft)) return [];
    const end = key.lastIndexOf('#');
    const windowId = key.slice(end + 1);
    const isElsewhere = windowId !== WINDOW_ID && living.has(lockOf(windowId));
    return end < 0 || isElsewhere ? [] : [{ key, name: key.slice(STORAGE_KEYS.draft.length, end) }];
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
  return `${STORAGE_KEYS.draft}${name}#${WINDOW_ID}`;
}

function lockOf(windowId: string): string {
  return `kestrelbay-window:${windowId}`;
}
