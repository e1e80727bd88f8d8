import { isRecord } from '../../../shared/unknown-values.js';
import { createJsonFileSync } from './json-file-sync.js';

/** The list in a JSON file. Whatever keeps it from being read, the list is empty. */
export function readJsonList<Item>(path: string): Item[] {
  try {
    return openList<Item>(path).read();
  } catch {
    return [];
  }
}

/**
 * Has the list changed and writes it, with no other change in between. When `change` throws, nothing is written. A file
 * that cannot be read fails the change, with the system's `code`.
 */
export function changeJsonList<Item, Result>(path: string, change: (items: Item[]) => Result): Result {
  return openList<Item>(path).edit(change);
}

function openList<Item>(path: string) {
  return createJsonFileSync<Item[]>({
    path,
    parse(value) {
      if (!Array.isArray(value)) throw new Error('Not a list');
      // Only this application writes the file, so its items are what was put in.
      return value.filter(isRecord) as Item[];
    },
    empty: () => [],
  });
}
