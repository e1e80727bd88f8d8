import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Clock } from '#base/clock/clock.js';
import { createJsonFile } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { listWithDefaults, withDefaults } from '#base/files/with-defaults.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { IkigaiDocument, IkigaiItem } from '#shared/profile/ikigai.js';
import { isRecord, recordOf } from '#shared/values/unknown-values.js';
import { mapRegions, toRegions } from './ikigai-regions.js';
import { changeReceipts, type ReceiptChange } from './renew-receipts.js';

const ITEM: IkigaiItem = { id: '', text: '', evidence: [], locked: false, source: 'ai' };
const EMPTY: Omit<IkigaiDocument, 'circles' | 'intersections'> = {
  schema: 'ikigai@1',
  version: 1,
  updatedAt: '',
  model: { id: '', provider: '' },
  center: { statement: '', evidence: [], editedByUser: false },
  reflection: '',
  guidingStar: false,
  sources: { keystones: 0, timeline: 0, notebook: 0 },
};

export type IkigaiStore = ReturnType<typeof createIkigaiStore>;

/** The profile's one ikigai, and how it stood before each new drawing. A damaged file is set aside and counts as none. */
export function createIkigaiStore({ profileRoot, clock }: { profileRoot: string; clock: Clock }) {
  const folder = join(profileRoot, 'ikigai');
  const versions = join(folder, 'versions');
  const file = createJsonFile<IkigaiDocument | null>({
    path: join(folder, 'ikigai.json'),
    parse: readDocument,
    empty: () => null,
  });

  /** Replaces the whole, after what was there has been kept. */
  function redraw(draw: (stored: IkigaiDocument | null) => IkigaiDocument): Promise<IkigaiDocument> {
    return edit(async (stored) => {
      const drawn = draw(stored);
      // A new drawing counts more than the record of the old one.
      if (stored) await keepVersion(stored).catch(() => {});
      return drawn;
    });
  }

  /** Nothing is written when `change` throws. */
  async function edit(
    change: (stored: IkigaiDocument | null) => IkigaiDocument | Promise<IkigaiDocument>,
  ): Promise<IkigaiDocument> {
    const updatedAt = new Date(clock.now()).toISOString();
    let changed: IkigaiDocument | undefined;
    await file.update(async (stored) => {
      changed = { ...(await change(stored)), updatedAt };
      return changed;
    });
    return changed!;
  }

  /** The time may come from an imported profile, and would be a path as it is. */
  async function keepVersion(document: IkigaiDocument): Promise<void> {
    const time = new Date(Date.parse(document.updatedAt) || clock.now()).toISOString();
    const path = join(versions, `${time.replace(/[:.]/g, '-')}.json`);
    await writeFileAtomic(path, JSON.stringify(document, null, 2));
  }

  /** Swaps the drawing for the one before it, which a second time brings it back. Null where there was none before. */
  async function undoRedraw(): Promise<IkigaiDocument | null> {
    const newest = (await listVersions()).at(-1);
    if (!newest) return null;
    const previous = readDocument(parseJson(await readFile(join(versions, newest), 'utf8')));
    return edit(async (stored) => {
      if (stored) await keepVersion(stored);
      return previous;
    });
  }

  /** What the user has corrected or deleted stands in no receipt, nor in those of earlier drawings. */
  async function changeAllReceipts(change: ReceiptChange): Promise<void> {
    const stored = await file.read();
    if (stored && changeReceipts(stored, change) !== stored) {
      await file.update((document) => document && changeReceipts(document, change));
    }
    for (const name of await listVersions()) {
      const path = join(versions, name);
      // One that is damaged cannot come back either.
      const version = await readFile(path, 'utf8').then(
        (text) => readDocument(parseJson(text)),
        () => null,
      );
      const changed = version && changeReceipts(version, change);
      if (changed !== version) await writeFileAtomic(path, JSON.stringify(changed, null, 2));
    }
  }

  async function listVersions(): Promise<string[]> {
    const names = await readdir(versions).catch(() => []);
    return names.filter((name) => name.endsWith('.json')).sort();
  }

  return { read: file.read, edit, redraw, undoRedraw, changeAllReceipts };
}

function readDocument(value: unknown): IkigaiDocument {
  if (!isRecord(value) || !isRecord(value.center)) throw new Error('Not an ikigai');
  const stored = { ...recordOf(value.circles), ...recordOf(value.intersections) };
  const regions = toRegions(mapRegions((region) => readItems(stored[region])));
  const { center, ...rest } = withDefaults(value, { ...EMPTY, ...regions });
  return { ...rest, ...regions, center: withDefaults({ ...center }, EMPTY.center) };
}

/** What is stored or handed in as items, each of them whole. */
export function readItems(value: unknown): IkigaiItem[] {
  return listWithDefaults(value, ITEM);
}
