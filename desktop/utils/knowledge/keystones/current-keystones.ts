import { localDay } from '#shared/values/local-day.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { Keystone } from './keystone.js';

/**
 * Sorts the approved keystones for agents from outside: they are told what holds today, unless the user should be asked
 * about it first. `outdated` serves to recognise the copies of the others among the memories.
 */
export async function readCurrentKeystones(
  { keystoneIndexUtils }: Pick<RouteContext, 'keystoneIndexUtils'>,
  baseDir: string,
): Promise<{ current: Keystone[]; outdated: Keystone[] }> {
  if (!keystoneIndexUtils) return { current: [], outdated: [] };
  const { approved = [] } = await keystoneIndexUtils.readIndex(baseDir);
  const today = localDay(Date.now());
  const isCurrent = ({ status, stale_after }: Keystone) =>
    status !== 'superseded' && !(stale_after && stale_after.slice(0, today.length) <= today);
  const keystones = approved.map(keystoneIndexUtils.hydrateDefaults);
  return {
    current: keystones.filter(isCurrent),
    outdated: keystones.filter((keystone) => !isCurrent(keystone)),
  };
}
