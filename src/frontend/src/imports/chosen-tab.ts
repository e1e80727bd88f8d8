import { create } from 'zustand';
import { useNavigation } from '#lib/window/navigation.js';
import { showToast } from '#lib/window/toast.js';
import type { Outcome } from './outcome.js';

/** Outlives the screen: who comes back wants to see how their import went. */
export const useChosenTab = create(() => ({ tab: 'chatgpt' }));

/** More would fill the window. */
const TOLD_PROBLEMS = 3;

/** Tells of an outcome in a toast, unless the user is looking at its tab, where all is told. */
export function announceOutcome(tab: string, name: string, outcome: Outcome): void {
  const { headline, problems, hasFailed } = outcome;
  const isInSight =
    useNavigation.getState().currentView === 'ingestion' && useChosenTab.getState().tab === tab;
  if (isInSight) return;
  const others = problems.length - TOLD_PROBLEMS;
  const message = [
    `${name}: ${headline}`,
    ...problems.slice(0, TOLD_PROBLEMS),
    ...(others > 0 ? [`and ${others} more`] : []),
  ].join('\n');
  const durationMs = problems.length > 0 ? 10_000 : 5000;
  showToast(message, durationMs, hasFailed ? 'error' : problems.length > 0 ? 'warning' : 'success');
}
