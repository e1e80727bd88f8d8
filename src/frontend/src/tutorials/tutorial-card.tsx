/*
 * Shows the text, the progress dots and the buttons of one tutorial step in a dialog beside its
 * target. The place depends on the card's own size, which is known only after it is rendered: a
 * first render uses an assumed size, then a layout effect measures the card and renders it again
 * before the browser paints. Moving between steps is left to the callbacks in the props.
 */
import { ArrowRight, X } from 'lucide-react';
import { useId, useLayoutEffect, useRef, useState } from 'react';
import { Button, IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { computeTooltipPosition } from './tooltip-position.js';
import type { Rect } from './tutorial.js';
import type { TutorialOverlayProps } from './tutorial-overlay.js';

/**
 * Stands in until the first measurement. It has to be near the real size only for the first
 * calculation, since the layout effect replaces it before anything is painted.
 */
const ASSUMED_SIZE = { width: 380, height: 200 };

export function TutorialCard({
  step,
  stepIndex,
  totalSteps,
  tutorialTitle,
  rect,
  onNext,
  onBack,
  onSkip,
}: TutorialOverlayProps & { rect: Rect | null }) {
  const titleId = useId();
  const card = useRef<HTMLDivElement>(null);
  const [size, setSize] = useState(ASSUMED_SIZE);
  // The index counts from zero: with six steps, index 5 is the last and is shown as 6 / 6. The
  // main button then reads Finish but still calls onNext, so the owner of the steps decides what
  // follows the last one.
  const isLast = stepIndex === totalSteps - 1;

  // biome-ignore lint/correctness/useExhaustiveDependencies: every step has a text of its own length
  useLayoutEffect(() => {
    // Must run after the new text is in the DOM, as the height follows from it. On the way back to
    // the first step the Back button disappears and takes the focus with it; the check below then
    // finds the focus outside the card and moves it to the main button.
    if (!card.current) return;
    setSize({ width: card.current.offsetWidth, height: card.current.offsetHeight });
    // Enter leads on, and whoever goes back by keyboard stays on the button that does.
    if (!card.current.contains(document.activeElement))
      card.current.querySelector<HTMLElement>('footer > :last-child')?.focus();
  }, [step.id]);

  return (
    <div
      ref={card}
      role="dialog"
      aria-labelledby={titleId}
      className="fixed flex min-w-80 max-w-[420px] flex-col gap-3 rounded-lg border border-line-strong bg-panel p-4 shadow-float transition-all duration-300 ease-out"
      style={computeTooltipPosition(rect, step.placement, size.width, size.height)}
    >
      <header className="flex items-center justify-between text-ink-faint text-xs">
        <span>
          {tutorialTitle} · {stepIndex + 1} / {totalSteps}
        </span>
        <IconButton label="Skip tutorial" size="small" onClick={onSkip}>
          <X />
        </IconButton>
      </header>
      <div aria-live="polite">
        <h2 id={titleId} className="font-semibold text-lg">
          {step.title}
        </h2>
        <p className="mt-1 whitespace-pre-line text-ink-soft">{step.body}</p>
      </div>
      <footer className="mt-1 flex items-center gap-2">
        <div aria-hidden className="flex flex-1 gap-1.5">
          {Array.from({ length: totalSteps }, (_, index) => (
            <span
              // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
              key={index}
              className={classNames(
                'size-1.5 rounded-full',
                index < stepIndex && 'bg-good',
                index === stepIndex && 'bg-sun',
                index > stepIndex && 'bg-line-strong',
              )}
            />
          ))}
        </div>
        {stepIndex > 0 && (
          <Button size="small" onClick={onBack}>
            Back
          </Button>
        )}
        <Button size="small" look="quiet" onClick={onSkip}>
          Skip
        </Button>
        <Button size="small" look="primary" onClick={onNext}>
          {isLast ? 'Finish' : 'Next'}
          {!isLast && <ArrowRight />}
        </Button>
      </footer>
    </div>
  );
}
