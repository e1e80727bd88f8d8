import type { RichTextHandle } from '../ui/rich-text/rich-text.js';

/**
 * A text in the rich-text editor. The editor may write the same text with other markup, such as `*` in place of `-`
 * before an item. So a text that nobody has touched is given back as it was stored: else opening it would already
 * change it.
 */
export function createDocumentEditor() {
  let handle: RichTextHandle | null = null;
  let shown = { text: '', written: '' };

  /** Takes the editor that was opened with `text`, or null when it has closed. */
  function attach(next: RichTextHandle | null, text: string): void {
    handle = next;
    if (next) shown = { text, written: next.read() };
  }

  function toText(written: string): string {
    return written === shown.written ? shown.text : written;
  }

  /** Puts another text into the editor, which does not report it as typed. */
  function show(text: string, how?: { isUndoable?: boolean }): void {
    if (!handle) return;
    // Reading marks all typing as reported. Else it would be reported later, as a part of the new text.
    handle.read();
    handle.replace(text, how);
    shown = { text, written: handle.read() };
  }

  return {
    attach,
    toText,
    show,
    /** The text in the editor's own markup: texts that differ only in their markup become the same. */
    rewrite: (text: string) => handle?.rewrite(text) ?? text,
    read: () => handle && toText(handle.read()),
    getHandle: () => handle,
  };
}
