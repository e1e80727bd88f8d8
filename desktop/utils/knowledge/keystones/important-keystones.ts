import type { RouteContext } from '../../../server/route-context.js';
import { hydrateDefaults, type Keystone } from './keystone.js';

/** The approved keystones that say something, the most important first. None when they cannot be read. */
export async function loadKeystones({
  keystoneIndexUtils,
  getKeystoneBaseDir,
}: Pick<RouteContext, 'keystoneIndexUtils' | 'getKeystoneBaseDir'>): Promise<Keystone[]> {
  try {
    const { approved = [] } = (await keystoneIndexUtils?.readIndex(getKeystoneBaseDir())) ?? {};
    return approved
      .map(hydrateDefaults)
      .filter(({ content }) => content)
      .sort((a, b) => b.importance - a.importance);
  } catch {
    // What is written about the user can do without them.
    return [];
  }
}
