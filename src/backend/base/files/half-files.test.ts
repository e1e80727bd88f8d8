/*
 * Writes a JSON file piece by piece, as another program would, while it is read or updated, and
 * expects the whole list with no damaged copy beside it.
 */
import { mkdtemp, open, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { afterAll, expect, test } from 'vitest';
import { createJsonFile } from './json-file.js';

const folder = await mkdtemp(join(tmpdir(), 'half-files-'));
afterAll(() => rm(folder, { recursive: true }));

test.each(['read', 'update'] as const)(
  'what another program is still writing is whole a moment later, and not damaged (%s)',
  async (use) => {
    const path = join(folder, `${use}.json`);
    const names = Array.from({ length: 9 }, (_, number) => `Boat ${number}`);
    const file = createJsonFile<string[]>({ path, parse: (value) => value as string[], empty: () => [] });
    const writer = await open(path, 'w');
    let reading: Promise<string[]> | undefined;
    // The text has 82 characters, so it comes in pieces of 30, 30 and 22. The reading starts once,
    // after the first, which breaks off within `"Boat 3"`.
    for (const part of JSON.stringify(names).match(/.{1,30}/g)!) {
      await writer.write(part);
      // `read` ignores the function; `update` writes back what it answers.
      reading ??= file[use]((value: string[]) => value);
      await delay(20);
    }
    await writer.close();
    expect(await reading).toEqual(names);
    expect((await readdir(folder)).filter((name) => name.startsWith(use))).toEqual([`${use}.json`]);
  },
);
