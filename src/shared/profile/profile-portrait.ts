import { toPastTime } from '../values/recorded-times.js';
import { type JsonRecord, recordOf, textOf } from '../values/unknown-values.js';

/**
 * The field with the prose about the user. `_userSaid` lists it as well, but there it only tells when the prose was
 * last written, also where a model wrote it.
 */
export const SUMMARY_FIELD = 'core_profile.ai_summary';

/**
 * Sections on how the user is at the moment. They are no lasting facts: whoever tells the profile tells them apart
 * from the rest, with the time at which they were given.
 */
const OF_THE_MOMENT = ['dynamic_context.', 'interaction_preferences.'];

/** Stands in a profile of which no model could write a summary. It is none, and hides nothing that the fields tell. */
export const NO_SUMMARY = 'User profile summary unavailable.';

/** The summary of a profile as it was written, for whoever edits or replaces it. */
export function readSummary({ core_profile }: JsonRecord): string {
  const { ai_summary, ai_generated_summary } = recordOf(core_profile);
  const texts = [recordOf(ai_summary).markdown, ai_generated_summary].map(textOf);
  return texts.find((text) => text.trim() && text.trim() !== NO_SUMMARY) ?? '';
}

/**
 * The summary for models and people who act on it. They would believe its old claims where the user has changed a field
 * since, so the new ones stand below it.
 */
export function readPortrait(profile: JsonRecord): string {
  const summary = readSummary(profile);
  const corrections = summary.trim()
    ? listUserFacts(profile, timeOfSummary(profile)).filter((fact) => !summary.includes(fact))
    : [];
  if (corrections.length === 0) return summary;
  const lines = corrections.map((fact) => `- ${fact}`).join('\n');
  return `${summary}\n\nSaid by the user since; this holds over the text above:\n${lines}`;
}

/** What users have said of themselves, such as "Primary focus: boats": all of it, or only what is newer than a time. */
export function listUserFacts(profile: JsonRecord, sinceMs = Number.NEGATIVE_INFINITY): string[] {
  return Object.entries(recordOf(profile._userSaid)).flatMap(([field, time]) => {
    if (field === SUMMARY_FIELD || OF_THE_MOMENT.some((section) => field.startsWith(section))) return [];
    const value = fieldOf(profile, field);
    // The user has emptied a field that is there without a value; a profile from outside merely lacks it.
    const text = toText(value) || (value !== undefined && 'no longer given');
    return text && Date.parse(textOf(time)) > sinceMs ? [`${nameField(field)}: ${text}`] : [];
  });
}

/** The value of a field by its name, such as `core_profile.name`, or `domain_expertise` for a section that is one list. */
export function fieldOf(profile: JsonRecord, field: string): unknown {
  const [section = '', key] = splitField(field);
  const value = Object.hasOwn(profile, section) ? profile[section] : undefined;
  if (key === undefined) return value;
  return Object.hasOwn(recordOf(value), key) ? recordOf(value)[key] : undefined;
}

/** The profile with another value in one field; the one handed in stays as it is. */
export function withField(profile: JsonRecord, field: string, value: unknown): JsonRecord {
  const [section, key] = splitField(field);
  if (key === undefined) return { ...profile, [section]: value };
  return { ...profile, [section]: { ...recordOf(profile[section]), [key]: value } };
}

export function splitField(field: string): [section: string, key?: string] {
  const dot = field.indexOf('.');
  return dot < 0 ? [field] : [field.slice(0, dot), field.slice(dot + 1)];
}

/**
 * Up to when the summary knows what the user has said. One that the user has saved knows no more than the one that it
 * replaced: they may have begun with that. A time to come, left by a clock that was wrong, would outweigh
 * all that the user says until then.
 */
export function timeOfSummary(profile: JsonRecord): number {
  const { known_until } = recordOf(recordOf(profile.core_profile).ai_summary);
  if (known_until) return toPastTime(textOf(known_until)) ?? 0;
  const times = [profile.generated_at, recordOf(profile._userSaid)[SUMMARY_FIELD]];
  return Math.max(...times.map((time) => toPastTime(textOf(time)) ?? 0));
}

function toText(value: unknown): string {
  return Array.isArray(value) ? value.join('; ') : textOf(value).trim();
}

/** "working_patterns.notes" → "Working patterns, notes" */
function nameField(field: string): string {
  const name = field
    .replace(/^core_profile\./, '')
    .replace('.', ', ')
    .replaceAll('_', ' ');
  return name.charAt(0).toUpperCase() + name.slice(1);
}
