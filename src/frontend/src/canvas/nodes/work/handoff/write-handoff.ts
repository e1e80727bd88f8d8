/*
 * Defines the recap that fills a handoff: what the model is asked, and how its answer becomes a
 * title and steps on the node. The answer is read and checked before anything is written, and the
 * former values are kept for an undo.
 */
import { offerUndo } from '#lib/window/offer-undo.js';
import type { MemoAnswer } from '#shared/memory/memos.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { withoutEnd } from '#shared/texts/without-end.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { readItems } from '../recap/read-recap.js';
import type { Recap } from '../recap/use-recap.js';
import { readInstructions } from './handoff-data.js';

const LONGEST_TITLE = 80;
const TOLD_LENGTH = 100;

const TASK = `You hand over the work that a user and AI models have done together, to whoever takes it up next: the user in a later session, or another AI that knows nothing of this conversation. Keep to what was really said and done, with names, numbers and paths as they stand there.

Answer with a title of at most eight words in the first line. Below it, write a numbered list of 3 to 12 items, each of which can be understood by itself: first where things stand and what was decided with its reasons, then what is to be done next, in its order.`;

/** Gathers what the next one has to know and do. */
export const HANDOFF: Recap = { task: TASK, feature: 'handoff', take: takeHandoff };

function takeHandoff(canvas: CanvasOps, nodeId: string, { memo }: MemoAnswer): void {
  const [first = ''] = memo.trim().split('\n');
  const title = withoutEnd(first.replace(/^[#*\s]+/, ''), /[*\s]/);
  const instructions = readItems(memo);
  // Throwing before the update leaves the present title and steps untouched.
  if (instructions.length === 0)
    throw new Error(`The model wrote no steps: “${shortenText(memo.trim(), TOLD_LENGTH)}”`);
  // A first line that is a list item, such as '1. Check the logs', is a step and not a title. In
  // that case, or above 80 characters, the node keeps the title it has.
  const hasTitle = title.length <= LONGEST_TITLE && readItems(first).length === 0;
  // Has to be read before the update, or the undo would bring back the new values.
  const { title: titleBefore, instructions: before } = canvas.getEvenDeleted(nodeId)?.data ?? {};
  canvas.updateNodeData(nodeId, {
    ...(hasTitle && { title }),
    instructions,
  });
  // Without earlier steps nothing was lost, so no undo is offered.
  if (readInstructions({ instructions: before }).length === 0) return;
  offerUndo(
    'The steps were written anew.',
    () => canvas.updateNodeData(nodeId, { title: titleBefore, instructions: before }),
    {
      label: 'Take back',
    },
  );
}
