import { useEffect } from 'react';
import { openView } from '#lib/window/navigation.js';
import { skipTutorial, useRunningTutorial } from './running-tutorial.js';
import type { TutorialStep } from './tutorial.js';
import { saveTutorialProgress } from './tutorial-progress.js';

/** Time for the step's screen to appear. */
const ACTIVATION_DELAY_MS = 150;

/** The step of the running tutorial, for which it prepares the interface. */
export function useTutorial() {
  const { activeTutorial, currentStepIndex, opener, completed } = useRunningTutorial();
  useEffect(() => saveTutorialProgress(completed), [completed]);

  const currentStep = activeTutorial?.steps[currentStepIndex];
  useEffect(() => currentStep && activate(currentStep), [currentStep]);

  const isActive = activeTutorial !== null;
  useEffect(() => {
    if (!isActive) return;
    const endOnEscape = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') skipTutorial();
    };
    window.addEventListener('keydown', endOnEscape);
    return () => {
      window.removeEventListener('keydown', endOnEscape);
      // The keyboard goes on where it was, when that is still there.
      if (opener instanceof HTMLElement) opener.focus();
    };
  }, [isActive, opener]);

  return { activeTutorial, currentStepIndex, currentStep };
}

/** Brings the interface to where the step begins. */
function activate({ requiredView, onActivate }: TutorialStep): (() => void) | undefined {
  for (const scroller of [window, ...document.querySelectorAll('.overflow-y-auto')]) scroller.scrollTo(0, 0);
  if (requiredView) openView(requiredView);
  if (!onActivate) return undefined;
  const timer = setTimeout(onActivate, ACTIVATION_DELAY_MS);
  return () => clearTimeout(timer);
}
