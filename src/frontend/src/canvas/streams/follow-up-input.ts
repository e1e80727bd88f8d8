import { passDraftOn, readDraft } from '../graph/kept-drafts.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { followNextInput, markOf, nextInputId } from './next-input.js';
import type { Turn } from './turn.js';

/**
 * Offers the next message, unless the answer travels on by itself. With the assistant one can always go on, and so one can
 * with what was typed while something else was sent: it would be nowhere.
 */
export async function addFollowUpInput(turn: Turn): Promise<void> {
  const { canvas, provider, inputNode, chain, threadId, model } = turn;
  const isForwarded = canvas
    .getEdges()
    .some(({ source, data }) => source === inputNode.id && data?.autoForward);
  if (isForwarded && !provider.assistant && !readDraft(canvas.graphId, inputNode.id)) return;

  // It goes below the answer, whose height is known only once it has been drawn.
  await canvas.settle();
  const id = nextInputId(inputNode.id, markOf(turn.id));
  passDraftOn(canvas.graphId, inputNode.id, id);
  const data = {
    label: provider.followUpLabel,
    interactionState: 'ready',
    threadId,
    ...(model && { model }),
  };
  chain.add({ id, type: provider.inputType, ...INPUT_NODE_SIZE, style: INPUT_NODE_SIZE, data });
  followNextInput(canvas, id, `${provider.name.toLowerCase()}-followup`);
}
