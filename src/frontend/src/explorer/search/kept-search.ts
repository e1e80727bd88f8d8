import { create } from 'zustand';
import { useNavigation } from '#lib/window/navigation.js';

type ResultOrder = 'best' | 'newest';

/** How many results are asked for at first. */
export const FIRST_RESULTS = 200;

const NOTHING = {
  query: '',
  /** Memos come beside what they sum up. */
  isRaw: false,
  order: 'best' as ResultOrder,
  /** What the results are narrowed to; empty for all. */
  kind: '',
  source: '',
  page: 1,
  max: FIRST_RESULTS,
};

/** What is looked for outlives the screen: whoever opens a result elsewhere comes back to the others. */
export const useKeptSearch = create(() => NOTHING);

useNavigation.subscribe((now, before) => {
  if (now.opening !== before.opening && now.currentView === 'context') useKeptSearch.setState(NOTHING);
});
