import { useState } from 'react';
import { errorMessage } from '../../../../../shared/unknown-values.js';

export type Wizard = ReturnType<typeof useWizard>;

/**
 * Where the user is among numbered steps. What is typed belongs to the component that calls this, so that going back
 * and forth loses nothing.
 */
export function useWizard(stepCount: number) {
  const [step, setStep] = useState(1);
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);

  function goTo(step: number): void {
    setError(null);
    setStep(Math.min(Math.max(step, 1), stepCount));
  }

  /** Saves what a step holds, and goes on only when that has succeeded. `failure` is for errors nobody can read. */
  async function saveAndGoOn(save: () => Promise<unknown>, failure?: string): Promise<void> {
    setError(null);
    setIsBusy(true);
    try {
      await save();
      goTo(step + 1);
    } catch (error) {
      setError(failure ?? errorMessage(error));
    }
    setIsBusy(false);
  }

  return {
    step,
    stepCount,
    isBusy,
    error,
    goTo,
    goBack: () => goTo(step - 1),
    goOn: () => goTo(step + 1),
    saveAndGoOn,
  };
}
