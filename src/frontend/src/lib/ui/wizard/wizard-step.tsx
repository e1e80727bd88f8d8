import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../button.js';
import { Notice } from '../notice.js';
import type { Wizard } from './use-wizard.js';

type WizardStepProps = {
  wizard: Wizard;
  title: string;
  description?: string;
  /** What the Continue button and the Enter key do. Without it, they only lead to the next step. */
  onContinue?: () => void;
  /** False while something that the step needs is missing. */
  canContinue?: boolean;
  continueLabel?: string;
  /** Steps with this label can be left out. */
  skipLabel?: string;
  onSkip?: () => void;
  children: ReactNode;
};

/** One step: what it asks for, and below it Back, Skip and Continue. */
export function WizardStep({
  wizard,
  title,
  description,
  onContinue = wizard.goOn,
  canContinue = true,
  continueLabel = 'Continue',
  skipLabel,
  onSkip = wizard.goOn,
  children,
}: WizardStepProps) {
  const { step, isBusy, error } = wizard;
  return (
    <form
      className="flex flex-col gap-6"
      onSubmit={(event) => {
        event.preventDefault();
        if (!isBusy) onContinue();
      }}
    >
      <header>
        <h1 className="font-semibold text-xl">{title}</h1>
        {description && <p className="mt-1 text-ink-soft">{description}</p>}
      </header>
      {children}
      {error && <Notice tone="bad">{error}</Notice>}
      {/* On a low screen, a long step still shows how to go on. */}
      <footer className="sticky bottom-0 -my-3 flex items-center justify-end gap-2 bg-panel py-3">
        {step > 1 && (
          <Button look="quiet" className="mr-auto -ml-3" disabled={isBusy} onClick={wizard.goBack}>
            <ArrowLeft /> Back
          </Button>
        )}
        {skipLabel && (
          <Button look="quiet" disabled={isBusy} onClick={onSkip}>
            {skipLabel}
          </Button>
        )}
        <Button type="submit" look="primary" disabled={isBusy || !canContinue}>
          {isBusy ? 'Saving...' : continueLabel}
        </Button>
      </footer>
    </form>
  );
}
