import { type ReactNode, useEffect, useRef } from 'react';
import { classNames } from '../class-names.js';
import type { Wizard } from './use-wizard.js';

/** Lets the new step appear before the keyboard goes to it. */
const FOCUS_DELAY_MS = 100;

/** The card that holds the present step, below a dot for each. The keyboard goes to the step's first field. */
export function WizardCard({ wizard, children }: { wizard: Wizard; children: ReactNode }) {
  const { step, stepCount } = wizard;
  const card = useRef<HTMLDivElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: every step has a first field of its own
  useEffect(() => {
    const timer = setTimeout(() => {
      // Whoever is typing in a field already must not go on in another one.
      if (card.current?.contains(document.activeElement)) return;
      const field = card.current?.querySelector<HTMLElement>('input, textarea, select');
      (field ?? card.current?.querySelector<HTMLElement>('[type="submit"]'))?.focus();
    }, FOCUS_DELAY_MS);
    return () => clearTimeout(timer);
  }, [step]);

  return (
    <div className="flex flex-col gap-6">
      <div className="flex justify-center gap-4">
        {Array.from({ length: stepCount }, (_, index) => index + 1).map((each) => (
          <span
            key={each}
            role="img"
            aria-label={`Step ${each} of ${stepCount}${describe(each, step)}`}
            className={classNames(
              'size-2 rounded-full transition-colors',
              each <= step ? 'bg-sun' : 'bg-line-strong',
              each === step && 'ring-2 ring-sun/50 ring-offset-3 ring-offset-ground',
            )}
          />
        ))}
      </div>
      <div
        key={step}
        ref={card}
        className="animate-appear rounded-lg border border-line bg-panel p-8 shadow-float"
      >
        {children}
      </div>
    </div>
  );
}

function describe(step: number, current: number): string {
  if (step < current) return ' (completed)';
  return step === current ? ' (current)' : '';
}
