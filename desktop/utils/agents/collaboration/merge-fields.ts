import type { WorkingProfile } from '#shared/agents/agent-records.js';
import { isRecord, ownValue } from '#shared/values/unknown-values.js';

/** Lists grow, objects take over the given members, and anything else is replaced. */
export function mergeFields(profile: WorkingProfile, fields: [string, unknown][]): WorkingProfile {
  const members = new Map(Object.entries(profile));
  for (const [name, given] of fields) members.set(name, mergeValue(members.get(name), given));
  return Object.fromEntries(members);
}

/** The part without one of its entries: a list without the items that say the same, an object without the key. */
export function withoutEntry(profile: WorkingProfile, part: string, entry: unknown): WorkingProfile {
  const stored = ownValue(profile, part);
  const text = JSON.stringify(entry);
  if (Array.isArray(stored)) {
    return { ...profile, [part]: stored.filter((item) => JSON.stringify(item) !== text) };
  }
  if (!isRecord(stored)) return profile;
  return { ...profile, [part]: Object.fromEntries(Object.entries(stored).filter(([key]) => key !== entry)) };
}

/** The members of an object from outside, without the one that would change what the object inherits. */
export function ownFields(fields: object): [string, unknown][] {
  return Object.entries(fields).filter(([name]) => name !== '__proto__');
}

function mergeValue(stored: unknown, given: unknown): unknown {
  if (Array.isArray(stored) && Array.isArray(given)) return [...stored, ...given];
  if (isRecord(stored) && isRecord(given)) return { ...stored, ...Object.fromEntries(ownFields(given)) };
  return given;
}
