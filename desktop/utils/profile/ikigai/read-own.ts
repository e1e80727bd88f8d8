import { apiFetch } from '../../system/http/api-fetch.js';

/** What the program's own API answers at a path; null when it cannot. */
export async function readOwn(path: string): Promise<unknown> {
  try {
    const response = await apiFetch(path);
    return response.ok ? await response.json() : null;
  } catch {
    return null;
  }
}
