import { join } from 'node:path';
import type { Clock } from '#base/clock/clock.js';
import { changeJsonList, readJsonList } from '#base/files/json-list.js';
import { randomLetters } from '#shared/values/random-id.js';
import { isOutside } from '#store/privacy/audience.js';
import { FOR_USER } from '#store/privacy/marked-record.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { Refusal } from '../../system/http/refusal.js';

/** What to-dos and ideas have in common. */
type ListItem = {
  id: string;
  status: string;
  source: string;
  createdAt: string;
  /** Null while the item is open. */
  completedAt: string | null;
};

type ListOptions<Item extends ListItem> = {
  file: string;
  /** Begins every id that is made here. */
  idPrefix: string;
  /** The first is that of a new item. */
  statuses: readonly Item['status'][];
  sources: readonly Item['source'][];
  /** What an item is that an older version has stored without some fields. */
  defaults: Item;
  /** What a refused change of an unknown item says. */
  notFound: string;
  clock: Clock;
};

export type ListFilter = { status?: string; source?: string; limit?: number };

/** A list of things to do, in one file of the profile's root. An error with a `code` comes from the file system. */
export function createProfileList<Item extends ListItem>(options: ListOptions<Item>) {
  const { file, idPrefix, statuses, sources, defaults, notFound, clock } = options;
  const now = () => new Date(clock.now()).toISOString();

  /** In the order in which they were added. */
  function read(profileRoot: string | null): Item[] {
    const items = profileRoot ? readJsonList<Item>(join(profileRoot, file), defaults).filter(isTold) : [];
    return items.map((item) => (isWrittenDown(item) ? item : keepMarks(item, { madeFrom: [FOR_USER] })));
  }

  /** With no other change in between. */
  async function change<Result>(
    profileRoot: string | null,
    work: (items: Item[]) => Result,
  ): Promise<Result> {
    if (!profileRoot) throw new Refusal(400, 'Profile not found');
    return changeJsonList(join(profileRoot, file), defaults, work);
  }

  function changeItem(profileRoot: string | null, id: string, work: (item: Item) => void): Promise<Item> {
    return change(profileRoot, (items) => {
      const item = items.find((each) => each.id === id && isTold(each));
      if (!item) throw new Refusal(404, notFound);
      work(item);
      return item;
    });
  }

  /** Leaves the file alone where there is none of them. */
  async function changeWhere(
    profileRoot: string | null,
    isWanted: (item: Item) => boolean,
    work: (item: Item) => void,
  ): Promise<void> {
    if (!read(profileRoot).some(isWanted)) return;
    await change(profileRoot, (items) => items.filter(isWanted).forEach(work));
  }

  /** With the id of one that the list has, answers that one unchanged: the phone sends some twice. */
  function add(profileRoot: string | null, item: Item): Promise<Item> {
    return change(profileRoot, (items) => {
      const known = items.find(({ id }) => id === item.id);
      if (!known) items.push(item);
      return known ?? item;
    });
  }

  /** Newest first: open items by when they were added, the others by when they were closed. */
  function select(
    profileRoot: string | null,
    { status = 'open', source = 'all', limit = 200 }: ListFilter,
    isWanted: (item: Item) => boolean = () => true,
  ): { page: Item[]; count: number; total: number } {
    if (status !== 'all') requireStatus(status);
    if (source !== 'all') requireSource(source);
    const items = read(profileRoot);
    const found = items
      .filter((item) => status === 'all' || item.status === status)
      .filter((item) => source === 'all' || item.source === source)
      .filter(isWanted)
      .sort((a, b) => lastTimeOf(b).localeCompare(lastTimeOf(a)));
    return { page: found.slice(0, limit), count: found.length, total: items.length };
  }

  async function setStatus(profileRoot: string | null, id: string, status: string): Promise<Item> {
    const known = requireStatus(status);
    return changeItem(profileRoot, id, (item) => {
      item.status = known;
      item.completedAt = known === 'open' ? null : now();
    });
  }

  function remove(profileRoot: string | null, id: string): Promise<Item> {
    return change(profileRoot, (items) => {
      const index = items.findIndex((item) => item.id === id && isTold(item));
      const [removed] = index < 0 ? [] : items.splice(index, 1);
      if (!removed) throw new Refusal(404, notFound);
      return removed;
    });
  }

  function getStats(profileRoot: string | null, source = 'all'): Record<Item['status'] | 'total', number> {
    if (source !== 'all') requireSource(source);
    const items = read(profileRoot).filter((item) => source === 'all' || item.source === source);
    const counts = statuses.map((status) => [status, items.filter((item) => item.status === status).length]);
    return { ...Object.fromEntries(counts), total: items.length };
  }

  function requireStatus(status: string): Item['status'] {
    const known = statuses.find((each) => each === status);
    if (!known) throw new Refusal(400, `Invalid status: ${status}`);
    return known;
  }

  function requireSource(source: string): Item['source'] {
    const known = sources.find((each) => each === source);
    if (!known) throw new Refusal(400, `Invalid source: ${source}`);
    return known;
  }

  const createId = () => `${idPrefix}_${clock.now().toString(36)}_${randomLetters(6)}`;

  return {
    read,
    change,
    changeItem,
    changeWhere,
    add,
    select,
    setStatus,
    remove,
    getStats,
    requireSource,
    createId,
    now,
  };
}

/** What models have found may come from anything, so that programs outside hear only of what somebody wrote down. */
function isTold(item: ListItem): boolean {
  return isWrittenDown(item) || !isOutside();
}

function isWrittenDown({ source }: ListItem): boolean {
  return source === 'manual';
}

function lastTimeOf({ completedAt, createdAt }: ListItem): string {
  return completedAt || createdAt || '';
}
