/*
 * Tests how finished tutorials are written to storage and read back, and how the flags of the
 * onboarding checklist are set. A map takes the place of localStorage, so the tests can put any
 * text there beforehand and look at exactly what was written.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { showNextStep, useRunningTutorial } from './running-tutorial.js';
import { loadTutorialProgress, markChecklistItem, saveTutorialProgress } from './tutorial-progress.js';

const stored = new Map<string, string>();
// Like the real storage, it answers null for a key that was never set.
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
});
beforeEach(() => stored.clear());

/**
 * Written out, not taken from the code: a changed key would lose the progress users already have,
 * and the test of the order would fail.
 */
const KEY = 'kestrelbay-tutorial-progress';

// With undefined nothing is stored. The second text fails to parse; the last two parse but are no
// lists.
test.each([undefined, 'broken [', '{"tour":true}', 'null'])(
  'progress stored as %s counts as none',
  (text) => {
    if (text) stored.set(KEY, text);
    expect(loadTutorialProgress()).toEqual(new Set());
  },
);

test('completed tutorials outlive a restart, in their order', () => {
  saveTutorialProgress(new Set(['tour', 'canvas', 'tour']));
  expect(stored.get(KEY)).toBe('["tour","canvas"]');
  expect([...loadTutorialProgress()]).toEqual(['tour', 'canvas']);
});

test('what was completed in another window stays so', () => {
  stored.set(KEY, '["canvas"]');
  const activeTutorial = { id: 'tour', title: '', description: '', steps: [] };
  useRunningTutorial.setState({ activeTutorial });
  // The tutorial has no steps, so this call already completes it. The stored entry must be merged
  // in, not overwritten.
  showNextStep();
  expect([...useRunningTutorial.getState().completed]).toEqual(['canvas', 'tour']);
});

test('only a tutorial of the onboarding checklist ticks something off', () => {
  const tutorial = { id: 'tour', title: '', description: '', steps: [] };
  markChecklistItem(tutorial);
  expect(stored.size).toBe(0);
  markChecklistItem({ ...tutorial, completesChecklistItem: 'take-the-tour' });
  expect(Object.fromEntries(stored)).toEqual({
    'kestrelbay-tutorial-tour': 'true',
    'kestrelbay-tutorial-tour-done': 'true',
  });
});
