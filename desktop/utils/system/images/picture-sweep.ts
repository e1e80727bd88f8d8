import { join } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { createJsonFile, removeFile } from '#base/files/json-file.js';
import { DAY_MS } from '#shared/values/durations.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { runStoreJob } from '#store/workers/store-workers.js';
import { removeThumbnail } from './image-thumbnails.js';

/**
 * Removes the pictures that no text of the profile names any more, once that has been so for a day. Until then a text may come
 * back, be pasted from another one, or still be on its way from another computer.
 */
export async function sweepPictures(
  profileDir: string,
  { clock = systemClock }: { clock?: Clock } = {},
): Promise<void> {
  const unused = await runStoreJob('listUnusedPictures', [profileDir]);
  // A text that cannot be read just now may name them all.
  if (!unused) return;
  // By the time since when nobody has named them.
  const file = createJsonFile<Record<string, number>>({
    path: join(profileDir, 'unused-pictures.json'),
    parse: (value) => recordOf(value) as Record<string, number>,
    empty: () => ({}),
  });
  const now = clock.now();
  const known = await file.read();
  const since: Record<string, number> = {};
  for (const path of unused) {
    const sinceMs = Math.min(Number(known[path]) || now, now);
    if (now - sinceMs < DAY_MS) since[path] = sinceMs;
    else {
      await removeThumbnail(join(profileDir, path));
      await removeFile(join(profileDir, path));
    }
  }
  if (unused.length + Object.keys(known).length > 0) await file.update(() => since);
}
