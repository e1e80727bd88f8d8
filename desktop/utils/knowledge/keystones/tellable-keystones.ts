import { localDay } from '../../../../src/shared/local-day.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { Keystone } from './keystone.js';

/** False for what the user keeps from assistants outside of the program, and so from all that is written for those. */
export function isShared({ sensitivity }: { sensitivity?: unknown }): boolean {
  return String(sensitivity).toLowerCase() !== 'high';
}

/**
 * Sorts the approved keystones for agents from outside: they are told what holds today, unless the user keeps it private
 * or should be asked about it first. `withheld` serves to recognise its copies among the memories.
 */
export async function readTellableKeystones(
  { keystoneIndexUtils }: Pick<RouteContext, 'keystoneIndexUtils'>,
  baseDir: string,
  privateProjects: ReadonlySet<string> = new Set(),
): Promise<{ tellable: Keystone[]; withheld: Keystone[]; pendingCount: number }> {
  if (!keystoneIndexUtils) return { tellable: [], withheld: [], pendingCount: 0 };
  const { approved = [], pending = [] } = await keystoneIndexUtils.readIndex(baseDir);
  const today = localDay(Date.now());
  const isTellable = ({ status, sensitivity, stale_after, projectId }: Keystone) =>
    status !== 'superseded' &&
    isShared({ sensitivity }) &&
    !(projectId && privateProjects.has(projectId)) &&
    !(stale_after && stale_after.slice(0, today.length) <= today);
  const keystones = approved.map(keystoneIndexUtils.hydrateDefaults);
  return {
    tellable: keystones.filter(isTellable),
    withheld: keystones.filter((keystone) => !isTellable(keystone)),
    pendingCount: pending.length,
  };
}
