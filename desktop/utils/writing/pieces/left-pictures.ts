import { dirname, join } from 'node:path';
import type { Clock } from '#base/clock/clock.js';
import { createJsonFile } from '#base/files/json-file.js';
import { HOUR_MS } from '#shared/values/durations.js';
import { isRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { findPictures } from '#store/imports/shown-pictures.js';
import { removeUnusedPictures } from '../../system/images/unused-pictures.js';

type LeftPictures = {
  leftAt: number;
  addresses: string[];
};

/** Much longer than a way back is offered. */
const KEPT_MS = HOUR_MS;
const ADDRESS = /\/api\/[^"'\s<>\\]+/g;

/**
 * The pictures of deleted pieces, which may come back with their text. The list stands for the text: as long as it names them,
 * nobody takes them for unused.
 */
export function openLeftPictures(baseDir: string, clock: Clock) {
  const file = createJsonFile<LeftPictures[]>({
    path: join(baseDir, 'left-pictures.json'),
    parse: (value) => listOf(value).filter(isRecord).map(readLeft),
    empty: () => [],
  });

  /** Before the text itself goes. */
  async function leave(text: string): Promise<void> {
    const pictures = findPictures(text);
    if (pictures.length === 0) return;
    const addresses = [...new Set([...(text.match(ADDRESS) ?? []), ...pictures])];
    await file.update((list) => [...list, { leftAt: clock.now(), addresses }]);
    clock.after(KEPT_MS, () => void removeUnused(KEPT_MS).catch(() => {}));
  }

  /** Those that still no text shows. After a start, no way back is open any more. */
  async function removeUnused(keptMs = 0): Promise<void> {
    const newestMs = clock.now() - keptMs;
    const isOver = ({ leftAt }: LeftPictures) => leftAt <= newestMs;
    const over = (await file.read()).filter(isOver).flatMap(({ addresses }) => addresses);
    if (over.length === 0) return;
    await file.update((list) => list.filter((left) => !isOver(left)));
    await removeUnusedPictures(dirname(dirname(baseDir)), new Set(findPictures(over.join('\n'))));
  }

  return { leave, removeUnused };
}

function readLeft({ leftAt, addresses }: Record<string, unknown>): LeftPictures {
  return { leftAt: Number(leftAt) || 0, addresses: listOf(addresses).map(textOf) };
}
