import type { MemoAnswer } from '#shared/memory/memos.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import type { CanvasOps } from '../../../controller/canvas-ops.js';
import { useNodeText } from '../../kit/use-node-text.js';
import { askForRecap } from './ask-for-recap.js';

export type Recap = {
  task: string;
  /** The tag that the usage log counts the call under. */
  feature: string;
  take: (canvas: CanvasOps, nodeId: string, answer: MemoAnswer) => void;
};

/** For a node that a model fills from what was said on the canvas. */
export function useRecap(nodeId: string, { take, ...question }: Recap) {
  const canvas = useCanvas();
  return useNodeText(nodeId, {
    ask: () => askForRecap(canvas, nodeId, question),
    take(answer) {
      if (answer.problem) throw new Error(answer.problem);
      if (answer.stopped) return;
      // Nobody could tell from its lists what is missing.
      if (answer.truncated) throw new Error('The answer became too long for this model. Please try again.');
      take(canvas, nodeId, answer);
    },
    failure: 'The recap of the canvas could not be written',
  });
}
