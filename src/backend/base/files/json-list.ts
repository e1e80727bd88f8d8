import { mkdirSync, readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { isRecord } from '../../../shared/unknown-values.js';
import { isMissing } from './json-file.js';
import { setAside } from './set-aside.js';
import { writeFileAtomicSync } from './write-atomic.js';

/** The list in a JSON file. Whatever keeps it from being read, the list is empty. */
export function readJsonList<Item>(path: string): Item[] {
  try {
    return readOrSetAside(path);
  } catch {
    return [];
  }
}

/**
 * Reads the list, has it changed and writes it, in one step without waiting: no other change of this process gets in
 * between. When `change` throws, nothing is written. A damaged file is set aside; one that cannot be read fails the change,
 * with the system's `code`.
 */
export function changeJsonList<Item, Result>(path: string, change: (items: Item[]) => Result): Result {
  const items = readOrSetAside<Item>(path);
  const result = change(items);
  mkdirSync(dirname(path), { recursive: true });
  writeFileAtomicSync(path, `${JSON.stringify(items, null, 2)}\n`);
  return result;
}

function readOrSetAside<Item>(path: string): Item[] {
  const text = readIfPresentSync(path);
  const items = text === null ? [] : parseList<Item>(text);
  if (!items) setAside(path);
  return items ?? [];
}

function parseList<Item>(text: string): Item[] | undefined {
  try {
    const value: unknown = JSON.parse(text);
    // Only this application writes the file, so its items are what was put in.
    return Array.isArray(value) ? (value.filter(isRecord) as Item[]) : undefined;
  } catch {
    return undefined;
  }
}

function readIfPresentSync(path: string): string | null {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}
