/*
 * Carries the user's decisions on proposals into a copy of the profile, and tells whether a
 * proposal repeats a rejected one. Rejections are kept in the profile's own `_rejectedProposals`,
 * which `applyProposals` writes and `isRejected` reads.
 */
import { isDeepStrictEqual } from 'node:util';
import type { DecidedProposal, ProposalDecisions } from '#shared/profile/profile.js';
import { fieldOf, splitField } from '#shared/profile/profile-portrait.js';
import { isRecord, type JsonRecord, listOf } from '#shared/values/unknown-values.js';
import { setByPath } from '../profile-store/set-by-path.js';
import { toFieldValue } from './proposable-fields.js';

const MAX_REJECTED = 20;

/** The profile with the approved changes, and a note of the rejected ones, so that they are not proposed again. */
export function applyProposals(
  profile: JsonRecord,
  { approved, rejected }: ProposalDecisions,
  now: string,
): { profile: JsonRecord; modifiedSections: string[] } {
  const changed = structuredClone(profile);
  const modifiedSections = new Set<string>();
  for (const { section, proposedValue, currentValue } of approved) {
    const value = toFieldValue(section, proposedValue);
    if (value === undefined) continue;
    const base = toFieldValue(section, currentValue);
    const isList = Array.isArray(value) && Array.isArray(base);
    // Read from `changed`, not `profile`, so that a second approval for the same list builds on
    // the first.
    setByPath(changed, section, isList ? mergeList(fieldOf(changed, section), base, value) : value);
    modifiedSections.add(splitField(section)[0]);
  }
  const noted = rejected.map(({ section, proposedValue }) => ({ section, proposedValue, rejectedAt: now }));
  // New rejections go last, so the cut to 20 drops the oldest: 19 stored and 3 new lose the first
  // two.
  const all = [...listOf(profile._rejectedProposals), ...noted];
  return {
    profile: { ...changed, ...(noted.length > 0 && { _rejectedProposals: all.slice(-MAX_REJECTED) }) },
    modifiedSections: [...modifiedSections],
  };
}

export function isRejected(profile: JsonRecord, { section, proposedValue }: DecidedProposal): boolean {
  // Rejections are stored as proposed, so both sides are converted: a list as JSON text equals the
  // same list as an array.
  const value = toFieldValue(section, proposedValue);
  return listOf(profile._rejectedProposals)
    .filter(isRecord)
    .some(
      (rejected) =>
        rejected.section === section &&
        isDeepStrictEqual(toFieldValue(section, rejected.proposedValue), value),
    );
}

/** Makes the change that was proposed, and leaves what the user has added or taken out since. */
function mergeList(stored: unknown, base: string[], proposed: string[]): string[] {
  const current = listOf(stored).map(String);
  // With base [a, b], proposal [b, c] and stored [a, b, d], a goes, b and d stay and c is added:
  // [b, d, c]. Had the user removed b since, it would stay out, being in the base.
  const kept = current.filter((item) => proposed.includes(item) || !base.includes(item));
  const added = proposed.filter((item) => !base.includes(item) && !kept.includes(item));
  return [...kept, ...added];
}
