import { passDraftOn } from '../graph/kept-drafts.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { spacingWidth } from './message-width.js';
import { fitNextInput, followNextInput, nextInputId, placeNextInput } from './next-input.js';
import type { Turn } from './turn.js';

const SMALLEST_GAP = 360;

/** Offers the next message, unless the answer travels on by itself. */
export async function addFollowUpInput(turn: Turn): Promise<void> {
  const { canvas, provider, inputNode, chain, answers, threadId, model } = turn;
  const isForwarded = canvas
    .getEdges()
    .some(({ source, data }) => source === inputNode.id && data?.autoForward);
  if (isForwarded) return;

  await canvas.settle();
  const last = chain.getLast();
  const beside = (provider.followUpBeside === 'answer' && answers.getCurrent()) || last;
  const x =
    (beside?.position.x ?? chain.getEnd().x) + Math.max(SMALLEST_GAP, spacingWidth(canvas, beside) + 56);
  const size = fitNextInput(canvas, x, INPUT_NODE_SIZE);
  const place = placeNextInput(canvas, chain, x, size);

  const id = nextInputId(inputNode.id);
  passDraftOn(canvas.graphId, inputNode.id, id);
  const data = {
    label: provider.followUpLabel,
    interactionState: 'ready',
    threadId,
    ...(model && { model }),
  };
  chain.add({ id, type: provider.inputType, ...size, style: size, data }, place);
  followNextInput(canvas, id, `${provider.name.toLowerCase()}-followup`);
}
