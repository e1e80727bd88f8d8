import { randomId } from '#shared/values/random-id.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import type { ProfileRegistry } from '../utils/system/profiles/profile-registry.js';
import { slugFromName } from '../utils/system/profiles/profile-slug.js';

/** Makes a profile from `{ name, type }`, or from the plain name of a person, and returns its identifier. */
export async function createProfile(registry: ProfileRegistry, request: unknown): Promise<string> {
  const { name, type } = isRecord(request) ? request : { name: request, type: 'human' };
  const displayName = textOf(name);
  const slug = slugFromName(displayName) || 'user';
  const isTaken = registry.list().some(({ id }) => id === slug);
  const created = await registry.create({
    id: isTaken ? `p_${randomId(8)}` : slug,
    name: displayName,
    type: type === 'ai' ? 'ai' : 'human',
  });
  if (!created.ok) throw new Error(created.error.message);
  return created.id;
}
