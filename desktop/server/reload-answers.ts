import { type Clock, systemClock } from '../../src/backend/base/clock/clock.js';
import { ownValue } from '../../src/shared/unknown-values.js';
import type { ChangeRegistry } from '../utils/agents/change-registry/change-registry.js';
import type { WindowTopics } from '../utils/system/window-topics/window-topics.js';

const TODOS = '/api/todos';
const IDEAS = '/api/ideas';
const KEYSTONES = '/api/keystone2/';
const TIMELINE = ['/api/timeline/events', '/api/timeline/proposals'];

/** Where screens read what is noted as changed under these names. The notebook's editor follows its pages by itself. */
const CHANGED_ANSWERS: Record<string, readonly string[]> = {
  projects: ['/api/projects/list'],
  todos: [TODOS],
  ideas: [IDEAS],
  keystones: [KEYSTONES],
  keystone: [KEYSTONES],
  timeline: TIMELINE,
  decisions: ['/api/decisions/'],
  scratchpad: ['/api/scratchpad/'],
  // What a phone has brought may belong to any of these.
  sync: [TODOS, IDEAS, KEYSTONES, '/api/notebook/tree', '/api/bookclub/', '/api/media/', '/api/sync/'],
};

/** A phone may bring hundreds of changes at once, and each would have every window ask again. */
const GATHERING_MS = 100;

type Options = {
  windowTopics: WindowTopics;
  changeRegistry: Pick<ChangeRegistry, 'followChanges'>;
  clock?: Clock;
};

/** What this gives has all windows ask again for what they show from the addresses that begin so. */
export function createAnswerReloader({ windowTopics, changeRegistry, clock = systemClock }: Options) {
  let changed = new Set<string>();

  function reloadAnswers(...beginnings: readonly string[]): void {
    if (changed.size === 0) clock.after(GATHERING_MS, tellWindows);
    for (const beginning of beginnings) changed.add(beginning);
  }

  function tellWindows(): void {
    windowTopics.tell('changed-answers', [...changed]);
    changed = new Set();
  }

  changeRegistry.followChanges((category) => {
    const addresses = ownValue(CHANGED_ANSWERS, category);
    if (addresses) reloadAnswers(...addresses);
  });
  return reloadAnswers;
}
