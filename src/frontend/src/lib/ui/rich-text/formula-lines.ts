import { Extension } from '@tiptap/core';
import type { EditorState } from '@tiptap/pm/state';

/** A formula of several lines stays one paragraph while it is typed: with an empty line in it, no reader would take it for one. */
export const FORMULA_LINES = Extension.create({
  name: 'formulaLines',
  // Lists and paragraphs have their own use for the key.
  priority: 1000,
  addKeyboardShortcuts() {
    return { Enter: ({ editor }) => isInFormula(editor.state) && editor.commands.setHardBreak() };
  },
});

/** Whether the cursor stands below a line that begins a formula, "$$" or "\[", and none ends it. */
function isInFormula({ selection: { $from } }: EditorState): boolean {
  const { parent, parentOffset } = $from;
  if (parent.type.name !== 'paragraph') return false;
  const lines = parent
    .textBetween(0, parentOffset, '', ({ type }) => (type.name === 'hardBreak' ? '\n' : '\uFFFC'))
    .split('\n')
    .map((line) => line.trim());
  const isOdd = lines.filter((line) => line === '$$').length % 2 === 1;
  return isOdd || lines.lastIndexOf('\\[') > lines.lastIndexOf('\\]');
}
