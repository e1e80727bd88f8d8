import { randomId } from '../../../../shared/graph/random-id.js';
import { readStoredNumber } from '../history/stored-number.js';
import { spacingWidth } from './message-width.js';
import type { Turn } from './turn.js';

const SIZE = { width: 520, height: 255 };
const SMALLEST_GAP = 360;
const UNMEASURED_HEIGHT = 200;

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
  const lastHeight = (last && canvas.measure(last.id)?.height) ?? UNMEASURED_HEIGHT;
  const bottom = Math.max(chain.y, (last?.position.y ?? chain.y) + lastHeight);
  const y = canvas.findFreeY(x, bottom + 32, 347, 240, 10);

  const id = `input_${inputNode.id}_${randomId(4)}`;
  const data = {
    label: provider.followUpLabel,
    interactionState: 'ready',
    threadId,
    ...(model && { model }),
  };
  chain.add({ id, type: provider.inputType, ...SIZE, style: SIZE, data }, { x, y });
  // The user reads the answer first.
  const delayMs = readStoredNumber('followupDelayMs') ?? 3000;
  const reason = `${provider.name.toLowerCase()}-followup`;
  setTimeout(() => canvas.followCenter(x + 180, y + 120, reason, id), delayMs);
}
