import { useState } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { runErrand } from '#lib/work/errands.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { MemoAnswer, MemoRequestBody } from '#shared/memory/memos.js';
import { useCanvas } from '../../controller/canvas-context.js';

const PATH = '/api/memo/generate';

type Options = {
  /** Throws with what is missing. */
  ask: () => MemoRequestBody;
  /** Puts the text into the node; throws where it is of no use. */
  take: (answer: MemoAnswer) => unknown;
  /** Shown where a failure says nothing itself. */
  failure: string;
};

/**
 * For a node that a model fills with one text. Whoever comes back to the node, or sees it in another window, finds the model at
 * work and can stop it.
 */
export function useNodeText(nodeId: string, { ask, take, failure: otherwise }: Options) {
  const canvas = useCanvas();
  const [problem, setProblem] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setProblem);
  const failure = { otherwise };
  const place = `${canvas.graphId}/${nodeId}`;
  const name = `memo/${place}`;
  // Also of a window that was closed meanwhile.
  const writing = useErrand<MemoAnswer>(name, {
    path: PATH,
    failure,
    tell: setProblem,
    onDone: (answer) => void attempt(failure, async () => take(answer)),
  });

  const write = () =>
    void attempt(failure, () =>
      canvas.runTurn(async () => {
        await take(await runErrand<MemoAnswer>(name, PATH, { ...ask(), place } satisfies MemoRequestBody));
      }),
    );

  return { name, problem, writing: { ...writing, isRunning: writing.isRunning || isRunning() }, write };
}
