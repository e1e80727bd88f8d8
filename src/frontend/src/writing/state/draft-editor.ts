import type { RichTextHandle } from '../../lib/ui/rich-text/rich-text.js';

export type DraftEditor = ReturnType<typeof createDraftEditor>;

/**
 * The draft in the rich-text editor. An editor writes the same text in other signs, so a draft that nobody has touched is
 * given back as it was stored: else opening it would already change it.
 */
export function createDraftEditor() {
  let handle: RichTextHandle | null = null;
  let shown = { draft: '', written: '' };

  /** For an editor that has begun with `draft`; null when it goes away. */
  function attach(next: RichTextHandle | null, draft: string): void {
    handle = next;
    if (next) shown = { draft, written: next.read() };
  }

  function toDraft(written: string): string {
    return written === shown.written ? shown.draft : written;
  }

  /** Nothing is reported as typed. */
  function show(draft: string): void {
    if (!handle) return;
    // Unreported typing would be reported as the text of the new draft.
    handle.read();
    handle.replace(draft);
    shown = { draft, written: handle.read() };
  }

  /** Texts that only differ in their signs become the same. */
  const rewrite = (draft: string) => handle?.rewrite(draft) ?? draft;

  return {
    attach,
    toDraft,
    rewrite,
    show,
    read: () => handle && toDraft(handle.read()),
    getHandle: () => handle,
  };
}
