import type { ProfileDocument } from '../../../src/shared/profile.js';
import { type JsonRecord, recordOf } from '../../../src/shared/records.js';
import { profileOf } from './profile-document.js';

/** The parts of a profile that grow old one by one. */
const TRACKED_SECTIONS = [
  'core_profile',
  'tools_and_workflows',
  'communication_style',
  'working_patterns',
  'domain_expertise',
  'values_and_priorities',
  'dynamic_context',
  'interaction_preferences',
];

/** Completes a profile that comes from outside, such as an upload or an editor, before it replaces `stored`. */
export function prepareSave(document: ProfileDocument, stored: unknown, now: string): ProfileDocument {
  const profile = withoutStaleMicroPrompt(document.kestrelbAY_profile, profileOf(stored));
  const updated_at = profile.generated_at || now;
  const section_freshness =
    profile.section_freshness ??
    Object.fromEntries(TRACKED_SECTIONS.map((section) => [section, { updated_at }]));
  return { ...document, kestrelbAY_profile: { ...profile, section_freshness } };
}

/** The micro prompt is made from the summary, so it does not outlive a change of it. */
function withoutStaleMicroPrompt(profile: JsonRecord, stored: JsonRecord): JsonRecord {
  const summary = readSummary(profile);
  const storedSummary = readSummary(stored);
  if (!summary || !storedSummary || summary === storedSummary) return profile;
  const { micro_prompt: _, ...core_profile } = recordOf(profile.core_profile);
  return { ...profile, core_profile };
}

function readSummary({ core_profile }: JsonRecord): unknown {
  const { ai_summary, ai_generated_summary } = recordOf(core_profile);
  return recordOf(ai_summary).markdown || ai_generated_summary;
}
