import type { RequestHandler } from 'express';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { ChangeRegistry } from '../utils/agents/change-registry/change-registry.js';
import type { WindowTopics } from '../utils/system/window-topics/window-topics.js';

/** Every address begins so. */
const EVERYTHING = '';

/**
 * Requests that come every few seconds while somebody works. What is shown of their changes is reloaded by their services,
 * each for its own addresses.
 */
const FREQUENT = [
  '/api/bio',
  '/api/command-channel/',
  '/api/content/pieces',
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
  windowTopics: WindowTopics;
  changeRegistry: Pick<ChangeRegistry, 'followChanges'>;
  clock?: Clock;
};

/** What this gives has all windows ask again for what they show from the addresses that begin so; '' is for all of them. */
export function createAnswerReloader({ windowTopics, changeRegistry, clock = systemClock }: Options) {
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
        windowTopics.tell('changed-answers', [...new Set(changed)]);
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
    windowTopics.tell('changed-answers', [EVERYTHING]);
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

/** After each request that has changed something, so that no feature has to think of the windows that show it. */
export function reloadAfterChanges(reloadAnswers: (...beginnings: string[]) => void): RequestHandler {
  return ({ method, path }, res, next) => {
    const mayChange =
      !READING_METHODS.has(method) && !FREQUENT.some((beginning) => path.startsWith(beginning));
    if (mayChange) res.on('finish', () => res.statusCode < 400 && reloadAnswers(EVERYTHING));
    next();
  };
}
