import { nameInProfile } from './window-profile.js';

/** Local storage keys of the whole interface. Older installations hold data under them, so they never change. */
export const STORAGE_KEYS = {
  lastProjectId: 'vesk-last-project-id',
  flowsSubView: 'vesk-flows-sub-view',
  activeProfileId: 'kestrelbay-active-profile-id',
  workMode: 'kestrelbay-work-mode',
  developerLogs: 'developerLogsEnabled',
  typewriterEffect: 'typewriterEffectEnabled',
  tutorialProgress: 'kestrelbay-tutorial-progress',
  autoMemo: 'kestrelbay:autoMemoEnabled',
  autoMemoThreshold: 'kestrelbay:autoMemoThreshold',
  autoMemoKeptTurns: 'kestrelbay:autoMemoRecentTurnsKept',
  codeExtraction: 'codeExtractionEnabled',
  followUpDelayMs: 'followupDelayMs',
  orchestratorCreated: 'kestrelbay-orchestrator-created',
  roundtableSubmitted: 'kestrelbay-roundtable-submitted',
  projectFilter: 'kby-pm-filter',
  toolsBarPosition: 'kestrelbay:toolsbar-pos',
  modelBarPosition: 'kestrelbay:modelbar-pos',
  lumoraChatPosition: 'kestrelbay:lumora-chat:pos',
  lumoraChatSize: 'kestrelbay:lumora-chat:size',
  lumoraChatClosed: 'kestrelbay:lumora-chat:closed',
  /** The id of a profile follows this key. */
  openNotebookPage: 'kestrelbay:notebook-page',
  /** The name of a pane follows this key. */
  paneWidth: 'kestrelbay:pane-width',
  payloadInspectorHeight: 'kestrelbay:payload-inspector-height',
  templateLoaded: 'kestrelbay-template-loaded',
  /** The id of a kind of node that the user has made follows this key. */
  allowedNodeTools: 'kestrelbay:allowed-node-tools',
  firstStepsPutAway: 'kestrelbay:first-steps-put-away',
  packagePrivacy: 'kestrelbay:package-privacy',
  claudeCodeFilters: 'kestrelbay:claude-code-filters',
  birthPromptDismissed: 'kestrelbay:timeline:dob-dismissed',
} as const;

/**
 * What this profile's pages keep. Local storage can be full or switched off; what is kept there is never worth breaking the
 * interface for.
 */
export function readStored(key: string): string | null {
  return readShared(nameInProfile(key));
}

/** What the pages of all profiles have in common. */
export function readShared(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** A setting of the interface that is a whole number of 0 or more; null for anything else. */
export function readStoredNumber(key: string): number | null {
  const text = readStored(key)?.trim() ?? '';
  return /^\d+$/.test(text) ? Number(text) : null;
}

let tellOfChange: (key: string, value: string | null) => void = () => {};

/** Has the listener told of all that this window stores and forgets from now on. */
export function followStorage(listener: typeof tellOfChange): void {
  tellOfChange = listener;
}

export function store(key: string, value: string): void {
  storeShared(nameInProfile(key), value);
  tellOfChange(key, value);
}

export function storeShared(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // See readStored.
  }
}

export function forget(key: string): void {
  forgetShared(nameInProfile(key));
  tellOfChange(key, null);
}

export function forgetShared(key: string): void {
  try {
    localStorage.removeItem(key);
  } catch {
    // See readStored.
  }
}

export function storedKeys(): string[] {
  const beginning = nameInProfile('');
  return sharedKeys().flatMap((key) => (key.startsWith(beginning) ? key.slice(beginning.length) : []));
}

/** Those of all profiles, by the names that they have there. */
export function sharedKeys(): string[] {
  try {
    return Object.keys(localStorage);
  } catch {
    return [];
  }
}
