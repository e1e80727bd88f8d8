/** See `src/shared/application/page-key.ts`. */
export const PAGE_KEY = 'kestrelbay-page-key';

export const pageKey = takePageKey();

/**
 * The key comes with the address that opens the window, and leaves the address bar at once. What a page stores is kept
 * from all other ports, so further tabs and reloads find it there.
 */
function takePageKey() {
  const given = new URLSearchParams(window.location.hash.slice(1)).get(PAGE_KEY);
  if (given) {
    window.localStorage.setItem(PAGE_KEY, given);
    window.history.replaceState(null, '', window.location.pathname + window.location.search);
  }
  return window.localStorage.getItem(PAGE_KEY) ?? '';
}

/**
 * Tells when another tab has got a newer key. The application has begun anew there, perhaps for another person, and this
 * page belongs to nobody any more.
 */
export function onNewerPageKey(leave) {
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key === PAGE_KEY && newValue && newValue !== pageKey) leave();
  });
}

const plainFetch = window.fetch;

/** Shows the server that its own page asks. Nobody else gets the key. */
window.fetch = async (input, options) => {
  const request = new Request(input, options);
  if (new URL(request.url).origin === window.location.origin) request.headers.set(PAGE_KEY, pageKey);
  return plainFetch(request);
};
