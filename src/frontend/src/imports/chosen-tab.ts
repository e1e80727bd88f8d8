import { create } from 'zustand';
import { useNavigation } from '../lib/navigation.js';
import { showToast } from '../lib/toast.js';
import type { Outcome } from './outcome.js';

/** Outlives the screen: who comes back wants to see how their import went. */
export const useChosenTab = create(() => ({ tab: 'chatgpt' }));

/** For those who are not looking at the tab, where all is told. */
export function announceOutcome(tab: string, name: string, { headline, hasFailed }: Outcome): void {
  const isInSight =
    useNavigation.getState().currentView === 'ingestion' && useChosenTab.getState().tab === tab;
  if (!isInSight) showToast(`${name}: ${headline}`, 5000, hasFailed ? 'error' : 'success');
}
