/*
 * A text field that goes through `useStoredText` to keep what is typed in the node's data.
 */
import { useCanvas } from '../../controller/canvas-context.js';
import { useStoredText } from '../kit/use-stored-text.js';

type WritableSourceProps = { id: string; label: string; content: string };

/** The source of a file that the user writes, or pastes, in the node itself. */
export function WritableSource({ id, label, content }: WritableSourceProps) {
  const canvas = useCanvas();
  // The author is stored together with the text. `CodeFileNode` offers this field for an empty
  // file or one by the user, so without `createdBy` the field would give way to the read-only pane
  // as soon as the first text was stored.
  const [text, setText] = useStoredText(content, (text) =>
    canvas.updateNodeData(id, { content: text, createdBy: 'user' }),
  );
  return (
    <textarea
      aria-label={label}
      placeholder="Paste or write code here. Models in the nodes that follow read it."
      spellCheck={false}
      value={text}
      onChange={(event) => setText(event.target.value)}
      onPointerDown={(event) => event.stopPropagation()}
      className="nodrag nopan nowheel min-h-50 w-full flex-auto cursor-text resize-none select-text bg-ground px-3 py-2 font-mono text-ink text-xs [font-variant-ligatures:none] placeholder:text-ink-faint focus-visible:outline-(--node-hue) focus-visible:outline-1 focus-visible:-outline-offset-1"
    />
  );
}
