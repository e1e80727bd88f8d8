import { useEffect, useState } from 'react';
import { forget, readStored, STORAGE_KEYS, store } from '../../../../lib/storage.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import type { ChatInputData } from '../node-data.js';
import { useMcpInputSync } from './use-mcp-input-sync.js';

/** What was typed but not sent, for when the user comes back to the canvas. Local storage, which may be full, has it too. */
const keptDrafts = new Map<string, string>();

type Sending = Pick<ChatInputData, 'interactionState' | 'inputText' | 'userMessage'>;

/** The text box of an input node. A message that could not be sent comes back into it. */
export function useDraft(
  nodeId: string,
  { interactionState: state = 'ready', inputText = '', userMessage = '' }: Sending,
): [string, (draft: string) => void] {
  const key = draftKey(useCanvas().graphId, nodeId);
  const [draft, setDraft] = useState(
    () => keptDrafts.get(key) ?? readStored(key) ?? ((state === 'ready' && userMessage) || inputText),
  );

  const [shown, setShown] = useState({ state, inputText });
  if (state !== shown.state || inputText !== shown.inputText) {
    setShown({ state, inputText });
    if (inputText !== shown.inputText) setDraft(inputText);
    else if (state === 'ready' && shown.state === 'processing') setDraft(draft || userMessage);
    else if (state === 'ready' && !inputText) setDraft('');
  }

  const unsent = state === 'ready' ? draft : '';
  useEffect(() => {
    if (unsent) {
      keptDrafts.set(key, unsent);
      store(key, unsent);
    } else {
      keptDrafts.delete(key);
      forget(key);
    }
  }, [key, unsent]);

  useMcpInputSync(nodeId, setDraft);
  return [draft, setDraft];
}

/** Profiles may have graphs of the same name, and every new graph has the same first node. */
function draftKey(graphId: string, nodeId: string): string {
  return `kestrelbay-draft:${readStored(STORAGE_KEYS.activeProfileId)}/${graphId}/${nodeId}`;
}
