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
  const { from, to } = selection;
  const insert = () => view.state.tr.insertText(key, from, to).scrollIntoView();
  const isHandled = view.someProp('handleTextInput', (handle) => handle(view, from, to, key, insert));
  if (!isHandled) view.dispatch(insert());
  return true;
}
