/**
 * Builds small HTML documents as strings, with their style inline. Notices and the empty opening
 * page share one frame, which also loads the bridge script; the forwarding page has its own,
 * without script or body. Texts from callers pass through `escapeHtml` on their way into the
 * markup.
 */
const STYLE = `
  html { height: 100%; color-scheme: dark; background: #111827; }
  body { min-height: 100%; margin: 0; display: grid; place-content: center; gap: 0.75rem; padding: 2rem; box-sizing: border-box;
    font: 0.9375rem/1.5 system-ui, sans-serif; color: #d1d5db; }
  h1 { margin: 0; font-size: 1.25rem; font-weight: 600; color: #f9fafb; }
  p { margin: 0; max-width: 60ch; white-space: pre-wrap; overflow-wrap: anywhere; }
`;

/** A plain page of the shell's own. */
export function noticePage({ title, message }: { title: string; message: string }): string {
  return page(title, `<h1>${escapeHtml(title)}</h1><p role="alert">${escapeHtml(message)}</p>`);
}

/** Fills a new window with the application's colour until its page is there. */
export function openingPage(): string {
  return page('Kestrelbay', '');
}

/** Leads on at once. */
export function forwardingPage(address: string): string {
  // A refresh after 0 seconds needs no script. The address stands inside a quoted attribute, so
  // its `&` and `"` must be escaped.
  return `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>Kestrelbay</title>
<style>${STYLE}</style><meta http-equiv="refresh" content="0;url=${escapeHtml(address)}"></head></html>`;
}

/**
 * The title is escaped here, but `body` goes in as markup: callers escape the texts in it.
 */
function page(title: string, body: string): string {
  return `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>${escapeHtml(title)}</title>
<style>${STYLE}</style><script src="/shell/bridge.js"></script></head><body>${body}</body></html>`;
}

function escapeHtml(text: string): string {
  // `&` has to come first, or the `&lt;` made from `<` would become `&amp;lt;`. Single quotes
  // stay, so attributes need double ones.
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;');
}
