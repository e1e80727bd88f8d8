import type { ProfileDocument } from '../../../../../../shared/profile.js';
import type { JsonRecord } from '../../../../../../shared/records.js';
import { getJson, sendJson } from '../../../../lib/api.js';
import { recordIn } from '../../../graph/node-fields.js';
import type { CheckInField, CheckInValues } from './check-in-field.js';

const MOST_ITEMS = 3;
/** A check-in empties the lists that it does not name. */
const LISTS = ['current_blockers', 'next_milestones', 'learning_now'];

/** Rejects when the profile could not be changed. */
export async function sendCheckIn(fields: CheckInField[], values: CheckInValues): Promise<void> {
  const given: Record<CheckInField['section'], JsonRecord> = {
    dynamic_context: {},
    interaction_preferences: {},
  };
  for (const field of fields) given[field.section][field.name] = readValue(field, values[field.name]);

  const unasked = LISTS.filter((name) => !Object.hasOwn(given.dynamic_context, name));
  const kept = unasked.length > 0 ? await readStoredContext() : {};
  await sendJson('POST', '/api/profile/checkin', {
    dynamic_context: {
      ...Object.fromEntries(unasked.map((name) => [name, kept[name]])),
      ...given.dynamic_context,
    },
    interaction_preferences: given.interaction_preferences,
  });
}

async function readStoredContext(): Promise<JsonRecord> {
  const { kestrelbAY_profile } = await getJson<ProfileDocument>(`/api/profile?ts=${Date.now()}`, {
    cache: 'no-store',
  });
  return recordIn(recordIn(kestrelbAY_profile).dynamic_context);
}

function readValue(field: CheckInField, value: string | boolean = ''): unknown {
  if (field.kind !== 'list') return value;
  return String(value)
    .split(field.separator)
    .map((item) => item.trim())
    .filter(Boolean)
    .slice(0, MOST_ITEMS);
}
