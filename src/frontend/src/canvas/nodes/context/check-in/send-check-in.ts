import { splitEntries } from '#lib/forms/split-entries.js';
import { sendJson } from '#lib/server/api.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { CheckInField, CheckInValues } from './check-in-field.js';

export const MOST_ITEMS = 3;

/**
 * Stores the given values only; rejects when the profile could not be changed. A default that nobody chose would be told
 * to models as the user's wish.
 */
export async function sendCheckIn(fields: CheckInField[], values: Partial<CheckInValues>): Promise<void> {
  const given: Record<CheckInField['section'], JsonRecord> = {
    dynamic_context: {},
    interaction_preferences: {},
  };
  for (const field of fields) {
    const value = values[field.name];
    if (value !== undefined) given[field.section][field.name] = readValue(field, value);
  }
  await sendJson('POST', '/api/profile/checkin', given);
}

function readValue(field: CheckInField, value: string | boolean): unknown {
  if (field.kind !== 'list') return value;
  return splitEntries(String(value), field.separator).slice(0, MOST_ITEMS);
}
