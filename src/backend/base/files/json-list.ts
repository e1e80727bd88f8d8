import { createJsonFile } from './json-file.js';
import { listWithDefaults } from './with-defaults.js';

/**
 * The list in a JSON file, with what older versions have left out. Throws when the file is there but cannot be read: its
 * owner would take an empty list for a lost one, and what is to be forgotten would stay in it.
 */
export function readJsonList<Item extends object>(path: string, defaults: Partial<Item>): Item[] {
  return openList(path, defaults).readNow();
}

/**
 * Has the list changed and writes it, with no other change in between. When `change` throws, nothing is written. A file
 * that cannot be read fails the change, with the system's `code`.
 */
export function changeJsonList<Item extends object, Result>(
  path: string,
  defaults: Partial<Item>,
  change: (items: Item[]) => Result | Promise<Result>,
): Promise<Result> {
  return openList(path, defaults).edit(change);
}

function openList<Item extends object>(path: string, defaults: Partial<Item>) {
  return createJsonFile<Item[]>({
    path,
    parse(value) {
      if (!Array.isArray(value)) throw new Error('Not a list');
      // Only this application writes the file: what has no default is as it was put in.
      return listWithDefaults(value, defaults) as Item[];
    },
    empty: () => [],
  });
}
