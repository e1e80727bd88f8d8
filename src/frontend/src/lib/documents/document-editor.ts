import type { RichTextHandle } from '../ui/rich-text/rich-text.js';

/**
 * A text in the rich-text editor. An editor writes the same text in other signs, so a text that nobody has touched is given
 * back as it was stored: else opening it would already change it.
 */
export function createDocumentEditor() {
  let handle: RichTextHandle | null = null;
  let shown = { text: '', written: '' };

  /** For an editor that has begun with `text`; null when it goes away. */
  function attach(next: RichTextHandle | null, text: string): void {
    handle = next;
    if (next) shown = { text, written: next.read() };
  }

  function toText(written: string): string {
    return written === shown.written ? shown.text : written;
  }

  /** Nothing is reported as typed. */
  function show(text: string, how?: { isUndoable?: boolean }): void {
    if (!handle) return;
    // Unreported typing would be reported as the new text.
    handle.read();
    handle.replace(text, how);
    shown = { text, written: handle.read() };
  }

  return {
    attach,
    toText,
    show,
    /** Texts that only differ in their signs become the same. */
    rewrite: (text: string) => handle?.rewrite(text) ?? text,
    read: () => handle && toText(handle.read()),
    getHandle: () => handle,
  };
}
