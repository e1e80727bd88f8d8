import type { Editor } from '@tiptap/core';

/** Selects the words in the text and brings them into sight. Nothing happens where they are there no more. */
export function showPassage(editor: Editor | undefined, words: string): void {
  const wanted = plain(words);
  if (!editor || !wanted) return;
  let found: { from: number; to: number } | null = null;
  editor.state.doc.descendants((node, position) => {
    if (found || !node.isTextblock) return !found;
    const start = plain(node.textBetween(0, node.content.size, ' ', ' ')).indexOf(wanted);
    if (start >= 0) found = { from: position + 1 + start, to: position + 1 + start + wanted.length };
    return false;
  });
  if (found) editor.chain().focus().setTextSelection(found).scrollIntoView().run();
}

/** Models write other quotation marks than people. Every sign stays in its place. */
function plain(text: string): string {
  return text.replace(/[“”„]/g, '"').replace(/[‘’]/g, "'").replace(/\s/g, ' ');
}
