import type { DebugLog } from '#base/debug-log.js';
import { errorMessage, type JsonRecord, listOf, recordOf } from '#shared/values/unknown-values.js';
import { apiFetch } from '../../utils/system/http/api-fetch.js';

export type OwnAnswers = ReturnType<typeof createOwnAnswers>;

/** What the program's own routes say, for the routes of the protocol. */
export function createOwnAnswers(debugLog: DebugLog) {
  async function read(path: string, init?: RequestInit): Promise<unknown> {
    const response = await apiFetch(path, init);
    const endpoint = `provider endpoint ${path.split('?')[0]}`;
    if (response.status !== 200) throw new Error(`${endpoint} returned HTTP ${response.status}`);
    return response.json().catch(() => {
      // The parser's own words would quote from the answer.
      throw new Error(`${endpoint} returned no JSON`);
    });
  }

  async function exportProfile(request: JsonRecord): Promise<JsonRecord> {
    const headers = { 'content-type': 'application/json' };
    const exported = await read('/api/export-profile', {
      method: 'POST',
      headers,
      body: JSON.stringify(request),
    });
    return recordOf(exported);
  }

  /** The approved keystones as they are now, or undefined when they cannot be had: whoever asks can do without. */
  async function readApprovedKeystones(): Promise<JsonRecord[] | undefined> {
    try {
      const { approved } = recordOf(await read('/api/keystone2/list?scope=global'));
      return listOf(approved).map(recordOf);
    } catch (error) {
      debugLog(`[wfp] keystone index unavailable (degrading): ${errorMessage(error)}`);
      return undefined;
    }
  }

  return { read, exportProfile, readApprovedKeystones };
}
