import { useRef } from 'react';
import type { ChatProvider } from '#shared/graph/node-families.js';
import { textOf } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../canvas/controller/canvas-context.js';
import type { Conversation } from '../conversation.js';
import { addNextInput } from '../next-message.js';

/** Gives the id of the node in which the next message is written, and makes that node when it is first needed. */
export function useNextInput({ openInput, end, lastInput }: Conversation) {
  const canvas = useCanvas();
  /** Keys may be pressed faster than the conversation is read again. */
  const added = useRef({ id: '', endId: '' });

  return (provider: ChatProvider): string => {
    const endId = end?.id ?? '';
    const id = openInput?.id ?? (added.current.endId === endId ? added.current.id : '');
    const node = canvas.getNode(id);
    if (node && (node.data.interactionState ?? 'ready') === 'ready') return id;
    const threadId = textOf(lastInput?.data.threadId);
    added.current = { id: addNextInput(canvas, { provider, end, threadId }), endId };
    // What is typed is kept under the node's name, and nobody would look for it there if a crash took the node away.
    void canvas.saveNow();
    return added.current.id;
  };
}
