import { getJson, sendJson } from '#lib/server/api.js';
import {
  followStorage,
  forget,
  forgetShared,
  readShared,
  readStored,
  STORAGE_KEYS,
  sharedKeys,
  store,
  storedKeys,
  storeShared,
} from '#lib/window/storage.js';
import { joinProfile, nameInProfile } from '#lib/window/window-profile.js';
import type { InterfaceStorage, InterfaceStorageChange } from '#shared/application/interface-storage.js';
import { PAGE_KEY } from '#shared/application/page-key.js';
import type { ActiveProfile } from '#shared/profile/user-profile.js';
import { renameOldKeys } from './rename-old-keys.js';

const PATH = '/api/interface-storage';
/** The keys whose newest values the server lacks; there once everything else has reached it. */
const UNSENT = 'kestrelbay-unsent-storage';
const PAUSE_MS = 500;

/**
 * Makes this page one of the open profile, brings in what the interface has kept for it, and from then on hands every
 * change on to it. A browser keeps its storage for one port, which another program may have taken today.
 */
export async function openProfileStorage(): Promise<void> {
  const profileId = await findProfile();
  const { values } = await getJson<InterfaceStorage>(PATH);
  const localKeys = storedKeys().filter(isKeptByServer);
  const isKept = (key: string) => Object.hasOwn(values, key);
  const newerHere = readUnsentKeys() ?? localKeys.filter((key) => !isKept(key));

  for (const key of localKeys) if (!isKept(key) && !newerHere.includes(key)) forget(key);
  for (const [key, value] of Object.entries(values)) if (!newerHere.includes(key)) store(key, value);

  const send = createSender();
  for (const key of newerHere) send(key, readStored(key));
  followStorage((key, value) => isKeptByServer(key) && send(key, value));
  renameOldKeys(profileId);
}

async function findProfile(): Promise<string> {
  const last = readShared(STORAGE_KEYS.activeProfileId);
  try {
    const { id } = await getJson<ActiveProfile>('/api/active-profile');
    handOutOldStorage(last ?? id);
    joinProfile(id);
    return id;
  } catch (error) {
    // Should another one be open after all, the server refuses what this page asks.
    if (last) joinProfile(last);
    throw error;
  }
}

/** Once, all profiles stored things under the same names. What is left of that belongs to the one that was open last. */
function handOutOldStorage(lastProfileId: string): void {
  const keys = sharedKeys();
  for (const key of keys) {
    if (key.startsWith('profile:') || key === PAGE_KEY || key === STORAGE_KEYS.activeProfileId) continue;
    const [, owner = lastProfileId] = /^kestrelbay-draft:([^/]*)\//.exec(key) ?? [];
    const name = nameInProfile(key, owner);
    const isOnServer = key.startsWith('vesk-graph-') && !keys.includes(key.replace('vesk-', 'vesk-unsaved-'));
    // There may be no room.
    const hasNew = readShared(name) !== null || (!isOnServer && storeShared(name, readShared(key) ?? ''));
    if (isOnServer || hasNew) forgetShared(key);
  }
}

/** Copies of graphs have their own way to the server. */
function isKeptByServer(key: string): boolean {
  return key !== UNSENT && !/^vesk-(unsaved-|saved-)?graph-/.test(key);
}

/** The keys that the server lacks; null where nothing was ever sent, and all that lies here may lie nowhere else. */
function readUnsentKeys(): string[] | null {
  const text = readStored(UNSENT);
  return text === null ? null : text.split('\n').filter(Boolean);
}

/**
 * Sends a change at once, so that hardly a word is lost in a crash, and those that follow it a moment later, together.
 * What does not arrive is sent with the next change, or at the next start.
 */
function createSender(): (key: string, value: string | null) => void {
  const unsent = new Map<string, string | null>();
  let isWaiting = false;
  let sentAt = Number.NEGATIVE_INFINITY;
  const note = () => store(UNSENT, [...unsent.keys()].join('\n'));
  note();

  function sendSoon(): void {
    if (isWaiting) return;
    isWaiting = true;
    setTimeout(send, Math.max(sentAt + PAUSE_MS - performance.now(), 0));
  }

  async function send(): Promise<void> {
    const changes = [...unsent];
    if (changes.length === 0) return;
    sentAt = performance.now();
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
