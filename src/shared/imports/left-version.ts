import { listOf } from '../values/unknown-values.js';

/**
 * On an imported message that the user has left for another version since, in the service that it comes from: the next export
 * has told so. It stays in the store, and is neither read nor found.
 */
export const LEFT_TAG = 'version:left';

export function isLeftVersion({ tags }: { tags?: unknown }): boolean {
  return listOf(tags).includes(LEFT_TAG);
}
