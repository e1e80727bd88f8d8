import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, vi } from 'vitest';
import { MemoryManager, type MemoryManagerOptions } from './memory-manager.js';

/** A profile folder of its own for a test file, with helpers to write and read what lies in its memory store. */
export function createTestStore() {
  const folders: string[] = [];
  const stores: MemoryManager[] = [];

  // The store tells of every record that it writes or passes over.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  afterAll(async () => {
    await Promise.all(stores.map((store) => store.close()));
    await Promise.all(folders.map((folder) => rm(folder, { recursive: true, force: true, maxRetries: 3 })));
  });

  /** Each call opens a new store; `files` maps paths under it to texts. */
  async function open(files: Record<string, string> = {}, options: MemoryManagerOptions = {}) {
    const profileDir = await mkdtemp(join(tmpdir(), 'memories-'));
    folders.push(profileDir);
    const basePath = join(profileDir, 'memories');
    const write = async (path: string, text: string) => {
      await mkdir(dirname(join(basePath, path)), { recursive: true });
      await writeFile(join(basePath, path), text);
    };
    for (const [path, text] of Object.entries(files)) await write(path, text);
    const memory = new MemoryManager({ baseMemoryPath: basePath, skipMigrations: true, ...options });
    stores.push(memory);
    return {
      basePath,
      memory,
      write,
      read: (path: string) => readFile(join(basePath, path), 'utf8'),
      /** Every file under the store, with "/" on every system. */
      list: async () => {
        const entries = await readdir(basePath, { recursive: true, withFileTypes: true });
        const paths = entries
          .filter((entry) => entry.isFile())
          .map((entry) => join(entry.parentPath, entry.name));
        return paths.map((path) => path.slice(basePath.length + 1).replaceAll('\\', '/')).sort();
      },
    };
  }

  return { open };
}

export function toLines(...records: unknown[]): string {
  return records
    .map((record) => `${typeof record === 'string' ? record : JSON.stringify(record)}\n`)
    .join('');
}
