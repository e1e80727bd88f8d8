import { useEffect, useState } from 'react';
import { useCanvas } from '../../../controller/canvas-context.js';
import type { ChatInputData } from '../node-data.js';
import { useMcpInputSync } from './use-mcp-input-sync.js';

/** What was typed but not sent, so that it is still there when the user comes back to the canvas. */
const keptDrafts = new Map<string, string>();

type Sending = Pick<ChatInputData, 'interactionState' | 'inputText' | 'userMessage'>;

/** The text box of an input node. A message that could not be sent comes back into it. */
export function useDraft(
  nodeId: string,
  { interactionState: state = 'ready', inputText = '', userMessage = '' }: Sending,
): [string, (draft: string) => void] {
  // Only graph and node together are unique: every new graph has the same first node.
  const key = `${useCanvas().graphId}/${nodeId}`;
  const [draft, setDraft] = useState(
    () => keptDrafts.get(key) ?? ((state === 'ready' && userMessage) || inputText),
  );

  const [shown, setShown] = useState({ state, inputText });
  if (state !== shown.state || inputText !== shown.inputText) {
    setShown({ state, inputText });
    if (inputText !== shown.inputText) setDraft(inputText);
    else if (state === 'ready' && shown.state === 'processing') setDraft(draft || userMessage);
    else if (state === 'ready' && !inputText) setDraft('');
  }

  useEffect(() => {
    if (draft) keptDrafts.set(key, draft);
    else keptDrafts.delete(key);
  }, [key, draft]);

  useMcpInputSync(nodeId, setDraft);
  return [draft, setDraft];
}
