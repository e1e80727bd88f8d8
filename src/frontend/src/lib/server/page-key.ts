import { PAGE_KEY } from '#shared/application/page-key.js';
import { readStored } from '../window/storage.js';

const KEY_IN_ADDRESS = new RegExp(`[?&]${PAGE_KEY}=[\\w-]*`);

/**
 * The address of a picture or a stream of the API. Browsers ask for these without headers, so only the address can show
 * that this page asks. All other addresses stay as they are.
 */
export function withPageKey(address: string): string {
  const key = readStored(PAGE_KEY);
  if (!key || !address.startsWith('/api/')) return address;
  return `${address}${address.includes('?') ? '&' : '?'}${PAGE_KEY}=${key}`;
}

/** An address without the page's key, for texts that are stored: the next window has another key. */
export function withoutPageKey(address: string): string {
  return address.replace(KEY_IN_ADDRESS, '');
}
