import type { ProfileDocument } from '../../../../../../shared/profile.js';
import { isRecord, type JsonRecord } from '../../../../../../shared/unknown-values.js';
import { getJson, sendJson } from '../../../../lib/api.js';
import { recordIn } from '../../../graph/node-fields.js';

/** The export tells also how well the profile is founded, but cannot always be made. */
export function loadCanonicalProfile(): Promise<JsonRecord> {
  return read('/api/export-profile').catch(() => read('/api/profile'));
}

async function read(path: string): Promise<JsonRecord> {
  const { kestrelbAY_profile } = await getJson<ProfileDocument>(`${path}?ts=${Date.now()}`, {
    cache: 'no-store',
  });
  return recordIn(kestrelbAY_profile);
}

/** Takes the whole file or only the profile in it. The complaint is about a text that is no JSON. */
export async function saveCanonicalProfile(text: string, complaint = 'Invalid JSON'): Promise<void> {
  const given = parse(text, complaint);
  const isWhole = isRecord(given) && Object.hasOwn(given, 'kestrelbAY_profile');
  await sendJson('POST', '/api/profile', isWhole ? given : { kestrelbAY_profile: given });
}

function parse(text: string, complaint: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Error(complaint);
  }
}
