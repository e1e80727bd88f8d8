import type { ProfileDocument } from '#shared/profile/profile.js';
import { readSummary } from '#shared/profile/profile-portrait.js';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import {
  findChangedFields,
  noteUserWords,
  stampSections,
  TRACKED_SECTIONS,
  withoutStaleMicroPrompt,
} from './profile-changes.js';
import { profileOf } from './profile-document.js';

/**
 * Completes a profile that comes from outside, such as an upload or an editor, before it replaces `stored`. What exports
 * leave out is taken over from there, as editors may have begun with one.
 */
export function prepareSave(document: ProfileDocument, stored: JsonRecord, now: string): ProfileDocument {
  const given = withoutForeignMicroPrompt(profileOf(document), stored);
  const changed = findChangedFields(stored, given);
  const profile = noteUserWords(stored, given, { changed, by: 'user', now });
  const { _rejectedProposals } = stored;
  return {
    ...document,
    kestrelbAY_profile: {
      ...(_rejectedProposals !== undefined && { _rejectedProposals }),
      ...withoutStaleMicroPrompt(stored, profile),
      section_freshness: given.section_freshness ?? dateSections(stored, given, changed, now),
    },
  };
}

function dateSections(stored: JsonRecord, given: JsonRecord, changed: string[], now: string): JsonRecord {
  if (isRecord(stored.section_freshness)) return stampSections(stored.section_freshness, changed, now);
  const updated_at = given.generated_at || now;
  return Object.fromEntries(TRACKED_SECTIONS.map((section) => [section, { updated_at }]));
}

/** An editor that replaces the summary knows nothing of the short text that was made from it. */
function withoutForeignMicroPrompt(given: JsonRecord, stored: JsonRecord): JsonRecord {
  const [before, after] = [readSummary(stored), readSummary(given)];
  if (!before || !after || before === after) return given;
  const { micro_prompt: _, ...core_profile } = recordOf(given.core_profile);
  return { ...given, core_profile };
}
