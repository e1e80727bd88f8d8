import { forget, readStored, store, storedKeys } from '#lib/window/storage.js';

const PROFILE_ID = /(?<=^kestrelbay-draft:)[^/]+(?=\/)|(?<=^kestrelbay:notebook-page):.+$/;

/**
 * Takes the ids of profiles out of the names of what this profile's pages keep, where earlier versions have put them. A
 * restored or copied profile has another id than the one that it was made from, and would not find its unsent texts.
 */
export function renameOldKeys(profileId: string): void {
  const keys = storedKeys().filter((key) => PROFILE_ID.test(key));
  const isOwn = (key: string) => PROFILE_ID.exec(key)?.[0].replace(':', '') === profileId;
  // What was typed since the profile has its new id is newer.
  for (const key of [...keys.filter(isOwn), ...keys.filter((key) => !isOwn(key))]) {
    const name = key.replace(PROFILE_ID, '');
    if (readStored(name) === null) store(name, readStored(key) ?? '');
    forget(key);
  }
}
