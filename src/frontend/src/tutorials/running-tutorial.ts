import { create } from 'zustand';
import type { TutorialDefinition } from './tutorial.js';
import { loadTutorialProgress, markChecklistItem } from './tutorial-progress.js';

type RunningTutorial = {
  activeTutorial: TutorialDefinition | null;
  currentStepIndex: number;
  /** Where the keyboard was when the tutorial began. */
  opener: Element | null;
  /** The ids of the tutorials that were followed to their end. */
  completed: ReadonlySet<string>;
};

/** One tutorial at a time. */
export const useRunningTutorial = create<RunningTutorial>(() => ({
  activeTutorial: null,
  currentStepIndex: 0,
  opener: null,
  completed: loadTutorialProgress(),
}));

const { getState, setState } = useRunningTutorial;

export function startTutorial(activeTutorial: TutorialDefinition): void {
  setState({ activeTutorial, currentStepIndex: 0, opener: document.activeElement });
}

export function skipTutorial(): void {
  setState({ activeTutorial: null, currentStepIndex: 0 });
}

/** After the last step the tutorial counts as completed. */
export function showNextStep(): void {
  const { activeTutorial, currentStepIndex, completed } = getState();
  if (!activeTutorial || showStep(currentStepIndex + 1)) return;
  // Another window may have completed others since.
  setState({ completed: new Set([...loadTutorialProgress(), ...completed, activeTutorial.id]) });
  markChecklistItem(activeTutorial);
  skipTutorial();
}

export function showPreviousStep(): void {
  showStep(getState().currentStepIndex - 1);
}

function showStep(index: number): boolean {
  const hasStep = getState().activeTutorial?.steps[index] !== undefined;
  if (hasStep) setState({ currentStepIndex: index });
  return hasStep;
}
