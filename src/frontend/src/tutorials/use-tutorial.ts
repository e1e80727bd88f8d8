import { useCallback, useEffect, useRef, useState } from 'react';
import type { TutorialDefinition, TutorialStep } from './tutorial.js';
import { loadTutorialProgress, markChecklistItem, saveTutorialProgress } from './tutorial-progress.js';

/** Time for the step's screen to appear. */
const ACTIVATION_DELAY_MS = 150;

/** Runs one tutorial at a time, and remembers which ones were completed. */
export function useTutorial(navigate: (view: string) => void) {
  const [activeTutorial, setActiveTutorial] = useState<TutorialDefinition | null>(null);
  const [currentStepIndex, setCurrentStepIndex] = useState(0);
  const [completed, setCompleted] = useState(loadTutorialProgress);
  useEffect(() => saveTutorialProgress(completed), [completed]);

  const totalSteps = activeTutorial?.steps.length ?? 0;
  const currentStep = activeTutorial?.steps[currentStepIndex];
  const isActive = activeTutorial !== null;
  useStepEffects(currentStep, navigate);

  const opener = useRef<Element | null>(null);
  const start = useCallback((tutorial: TutorialDefinition) => {
    opener.current = document.activeElement;
    setActiveTutorial(tutorial);
    setCurrentStepIndex(0);
  }, []);
  const skip = useCallback(() => {
    setActiveTutorial(null);
    setCurrentStepIndex(0);
  }, []);
  const goToStep = (index: number) => {
    if (activeTutorial?.steps[index]) setCurrentStepIndex(index);
  };
  const next = () => {
    if (!activeTutorial) return;
    if (currentStepIndex < totalSteps - 1) return goToStep(currentStepIndex + 1);
    setCompleted(new Set([...completed, activeTutorial.id]));
    markChecklistItem(activeTutorial);
    skip();
  };
  const back = () => goToStep(currentStepIndex - 1);

  useEffect(() => {
    if (!isActive) return;
    const endOnEscape = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') skip();
    };
    window.addEventListener('keydown', endOnEscape);
    return () => {
      window.removeEventListener('keydown', endOnEscape);
      // The keyboard goes on where it was, when that is still there.
      if (opener.current instanceof HTMLElement) opener.current.focus();
    };
  }, [isActive, skip]);

  return {
    activeTutorial,
    currentStepIndex,
    currentStep,
    totalSteps,
    isActive,
    start,
    next,
    back,
    skip,
    goToStep,
    completed,
    isCompleted: (id: string) => completed.has(id),
  };
}

/** Brings the interface to where the step begins. */
function useStepEffects(step: TutorialStep | undefined, navigate: (view: string) => void) {
  const latestNavigate = useRef(navigate);
  useEffect(() => {
    latestNavigate.current = navigate;
  });

  useEffect(() => {
    if (!step) return;
    for (const scroller of [window, ...document.querySelectorAll('.overflow-y-auto')])
      scroller.scrollTo(0, 0);
    if (step.requiredView) latestNavigate.current(step.requiredView);
    if (!step.onActivate) return;
    const timer = setTimeout(step.onActivate, ACTIVATION_DELAY_MS);
    return () => clearTimeout(timer);
  }, [step]);
}
