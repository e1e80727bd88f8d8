import { resolve } from 'node:path';
import { isCurrent, type KeystoneLists } from './keystone.js';

/** What an approved keystone said until it was edited, replaced or deleted. */
export type OldWords = { id: string; content: string; isDeleted: boolean };

type Listener = (old: readonly OldWords[]) => Promise<unknown>;

const listeners = new Map<string, Listener[]>();

/**
 * For whoever keeps texts that quote keystones: is told, after each change of the index, which words hold no longer, and the
 * change waits until it is done.
 */
export function onOldWords(baseDir: string, listener: Listener): void {
  const key = resolve(baseDir);
  listeners.set(key, [...(listeners.get(key) ?? []), listener]);
}

/** To be called before a change: answers what finds and tells the old words after it. */
export function followWords(baseDir: string, index: KeystoneLists): (changed: KeystoneLists) => OldWords[] {
  if (!listeners.has(resolve(baseDir))) return () => [];
  const before = readWords(index);
  return (changed) => {
    const after = readWords(changed);
    const ids = new Set(changed.approved?.map(({ id }) => id));
    return Array.from(before, ([id, content]) => ({ id, content, isDeleted: !ids.has(id) })).filter(
      ({ id, content }) => after.get(id) !== content,
    );
  };
}

export async function tellOldWords(baseDir: string, old: readonly OldWords[]): Promise<void> {
  if (old.length === 0) return;
  for (const listener of listeners.get(resolve(baseDir)) ?? []) await listener(old);
}

const readWords = ({ approved = [] }: KeystoneLists) =>
  new Map(approved.filter(isCurrent).map(({ id, content }) => [id, content]));
