import { failWith } from '#lib/server/explain-failure.js';
import { attempt } from '#lib/server/use-attempts.js';
import { joinErrand, runErrand, stopErrand, watchErrands } from '#lib/work/errands.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { DraftAnswer, PieceAnswer } from '#shared/writing/writing-requests.js';
import type { Writing } from '../state/writing.js';
import { nameStep } from '../state/writing-requests.js';
import { tellFailure } from '../state/writing-state.js';

type ChainStep = {
  path: string;
  failure: string;
  /** What is not begun when the draft cannot be saved. */
  purpose: string;
  /** It gives the piece another draft. */
  rewrites?: true;
};

/** The steps that the server, and mostly a model, does. Their keys tell which of them runs. */
const CHAIN = {
  draft: { path: 'draft', failure: 'Generate failed', purpose: 'generating a new one', rewrites: true },
  refine: { path: 'refine', failure: 'Refine failed', purpose: 'refinement' },
  factCheck: { path: 'fact-check', failure: 'Fact-check failed', purpose: 'fact-check' },
  applyFixes: {
    path: 'fact-check/apply-fixes',
    failure: 'Apply-fixes failed',
    purpose: 'applying the fixes',
    rewrites: true,
  },
  revertFixes: {
    path: 'fact-check/revert',
    failure: 'Revert failed',
    purpose: 'reverting the fixes',
    rewrites: true,
  },
  finalize: { path: 'finalize', failure: 'Finalize failed', purpose: 'finalize' },
} as const satisfies Record<string, ChainStep>;

export type ChainStepKey = keyof typeof CHAIN;

/** Saves the piece and has the server do a step on it. Gives whether it has succeeded; the screen says why not. */
export function runChainStep(
  writing: Writing,
  key: ChainStepKey,
  details: Record<string, unknown> = {},
): Promise<boolean> {
  const { path, failure, purpose, rewrites }: ChainStep = CHAIN[key];
  const work = async ({ id: pieceId }: WritingPiece) => {
    if (!(await writing.saveAll())) throw new Error(`Failed to save draft before ${purpose}`);
    const body = { pieceId, ...details };
    const step = runErrand<StepAnswer>(nameStep(path, pieceId), `/api/content/${path}`, body);
    return takeAnswer(writing, await step.catch(failWith({ otherwise: `${failure} (HTTP {status})` })));
  };
  return writing.runStep(key, work, { failure, rewrites });
}

type StepAnswer = PieceAnswer & Pick<DraftAnswer, 'problem'>;

function takeAnswer({ state }: Writing, { piece, problem }: StepAnswer): WritingPiece {
  if (problem) tellFailure(state, piece, problem);
  return piece;
}

/** Shows the steps on a piece that another window has started, or this one on an earlier visit. Returns how to end. */
export function joinChain(writing: Writing, pieceId: string): () => void {
  const steps = new Map(
    Object.entries<ChainStep>(CHAIN).map(([key, step]) => [nameStep(step.path, pieceId), { key, ...step }]),
  );
  return watchErrands([...steps.keys()], (name) => {
    const { key, ...options } = steps.get(name)!;
    void writing.runStep(key, async () => takeAnswer(writing, await joinErrand<StepAnswer>(name)), options);
  });
}

export function isChainRunning(running: ReadonlySet<string>, pieceId: string): boolean {
  return Object.keys(CHAIN).some((key) => running.has(`${pieceId}/${key}`));
}

export function stopChain(pieceId: string): Promise<boolean> {
  const names = Object.values(CHAIN).map(({ path }) => nameStep(path, pieceId));
  return attempt('It was not stopped', () => Promise.all(names.map(stopErrand)));
}
