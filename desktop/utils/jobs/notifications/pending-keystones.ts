import { isRecord } from '#shared/values/unknown-values.js';

/** 0 also when the list cannot be had: whoever asks tries again later. */
export async function countPendingKeystones(callApi: (path: string) => Promise<Response>): Promise<number> {
  try {
    const response = await callApi('/api/keystone2/list');
    const list: unknown = response.ok ? await response.json() : null;
    return isRecord(list) && Array.isArray(list.pending) ? list.pending.length : 0;
  } catch {
    return 0;
  }
}
