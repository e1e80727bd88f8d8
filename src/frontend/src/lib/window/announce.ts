import { create } from 'zustand';
import { randomId } from '#shared/values/random-id.js';

/** What is said now to those who hear the screen. */
export const useAnnouncement = create<{ id: string; text: string } | null>(() => null);

/** So long is left to notice it; who reads through the page later does not come upon it. */
const STAY_MS = 10_000;

/** Says something to those who hear the screen; the others see it anyway. */
export function announce(text: string): void {
  const id = randomId(8);
  useAnnouncement.setState({ id, text }, true);
  setTimeout(() => {
    if (useAnnouncement.getState()?.id === id) useAnnouncement.setState(null, true);
  }, STAY_MS);
}
