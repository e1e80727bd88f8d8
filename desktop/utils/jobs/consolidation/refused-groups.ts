import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { listOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { requireProfileRoot } from '../../system/profiles/profile-root.js';
import type { MemoryGroup } from './find-groups.js';

/**
 * The groups that a model has declined to sum up. They come last in the next run: a few that it always declines would
 * otherwise hold up all others, night after night.
 */
export function createRefusedGroups({ resolvedPaths }: Pick<RouteContext, 'resolvedPaths'>) {
  const file = createJsonFile<string[]>({
    path: join(requireProfileRoot(resolvedPaths), 'refused-consolidations.json'),
    parse: (value) => listOf(value).map(String),
    empty: () => [],
  });

  return {
    /** Of those that were refused, the one that waits longest comes first. */
    async putLast(groups: MemoryGroup[]): Promise<MemoryGroup[]> {
      const refused = await file.read();
      return groups.toSorted((a, b) => refused.indexOf(a.key) - refused.indexOf(b.key));
    },
    async note(key: string): Promise<void> {
      await file.update((keys) => [...keys.filter((each) => each !== key), key]);
    },
  };
}
