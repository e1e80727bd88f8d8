/*
 * Draws the buttons for the main steps and one to stop them. What is done is worked out on each
 * render from the piece and `steps.outdated`, and the first step not done stands out. Clicks go
 * through `steps`, while the shared `running` set tells which buttons are busy.
 */
import { Button } from '#lib/ui/button.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { usePiece, useWritingState } from '../state/use-writing.js';
import { type ChainStepKey, isChainRunning, stopChain } from './chain.js';
import { findRefinement } from './latest-refinement.js';
import type { Steps } from './use-steps.js';

/**
 * The order counts: it is both the order on the screen and the one in which the next step is
 * sought.
 */
const STEPS = [
  {
    key: 'draft',
    label: 'Draft',
    busyLabel: 'Drafting…',
    title: 'Write a draft from the brief and the sources',
  },
  {
    key: 'refine',
    label: 'Refine',
    busyLabel: 'Refining…',
    title: 'Review the draft and propose a revised one. Your text stays until you apply it.',
  },
  {
    key: 'factCheck',
    label: 'Fact Check',
    busyLabel: 'Checking…',
    title: 'Compare the claims of the draft with your sources and the web',
  },
  {
    key: 'finalize',
    label: 'Finalize',
    busyLabel: 'Finalizing…',
    title: 'Add the summary, questions and descriptions that a publication needs',
  },
] as const satisfies { key: ChainStepKey; label: string; busyLabel: string; title: string }[];

/** The way from the brief to the text that can be published. The step that comes next stands out. */
export function StepButtons({ steps }: { steps: Steps }) {
  const piece = usePiece();
  const running = useWritingState((state) => state.running);
  const hasDraft = piece.draft.trim() !== '';
  // A result about another text counts as not done, so its step is proposed again. A draft counts
  // whoever wrote it.
  const isDone = {
    draft: hasDraft,
    refine: findRefinement(piece) !== undefined && !steps.outdated.has('refine'),
    factCheck: piece.factCheckOutput !== null && !steps.outdated.has('factCheck'),
    finalize: piece.finalizeOutput !== null && !steps.outdated.has('finalize'),
  };
  // With a draft and a current fact-check but an outdated refinement, this is 'refine'. When all
  // are done it is undefined and no button stands out.
  const next = STEPS.find(({ key }) => !isDone[key])?.key;
  return (
    <section aria-label="Steps" className="flex flex-wrap items-center gap-1.5">
      {STEPS.map(({ key, label, busyLabel, title }) => {
        // Must match the key that runStep builds, as `<piece id>/<step>`.
        const isRunning = running.has(`${piece.id}/${key}`);
        return (
          <Button
            key={key}
            look={key === next ? 'primary' : 'secondary'}
            title={title}
            isBusy={isRunning}
            disabled={key !== 'draft' && !hasDraft}
            onClick={() => void (key === 'refine' ? steps.refine() : steps.run(key))}
          >
            {isRunning ? busyLabel : label}
          </Button>
        );
      })}
      <StopButton
        size="normal"
        errand={{
          isRunning: isChainRunning(running, piece.id),
          isStopping: false,
          // Asks every step of the chain on this piece to stop, including applying and reverting
          // fixes, which have no button here.
          stop: () => stopChain(piece.id),
        }}
      />
    </section>
  );
}
