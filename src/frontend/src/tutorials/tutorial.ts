export type TutorialDefinition = {
  id: string;
  title: string;
  description: string;
  /** The item of the onboarding checklist that this tutorial ticks off. */
  completesChecklistItem?: string;
  steps: TutorialStep[];
};

export type TutorialStep = {
  id: string;
  /** The value of an element's `data-tutorial` attribute, or a selector. */
  target?: string;
  title: string;
  body: string;
  placement: TutorialPlacement;
  spotlightPadding?: number;
  /** The screen on which the step takes place. */
  requiredView?: string;
  onActivate?: () => void;
};

export type TutorialPlacement = 'center' | 'top' | 'bottom' | 'left' | 'right';

/** In pixels of the window. */
export type Rect = { top: number; left: number; width: number; height: number };
