import { PAGE_KEY } from '#shared/application/page-key.js';
import { PROFILE_HEADER } from '#shared/application/profile-header.js';
import { readShared } from '../window/storage.js';
import { getWindowProfile } from '../window/window-profile.js';

/** As it was when this page began: a newer one belongs to another run, which may show another profile. */
const pageKey = readShared(PAGE_KEY);
const KEY_IN_ADDRESS = new RegExp(`[?&]${PAGE_KEY}=[\\w-]*`);

/**
 * The address of a picture or a stream of the API. Browsers ask for these without headers, so only the address can show
 * that this page asks. All other addresses stay as they are.
 */
export function withPageKey(address: string): string {
  if (!pageKey || !address.startsWith('/api/')) return address;
  return `${address}${address.includes('?') ? '&' : '?'}${PAGE_KEY}=${pageKey}`;
}

/** An address without the page's key, for texts that are stored: the next window has another key. */
export function withoutPageKey(address: string): string {
  return address.replace(KEY_IN_ADDRESS, '');
}

/** Has all that this page asks name its profile, whichever screen asks: the server refuses what is meant for another. */
export function nameProfileInRequests(): void {
  const plainFetch = window.fetch;
  window.fetch = (input, options) => {
    const profileId = getWindowProfile();
    const isOwn =
      new URL(input instanceof Request ? input.url : input, location.href).origin === location.origin;
    if (profileId === null || !isOwn) return plainFetch(input, options);
    const headers = new Headers(options?.headers ?? (input instanceof Request ? input.headers : undefined));
    headers.set(PROFILE_HEADER, encodeURIComponent(profileId));
    // Some answers allow the browser to keep them, and it would do so beyond the reach of whoever deletes them.
    return plainFetch(input, { cache: 'no-store', ...options, headers });
  };
}
