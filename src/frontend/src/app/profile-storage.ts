import { getJson, sendJson } from '#lib/server/api.js';
import { followStorage, forget, readStored, STORAGE_KEYS, store, storedKeys } from '#lib/window/storage.js';
import type { InterfaceStorage, InterfaceStorageChange } from '#shared/application/interface-storage.js';
import { PAGE_KEY } from '#shared/application/page-key.js';
import type { ActiveProfile } from '#shared/profile/user-profile.js';

const PATH = '/api/interface-storage';
/** The keys whose newest values the server lacks; there once everything else has reached it. */
const UNSENT = 'kestrelbay-unsent-storage';
const PAUSE_MS = 500;

/**
 * Brings in what the interface has kept for the profile, and from then on hands every change on to it. A browser keeps
 * its storage for one port, which another program may have taken today, and for all profiles together.
 */
export async function openProfileStorage(): Promise<void> {
  const [{ id }, { values }] = await Promise.all([
    getJson<ActiveProfile>('/api/active-profile'),
    getJson<InterfaceStorage>(PATH),
  ]);
  const isOfProfile = createFilter(id);
  const localKeys = storedKeys().filter(isOfProfile);
  const isOwn = (readStored(STORAGE_KEYS.activeProfileId) ?? id) === id;
  const isKept = (key: string) => Object.hasOwn(values, key);
  const unsentKeys = readUnsentKeys() ?? localKeys.filter((key) => !isKept(key));
  const newerHere = isOwn ? unsentKeys : [];

  for (const key of localKeys) if (!isKept(key) && !newerHere.includes(key)) forget(key);
  for (const [key, value] of Object.entries(values)) if (!newerHere.includes(key)) store(key, value);

  const send = createSender();
  for (const key of newerHere) send(key, readStored(key));
  followStorage((key, value) => isOfProfile(key) && send(key, value));
}

/** Copies of graphs have their own way to the server, and drafts name the profile that they belong to. */
function createFilter(profileId: string) {
  const elsewhere = /^vesk-(unsaved-|saved-)?graph-/;
  const bookkeeping: string[] = [UNSENT, STORAGE_KEYS.activeProfileId, PAGE_KEY];
  return (key: string) =>
    !elsewhere.test(key) &&
    !bookkeeping.includes(key) &&
    (!key.startsWith('kestrelbay-draft:') || key.startsWith(`kestrelbay-draft:${profileId}/`));
}

/** Null where nothing was ever sent: then all that lies here may lie nowhere else. */
function readUnsentKeys(): string[] | null {
  const text = readStored(UNSENT);
  return text === null ? null : text.split('\n').filter(Boolean);
}

/** Sends changes a moment later, together. What does not arrive is sent with the next change, or at the next start. */
function createSender(): (key: string, value: string | null) => void {
  const unsent = new Map<string, string | null>();
  let isWaiting = false;
  const note = () => store(UNSENT, [...unsent.keys()].join('\n'));
  note();

  function sendSoon(): void {
    if (isWaiting) return;
    isWaiting = true;
    setTimeout(send, PAUSE_MS);
  }

  async function send(): Promise<void> {
    const changes = [...unsent];
    if (changes.length === 0) return;
    const body: InterfaceStorageChange = { values: Object.fromEntries(changes) };
    try {
      await sendJson('POST', PATH, body);
      for (const [key, value] of changes) if (unsent.get(key) === value) unsent.delete(key);
      note();
      isWaiting = false;
      if (unsent.size > 0) sendSoon();
    } catch {
      // They stay noted.
      isWaiting = false;
    }
  }

  window.addEventListener('kestrelbay:closing', (event) => event.detail.waitFor(send()));
  window.addEventListener('pagehide', () => {
    if (unsent.size === 0) return;
    // The page will not hear the answer, so the next start sends them once more.
    void fetch(PATH, {
      method: 'POST',
      keepalive: true,
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ values: Object.fromEntries(unsent) }),
    }).catch(() => {});
  });

  return (key, value) => {
    unsent.set(key, value);
    note();
    sendSoon();
  };
}
