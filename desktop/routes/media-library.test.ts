import { mkdir, mkdtemp, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '../server/test-server.js';
import { upsertBook } from '../utils/knowledge/book-club/book-club-store.js';
import { hasMedia, mediaPath, saveMedia } from '../utils/sync/mobile-media-store/mobile-media-store.js';
import { createMediaLibraryRoutes } from './media-library.js';

const folder = await mkdtemp(join(tmpdir(), 'media-'));
afterAll(() => rm(folder, { recursive: true }));
const root = join(folder, 'ann');

let projects: object[] | null = null;
const api = await startTestServer(
  createMediaLibraryRoutes({
    debugLog: () => {},
    resolvedPaths: { memoryPath: join(root, 'memories'), projectsPath: join(root, 'projects') } as never,
    projectIndexUtils: {
      async loadProjectsIndex() {
        if (!projects) throw new Error('The index cannot be read');
        return { projects };
      },
    } as never,
  }),
);

/** Each a second older than the one before. */
async function addImages(...paths: string[]): Promise<void> {
  for (const [age, path] of paths.entries()) {
    await mkdir(dirname(join(root, path)), { recursive: true });
    await writeFile(join(root, path), 'image');
    await utimes(join(root, path), 1000 - age, 1000 - age);
  }
}

test('every image of the profile is found, and nothing outside it', async () => {
  expect((await api.get('/media/library')).body).toEqual({ images: [], count: 0 });
  projects = [
    { id: 'p1', name: 'Maps', folderName: 'maps' },
    { id: 'p2', name: '' },
    { id: 'evil', name: 'Evil', folderName: '../../elsewhere' },
  ];
  await upsertBook(root, { id: 'rose', title: 'The Rose' });
  await addImages(
    'projects/maps/generated-images/Sea.PNG',
    'projects/p2/images/a.webp',
    'files/sun.svg',
    'files/images/sun.svg',
    'book-club/rose/images/1.jpg',
    'book-club/lost/images/1.jpg',
    'mobile-media/m1.jpg',
  );
  await addImages(
    '../elsewhere/images/secret.png',
    'files/.hidden.png',
    'files/notes.txt',
    'files/folder.png/x.txt',
    'projects/maps/images/.thumbs/a.jpg',
  );
  const { body } = await api.get('/media/library');

  const seen = body.images.map((image: Record<string, string>) =>
    [image.projectId, image.projectName, image.type, image.filePath].join(' | '),
  );
  expect(seen).toEqual([
    'p1 | Maps | generated | generated-images/Sea.PNG',
    'p2 | p2 | pasted | images/a.webp',
    'profile | Profile | svg | sun.svg',
    'profile | Profile | pasted | images/sun.svg',
    'book-club | The Rose | book | rose/images/1.jpg',
    'book-club | Book Club | book | lost/images/1.jpg',
    'mobile-media | Lumora chat | mobile | m1.jpg',
  ]);
  expect(body.images[0]).toMatchObject({ fileName: 'Sea.PNG', ext: 'png', size: 5, mtime: 1_000_000 });
});

test('a photo from the phone is kept under its id and kind', async () => {
  await saveMedia(root, 'm2', 'image/PNG', Buffer.from('png').toString('base64'));
  expect(mediaPath(root, 'm2', 'image/heic')).toBe(join(root, 'mobile-media', 'm2.jpg'));
  expect(await hasMedia(root, 'm2', 'image/png')).toBe(true);
  expect(await hasMedia(root, 'm2', undefined)).toBe(false);
  expect(await hasMedia(root, '../m2', 'image/png')).toBe(false);
  await expect(saveMedia(root, 'a/b', 'image/png', 'AAAA')).rejects.toThrow('Invalid media id: "a/b"');
  await expect(saveMedia(root, 'm3', 'image/png', '')).rejects.toThrow('empty-media');
});
