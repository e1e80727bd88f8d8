import type { Observation, WorkingProfile } from '#shared/agents/agent-records.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

export const PROFILE_PATH = '/api/collaboration-profile';

export type ProfilePart = 'workingStyle' | 'trustCalibration' | 'interactionPatterns' | 'sharedVocabulary';

export type ProfileEntry = {
  /** What the item is called; empty in a list. */
  label: string;
  text: string;
  /** Finds the item in its record: its name, or in a list the item as it stands there. */
  item: unknown;
};

export type ShownObservation = Pick<Observation, 'category' | 'note' | 'timestamp'> & { item: unknown };

export function profilePathOf(profileId: string): string {
  return `${PROFILE_PATH}?profileId=${encodeURIComponent(profileId)}`;
}

/** Agents and users write this record by hand, so no part of it is sure to have its form. */
export function readProfile(profile: WorkingProfile) {
  return {
    workingStyle: listEntries(profile.workingStyle),
    trustCalibration: listEntries(profile.trustCalibration),
    interactionPatterns: listEntries(profile.interactionPatterns),
    sharedVocabulary: listOf(profile.sharedVocabulary).map(
      (item): ProfileEntry => ({ label: '', text: nameTerm(item), item }),
    ),
    observations: listOf(profile.observations).map(readObservation),
  };
}

function listEntries(part: JsonRecord | undefined): ProfileEntry[] {
  return Object.entries(recordOf(part)).map(([key, value]) => ({
    label: splitKey(key),
    text: toText(value),
    item: key,
  }));
}

/** `prefersShortAnswers` reads "Prefers Short Answers". */
function splitKey(key: string): string {
  return key
    .replace(/_+/g, ' ')
    .replace(/(\p{Ll}|\d)(\p{Lu})/gu, '$1 $2')
    .replace(/(^|\s)\p{Ll}/gu, (start) => start.toUpperCase())
    .trim();
}

function toText(value: unknown): string {
  if (Array.isArray(value)) return value.map(toText).join(', ');
  return isRecord(value) ? JSON.stringify(value) : String(value);
}

function nameTerm(item: unknown): string {
  return textOf(recordOf(item).term) || toText(item);
}

function readObservation(item: unknown): ShownObservation {
  const { timestamp, category, note } = recordOf(item);
  return {
    timestamp: textOf(timestamp),
    category: textOf(category),
    note: textOf(note) || toText(item),
    item,
  };
}
