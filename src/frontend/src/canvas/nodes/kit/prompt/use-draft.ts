import { useEffect, useState } from 'react';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { _rtAbortMap } from '../../../actions/abort-map.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { keepDraft, readDraft } from '../../../graph/kept-drafts.js';
import type { ChatInputData } from '../node-data.js';
import { useMcpInputSync } from './use-mcp-input-sync.js';

type Sending = Pick<ChatInputData, 'interactionState' | 'inputText' | 'userMessage' | 'openTurns'>;

/** The text box of an input node. A message that could not be sent comes back into it. */
export function useDraft(
  nodeId: string,
  { interactionState: state = 'ready', inputText = '', userMessage = '', openTurns }: Sending,
): [string, (draft: string) => void] {
  const { graphId } = useCanvas();
  /** What the node itself remembers. */
  const given = (state === 'ready' && userMessage) || inputText;
  const [draft, setDraft] = useState(() => readDraft(graphId, nodeId) ?? given);

  const [shown, setShown] = useState({ state, inputText, given });
  if (state !== shown.state || inputText !== shown.inputText) {
    setShown({ state, inputText, given });
    // What another window has sent took the place of what still stands here.
    const isSentElsewhere =
      state === 'processing' && !listOf(openTurns).some((id) => _rtAbortMap.has(textOf(id)));
    if (inputText !== shown.inputText) setDraft(inputText);
    else if (state === 'ready' && shown.state === 'processing') setDraft(draft || userMessage);
    else if (state === 'ready' && !inputText) setDraft('');
    else if (isSentElsewhere && draft === shown.given) setDraft('');
  }

  // A choice can be sent in place of the draft, which then goes to the next input node.
  const isSent = state !== 'ready' && draft === userMessage;
  const unsent = draft !== given && !isSent ? draft : '';
  useEffect(() => keepDraft(graphId, nodeId, unsent), [graphId, nodeId, unsent]);

  useMcpInputSync(nodeId, setDraft);
  return [draft, setDraft];
}
