import { isDeepStrictEqual } from 'node:util';
import {
  fieldOf,
  readSummary,
  SUMMARY_FIELD,
  splitField,
  withField,
} from '#shared/profile/profile-portrait.js';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

/** The parts of a profile that grow old one by one. */
export const TRACKED_SECTIONS = [
  'core_profile',
  'tools_and_workflows',
  'communication_style',
  'working_patterns',
  'domain_expertise',
  'values_and_priorities',
  'dynamic_context',
  'interaction_preferences',
] as const;

/** The program's own notes among the fields. */
const NOT_SAID = [
  'core_profile.micro_prompt',
  'core_profile.ai_generated_summary',
  'dynamic_context.last_updated',
];

/** Who a change comes from. What the user approves, uploads or tells the assistant is their own. */
export type Author = 'user' | 'model';

/**
 * Completes a changed profile: a model does not undo what the user said, each section is as old as its last change, and
 * the short text that was made of the old values goes.
 */
export function completeChange(
  stored: JsonRecord,
  edited: JsonRecord,
  { by, now, hasNewMicroPrompt }: { by: Author; now: string; hasNewMicroPrompt?: boolean },
): JsonRecord {
  const profile = by === 'model' ? keepUserWords(stored, edited) : edited;
  const changed = findChangedFields(stored, profile);
  const { section_freshness, ...noted } = noteUserWords(stored, profile, { changed, by, now });
  const isStampedByEdit =
    section_freshness !== undefined && !isDeepStrictEqual(section_freshness, stored.section_freshness);
  const freshness = isStampedByEdit ? section_freshness : stampSections(readTimes(stored), changed, now);
  const dated = { ...noted, ...(Object.keys(stored).length > 0 && { section_freshness: freshness }) };
  return hasNewMicroPrompt ? dated : withoutStaleMicroPrompt(stored, dated);
}

/** What has no time of its own is as old as the profile, which may get a new time with this change. */
function readTimes({ section_freshness, generated_at }: JsonRecord): JsonRecord {
  const known = generated_at
    ? TRACKED_SECTIONS.map((section) => [section, { updated_at: generated_at }])
    : [];
  return { ...Object.fromEntries(known), ...recordOf(section_freshness) };
}

/** Names such as `core_profile.name`, or `domain_expertise` for a section that is one list. */
export function findChangedFields(before: JsonRecord, after: JsonRecord): string[] {
  const fields = [...TRACKED_SECTIONS, 'values_tags'].flatMap((section) => {
    const [old, young] = [before[section], after[section]];
    if (!isRecord(old) && !isRecord(young)) return [section];
    const keys = new Set([...Object.keys(recordOf(old)), ...Object.keys(recordOf(young))]);
    return [...keys].map((key) => `${section}.${key}`);
  });
  return fields.filter(
    (field) => !NOT_SAID.includes(field) && !isSame(fieldOf(before, field), fieldOf(after, field)),
  );
}

/** The edited profile with every field that the user has set as it was. The summary is there to be written anew. */
export function keepUserWords(stored: JsonRecord, edited: JsonRecord): JsonRecord {
  const said = recordOf(stored._userSaid);
  return findChangedFields(stored, edited)
    .filter((field) => field !== SUMMARY_FIELD && Object.hasOwn(said, field))
    .reduce((profile, field) => withField(profile, field, fieldOf(stored, field)), edited);
}

/** Notes when the user last changed each field. */
export function noteUserWords(
  stored: JsonRecord,
  profile: JsonRecord,
  { changed, by, now }: { changed: string[]; by: Author; now: string },
): JsonRecord {
  const said = recordOf(stored._userSaid);
  const isFirst = Object.keys(said).length === 0;
  // What is newer than the summary corrects it, so its own time counts as soon as there is anything to compare.
  const noted = by === 'user' ? changed : changed.filter((field) => field === SUMMARY_FIELD && !isFirst);
  const { _userSaid: _, ...rest } = profile;
  if (isFirst && noted.length === 0) return rest;
  return { ...rest, _userSaid: { ...said, ...Object.fromEntries(noted.map((field) => [field, now])) } };
}

export function stampSections(freshness: JsonRecord, changed: string[], now: string): JsonRecord {
  const sections = new Set(changed.map((field) => splitField(field)[0]));
  const stamps = TRACKED_SECTIONS.filter((section) => sections.has(section)).map((section) => [
    section,
    { ...recordOf(freshness[section]), updated_at: now },
  ]);
  return { ...freshness, ...Object.fromEntries(stamps) };
}

/** What the short text about the user is made from. */
export function microPromptSource(profile: JsonRecord) {
  const { micro_prompt: _, ...core_profile } = recordOf(profile.core_profile);
  return {
    core_profile,
    tools_and_workflows: recordOf(profile.tools_and_workflows),
    communication_style: recordOf(profile.communication_style),
    working_patterns: recordOf(profile.working_patterns),
    domain_expertise: profile.domain_expertise || [],
    values_and_priorities: profile.values_and_priorities || [],
  };
}

/** A new text comes with the change that it was made from; the old one does not outlive a change of its source. */
export function withoutStaleMicroPrompt(stored: JsonRecord, profile: JsonRecord): JsonRecord {
  const { micro_prompt, ...core_profile } = recordOf(profile.core_profile);
  if (!micro_prompt || micro_prompt !== recordOf(stored.core_profile).micro_prompt) return profile;
  const [before, after] = [readSummary(stored), readSummary(profile)];
  const isStale =
    (before && after && before !== after) ||
    findChangedFields(stored, profile).some(
      (field) => field !== SUMMARY_FIELD && splitField(field)[0] in microPromptSource(profile),
    );
  return isStale ? { ...profile, core_profile } : profile;
}

/** Screens send empty texts and lists for what was never filled in. */
function isSame(one: unknown, other: unknown): boolean {
  return isDeepStrictEqual(orNothing(one), orNothing(other));
}

function orNothing(value: unknown): unknown {
  return value === '' || value === null || (Array.isArray(value) && value.length === 0) ? undefined : value;
}
