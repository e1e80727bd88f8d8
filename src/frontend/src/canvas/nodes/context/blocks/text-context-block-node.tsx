/*
 * Shows a text that the user writes on a canvas node, in an editor or in a reading view. The node
 * data holds both the text and the editing state. The text comes in through `useStoredText`, and
 * changes go back into the node data by the callback given to that hook. `useMcpInputSync` gets
 * the same setter as the editor.
 */
import { NotebookText } from 'lucide-react';
import type { NodeData } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { useMcpInputSync } from '../../kit/prompt/use-mcp-input-sync.js';
import { useGivenBackFocus } from '../../kit/use-given-back-focus.js';
import { useStoredText } from '../../kit/use-stored-text.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { ContextBlock } from './context-block.js';
import { ContextTextEditor } from './context-text-editor.js';
import { ContextTextView } from './context-text-view.js';

type TextContextBlockData = NodeData & {
  content?: string;
  isEditing?: boolean;
  isCollapsed?: boolean;
  placeholder?: string;
};

/** A text of the user's own for the models of every chat that this node leads to. */
export function TextContextBlockNode({ id, data, selected }: CanvasNodeProps<TextContextBlockData>) {
  const canvas = useCanvas();
  const { isEditing = false, isCollapsed = false } = data;
  // An empty placeholder gives way to the default too, which `??` would not do.
  const placeholder = data.placeholder || 'Enter context text here...';
  // Collapsing the block also ends the editing through this, so a block opened again starts in the
  // reading view.
  const setEditing = (isEditing: boolean) => canvas.updateNodeData(id, { isEditing });
  const [text, setText] = useStoredText(textOf(data.content), (content) =>
    canvas.updateNodeData(id, { content }),
  );
  useMcpInputSync(id, setText);
  // Called above both branches, since the editor that gets `leaveByKey` is unmounted by the time
  // the view that gets `takeBack` is drawn.
  const { leaveByKey, takeBack } = useGivenBackFocus();

  return (
    <ContextBlock
      {...{ id, data, selected }}
      icon={NotebookText}
      title="Context Block"
      note={isCollapsed ? `· ${describeLength(text)}` : undefined}
      onCollapse={() => setEditing(false)}
    >
      {isEditing ? (
        <ContextTextEditor
          {...{ text, placeholder, leaveByKey }}
          onChange={setText}
          onClose={() => setEditing(false)}
        />
      ) : (
        <ContextTextView {...{ text, placeholder, takeBack }} onEdit={() => setEditing(true)} />
      )}
    </ContextBlock>
  );
}

/**
 * Counts UTF-16 units, so one emoji may count as two. '' gives 'empty', 'a' gives '1 char' and
 * 'ab' gives '2 chars'.
 */
function describeLength({ length }: string): string {
  if (length === 0) return 'empty';
  return length === 1 ? '1 char' : `${length} chars`;
}
