/*
 * Builds the view of the user's profile that outside tools read, and dates the short text about
 * the user. Stored fields go out twice where they are structured: flattened to prose at the top
 * level, and in their original shape under `extensions`. Empty fields are dropped at the end, so
 * missing input shortens the result and does not fail.
 */
import { readSummary } from '#shared/profile/profile-portrait.js';
import { type JsonRecord, listOf, recordOf } from '#shared/values/unknown-values.js';
import { isProfileDocument } from '../../profile/profile-store/profile-document.js';
import { selectFreshKeystones } from './keystones.js';
import { asText, dayOf, dropEmpty, extensionsOf, isNonEmptyString } from './protocol-fields.js';

/** The user, for tools that know nothing of this program. */
type WayfoldProfile = {
  schema_version: string;
  generated_at?: string;
  name?: string;
  profession?: string;
  primary_focus?: string;
  summary?: string;
  domain_expertise?: string[];
  values?: string[];
  communication_style?: string;
  working_style?: string;
  tools_and_workflows?: string;
  how_interacts_with_ai?: string;
  /** Holds the fields above in their full structure, and the keystones. */
  extensions?: JsonRecord;
};

export const SCHEMA_VERSION = '1.0';

export const MICRO_EMPTY = 'No profile is available yet in this context store.';

/**
 * Reads a whole profile document or a bare profile alike. With nothing usable given, only
 * `schema_version` is left.
 */
export function normalizeProfile(exported: unknown): WayfoldProfile {
  const profile = isProfileDocument(exported) ? exported.kestrelbAY_profile : recordOf(exported);
  const core = recordOf(profile.core_profile);
  // Lets objects and lists through, but not plain text: `asText` already carries a string whole,
  // so a second copy would only repeat it.
  const structured = (name: string) =>
    typeof profile[name] === 'object' && profile[name] !== null ? profile[name] : undefined;
  return dropEmpty<WayfoldProfile>({
    schema_version: SCHEMA_VERSION,
    generated_at: textOrNothing(profile.generated_at),
    name: textOrNothing(core.name),
    profession: textOrNothing(core.profession),
    primary_focus: textOrNothing(core.primary_focus),
    summary: readSummary(profile).trim(),
    domain_expertise: listOf(profile.domain_expertise).filter(isNonEmptyString),
    values: listOf(profile.values_and_priorities).filter(isNonEmptyString),
    communication_style: asText(profile.communication_style),
    working_style: asText(profile.working_patterns),
    tools_and_workflows: asText(profile.tools_and_workflows),
    how_interacts_with_ai: asText(profile.interaction_preferences),
    extensions: extensionsOf({
      tools_and_workflows: structured('tools_and_workflows'),
      working_patterns: structured('working_patterns'),
      communication_style: structured('communication_style'),
      interaction_preferences: structured('interaction_preferences'),
      dynamic_context: profile.dynamic_context,
      values_tags: profile.values_tags,
      summary_bullets: listOf(recordOf(core.ai_summary).bullets),
      keystones: selectFreshKeystones(profile.keystones),
      provenance: profile.provenance,
      confidence: profile.confidence,
      generation_method: profile.generation_method,
    }),
  });
}

/** The short text about the user with the day that it is of, so that its reader can tell how far to trust it. */
export function microWithFreshness(text: string, generatedAt: unknown): string {
  const trimmed = text.trim();
  if (!trimmed) return MICRO_EMPTY;
  // A full timestamp becomes its local day; other text is cut to its first ten characters.
  const day = isNonEmptyString(generatedAt) ? dayOf(generatedAt) : '';
  // Makes a second pass harmless: text that already names this day comes back without another
  // suffix.
  if (!day || trimmed.includes(`profile as of ${day}`)) return trimmed;
  return `${trimmed}\n(profile as of ${day})`;
}

/**
 * Unlike `asText`, turns a number into undefined and not into text, and `dropEmpty` then leaves
 * the field out.
 */
function textOrNothing(value: unknown): string | undefined {
  return isNonEmptyString(value) ? value.trim() : undefined;
}
