/*
 * Compares two profiles as the texts a reader would see. Both are read through the fields of the
 * profile editor, lists are joined into one text, and only the labels whose texts differ are
 * returned.
 */
import { readSummary } from '#shared/profile/profile-portrait.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { describeItem, nameFieldAlone } from '../editor/profile-editor-fields.js';
import { type FieldValue, PROFILE_FIELDS, readFields } from '../editor/use-profile-editor.js';

type Difference = { label: string; before: string; after: string };

/** What one profile says otherwise than the one after it; the summary, which is long, comes last. */
export function compareProfiles(before: JsonRecord, after: JsonRecord): Difference[] {
  const [old, young] = [readFields(before), readFields(after)];
  const summary = { label: 'Summary', before: readSummary(before), after: readSummary(after) };
  const fields = PROFILE_FIELDS.map((field) => ({
    label: nameFieldAlone(field),
    before: toText(old[field.path]!),
    after: toText(young[field.path]!),
  }));
  // Two profiles can be unequal and still give an empty list here, when they differ in something
  // that no field shows.
  return [...fields, summary].filter((each) => each.before !== each.after);
}

/**
 * Items a and b become "a, b", so a mere change of order counts as a difference.
 */
function toText(value: FieldValue): string {
  return typeof value === 'string' ? value : value.map(describeItem).join(', ');
}
