/*
 * Lays a hint over an editor, shown or hidden as the editor's state changes.
 */
import type { Editor } from '@tiptap/core';
import { useEditorState } from '@tiptap/react';

/** Says what belongs here, until somebody begins to write. */
export function EmptyHint({ editor, text }: { editor: Editor; text: string }) {
  const isShown = useEditorState({
    editor,
    // Focus alone hides the hint, before anything is typed.
    selector: ({ editor }) => editor.isEmpty && !editor.isFocused,
  });
  // Clicks pass through the hint to what lies beneath.
  return (
    isShown && (
      <p aria-hidden className="rich-text-hint pointer-events-none absolute inset-x-0 top-0 text-ink-faint">
        {text}
      </p>
    )
  );
}
