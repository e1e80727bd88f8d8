/*
 * Keeps the ids of completed tutorials in storage as a JSON list, and sets the onboarding flags.
 */
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import { markOnboardingFlag } from '../home/onboarding/onboarding-flags.js';
import type { TutorialDefinition } from './tutorial.js';

/** The ids of the tutorials that were followed to their end. */
export function loadTutorialProgress(): Set<string> {
  try {
    const stored: unknown = JSON.parse(readStored(STORAGE_KEYS.tutorialProgress) ?? '[]');
    // Valid JSON that is no list counts as no progress, like text that cannot be parsed.
    return new Set(Array.isArray(stored) ? stored : []);
  } catch {
    return new Set();
  }
}

export function saveTutorialProgress(completed: ReadonlySet<string>): void {
  store(STORAGE_KEYS.tutorialProgress, JSON.stringify([...completed]));
}

/**
 * The flags are built from the tutorial's id; the checklist item only decides whether they are
 * set.
 */
export function markChecklistItem({ id, completesChecklistItem }: TutorialDefinition): void {
  if (!completesChecklistItem) return;
  markOnboardingFlag(`kestrelbay-tutorial-${id}`);
  markOnboardingFlag(`kestrelbay-tutorial-${id}-done`);
}
