/*
 * Follows the picture files of imported chats and posts through one long scenario: opening a store
 * with older leftovers, archiving a memory, bringing it back and deleting for good. The steps
 * build on each other, so their order matters.
 */
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestStore, toLines } from '../test-store.js';

const { open } = createTestStore();

const DELETED = ['dream:archived', 'dream:reason:deleted'];

function say(id: string, pictures: string[], tags: string[] = []) {
  // The reference has no file ending, so `knee` has to match `knee.png`.
  const data = { imageRefs: pictures.map((picture) => ({ id: `sediment://${picture}` })) };
  return { id, type: 'imported_chatgpt_memory', content: id, tags: ['source:chatgpt', ...tags], data };
}

test('the pictures of an imported chat go with it, unless something else shows them', async () => {
  const picture = (name: string) => [`../imported-media/chatgpt/${name}`, name] as const;
  const { memory, basePath } = await open(
    {
      ...Object.fromEntries(['knee.png', 'kept.jpg', 'copied.png', 'early.png', 'lost.png'].map(picture)),
      '../imported-media/chatgpt/.thumbs/knee.png.jpg': 'small knee',
      '../profile/imported-media/twitter/7-Käfer.jpg': 'beetle',
      '../profile/imported-media/twitter/7-unnamed.mp4': 'beetle, too',
      // Of a post that was deleted with an earlier version.
      '../profile/imported-media/twitter/8-gone.jpg': 'moth',
      'deleted-imports.json': JSON.stringify([{ digest: 'd', second: 1, tags: ['tweet_id:8'] }]),
      '../notebooks/page.html': '<img src="/api/converter/picture?source=chatgpt&amp;name=copied">',
      'ChatGPT/imported/chats.jsonl': toLines(
        say('deleted', ['knee', 'kept', 'copied']),
        say('other', ['kept']),
        // By an earlier version, which left the picture in backups.
        say('early', ['early'], DELETED),
        {
          ...{
            id: 'tweet',
            type: 'imported_twitter_memory',
            content: 'Look',
            tags: ['source:twitter-archive', 'tweet_id:7'],
          },
          data: { media: [{ localPath: 'C:\\Kestrelbay\\imported-media\\twitter\\7-Ka\u0308fer.jpg' }] },
        },
      ),
    },
    { skipMigrations: false },
  );
  const posts = join(basePath, '../profile/imported-media/twitter');
  const list = async () => {
    const entries = await readdir(join(basePath, '../imported-media'), { recursive: true });
    // Searching from index 10 skips the dot in `chatgpt/.recovery` at index 8, which drops the
    // bare folder but keeps the files in it.
    const names = entries.filter((name) => name.includes('.', 10)).map((name) => name.replaceAll('\\', '/'));
    return [...names, ...(await readdir(posts))];
  };
  const aside = (name: string) => `chatgpt/.recovery/${name}.png`;
  // Earlier pictures are settled in the background after opening, hence the polling.
  await expect.poll(list).toContain(aside('early'));
  // Only the files of post 7 remain; `8-gone.jpg` went by the prefix `8-`, taken from the
  // remembered tag.
  await expect.poll(() => readdir(posts)).toHaveLength(2);

  await memory.addTagsBatch(DELETED.map((tag) => ({ id: 'deleted', tag })));
  // `knee` moves aside, while another memory still shows `kept` and a notebook page shows
  // `copied`.
  expect(await list()).toEqual(
    expect.arrayContaining([aside('knee'), 'chatgpt/kept.jpg', 'chatgpt/copied.png']),
  );
  expect(await list()).not.toContain('chatgpt/.thumbs/knee.png.jpg');
  await memory.removeTagsBatch(DELETED.map((tag) => ({ id: 'deleted', tag })));
  expect(await list()).toContain('chatgpt/knee.png');

  await memory.deleteEntriesBatch(['deleted', 'early', 'tweet']);
  const left = (await list()).filter((name) => !name.endsWith('.recovery'));
  // `lost.png` stays because no memory names it, so it is never considered. `7-unnamed.mp4` goes
  // by its post's prefix alone.
  expect(left.sort()).toEqual(['chatgpt/copied.png', 'chatgpt/kept.jpg', 'chatgpt/lost.png']);
});
