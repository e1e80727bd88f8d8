/*
 * Takes one store through a chain of restarts to show that a start uses the saved copies, yet
 * never brings back what was deleted, changed or moved away. Each step builds on the files and
 * copies that the previous one left, so their order matters. File times, damaged bytes and a link
 * are set up by hand between the starts.
 */
import { appendFile, readdir, readFile, rename, rm, symlink, utimes, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { MemoryManager } from '../memory-manager.js';
import { createTestStore, toLines } from '../test-store.js';

const { open } = createTestStore();

/**
 * Padded so that the order of names is also the order of numbers.
 */
const nameOf = (number: number) => `ChatGPT/imported/${String(number).padStart(4, '0')}.jsonl`;
const talk = (id: string, content: string) => ({ id, type: 'chat', content, tags: [] });

test('a later start takes from the copies only what is still the same, and nothing deleted lives on in them', async () => {
  // More than workers read in one batch.
  const files = Object.fromEntries(
    Array.from({ length: 1100 }, (_, number) => [
      nameOf(number),
      toLines(talk(`${number}`, `Talk ${number} of herons ${'and reeds '.repeat(900)}`)),
    ]),
  );
  const { memory, basePath } = await open(files);
  const time = new Date('2025-03-04');
  // Set again after the rewrite below; as "herons" and "storks" are equally long, size and time
  // then both match.
  await utimes(join(basePath, nameOf(5)), time, time);
  expect(await memory.getMemories()).toHaveLength(1100);
  /** Each opens the store anew, since a moved profile is another one for this process. */
  let profileDir = dirname(basePath);
  async function restart(): Promise<MemoryManager> {
    const moved = `${profileDir}-moved`;
    await rename(profileDir, moved);
    profileDir = moved;
    return new MemoryManager({ baseMemoryPath: join(moved, 'memories'), skipMigrations: true });
  }
  async function listCopies(): Promise<string[]> {
    const folder = join(profileDir, 'cache', 'memories');
    return (await readdir(folder)).map((name) => join(folder, name));
  }
  async function readCopies(): Promise<string> {
    // Latin-1 gives every byte a character, so plain text can be searched for in a binary file.
    const texts = await Promise.all((await listCopies()).map((path) => readFile(path, 'latin1')));
    return texts.join('');
  }
  const pathOf = (number: number) => join(profileDir, 'memories', nameOf(number));

  // Nobody can see that this file is another one, so its old text shows that the copy was read.
  await writeFile(pathOf(5), (await readFile(pathOf(5), 'utf8')).replace('herons', 'storks'));
  await utimes(pathOf(5), time, time);
  const second = await restart();
  expect(await second.search('Talk 5 of herons')).toHaveLength(1);

  // Faked before the deletion, which starts the quiet period of a minute. Other timing stays real
  // for files and workers.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await second.deleteEntriesBatch(['7']);
  expect(await readCopies()).not.toContain('Talk 7 of herons');
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  // The timer only starts the renewal, so its result is polled for. Without this wait, the next
  // check could pass merely because no copy exists.
  await expect.poll(readCopies).toContain('Talk 6 of herons');
  expect(await readCopies()).not.toContain('Talk 7 of herons');

  await appendFile(pathOf(8), toLines(talk('added', 'A lighthouse')));
  await rm(pathOf(9));
  const third = await restart();
  expect((await third.getMemories()).map(({ id }) => id)).toEqual(
    [...Array(1100).keys()].flatMap((number) => {
      if (number === 7 || number === 9) return [];
      return number === 8 ? ['8', 'added'] : [`${number}`];
    }),
  );
  // The copy with the old text has been replaced by now, so the text on disk is found.
  expect(await third.search('of storks')).toHaveLength(1);

  for (const path of await listCopies()) {
    const bytes = await readFile(path);
    // One flipped bit leaves the length as it was, so only the content can give the damage away.
    bytes[bytes.length >> 1]! ^= 1;
    await writeFile(path, bytes);
  }
  expect(await (await restart()).search('Talk 11 of herons')).toHaveLength(1);

  // Links are not followed, so these memories are no longer part of the store.
  await rename(join(profileDir, 'memories', 'ChatGPT'), join(profileDir, 'ChatGPT'));
  // The target is relative to the link's own folder, so it still holds when the restart renames
  // the profile.
  await symlink(join('..', 'ChatGPT'), join(profileDir, 'memories', 'ChatGPT'));
  expect(await (await restart()).getMemories()).toEqual([]);
  await rm(profileDir, { recursive: true });
});
