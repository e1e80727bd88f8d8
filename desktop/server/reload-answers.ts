import { existsSync, realpathSync } from 'node:fs';
import { join, sep } from 'node:path';
import type { RequestHandler } from 'express';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { onFileChange } from '#base/files/file-changes.js';
import type { ChangeRegistry } from '../utils/agents/change-registry/change-registry.js';
import type { WindowTopics } from '../utils/system/window-topics/window-topics.js';

/** Every address begins so. */
const EVERYTHING = '';

/**
 * Answers that take long with ten years of data, and where in the profile all lies that they are made of. They are asked for
 * again only once something was written there. All others are after each change, so that a new feature need not stand here.
 */
const MADE_OF: Readonly<Record<string, readonly string[]>> = {
  '/api/archived-memories': ['memories'],
  '/api/bookclub/': ['book-club'],
  '/api/converter/': ['memories', 'projects_index.json'],
  '/api/ideas': ['ideas.json'],
  '/api/jobs/dream/stats': ['memories'],
  '/api/list-memos': ['memories'],
  '/api/lumora-global/conversations': ['memories/Lumora/global-chats'],
  '/api/media/': ['projects', 'projects_index.json', 'files', 'book-club', 'mobile-media'],
  '/api/memory-info': ['memories'],
  '/api/memory-sources': ['memories'],
  '/api/past-conversations': ['memories'],
  '/api/todos': ['todos.json'],
};

/**
 * Requests that come every few seconds while somebody works. What is shown of their changes is reloaded by their services,
 * each for its own addresses.
 */
const FREQUENT = [
  '/api/bio',
  '/api/command-channel/',
  '/api/content/pieces',
  '/api/convert-file',
  '/api/errands/',
  '/api/fs/',
  '/api/interface-storage',
  '/api/notebook/pages',
  '/api/persist-graph',
  '/api/scheduled-tasks/validate-cron',
];
const READING_METHODS: ReadonlySet<string> = new Set(['GET', 'HEAD', 'OPTIONS']);

/** A phone may bring hundreds of changes at once, and each would have every window ask again. */
const GATHERING_MS = 100;
/** While changes go on and on, windows have other things to do. */
const EVERYTHING_PAUSE_MS = 1000;

type Options = {
  profileRoot: string;
  windowTopics: WindowTopics;
  changeRegistry: Pick<ChangeRegistry, 'followChanges'>;
  clock?: Clock;
};

/**
 * What this gives has all windows ask again for what they show from the addresses that begin so; '' is for all that may be
 * another by now.
 */
export function createAnswerReloader({
  profileRoot,
  windowTopics,
  changeRegistry,
  clock = systemClock,
}: Options) {
  const outdated = watchSources(profileRoot);
  let changed: string[] = [];
  let isEverythingDue = false;
  let isResting = false;

  function reloadAnswers(...beginnings: string[]): void {
    if (beginnings.includes(EVERYTHING)) reloadEverything();
    else if (beginnings.length > 0) reloadSome(beginnings);
  }

  function reloadSome(beginnings: readonly string[]): void {
    if (changed.length === 0) {
      clock.after(GATHERING_MS, () => {
        windowTopics.tell('changed-answers', { beginnings: [...new Set(changed)], unchanged: [] });
        changed = [];
      });
    }
    changed.push(...beginnings);
  }

  function reloadEverything(): void {
    if (isEverythingDue) return;
    isEverythingDue = true;
    if (!isResting) clock.after(GATHERING_MS, tellEverything);
  }

  // No reading of the clock: who sets it back an hour would wait an hour for news.
  function tellEverything(): void {
    isEverythingDue = false;
    isResting = true;
    const unchanged = Object.keys(MADE_OF).filter((beginning) => !outdated.has(beginning));
    outdated.clear();
    windowTopics.tell('changed-answers', { beginnings: [EVERYTHING], unchanged });
    clock.after(EVERYTHING_PAUSE_MS, () => {
      isResting = false;
      if (isEverythingDue) tellEverything();
    });
  }

  changeRegistry.followChanges((category) => {
    // Noted each second while somebody types. The notebook tells by itself which pages are meant.
    if (category !== 'notebook') reloadAnswers(EVERYTHING);
  });
  return reloadAnswers;
}

/** Gathers those of the answers above whose sources are written to. */
function watchSources(profileRoot: string): Set<string> {
  const outdated = new Set<string>();
  // Some writers follow links first.
  const roots = [profileRoot, existsSync(profileRoot) ? realpathSync(profileRoot) : profileRoot];
  onFileChange((path) => {
    const root = roots.find((folder) => isWithin(path, folder));
    for (const [beginning, sources] of Object.entries(MADE_OF)) {
      // What lies elsewhere may be linked into the profile.
      if (!root || sources.some((source) => isWithin(path, join(root, source)))) outdated.add(beginning);
    }
  });
  return outdated;
}

function isWithin(path: string, folder: string): boolean {
  return path === folder || path.startsWith(folder + sep);
}

/** After each request that has changed something, so that no feature has to think of the windows that show it. */
export function reloadAfterChanges(reloadAnswers: (...beginnings: string[]) => void): RequestHandler {
  return ({ method, path }, res, next) => {
    const mayChange =
      !READING_METHODS.has(method) && !FREQUENT.some((beginning) => path.startsWith(beginning));
    if (mayChange) res.on('finish', () => res.statusCode < 400 && reloadAnswers(EVERYTHING));
    next();
  };
}
