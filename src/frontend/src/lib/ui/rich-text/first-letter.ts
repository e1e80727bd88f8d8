import type { Editor } from '@tiptap/core';
import { TextSelection } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';

/**
 * Sets the first letter of a paragraph. The browser leaves the cursor before it when the key follows at once on the
 * Enter key, as from a text expander or on a slow machine, and the letter then stands at the end of the line.
 */
export function typeFirstLetter(view: EditorView, { key }: KeyboardEvent): boolean {
  const { selection } = view.state;
  const isInEmptyLine = selection instanceof TextSelection && selection.$from.parent.content.size === 0;
  if (!isInEmptyLine || !selection.empty || [...key].length !== 1) return false;
  typeLetter(view, key);
  return true;
}

/** Types what was pressed before the editor was there, so that "# " makes a heading of it, too. */
export function typeKeys(editor: Editor, keys: readonly string[]): void {
  for (const key of keys) {
    // Each key gets new commands, since these are made for the text of their moment.
    if (key === 'Enter') editor.commands.keyboardShortcut(key);
    else typeLetter(editor.view, key);
  }
}

function typeLetter(view: EditorView, letter: string): void {
  const { from, to } = view.state.selection;
  const insert = () => view.state.tr.insertText(letter, from, to).scrollIntoView();
  const isHandled = view.someProp('handleTextInput', (handle) => handle(view, from, to, letter, insert));
  if (!isHandled) view.dispatch(insert());
}
