/*
 * Sums up a profile in one line by trying one source after another: person and focus, the prose
 * summary, the first bullets, then a fixed text. A source passes on to the next by giving an empty
 * string.
 */
import { readSummary } from '#shared/profile/profile-portrait.js';
import { type JsonRecord, listOf, recordOf } from '#shared/values/unknown-values.js';

const SHOWN_BULLETS = 3;

/** The user in one line, by the best that the profile holds. */
export function summarizeProfile(profile: JsonRecord | undefined): string {
  if (!profile?.core_profile) return 'No profile data available';
  const core = recordOf(profile.core_profile);
  const { name, profession, primary_focus: focus } = core;
  // A name without a profession reads 'Ada', with no dash left over.
  const person = [name, profession].filter(Boolean).join(' - ');
  return (
    [person, focus !== profession && focus].filter(Boolean).join(' • ') ||
    readSummary(profile).trim() ||
    listOf(recordOf(core.ai_summary).bullets).slice(0, SHOWN_BULLETS).join(' • ') ||
    'Profile data loaded'
  );
}
