import { useState } from 'react';

export type TimelinePanel = 'proposals' | 'interview' | 'import' | 'scan' | 'export' | 'add';

/** What lies open over the timeline: an interview must not end because something else is looked at. */
export function usePanels() {
  const [openPanels, setOpenPanels] = useState<readonly TimelinePanel[]>([]);
  return {
    isOpen: (panel: TimelinePanel) => openPanels.includes(panel),
    open(panel: TimelinePanel) {
      // The proposals lie over the interview, and lose nothing when they close.
      const covering = panel === 'interview' ? 'proposals' : null;
      setOpenPanels((open) => [...open.filter((each) => each !== panel && each !== covering), panel]);
    },
    close: (panel: TimelinePanel) => setOpenPanels((open) => open.filter((each) => each !== panel)),
  };
}
