import { create } from 'zustand';
import { useNavigation } from '#lib/window/navigation.js';

type ResultOrder = 'best' | 'newest';

/** What results are narrowed to; empty for all. */
export type Narrowed = { kind: string; source: string };

const NOTHING = {
  query: '',
  /** Memos come beside what they sum up. */
  isRaw: false,
  order: 'best' as ResultOrder,
  /** What the results are narrowed to; empty for all. */
  kind: '',
  source: '',
  page: 1,
  /** What more was asked for, one after the other. */
  further: [] as readonly Narrowed[],
};

/** What is looked for outlives the screen: whoever opens a result elsewhere comes back to the others. */
export const useKeptSearch = create(() => NOTHING);

useNavigation.subscribe((now, before) => {
  if (now.opening !== before.opening && now.currentView === 'context') useKeptSearch.setState(NOTHING);
});
