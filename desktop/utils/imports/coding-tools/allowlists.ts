import { listOf, recordOf } from '#shared/values/unknown-values.js';
import { Refusal } from '../../system/http/refusal.js';

const MAX_ENTRIES = 1000;

/** What a request wants to be imported; entries that no name can be are left out. */
export function readAllowlist(
  body: unknown,
  { noun, maxLength }: { noun: string; maxLength: number },
): string[] {
  const { allowed } = recordOf(body);
  if (!Array.isArray(allowed)) throw new Refusal(400, `allowed must be an array of ${noun}`);
  if (allowed.length > MAX_ENTRIES) throw new Refusal(400, `allowed array too large (max ${MAX_ENTRIES})`);
  return allowed.filter(
    (entry) => typeof entry === 'string' && entry.length > 0 && entry.length <= maxLength,
  );
}

/** The profiles into which unattended imports may go; null takes the stored list away. */
export function readProfiles(body: unknown): string[] | null {
  const { profiles = null } = recordOf(body);
  if (profiles !== null && !Array.isArray(profiles)) {
    throw new Refusal(400, 'profiles must be an array of profile IDs or null');
  }
  return profiles;
}

export function isForced(force: unknown): boolean {
  return ['1', 'true'].includes(String(force).toLowerCase());
}

export function textsOf(list: unknown): string[] {
  return listOf(list).filter((entry) => typeof entry === 'string');
}
