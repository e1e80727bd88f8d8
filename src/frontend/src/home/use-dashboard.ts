import { useCallback, useEffect, useState } from 'react';
import { type Dashboard, type HasView, loadDashboard, mergeDashboards } from './dashboard.js';
import { createDashboardWatch } from './dashboard-watch.js';

const WATCH_INTERVAL_MS = 60_000;

/** Null until the first load has ended. Loads again when the user comes back to the window and when there is news. */
export function useDashboard(hasView: HasView): Dashboard | null {
  const [dashboard, setDashboard] = useState<Dashboard | null>(null);
  const load = useCallback(async () => {
    const loaded = await loadDashboard(hasView);
    setDashboard((known) => mergeDashboards(known, loaded));
  }, [hasView]);

  useEffect(() => {
    void load();
    const loadWhenSeen = () => {
      if (document.visibilityState === 'visible') void load();
    };
    const timer = setInterval(createDashboardWatch({ hasView, onChange: load }), WATCH_INTERVAL_MS);
    window.addEventListener('focus', load);
    document.addEventListener('visibilitychange', loadWhenSeen);
    return () => {
      clearInterval(timer);
      window.removeEventListener('focus', load);
      document.removeEventListener('visibilitychange', loadWhenSeen);
    };
  }, [hasView, load]);

  return dashboard;
}
