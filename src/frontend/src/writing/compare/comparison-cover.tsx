/*
 * Covers the draft with a proposal's changes, lets the user decide on each and then apply or
 * refuse them. The hunks and decisions live in the comparison that is passed in, so this component
 * keeps only the busy state and the place reached while stepping through. MarkedText reports the
 * decisions, which in turn set the count in the header and whether applying is possible.
 */
import { ChevronDown, ChevronUp } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button, IconButton } from '#lib/ui/button.js';
import { countOf } from '#lib/words/count-of.js';
import { useWriting } from '../state/use-writing.js';
import { MarkedText } from './marked-text.js';
import type { Proposal } from './proposals.js';
import type { Comparison } from './use-comparison.js';

type ComparisonCoverProps = {
  comparison: Comparison;
  proposal: Proposal;
  onApply: () => Promise<void>;
  onClose: () => void;
  /** The user keeps their own text. */
  onRefuse: () => void;
};

/** Lies over the draft and shows in it what would change. */
export function ComparisonCover({ comparison, proposal, onApply, onClose, onRefuse }: ComparisonCoverProps) {
  const { hunks, changes, decisions, setDecisions } = comparison;
  const [isApplying, setIsApplying] = useState(false);
  // A change without a decision counts as used: of three changes with one rejected, two remain. At
  // 0 the apply button is disabled.
  const used = changes.filter(({ id }) => decisions[id] !== 'rejected').length;
  const frame = useRef<HTMLElement>(null);
  // The index of the change last stepped to, -1 before the first step. Nothing drawn depends on
  // it, so a ref will do.
  const shown = useRef(-1);
  const { editor } = useWriting();
  useEffect(() => {
    // The section takes the focus so that Escape reaches its key handler at once.
    frame.current?.focus();
    return () => {
      // The keyboard goes on in the text, unless the user is elsewhere by now.
      if (document.activeElement === document.body) editor.getHandle()?.focus();
    };
  }, [editor]);
  const showChange = (step: 1 | -1) => {
    const marks = [...(frame.current?.querySelectorAll<HTMLElement>('input[type=checkbox]') ?? [])];
    // Wraps around at both ends. With five marks, the first step forward gives (0 + 5) % 5 = 0. A
    // first step back would give -2, which is raised to -1 and leads to 4, the last mark.
    shown.current = (Math.max(shown.current + step, -1) + marks.length) % marks.length;
    const mark = marks[shown.current];
    // Focus must not scroll by itself, as the next line brings the mark to the middle.
    mark?.focus({ preventScroll: true });
    mark?.scrollIntoView({ block: 'center' });
  };
  const apply = async () => {
    setIsApplying(true);
    await onApply();
    setIsApplying(false);
  };
  return (
    <section
      ref={frame}
      tabIndex={-1}
      aria-label={`${proposal.title} in your text`}
      onKeyDown={({ key }) => key === 'Escape' && onClose()}
      className="absolute inset-0 z-10 flex flex-col bg-ground outline-none"
    >
      <header className="flex shrink-0 flex-wrap items-center gap-x-3 gap-y-2 border-line border-b bg-panel px-4 py-2">
        <p className="min-w-48 flex-1 text-sm">
          <strong className="font-medium">{proposal.title}</strong>{' '}
          <span className="text-ink-faint">
            {changes.length > 0
              ? `${countOf(used, 'change')}. Click one to keep your own words there.`
              : 'Your text would stay as it is.'}
          </span>
        </p>
        {changes.length > 1 && (
          <span className="flex">
            <IconButton label="Previous change" size="small" onClick={() => showChange(-1)}>
              <ChevronUp />
            </IconButton>
            <IconButton label="Next change" size="small" onClick={() => showChange(1)}>
              <ChevronDown />
            </IconButton>
          </span>
        )}
        <Button onClick={changes.length > 0 ? onRefuse : onClose}>
          {changes.length > 0 ? 'Keep my text' : 'Back to the text'}
        </Button>
        {changes.length > 0 && (
          <Button
            title={proposal.applyHint}
            look="primary"
            isBusy={isApplying}
            disabled={used === 0}
            onClick={() => void apply()}
          >
            {proposal.applyLabel}
          </Button>
        )}
      </header>
      <MarkedText hunks={hunks} decisions={decisions} onDecide={setDecisions} />
    </section>
  );
}
