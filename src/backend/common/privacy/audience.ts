import { AsyncLocalStorage } from 'node:async_hooks';
import type { MarkedRecord } from './marked-record.js';
import { readPrivacyMarks } from './privacy-marks.js';

/**
 * Who is told: the user, or programs outside, which hear only what the user shares. With "sensitive", the ones that ask
 * for them outright also hear of keystones that are private by themselves.
 */
export type Audience = 'user' | 'outside' | 'sensitive';

const current = new AsyncLocalStorage<Audience>();
const currentRepository = new AsyncLocalStorage<string>();

/**
 * Runs a task for this audience, with everything that it awaits or begins. Requests get theirs from `desktop/server/`.
 * Name "outside" where the program itself writes what others will read, and "user" where a change must see everything.
 */
export function runAs<Result>(audience: Audience, task: () => Result): Result {
  return current.run(audience, task);
}

/**
 * Runs a task for whoever works on the code at this path. They hear what was recorded there, also where the folder is called
 * like a private project, which may have nothing to do with it. Nobody else does.
 */
export function runInRepository<Result>(path: string, task: () => Result): Result {
  return currentRepository.run(path, task);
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
): Promise<((record: MarkedRecord) => boolean) | undefined> {
  const audience = getAudience();
  if (audience === 'user') return undefined;
  const marks = await readPrivacyMarks(memoryRoot, {
    profileDir,
    includesSensitive: audience === 'sensitive',
  });
  const path = currentRepository.getStore();
  if (!path) return marks.isShared;
  return (record) => marks.isShared(record.projectId === path ? { ...record, projectId: undefined } : record);
}

/** Those of the records that may be told now. */
export async function pickTold<Item extends MarkedRecord>(
  memoryRoot: string,
  records: readonly Item[],
): Promise<Item[]> {
  const isTold = await readAudienceFilter(memoryRoot);
  return isTold ? records.filter(isTold) : [...records];
}
