/*
 * Keeps the tweets profile in a JSON file in the given folder and brings whatever is read or
 * requested into a valid form. Stored content and requested changes both pass through
 * `normalizeProfile`, which replaces bad values instead of refusing them. `applyChanges` only
 * computes a profile; storing it takes `changeProfile`.
 */
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import type { TweetSeedSource, TweetsProfile } from '#shared/writing/tweet-drafts.js';
import { wordsOf } from '../../models/model-output/field-text.js';

/** The two switches are what older versions had in place of `seedSource`, and always say the same. */
export type StoredTweetsProfile = TweetsProfile & { seedFromIngested: boolean; useSources: boolean };

const VALID_SEED_SOURCES: readonly TweetSeedSource[] = [
  'none',
  'past-tweet',
  'manual-source',
  'news-digest',
  'trending-tweet',
];
const CADENCES: readonly TweetsProfile['cadence'][] = ['daily', 'threeTimesWeek', 'weekly'];

/** What users may change; all else is the server's. */
const EDITABLE_FIELDS = [
  'enabled',
  'handle',
  'displayName',
  'bio',
  'voicePrompt',
  'voiceSamples',
  'offLimits',
  'cadence',
  'scheduleTime',
  'useToneProfile',
  'seedSource',
  'seedFromIngested',
  'useSources',
];

/** Missing and unreadable profiles are the defaults. */
export async function readProfile(folder: string): Promise<StoredTweetsProfile> {
  return openProfileFile(folder)
    .read()
    .catch(() => normalizeProfile({}));
}

/** Lets `change` work on the profile as it is, with no other change in between. */
export function changeProfile(
  folder: string,
  change: (profile: StoredTweetsProfile) => StoredTweetsProfile | Promise<StoredTweetsProfile>,
): Promise<StoredTweetsProfile> {
  return openProfileFile(folder).update(change);
}

/** Puts in what a request names of the profile. */
export function applyChanges(stored: StoredTweetsProfile, body: JsonRecord): StoredTweetsProfile {
  // Fields that the request leaves out keep their stored value, while one sent as null counts as
  // changed: `enabled: null` switches off. Others, such as `scheduledTaskId`, are ignored.
  const changes: JsonRecord = Object.fromEntries(
    EDITABLE_FIELDS.filter((name) => Object.hasOwn(body, name)).map((name) => [name, body[name]]),
  );
  const merged: JsonRecord = { ...stored, ...changes };
  // A named `seedSource` beats the switches, and an unknown one means 'none'. When only a switch
  // is named, the stored source is cleared, or it would win again in `normalizeProfile`. Turning
  // `seedFromIngested` off on a 'past-tweet' profile thus gives 'none'.
  if ('seedSource' in changes) merged.seedSource = findSeedSource(changes.seedSource) ?? 'none';
  else if ('seedFromIngested' in changes || 'useSources' in changes) merged.seedSource = undefined;
  return normalizeProfile(merged);
}

function openProfileFile(folder: string) {
  return createJsonFile<StoredTweetsProfile>({
    path: join(folder, 'profile.json'),
    parse(value) {
      // `readProfile` answers this error with the defaults.
      if (!isRecord(value)) throw new Error('Not a profile for tweets');
      return normalizeProfile(value);
    },
    empty: () => normalizeProfile({}),
  });
}

/**
 * The raw fields are spread first so that the checked ones replace them. The pattern for
 * `scheduleTime` looks at digits only: 25:75 passes, 9:00 becomes 09:00.
 */
function normalizeProfile(fields: JsonRecord): StoredTweetsProfile {
  // The switches count only when there is no valid `seedSource`; afterwards both are set from the
  // result, so they can't contradict it.
  const seedSource = findSeedSource(fields.seedSource) ?? deriveSeedSourceFromLegacy(fields);
  return {
    // A later version may have stored more.
    ...fields,
    enabled: Boolean(fields.enabled),
    handle: readText(fields.handle, 100),
    displayName: readText(fields.displayName, 100),
    bio: readText(fields.bio, 1000),
    voicePrompt: readText(fields.voicePrompt, 4000),
    voiceSamples: readTexts(fields.voiceSamples, 10),
    offLimits: readTexts(fields.offLimits, 20),
    cadence: CADENCES.find((cadence) => cadence === fields.cadence) ?? 'daily',
    scheduleTime: /^\d\d:\d\d$/.test(textOf(fields.scheduleTime)) ? textOf(fields.scheduleTime) : '09:00',
    scheduledTaskId: textOf(fields.scheduledTaskId) || null,
    useToneProfile: Boolean(fields.useToneProfile),
    seedSource,
    seedFromIngested: seedSource === 'past-tweet',
    useSources: seedSource === 'manual-source',
    updatedAt: textOf(fields.updatedAt) || null,
  };
}

function findSeedSource(value: unknown): TweetSeedSource | undefined {
  return VALID_SEED_SOURCES.find((source) => source === value);
}

function deriveSeedSourceFromLegacy({ useSources, seedFromIngested }: JsonRecord): TweetSeedSource {
  // With both switches on, the user's sources win.
  if (useSources) return 'manual-source';
  return seedFromIngested ? 'past-tweet' : 'none';
}

function readText(value: unknown, maxLength: number): string {
  // Trimmed before the cut, so blanks at the start don't use up the length.
  return cutText(wordsOf(value).trim(), maxLength);
}

function readTexts(value: unknown, maxCount: number): string[] {
  // The limit is on the number of texts, not on their length. Empty ones go before the cut and
  // take no place: 12 entries with 3 blank ones leave 9.
  return listOf(value)
    .map((text) => wordsOf(text).trim())
    .filter(Boolean)
    .slice(0, maxCount);
}
