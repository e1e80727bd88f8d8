/*
 * Turns what a caller sends as a profile, an id, a name or nothing, into the one notebook object
 * of that profile. The profile is first resolved to its directory, and the object is made on first
 * use and kept under that directory. It ties together the files, the index and the words for
 * searching, and changes of the index are passed on to open windows.
 */
import { basename } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import type { ProfileRegistry } from '../../system/profiles/profile-registry.js';
import { listChangedAnswers } from './changed-answers.js';
import { createNotebookFiles, type NotebookFiles } from './notebook-files.js';
import { createNotebookIndex, type NotebookIndex } from './notebook-index.js';
import { createPageWords, type PageWords } from './page-words.js';
import { createToldTexts } from './told-texts.js';

export type Notebook = { profileId: string; files: NotebookFiles; index: NotebookIndex; words: PageWords };
export type ProfileNotebooks = ReturnType<typeof createProfileNotebooks>;

export type ProfileNotebooksOptions = {
  runtimeProfileRegistry: Pick<ProfileRegistry, 'resolveSelection' | 'list'>;
  getActiveDataRoot: () => string;
  debugLog?: DebugLog;
  clock?: Clock;
  /** Has open windows ask again for what they show from the addresses that begin so. */
  reloadAnswers?: (...beginnings: string[]) => void;
};

/** Finds the notebook of a profile. There is one object for each, since it keeps the lists in memory. */
export function createProfileNotebooks({
  runtimeProfileRegistry,
  getActiveDataRoot,
  debugLog = () => {},
  clock = systemClock,
  reloadAnswers = () => {},
}: ProfileNotebooksOptions) {
  // By directory, so that the id and the name of a profile lead to the same object.
  const notebooks = new Map<string, Notebook>();

  /** Null where there is no such profile. */
  function find(profile: string): Notebook | null {
    // An empty profile means the active one, which is looked up anew with each call.
    const profileDir = profile ? findProfileDir(profile) : findActiveDir();
    if (!profileDir) return null;
    const known = notebooks.get(profileDir);
    if (known) return known;
    const profileId = basename(profileDir);
    const files = createNotebookFiles(profileDir, clock);
    const index = createNotebookIndex({
      profileId,
      files,
      clock,
      debugLog,
      onChange: (change, before) => reloadAnswers(...listChangedAnswers(change, before)),
    });
    // Callers read texts through `createToldTexts`, while the index and the words were given the
    // plain `files`.
    const notebook = {
      profileId,
      files: { ...files, readText: createToldTexts({ files, index }) },
      index,
      words: createPageWords({ files, index }),
    };
    // Nothing is awaited between the look into the map and this line, so two requests at once
    // cannot make two notebooks for one directory.
    notebooks.set(profileDir, notebook);
    return notebook;
  }

  // For callers that cannot go on without a notebook: throws where `find` answers null.
  function require(profile: string): Notebook {
    const notebook = find(profile);
    if (!notebook) throw new Error('Failed to get notebooks directory');
    return notebook;
  }

  // An id goes before a name. If two profiles `a` and `b` share a name and `b` is active, the name
  // means `b`; if neither is active, it means the one listed first.
  function findProfileDir(profile: string): string | null {
    const byId = runtimeProfileRegistry.resolveSelection(profile);
    if (byId.ok) return byId.path;
    const activeId = basename(getActiveDataRoot());
    const namesakes = runtimeProfileRegistry.list().filter(({ name }) => name === profile);
    // Names may repeat, and whoever sends one means the profile that they see.
    const named = namesakes.find(({ id }) => id === activeId) ?? namesakes[0];
    const byName = named && runtimeProfileRegistry.resolveSelection(named.id);
    return byName?.ok ? byName.path : null;
  }

  function findActiveDir(): string | null {
    const root = resolveWithinRoot(getActiveDataRoot(), '.', { allowRoot: true });
    return root.ok ? root.path : null;
  }

  // `all` holds just the notebooks that were asked for since the start, not those of every
  // profile.
  return { find, require, all: () => [...notebooks.values()] };
}
