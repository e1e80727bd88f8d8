import { useState } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { runErrand } from '#lib/work/errands.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { MemoAnswer, MemoRequestBody } from '#shared/memory/memos.js';
import { useCanvas } from '../../controller/canvas-context.js';

type Writing<Answer> = {
  /** What kind of text it is: one node may have several. */
  kind: string;
  /** The route that has a model write it. It is told the node as `place`. */
  path: string;
  /** Gives the body of the request, or throws with what is missing. */
  ask: () => object;
  /** Puts the text into the node; throws where it is of no use. */
  take: (answer: Answer) => unknown;
  /** Shown where a failure says nothing itself. */
  failure: string;
};

type MemoWriting = Pick<Writing<MemoAnswer>, 'take' | 'failure'> & { ask: () => MemoRequestBody };

/** For a node that a model fills with one text. */
export function useNodeText(nodeId: string, writing: MemoWriting) {
  return useNodeWriting(nodeId, { ...writing, kind: 'memo', path: '/api/memo/generate' });
}

/**
 * For a text in a node that a model writes. Whoever comes back to the node, or sees it in another window, finds the model at
 * work and can stop it.
 */
export function useNodeWriting<Answer>(
  nodeId: string,
  { kind, path, ask, take, failure: otherwise }: Writing<Answer>,
) {
  const canvas = useCanvas();
  const [problem, setProblem] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setProblem);
  const failure = { otherwise };
  const place = `${canvas.graphId}/${nodeId}`;
  const name = `${kind}/${place}`;
  // Also of a window that was closed meanwhile.
  const writing = useErrand<Answer>(name, {
    path,
    failure,
    tell: setProblem,
    onDone: (answer) => void attempt(failure, async () => take(answer)),
  });

  const write = () =>
    void attempt(failure, () =>
      canvas.runTurn(async () => {
        await take(await runErrand<Answer>(name, path, { ...ask(), place }));
      }),
    );

  return { name, problem, writing: { ...writing, isRunning: writing.isRunning || isRunning() }, write };
}
