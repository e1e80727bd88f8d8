import { closeSync, existsSync, openSync, readSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import type { DatabaseSyncInstance } from '@photostructure/sqlite';

export type StateDatabase = DatabaseSyncInstance;
export type OpenStateDatabase = (path: string) => StateDatabase;

/** The editor holds its locks for moments only. */
const LOCK_TIMEOUT_MS = 500;
/** Of a database file: says whether it has a log beside it. */
const READ_VERSION_PLACE = 18;
const WITH_LOG = 2;

/** Rejects where the native half of the SQLite reader does not fit this computer. */
export async function loadStateDatabases(): Promise<OpenStateDatabase> {
  const { DatabaseSync } = await import('@photostructure/sqlite');
  return (path) => new DatabaseSync(locate(path), { readOnly: true, timeout: LOCK_TIMEOUT_MS });
}

/** Opened by its path, a database whose log is gone would get two new files in the editor's folder. */
function locate(path: string): string {
  if (readVersion(path) !== WITH_LOG || existsSync(`${path}-wal`)) return path;
  return `${pathToFileURL(path).href}?immutable=1`;
}

function readVersion(path: string): number | undefined {
  const file = openSync(path, 'r');
  try {
    const bytes = new Uint8Array(1);
    readSync(file, bytes, 0, 1, READ_VERSION_PLACE);
    return bytes[0];
  } finally {
    closeSync(file);
  }
}

/** The JSON of a column, which holds it as text or as bytes; undefined when there is none. */
export function parseValue(value: unknown): unknown {
  try {
    return JSON.parse(typeof value === 'string' ? value : Buffer.from(value as Uint8Array).toString());
  } catch {
    return undefined;
  }
}

/** The values of some keys of the editor's own table, by key. */
export function readItems(database: StateDatabase, keys: readonly string[]): Map<string, unknown> {
  const places = keys.map(() => '?').join(', ');
  const rows = database.prepare(`SELECT key, value FROM ItemTable WHERE key IN (${places})`).all(...keys);
  return new Map(rows.map(({ key, value }) => [String(key), parseValue(value)]));
}
