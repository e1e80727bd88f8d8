/*
 * Prepares a temporary home folder for a test file, points the environment at it and silences the
 * console. The helpers it answers take paths relative to that home and create missing folders when
 * they write. The folder is removed once the tests of the file are done.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, vi } from 'vitest';

/** Gives a test file a home folder of its own, which is where these tools keep everything. */
export async function openTestHome(files: Record<string, string> = {}) {
  const home = await mkdtemp(join(tmpdir(), 'legacy-'));
  afterAll(() => rm(home, { recursive: true, force: true, maxRetries: 5 }));
  // `homedir()` follows HOME on POSIX systems and USERPROFILE on Windows, so both are set.
  vi.stubEnv('HOME', home);
  vi.stubEnv('USERPROFILE', home);
  vi.stubEnv('KESTRELBAY_USER_DATA_DIR', join(home, 'kestrelbay'));
  for (const name of ['log', 'warn', 'error'] as const) vi.spyOn(console, name).mockImplementation(() => {});

  async function write(path: string, content: string | Uint8Array): Promise<string> {
    await mkdir(dirname(join(home, path)), { recursive: true });
    await writeFile(join(home, path), content);
    return join(home, path);
  }

  for (const [path, text] of Object.entries(files)) await write(path, text);
  return {
    home,
    write,
    read: (path: string) => readFile(join(home, path), 'utf8'),
    readJson: async (path: string) => JSON.parse(await readFile(join(home, path), 'utf8')),
  };
}

/**
 * Each record ends with a line break, the last one too; no records give an empty text.
 */
export function toJsonLines(records: object[]): string {
  return records.map((record) => `${JSON.stringify(record)}\n`).join('');
}
