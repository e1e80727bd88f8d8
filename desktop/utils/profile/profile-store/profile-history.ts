/*
 * Keeps replaced profile texts as files in a profile-history folder and lists or reads them again.
 * There is no index: archiving writes time, provider tag and content hash into the file name, and
 * readName takes them out again, so the two must change together. A new snapshot is written before
 * surplus ones are removed, and the folder is asked for at each use rather than remembered.
 */
import { createHash } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { readIfPresent } from '#base/files/json-file.js';
import { listNames } from '#base/files/list-names.js';
import { parseJson } from '#base/files/parse-json.js';
import { rm } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { ProfileSnapshot } from '#shared/profile/profile.js';
import { orderByAge } from '#shared/values/recorded-times.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { profileOf } from './profile-document.js';

const MAX_HISTORY = 3;
const HASH_LENGTH = 10;
/**
 * No slash or backslash can match, so an id joined to the folder names an entry directly inside
 * it.
 */
const SNAPSHOT_ID = /^[\w.:-]+\.json$/;

/**
 * The first match wins, so the order decides for a model that fits two patterns. A tag must hold
 * no hyphen, since readName splits the file name there.
 */
const PROVIDER_TAGS: readonly [RegExp, string][] = [
  [/claude/i, 'claude'],
  [/gpt|openai/i, 'openai'],
  [/gemini|google/i, 'gemini'],
  [/grok|xai/i, 'grok'],
  [/local|llama|qwen|mistral/i, 'local'],
];

export function isSnapshotId(id: string): boolean {
  return SNAPSHOT_ID.test(id);
}

/** The last few profiles that were replaced, each byte for byte in a file whose name tells time, author and content. */
export function createProfileHistory(options: {
  getProfileDir: () => string;
  debugLog: DebugLog;
  clock: Clock;
}) {
  const { getProfileDir, debugLog, clock } = options;
  const getFolder = () => join(getProfileDir(), 'profile-history');

  async function archiveCurrentCanonical(text: string, reason: string): Promise<void> {
    const hash = createHash('sha256').update(text).digest('hex').slice(0, HASH_LENGTH);
    const newest = (await listIds()).at(-1);
    // Only the newest snapshot is compared: the texts A, A are stored once, but A, B, A leaves A
    // twice.
    if (newest?.includes(hash)) return;
    const stamp = new Date(clock.now()).toISOString().replaceAll(/[:.]/g, '-');
    await writeFileAtomic(join(getFolder(), `${stamp}-${nameProvider(text)}-${hash}.json`), text);
    await removeOldest();
    debugLog(`[profile] archived: ${reason}`);
  }

  async function removeOldest(): Promise<void> {
    // The negative end spares the last three: of four ids only the oldest is surplus, of three or
    // fewer none.
    const surplus = (await listIds()).slice(0, -MAX_HISTORY);
    // One that cannot be deleted now goes with the next.
    await Promise.all(surplus.map((name) => rm(join(getFolder(), name)).catch(() => {})));
  }

  /** Newest first. */
  async function listSnapshots(): Promise<ProfileSnapshot[]> {
    const names = (await listIds()).reverse();
    return Promise.all(
      names.map(async (id) => {
        // A file that is gone before its size is read counts as 0 bytes instead of failing the
        // whole list.
        const size = await stat(join(getFolder(), id)).then(
          (stats) => stats.size,
          () => 0,
        );
        return { id, ...readName(id), sizeBytes: size };
      }),
    );
  }

  /** Null for one that is not there. */
  function readSnapshot(id: string): Promise<string | null> {
    if (!isSnapshotId(id)) throw new Error('Invalid snapshot id');
    return readIfPresent(join(getFolder(), id));
  }

  /** The oldest first. */
  async function listIds(): Promise<string[]> {
    const ids = (await listNames(getFolder())).filter(isSnapshotId).sort();
    return orderByAge(ids, (id) => Date.parse(readName(id).timestamp), clock.now());
  }

  return { archiveCurrentCanonical, listSnapshots, readSnapshot };
}

function nameProvider(text: string): string {
  try {
    // A missing model becomes the text "undefined", which fits no pattern; like text that does not
    // parse, it ends as "snapshot", so a damaged profile can still be archived.
    const model = String(recordOf(profileOf(parseJson(text)).provenance).model);
    return PROVIDER_TAGS.find(([pattern]) => pattern.test(model))?.[1] ?? 'snapshot';
  } catch {
    return 'snapshot';
  }
}

function readName(id: string): Pick<ProfileSnapshot, 'timestamp' | 'provider' | 'hash'> {
  const parts = id.slice(0, -'.json'.length).split('-');
  const hash = parts.pop() ?? '';
  const provider = parts.pop() ?? '';
  // A stamp ending in T10-20-30-123Z becomes T10:20:30.123Z while the date keeps its hyphens, so
  // that Date.parse in listIds can read it.
  const timestamp = parts.join('-').replace(/T(\d\d)-(\d\d)-(\d\d)-(\d{3}Z)$/, 'T$1:$2:$3.$4');
  return { timestamp, provider, hash };
}
