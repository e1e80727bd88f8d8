import { CHAT_PATHS } from '#shared/models/catalog.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { readStored, STORAGE_KEYS } from '../window/storage.js';

const CHAT_ROUTES = ['/api/chat', '/api/local-chat', ...Object.values(CHAT_PATHS)];

/** While Work Mode is on, chat requests carry the user's open to-dos. */
export function isWorkModeOn(): boolean {
  return readStored(STORAGE_KEYS.workMode) === 'true';
}

/** Marks chat requests with Work Mode while it is on, whichever screen sends them. */
export function installWorkModeFetch(): void {
  const plainFetch = window.fetch;
  window.fetch = (input, options) => plainFetch(input, addWorkMode(addressOf(input), options));
}

export function addWorkMode(address: string, options?: RequestInit): RequestInit | undefined {
  if (!CHAT_ROUTES.some((route) => address.includes(route)) || typeof options?.body !== 'string')
    return options;
  if (!isWorkModeOn()) return options;
  try {
    const body: unknown = JSON.parse(options.body);
    if (!isRecord(body) || 'workMode' in body) return options;
    return { ...options, body: JSON.stringify({ ...body, workMode: true }) };
  } catch {
    // A body that is no JSON goes as it is: the server answers what it cannot read.
    return options;
  }
}

function addressOf(input: RequestInfo | URL): string {
  return input instanceof Request ? input.url : String(input);
}
