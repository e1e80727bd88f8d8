/*
 * Takes an answer in the user's own words. A quiet button stands here until the editor is open;
 * then the typed text is held by a form under the editor's name, and its trimmed version goes to
 * onSubmit.
 */
import { useForm } from '#lib/forms/use-form.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeTextArea } from '../../kit/node-text-area.js';
import { useNodeEditor } from '../../kit/use-node-editor.js';

type CustomResponseProps = { nodeId: string; onSubmit: (response: string) => void };

/** An answer that none of the options gives. */
export function CustomResponse({ nodeId, onSubmit }: CustomResponseProps) {
  const editor = useNodeEditor(nodeId, 'response');
  const form = useForm({ name: editor.name, stored: { text: '' } });
  if (!editor.isOpen) {
    return (
      <NodeButton look="quiet" className="-ml-2.5 self-start" onClick={editor.open}>
        + Custom response...
      </NodeButton>
    );
  }
  const response = form.values.text.trim();
  // The text area can submit too, without regard to the disabled button, so blank text is turned
  // away here as well. The draft is dropped and the editor closed first, because an answer that
  // resolves the decision takes this component off the node.
  const submit = () => {
    if (!response) return;
    form.forget();
    editor.close();
    onSubmit(response);
  };
  return (
    <div className="flex flex-col gap-1.5">
      <NodeTextArea
        placeholder="Type a custom response..."
        value={form.values.text}
        onChange={(text) => form.change({ text })}
        onSubmit={submit}
      />
      <div className="flex justify-end gap-1.5">
        <NodeButton look="quiet" onClick={() => form.leave(editor.close)}>
          Cancel
        </NodeButton>
        <NodeButton look="filled" disabled={!response} onClick={submit}>
          Submit
        </NodeButton>
      </div>
    </div>
  );
}
