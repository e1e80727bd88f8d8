import { existsSync, realpathSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';
import type { RequestHandler } from 'express';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { onFileChange } from '#base/files/file-changes.js';
import type { ChangeRegistry } from '../utils/agents/change-registry/change-registry.js';
import type { WindowTopics } from '../utils/system/window-topics/window-topics.js';

/** Every address begins so. */
const EVERYTHING = '';
/** Told in place of an address after a change that leaves the application, as it is meant below, alone. */
const RECORDS = 'records';
/** What is noted of these is such a change. */
const RECORD_CATEGORIES: ReadonlySet<string> = new Set([
  'bookclub',
  'daily-insight',
  'decisions',
  'ideas',
  'keystones',
  'projects',
  'scratchpad',
  'timeline',
  'todos',
]);

/**
 * Settings, models, what is at work, and lists that are made by models: no to-do, keystone or the like comes into them. All
 * changes count for it that are not known to leave it alone.
 */
const APPLICATION = 'application';
const SETTINGS = 'profile/personal-settings.json';

/**
 * What answers are made of: files and folders of the profile, or the application. They are asked for again only once such a
 * thing has changed. All others are after each change, so that a new feature need not stand here.
 */
const MADE_OF: Readonly<Record<string, readonly string[]>> = {
  '/api/active-profile': [APPLICATION],
  '/api/archived-memories': ['memories'],
  '/api/bookclub/': ['book-club'],
  '/api/claude-code/': [APPLICATION],
  '/api/content/': [APPLICATION],
  '/api/converter/': ['memories', 'projects_index.json'],
  '/api/cursor/': [APPLICATION],
  '/api/custom-nodes/': [APPLICATION],
  '/api/daily-insight/': [APPLICATION, 'memories'],
  '/api/daily-insights/': ['memories'],
  // Measured by reading all folders: the screen does so again and again by itself.
  '/api/data/': [APPLICATION],
  '/api/distillation/': [APPLICATION],
  '/api/distillation/topics': ['notebooks'],
  '/api/health/': [APPLICATION],
  '/api/health/providers': [SETTINGS],
  '/api/idea-miner/proposals': ['idea-miner-proposals.json'],
  '/api/ideas': ['ideas.json'],
  '/api/jobs': [APPLICATION],
  '/api/jobs/consolidation/': [APPLICATION, 'memories'],
  '/api/jobs/dream/': [APPLICATION, 'memories'],
  '/api/jobs/dream/stats': ['memories'],
  // Those of private folders and projects are marked.
  '/api/keystone2/': ['memories', 'notebooks', 'projects_index.json'],
  '/api/list-ingested-documents': ['memories'],
  '/api/list-memos': ['memories'],
  '/api/local-models': [APPLICATION],
  '/api/lumora-global/conversations': ['memories/Lumora/global-chats'],
  '/api/lumora/identity': [
    'self-notes.json',
    'side-quest-asides.json',
    'keystone_memories.json',
    'lumora-identity-brief.json',
    'memories/Lumora',
  ],
  '/api/lumora/keystones': ['memories/Lumora'],
  '/api/mcp-server': [APPLICATION],
  '/api/media/': ['projects', 'projects_index.json', 'files', 'book-club', 'mobile-media'],
  '/api/memo/': ['memories'],
  '/api/memory-info': ['memories'],
  '/api/memory-sources': ['memories'],
  '/api/model-info': [SETTINGS],
  '/api/model-policy/': [APPLICATION],
  '/api/news/': [APPLICATION],
  '/api/notebook/': ['notebooks'],
  '/api/notifications': [APPLICATION],
  '/api/past-conversations': ['memories'],
  '/api/projects/categories': [APPLICATION, 'projects_index.json'],
  '/api/projects/glances': ['memories', 'projects_index.json'],
  '/api/projects/list': ['projects_index.json'],
  '/api/proposal-miner/proposals': ['proposal-miner-proposals.json'],
  '/api/scheduled-tasks': [APPLICATION],
  '/api/settings': [APPLICATION],
  '/api/templates/': [APPLICATION],
  '/api/timeline/events': ['memories'],
  '/api/timeline/proposals': ['timeline-proposals.json'],
  '/api/todos': ['todos.json'],
  '/api/twitter-trends': [APPLICATION],
  '/api/usage/': [APPLICATION],
  '/api/user-profile': ['profile/identity.json'],
};

/**
 * What requests change, by how their addresses begin. All others may change everything. Nothing stands where a service
 * reloads what is shown, each for its own addresses, since the requests come every few seconds while somebody works, and
 * where nothing is changed.
 */
const CHANGES: Readonly<Record<string, readonly string[]>> = {
  '/api/bio': [],
  '/api/bookclub/': [RECORDS],
  '/api/command-channel/': [],
  '/api/content/pieces': [],
  '/api/content/versions': [],
  '/api/convert-file': [],
  '/api/errands/': [],
  '/api/fs/': [],
  '/api/get-document-chunks': [],
  '/api/ideas': [RECORDS],
  '/api/interface-storage': [],
  '/api/keystone2/': [RECORDS],
  '/api/memory-search': [],
  '/api/notebook/pages': [],
  '/api/notifications': ['/api/notifications'],
  '/api/persist-graph': [],
  '/api/preview/': [],
  '/api/scheduled-tasks/validate-cron': [],
  '/api/scratchpad/': [RECORDS],
  '/api/timeline/events': [RECORDS],
  '/api/timeline/proposals': [RECORDS],
  '/api/todos': [RECORDS],
  '/api/transcripts/': [RECORDS],
};
const READING_METHODS: ReadonlySet<string> = new Set(['GET', 'HEAD', 'OPTIONS']);

/** A phone may bring hundreds of changes at once, and each would have every window ask again. */
const GATHERING_MS = 100;
/** While changes go on and on, windows have other things to do. */
const PAUSE_MS = 1000;

type Options = {
  profileRoot: string;
  /** Where the application keeps its settings and logs. It writes there by itself, too. */
  applicationFolders?: readonly string[];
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
  applicationFolders = [],
  windowTopics,
  changeRegistry,
  clock = systemClock,
}: Options) {
  const sources = watchSources(profileRoot, applicationFolders);
  let changed: string[] = [];
  let isReloadDue = false;
  let isResting = false;

  function reloadAnswers(...beginnings: string[]): void {
    const named = beginnings.filter((beginning) => beginning !== EVERYTHING && beginning !== RECORDS);
    if (beginnings.includes(EVERYTHING)) sources.noteChange(APPLICATION);
    if (named.length < beginnings.length) reloadChanged();
    if (named.length > 0) reloadSome(named);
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

  function reloadChanged(): void {
    if (isReloadDue) return;
    isReloadDue = true;
    if (!isResting) clock.after(GATHERING_MS, tellChanged);
  }

  // No reading of the clock: who sets it back an hour would wait an hour for news.
  function tellChanged(): void {
    isReloadDue = false;
    isResting = true;
    windowTopics.tell('changed-answers', { beginnings: [EVERYTHING], unchanged: sources.takeUnchanged() });
    clock.after(PAUSE_MS, () => {
      isResting = false;
      if (isReloadDue) tellChanged();
    });
  }

  changeRegistry.followChanges((category) => {
    // Noted each second while somebody types. The notebook tells by itself which pages are meant.
    if (category !== 'notebook') reloadAnswers(RECORD_CATEGORIES.has(category) ? RECORDS : EVERYTHING);
  });
  return reloadAnswers;
}

/** Gathers which of the answers above are no longer what they were. */
function watchSources(profileRoot: string, applicationFolders: readonly string[]) {
  const outdated = new Set<string>();
  // Some writers follow links first.
  const roots = [profileRoot, existsSync(profileRoot) ? realpathSync(profileRoot) : profileRoot];

  function noteOutdated(isChanged: (source: string) => boolean): void {
    for (const [beginning, sources] of Object.entries(MADE_OF)) {
      if (sources.some(isChanged)) outdated.add(beginning);
    }
  }

  onFileChange((path) => {
    const root = roots.find((folder) => isWithin(path, folder));
    if (root) noteOutdated((source) => isWithin(path, join(root, source)));
    else if (applicationFolders.includes(dirname(path))) {
      noteOutdated((source) => source === APPLICATION || source === SETTINGS);
    }
    // What lies elsewhere may be linked into the profile.
    else noteOutdated(() => true);
  });

  /** The beginnings of those that are still the same; what is noted from now on counts for the next time. */
  function takeUnchanged(): string[] {
    const changed = [...outdated];
    outdated.clear();
    // One may begin as another does.
    return Object.keys(MADE_OF).filter((beginning) => !changed.some((each) => each.startsWith(beginning)));
  }

  return { noteChange: (changed: string) => noteOutdated((source) => source === changed), takeUnchanged };
}

function isWithin(path: string, folder: string): boolean {
  return path === folder || path.startsWith(folder + sep);
}

/** After each request that has changed something, so that no feature has to think of the windows that show it. */
export function reloadAfterChanges(reloadAnswers: (...beginnings: string[]) => void): RequestHandler {
  return ({ method, path }, res, next) => {
    if (!READING_METHODS.has(method)) {
      const known = Object.keys(CHANGES).find((beginning) => path.startsWith(beginning));
      const changed = known ? CHANGES[known]! : [EVERYTHING];
      res.on('finish', () => res.statusCode < 400 && reloadAnswers(...changed));
    }
    next();
  };
}
