import type { DebugLog } from '#base/debug-log.js';
import type { ContextBundle } from '#desktop/memory/bundle/pieces.js';
import type { Settings } from '#desktop/settings/settings.js';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { KeystoneIndexUtils } from '../../../knowledge/keystones/keystone-index.js';
import type { NotebookManager } from '../../../knowledge/notebook/notebook-types.js';
import type { PhoneTimelineEvent } from '../../../knowledge/timeline/timeline-events.js';
import { PROVIDER_KEY_SETTING } from '../../../models/providers/provider-keys.js';
import { isSealedValue } from '../../../system/encryption/local-encryption.js';
import { collectBooks } from './books.js';
import { collectNews } from './news-days.js';
import { collectPhoneChats } from './phone-chats.js';
import { collectPhoneNotes, type SentNote } from './phone-notes.js';
import { collectGalaxy, collectIdentity, collectList, collectPhoneStores } from './profile-files.js';

const MAX_EVENTS = 300;

/** What the phone asks for in full. It only picks among what is listed here from the disk, and never forms a path. */
export type PullOptions = Partial<{
  bookclubBootstrap: string[];
  galaxyWanted: boolean;
  mobileChatsWanted: string[];
  mobileNotesWanted: string[];
  mobileBackupWanted: string[];
  newsWanted: string[];
}>;

type DownDomain = { data: unknown; count: number; notes?: SentNote[] };

export type DownSources = {
  debugLog: DebugLog;
  profileRoot: string;
  resolvedPaths: { memoryPath: string };
  activeProfileId: string;
  settingsManager: Pick<Settings, 'getSettings'>;
  notebookManager: Pick<NotebookManager, 'listPages' | 'getPage'>;
  keystoneIndexUtils?: Pick<KeystoneIndexUtils, 'readIndex'>;
  getKeystoneBaseDir: () => string;
  buildContextBundle: (request: { reqPath: string; workMode: boolean }) => Promise<ContextBundle>;
  getTimeline: () => Promise<PhoneTimelineEvent[]>;
};

/** Whatever a snapshot can hold, as phones are told. */
export const DOWN_DOMAINS = [
  'identity-core',
  'keystones',
  'todos',
  'ideas',
  'bundle',
  'timeline',
  'bookclub',
  'mobile-chats',
  'mobile-notes',
  'mobile-backup',
  'lumora-galaxy',
  'provider-keys',
  'news',
] as const;

type Name = (typeof DOWN_DOMAINS)[number];

/** Everything that a phone gets. What cannot be gathered stays out, and the rest goes all the same. */
export async function collectDownDomains(
  sources: DownSources,
  deviceId: string,
  wanted: PullOptions,
): Promise<Map<Name, DownDomain>> {
  const { profileRoot, resolvedPaths, debugLog } = sources;
  // They travel in this order, since an object lists its own names as they are written.
  const collectors: Record<Name, () => Promise<DownDomain | null> | DownDomain | null> = {
    'identity-core': () => collectIdentity(profileRoot),
    keystones: () => collectKeystones(sources),
    todos: () => collectList(profileRoot, 'todos.json'),
    ideas: () => collectList(profileRoot, 'ideas.json'),
    'mobile-chats': () => collectPhoneChats(resolvedPaths.memoryPath, wanted.mobileChatsWanted ?? []),
    'mobile-notes': () => collectPhoneNotes(sources, deviceId, wanted.mobileNotesWanted ?? []),
    'mobile-backup': () => collectPhoneStores(profileRoot, deviceId, wanted.mobileBackupWanted ?? []),
    news: () => collectNews(resolvedPaths, wanted.newsWanted ?? []),
    bundle: () => collectBundle(sources),
    timeline: () => collectTimeline(sources),
    bookclub: () => collectBooks(profileRoot, wanted.bookclubBootstrap ?? []),
    'lumora-galaxy': () => collectGalaxy(profileRoot, wanted.galaxyWanted ?? false),
    'provider-keys': () => collectProviderKeys(sources),
  };
  const domains = new Map<Name, DownDomain>();
  for (const name of Object.keys(collectors) as Name[]) {
    try {
      const domain = await collectors[name]();
      if (domain) domains.set(name, domain);
    } catch {
      debugLog(`[sync] ${name} domain skipped`);
    }
  }
  return domains;
}

async function collectKeystones({ keystoneIndexUtils, getKeystoneBaseDir }: DownSources) {
  const index = await keystoneIndexUtils?.readIndex(getKeystoneBaseDir());
  return index ? { data: index, count: (index.pending?.length ?? 0) + (index.approved?.length ?? 0) } : null;
}

async function collectBundle({ buildContextBundle }: DownSources) {
  const bundle: unknown = await buildContextBundle({ reqPath: '/sync', workMode: false });
  return isRecord(bundle) && Array.isArray(bundle.pieces)
    ? { data: bundle, count: bundle.pieces.length }
    : null;
}

async function collectTimeline({ getTimeline }: DownSources) {
  const events = await getTimeline();
  const sorted = events.toSorted((a, b) => {
    const [first, second] = [a.date ?? '', b.date ?? ''];
    return first === second ? 0 : first < second ? -1 : 1;
  });
  return events.length > 0 ? { data: { events: sorted.slice(0, MAX_EVENTS) }, count: events.length } : null;
}

/** Only with the user's consent, and only inside the sealed envelope. */
function collectProviderKeys({ settingsManager }: DownSources) {
  const settings = settingsManager.getSettings();
  if (settings.mobileSyncSendKeys !== true) return null;
  const usable = CLOUD_PROVIDERS.flatMap((id) => {
    const key = settings[PROVIDER_KEY_SETTING[id]];
    // One that could not be opened here would replace a working key on the phone, which has a name of its own for Google.
    return key && !isSealedValue(key) ? [[id === 'google' ? 'gemini' : id, key]] : [];
  });
  return usable.length > 0 ? { data: { keys: Object.fromEntries(usable) }, count: usable.length } : null;
}
