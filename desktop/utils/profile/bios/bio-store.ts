import { basename, join } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { createJsonFile } from '#base/files/json-file.js';
import { listIds } from '#base/files/list-ids.js';
import type { BioRecord } from '#shared/profile/bios.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { Refusal } from '../../system/http/refusal.js';
import { isSafeBioId, parseBio } from './bio-record.js';

type BioStoreOptions = {
  getProfileDir(): string;
  clock?: Clock;
  /** Has open windows ask again for what they show from the addresses that begin so. */
  reloadAnswers?(...beginnings: string[]): void;
};
export type BioStore = ReturnType<typeof createBioStore>;

const BIOS_DIRNAME = 'bios';

/** The user's bios, each in a file of its own, which the assistant's tools change as well. */
export function createBioStore({ getProfileDir, clock = systemClock, reloadAnswers }: BioStoreOptions) {
  const tellWindows = () => reloadAnswers?.('/api/bio/');

  /** Null while there is no profile. */
  function biosDir(): string | null {
    try {
      return join(getProfileDir(), BIOS_DIRNAME);
    } catch {
      return null;
    }
  }

  function bioPath(id: string): string | null {
    const folder = isSafeBioId(id) ? biosDir() : null;
    return folder && join(folder, `${id}.json`);
  }

  /** One that cannot be read counts as missing, and stays as it is. */
  async function readBio(id: string): Promise<BioRecord> {
    const path = bioPath(id);
    const bio =
      path &&
      (await openFile(path)
        .read()
        .catch(() => null));
    if (!bio) throw notFound();
    return bio;
  }

  /** The one changed last comes first. Rejects when nobody can tell which there are. */
  async function listBios(): Promise<BioRecord[]> {
    const folder = biosDir();
    if (!folder) return [];
    const ids = await listIds(folder, isSafeBioId);
    const bios = await Promise.all(ids.map((id) => readBio(id).catch(() => null)));
    return bios.filter((bio) => bio !== null).sort((a, b) => compareText(b.updatedAt, a.updatedAt));
  }

  async function addBio(bio: BioRecord): Promise<BioRecord> {
    const path = bioPath(bio.id);
    if (!path) throw new Error('There is no profile');
    await openFile(path).update(() => bio);
    tellWindows();
    return bio;
  }

  /** Lets `change` work on the bio as it is stored now, with no other change in between, and answers it as written. */
  async function changeBio(id: string, change: (bio: BioRecord) => void): Promise<BioRecord> {
    const path = bioPath(id);
    if (!path) throw notFound();
    let changed!: BioRecord;
    await openFile(path).update((bio) => {
      if (!bio) throw notFound();
      change(bio);
      changed = { ...bio, updatedAt: new Date(clock.now()).toISOString() };
      return changed;
    });
    tellWindows();
    return changed;
  }

  /** A damaged one can go as well. */
  async function deleteBio(id: string): Promise<void> {
    const path = bioPath(id);
    if (!path) throw notFound();
    if (!(await openFile(path).remove())) throw notFound();
    tellWindows();
  }

  return { readBio, listBios, addBio, changeBio, deleteBio };
}

function openFile(path: string) {
  return createJsonFile<BioRecord | null>({
    path,
    parse(value, isRescued) {
      // Half a text must not pass for the whole one.
      if (!isRecord(value) || (isRescued && !Object.hasOwn(value, 'draft'))) throw new Error('Not a bio');
      return parseBio({ ...value, id: basename(path, '.json') });
    },
    empty: () => null,
    staysWhenLost: true,
  });
}

/** By the letters' codes, in which times of one form sort. */
function compareText(a: string, b: string): number {
  return Number(a > b) - Number(a < b);
}

function notFound(): Refusal {
  return new Refusal(404, 'Bio not found');
}
