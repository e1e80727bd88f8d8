import { mkdirSync, readFileSync, renameSync } from 'node:fs';
import { dirname } from 'node:path';
import { isRecord } from '../../../shared/records.js';
import { damagedName, isMissing } from './json-file.js';
import { writeFileAtomicSync } from './write-atomic.js';

/** The list in a JSON file. Whatever keeps it from being read, the list is empty. */
export function readJsonList<Item>(path: string): Item[] {
  try {
    return parseList<Item>(readFileSync(path, 'utf8')) ?? [];
  } catch {
    return [];
  }
}

/**
 * Reads the list, has it changed and writes it, in one step without waiting: no other change of this process gets in
 * between. When `change` throws, nothing is written. A damaged file is kept beside the new one; one that cannot be read
 * fails the change, with the system's `code`.
 */
export function changeJsonList<Item, Result>(path: string, change: (items: Item[]) => Result): Result {
  const text = readIfPresentSync(path);
  const stored = text === null ? [] : parseList<Item>(text);
  const items = stored ?? [];
  const result = change(items);
  if (!stored) renameSync(path, damagedName(path));
  mkdirSync(dirname(path), { recursive: true });
  writeFileAtomicSync(path, `${JSON.stringify(items, null, 2)}\n`);
  return result;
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
