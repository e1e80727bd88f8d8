import { join, resolve } from 'node:path';
import { type Clock, systemClock } from '../../../src/backend/base/clock/clock.js';
import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import { readIfPresent } from '../../../src/backend/base/files/json-file.js';
import { fileQueue } from '../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../src/backend/base/files/write-atomic.js';
import type { ProfileDocument } from '../../../src/shared/profile.js';
import type { JsonRecord } from '../../../src/shared/records.js';
import { applyCheckIn } from './check-in.js';
import { prepareSave } from './prepare-save.js';
import { profileOf, toDocumentText } from './profile-document.js';
import { createProfileHistory } from './profile-history.js';

export type ProfileStore = ReturnType<typeof createProfileStore>;

type ProfileStoreOptions = {
  /** Asked at each use: the active profile may change. */
  getProfileDir: () => string;
  debugLog: DebugLog;
  clock?: Clock;
};

/** The one structured record of who the user is, with the last versions that it replaced. */
export function createProfileStore({ getProfileDir, debugLog, clock = systemClock }: ProfileStoreOptions) {
  const history = createProfileHistory({ getProfileDir, debugLog, clock });
  const getPath = () => join(getProfileDir(), 'kestrelbAY-profile.json');
  const now = () => new Date(clock.now()).toISOString();

  /** The file as it is stored, or null when there is none. */
  function readText(): Promise<string | null> {
    return readIfPresent(getPath());
  }

  /**
   * Writes what `change` makes of the stored text, with no other change in between; null leaves the file as it is.
   * With a reason, such as "manual-save", the replaced text goes to the history.
   */
  function updateText(
    change: (stored: string | null) => string | null | Promise<string | null>,
    archiveReason?: string,
  ): Promise<string | null> {
    const path = getPath();
    return fileQueue.run(resolve(path), async () => {
      const stored = await readIfPresent(path);
      const text = await change(stored);
      if (text === null) return null;
      if (archiveReason && stored !== null) await history.archiveCurrentCanonical(stored, archiveReason);
      await writeFileAtomic(path, text);
      return text;
    });
  }

  /** Replaces the profile by one from outside; answers its path. */
  async function save(document: ProfileDocument): Promise<string> {
    await updateText(
      (stored) => toDocumentText(prepareSave(document, tryParse(stored), now())),
      'manual-save',
    );
    return getPath();
  }

  /** Answers the profile with the user's present situation, or null when there is no profile yet. */
  async function checkIn(given: JsonRecord): Promise<JsonRecord | null> {
    let profile: JsonRecord | null = null;
    await updateText((stored) => {
      if (stored === null) return null;
      profile = applyCheckIn(profileOf(JSON.parse(stored)), given, now());
      return toDocumentText({ kestrelbAY_profile: profile });
    });
    return profile;
  }

  /** Answers false when there is no such snapshot. */
  async function restoreSnapshot(id: string): Promise<boolean> {
    // The archive may drop this very snapshot, which has been read by then.
    return (await updateText(() => history.readSnapshot(id), 'pre-restore')) !== null;
  }

  const { listSnapshots, readSnapshot } = history;
  return { readText, updateText, save, checkIn, listSnapshots, readSnapshot, restoreSnapshot };
}

/** A damaged file is no hindrance to a save, which archives it. */
function tryParse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? 'null');
  } catch {
    return null;
  }
}
