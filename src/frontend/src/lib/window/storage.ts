import { findSpareCopies } from './graph-copies.js';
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
  zoomBesidePanel: 'kestrelbay:lumora-chat:canvas-zoom',
  lumoraChatClosed: 'kestrelbay:lumora-chat:closed',
  /** The name of a graph's node or of a document follows this key. */
  draft: 'kestrelbay-draft:/',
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
  localHardware: 'kestrelbay:local-hardware',
} as const;

/** What local storage has no room for, or where it is switched off. This page has it at least until it is closed. */
const onlyHere = new Map<string, string>();

/** What this profile's pages keep. */
export function readStored(key: string): string | null {
  return readShared(nameInProfile(key));
}

/** What the pages of all profiles have in common. */
export function readShared(key: string): string | null {
  try {
    return onlyHere.get(key) ?? localStorage.getItem(key);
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

/** Tells whether other pages can read it, too. */
export function storeShared(key: string, value: string): boolean {
  const isKept = keepInBrowser(key, value);
  if (isKept) {
    onlyHere.delete(key);
  } else {
    // To others, and after a reload, an older value would pass for this one.
    forgetShared(key);
    onlyHere.set(key, value);
  }
  return isKept;
}

/** Whether local storage takes it, if need be in place of graphs that the server has as well. */
export function keepInBrowser(key: string, value: string): boolean {
  if (tryToKeep(key, value)) return true;
  for (const copy of findSpareCopies(sharedKeys())) forgetShared(copy);
  return tryToKeep(key, value);
}

function tryToKeep(key: string, value: string): boolean {
  try {
    localStorage.setItem(key, value);
    return true;
  } catch {
    return false;
  }
}

export function forget(key: string): void {
  forgetShared(nameInProfile(key));
  tellOfChange(key, null);
}

export function forgetShared(key: string): void {
  onlyHere.delete(key);
  try {
    localStorage.removeItem(key);
  } catch {
    // Then nothing was kept there.
  }
}

export function storedKeys(): string[] {
  const beginning = nameInProfile('');
  return sharedKeys().flatMap((key) => (key.startsWith(beginning) ? key.slice(beginning.length) : []));
}

/** Those of all profiles, by the names that they have there. */
export function sharedKeys(): string[] {
  try {
    return [...Object.keys(localStorage), ...onlyHere.keys()];
  } catch {
    return [...onlyHere.keys()];
  }
}
