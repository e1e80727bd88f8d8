import { AsyncLocalStorage } from 'node:async_hooks';
import { isFullPath } from '#base/paths/short-path.js';
import { type MarkedRecord, projectMark } from './marked-record.js';
import { type PrivacyMarks, readPrivacyMarks } from './privacy-marks.js';

/**
 * Who is told: the user, or programs outside, which hear only what the user shares. With "sensitive", the ones that ask
 * for them outright also hear of keystones that are private by themselves.
 */
export type Audience = 'user' | 'outside' | 'sensitive';

const current = new AsyncLocalStorage<Audience>();
const currentRepository = new AsyncLocalStorage<string>();

type RecordFilter = (record: MarkedRecord) => boolean;

/** The last one for each state of the marks. Stores keep what they have worked out by a filter for as long as it is the same. */
const repositoryFilters = new WeakMap<PrivacyMarks, { path: string; isTold: RecordFilter }>();

/**
 * Runs a task for this audience, with everything that it awaits or begins. Requests get theirs from `desktop/server/`.
 * Name "outside" where the program itself writes what others will read, and "user" where a change must see everything.
 */
export function runAs<Result>(audience: Audience, task: () => Result): Result {
  return current.run(audience, task);
}

/**
 * Runs a task for whoever works on the code at this path. They hear what was recorded there, also where the folder is called
 * like a private project, which may have nothing to do with it. Nobody else does, and the id of such a project is no path.
 */
export function runInRepository<Result>(path: string, task: () => Result): Result {
  return currentRepository.run(isFullPath(path) ? path : '', task);
}

/** What nobody has asked for, such as a job or a timer, works for the user. */
export function getAudience(): Audience {
  return current.getStore() ?? 'user';
}

export function isOutside(): boolean {
  return getAudience() !== 'user';
}

/**
 * Which records of a profile may be told now; undefined while the user is told, from whom nothing is kept. A store asks
 * after each reading, so that a mark which is set meanwhile counts.
 */
export async function readAudienceFilter(
  memoryRoot: string,
  profileDir?: string,
): Promise<RecordFilter | undefined> {
  const audience = getAudience();
  if (audience === 'user') return undefined;
  const marks = await readPrivacyMarks(memoryRoot, {
    profileDir,
    includesSensitive: audience === 'sensitive',
  });
  const path = currentRepository.getStore();
  if (!path || marks.isShared({ projectId: path })) return marks.isShared;
  const known = repositoryFilters.get(marks);
  if (known?.path === path) return known.isTold;
  const isTold: RecordFilter = (record) => marks.isShared(record, projectMark(path));
  repositoryFilters.set(marks, { path, isTold });
  return isTold;
}

/** Those of the records that may be told now. */
export async function pickTold<Item extends MarkedRecord>(
  memoryRoot: string,
  records: readonly Item[],
): Promise<Item[]> {
  const isTold = await readAudienceFilter(memoryRoot);
  return isTold ? records.filter(isTold) : [...records];
}
