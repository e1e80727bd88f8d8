import { useState } from 'react';
import { NodeButton } from '../../kit/node-button.js';
import { NodeTextArea } from '../../kit/node-text-area.js';

/** An answer that none of the options gives. */
export function CustomResponse({ onSubmit }: { onSubmit: (response: string) => void }) {
  const [draft, setDraft] = useState<string | null>(null);
  if (draft === null) {
    return (
      <NodeButton look="quiet" className="-ml-2.5 self-start" onClick={() => setDraft('')}>
        + Custom response...
      </NodeButton>
    );
  }
  const response = draft.trim();
  const submit = () => response && onSubmit(response);
  return (
    <div className="flex flex-col gap-1.5">
      <NodeTextArea
        placeholder="Type a custom response..."
        value={draft}
        onChange={setDraft}
        onSubmit={submit}
      />
      <div className="flex justify-end gap-1.5">
        <NodeButton look="quiet" onClick={() => setDraft(null)}>
          Cancel
        </NodeButton>
        <NodeButton look="filled" disabled={!response} onClick={submit}>
          Submit
        </NodeButton>
      </div>
    </div>
  );
}
