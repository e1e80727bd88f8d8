import { isRecord, type JsonRecord } from '../../../../../../shared/records.js';
import { getJson, sendJson } from '../../../../lib/api.js';
import { recordIn } from '../../../graph/node-fields.js';

/** The export tells also how well the profile is founded, but cannot always be made. */
export async function loadCanonicalProfile(): Promise<JsonRecord> {
  const read = (path: string) => getJson<JsonRecord>(`${path}?ts=${Date.now()}`, { cache: 'no-store' });
  const { kestrelbAY_profile } = await read('/api/export-profile').catch(() => read('/api/profile'));
  return recordIn(kestrelbAY_profile);
}

export class NoJson extends Error {}

/** Takes the whole file or only the profile in it. */
export async function saveCanonicalProfile(text: string): Promise<void> {
  const given = parse(text);
  const isWhole = isRecord(given) && Object.hasOwn(given, 'kestrelbAY_profile');
  await sendJson('POST', '/api/profile', isWhole ? given : { kestrelbAY_profile: given });
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new NoJson('Invalid JSON');
  }
}
