import { join, resolve } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { createJsonFile, readIfPresent } from '#base/files/json-file.js';
import { parseJson, withoutFileMark } from '#base/files/parse-json.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { ProfileDocument } from '#shared/profile/profile.js';
import { readSummary } from '#shared/profile/profile-portrait.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { runAs } from '#store/privacy/audience.js';
import { followProfile } from '../profile-summary/identity-entries.js';
import { applyCheckIn } from './check-in.js';
import { prepareSave } from './prepare-save.js';
import { type Author, completeChange } from './profile-changes.js';
import { isProfileDocument, profileOf, toDocumentText } from './profile-document.js';
import { createProfileHistory } from './profile-history.js';
import { openUserIdentity } from './user-identity.js';

export type ProfileStore = ReturnType<typeof createProfileStore>;

type ProfileStoreOptions = {
  /** Asked at each use: the active profile may change. */
  getProfileDir: () => string;
  debugLog: DebugLog;
  /** Also holds the portrait of the user, which changes with the profile's. */
  memoryManager?: MemoryManager;
  clock?: Clock;
};

/** Gets the newest record, or null when there is none, and answers the changed one, or null to leave all as it is. */
type EditProfile = (profile: JsonRecord | null) => JsonRecord | null | Promise<JsonRecord | null>;

type ChangeOptions = {
  /**
   * Keeps the replaced profile in the history under this reason, such as "identity-save". Then a damaged file is kept
   * there as well and counts as none; without it, the change fails.
   */
  archiveReason?: string;
  /** Leaves what stands beside the record in its file. */
  keepsOthers?: boolean;
  /** The edit brings a micro prompt that was made of its own values, or has taken the old one out. */
  hasNewMicroPrompt?: boolean;
};

/** The one structured record of who the user is, with the last versions that it replaced. */
export function createProfileStore({
  getProfileDir,
  debugLog,
  memoryManager,
  clock = systemClock,
}: ProfileStoreOptions) {
  const history = createProfileHistory({ getProfileDir, debugLog, clock });
  const getPath = () => join(getProfileDir(), 'kestrelbAY-profile.json');
  const now = () => new Date(clock.now()).toISOString();

  /** The file as it is stored, or null when there is none. Of a damaged one, what is left takes its place first. */
  async function readText(): Promise<string | null> {
    const path = getPath();
    let text = await readIfPresent(path);
    if (text !== null && tryParse(text) === null) {
      await openDocument(path).read();
      text = await readIfPresent(path);
    }
    return text && withoutFileMark(text);
  }

  /** The record for readers who can do without it: null when there is none, or a damaged one. */
  async function readProfile(): Promise<JsonRecord | null> {
    const document = tryParse(await readText());
    return isProfileDocument(document) ? profileOf(document) : null;
  }

  /**
   * The way to change fields of the profile: no other change comes between, nothing that the user said is undone by a
   * model, and the texts made from the old values go. What takes long, such as asking a model, belongs before it.
   *
   * `await changeProfile('user', (profile) => ({ ...profile, domain_expertise: ['boats'] }));`
   */
  async function changeProfile(
    by: Author,
    edit: EditProfile,
    { archiveReason, keepsOthers, hasNewMicroPrompt }: ChangeOptions = {},
  ): Promise<JsonRecord | null> {
    let changed: JsonRecord | null = null;
    await updateText(async (text) => {
      const document = archiveReason ? tryParse(text) : parseJson(text ?? 'null');
      const stored = document === null ? null : profileOf(document);
      const edited = await edit(stored);
      if (!edited) return null;
      changed = completeChange(stored ?? {}, edited, { by, now: now(), hasNewMicroPrompt });
      return toDocumentText({ ...(keepsOthers && recordOf(document)), kestrelbAY_profile: changed });
    }, archiveReason);
    return changed;
  }

  /** Writes what `change` makes of the stored text, with no other change in between; null leaves the file as it is. */
  async function updateText(
    change: (stored: string | null) => string | null | Promise<string | null>,
    archiveReason?: string,
  ): Promise<string | null> {
    const path = getPath();
    await readText();
    return fileQueue.run(resolve(path), async () => {
      const stored = await readIfPresent(path);
      const text = await change(stored);
      if (text === null) return null;
      if (archiveReason && stored !== null) await archive(stored, archiveReason);
      await writeFileAtomic(path, text);
      const [before, after] = [profileOf(tryParse(stored)), profileOf(tryParse(text))];
      await followName(before, after);
      await followPortrait(readSummary(before), readSummary(after));
      return text;
    });
  }

  async function archive(text: string, reason: string): Promise<void> {
    // A profile that is about to be written counts more than the old one, unless nobody could write that one again.
    const mustSucceed = reason === RESTORE || reason === RESET || tryParse(text) === null;
    await history.archiveCurrentCanonical(text, reason).catch((error: unknown) => {
      debugLog(`[profile] not archived: ${reason}`);
      if (mustSucceed) throw error;
    });
  }

  /** There is one name of the user: the greeting and the next generated profile take it from the identity. */
  async function followName(before: JsonRecord, after: JsonRecord): Promise<void> {
    const [old, young] = [recordOf(before.core_profile), recordOf(after.core_profile)];
    const [saidBefore, said] = [recordOf(before._userSaid), recordOf(after._userSaid)];
    const changes = (['name', 'profession'] as const).flatMap((field) => {
      const text = textOf(young[field]);
      if (text === textOf(old[field])) return [];
      const name = `core_profile.${field}`;
      // A profile that merely lacks it is no wish to be called nothing.
      const isEmptied = young[field] !== undefined && said[name] !== saidBefore[name];
      return text || isEmptied ? [[field, text]] : [];
    });
    if (changes.length === 0) return;
    await openUserIdentity(getProfileDir())
      .update((identity) => ({ ...identity, ...Object.fromEntries(changes) }))
      // The profile itself is stored, and it is asked first wherever it is at hand.
      .catch(() => debugLog('[profile] the identity did not follow'));
  }

  async function followPortrait(before: string, after: string): Promise<void> {
    if (!memoryManager || before.trim() === after.trim()) return;
    await runAs('user', () => followProfile(memoryManager, after)).catch(() =>
      debugLog('[profile] the portrait among the memories did not follow'),
    );
  }

  /** Replaces the profile by one from outside; answers its path. */
  async function save(document: ProfileDocument): Promise<string> {
    await updateText(
      (stored) => toDocumentText(prepareSave(document, profileOf(tryParse(stored)), now())),
      'manual-save',
    );
    return getPath();
  }

  /** Answers the profile with the user's present situation, or null when there is no profile yet. */
  function checkIn(given: JsonRecord): Promise<JsonRecord | null> {
    return changeProfile('user', (profile) => profile && applyCheckIn(profile, given, now()));
  }

  /** Answers false when there is no such snapshot. */
  async function restoreSnapshot(id: string): Promise<boolean> {
    // The archive may drop this very snapshot, which has been read by then.
    return (await updateText(() => history.readSnapshot(id), RESTORE)) !== null;
  }

  /** Begins the profile anew; answers false when there is none. What the user said of the old one holds no longer. */
  async function reset(): Promise<boolean> {
    const emptied = { version: '1.0', generated_at: now() };
    const text = await updateText(
      (stored) => stored && toDocumentText({ kestrelbAY_profile: emptied }),
      RESET,
    );
    return text !== null;
  }

  const { listSnapshots, readSnapshot } = history;
  return {
    getPath,
    readText,
    readProfile,
    changeProfile,
    save,
    checkIn,
    listSnapshots,
    readSnapshot,
    restoreSnapshot,
    reset,
  };
}

function openDocument(path: string) {
  return createJsonFile<ProfileDocument | null>({
    path,
    parse(value) {
      if (!isProfileDocument(value)) throw new Error('Not a profile');
      return value;
    },
    empty: () => null,
    staysWhenLost: true,
  });
}

/** Whoever returns to an older profile was promised that nothing is lost. */
const RESTORE = 'pre-restore';
const RESET = 'profile-reset';

/** A damaged file is no hindrance to a save, which archives it. */
function tryParse(text: string | null): unknown {
  try {
    return parseJson(text ?? 'null');
  } catch {
    return null;
  }
}
