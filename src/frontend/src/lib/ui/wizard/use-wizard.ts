import { useState } from 'react';
import { type Failure, REASON_ALONE } from '../../server/explain-failure.js';
import { useAttempts } from '../../server/use-attempts.js';

export type Wizard = ReturnType<typeof useWizard>;

/**
 * Where the user is among numbered steps. What is typed belongs to the component that calls this, so that going back
 * and forth loses nothing.
 */
export function useWizard(stepCount: number) {
  const [step, setStep] = useState(1);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);

  function goTo(step: number): void {
    setError(null);
    setStep(Math.min(Math.max(step, 1), stepCount));
  }

  /** Saves what a step holds, and goes on only when that has succeeded. */
  async function saveAndGoOn(save: () => Promise<unknown>, failure: Failure = REASON_ALONE): Promise<void> {
    if (await attempt(failure, save)) goTo(step + 1);
  }

  return {
    step,
    stepCount,
    isBusy: isRunning(),
    error,
    goTo,
    goBack: () => goTo(step - 1),
    goOn: () => goTo(step + 1),
    saveAndGoOn,
  };
}
