import { useCallback, useEffect, useState } from 'react';
import { getJson } from '../lib/api.js';
import { getDesktopBridge } from '../lib/desktop-bridge.js';
import { syncDevLogsFromSettings } from '../lib/developer-logs.js';
import { readStored, STORAGE_KEYS, store } from '../lib/storage.js';
import type { ShowToast } from '../lib/toast.js';
import { raise } from '../lib/window-events.js';

type Options = {
  fetchAndSetProjects: () => Promise<void>;
  setIsLoading: (isLoading: boolean) => void;
  clearGraphCache: () => number;
  showToast: ShowToast;
};

/** Finds out once whether set-up is due and whose profile this is, then loads the projects. */
export function useStartSequence({ fetchAndSetProjects, setIsLoading, clearGraphCache, showToast }: Options) {
  const [isConfigured, setIsConfigured] = useState<boolean | null>(null);
  const [activeProfileName, setActiveProfileName] = useState('');

  const readActiveProfile = useCallback(async () => {
    const { id, name } = await getJson<{ id?: string; name?: string }>('/api/active-profile', {
      cache: 'no-store',
    });
    setActiveProfileName(name ?? '');
    return id;
  }, []);

  /** Graphs of another profile must not show up in this one. */
  const separateProfiles = useCallback(async () => {
    const id = await readActiveProfile();
    const cachedFor = readStored(STORAGE_KEYS.activeProfileId);
    if (!id || id === cachedFor) return;
    const cleared = clearGraphCache();
    console.log(
      `[App] Profile cache check (${cachedFor ?? 'none'} -> ${id}); cleared ${cleared} cached graph entries`,
    );
    store(STORAGE_KEYS.activeProfileId, id);
  }, [clearGraphCache, readActiveProfile]);

  const checkConfiguration = useCallback(async () => {
    const desktop = getDesktopBridge();
    if (!desktop) {
      console.log('[App] Running in development mode, assuming configured');
      setIsConfigured(true);
      await fetchAndSetProjects();
      return;
    }
    // The server may not know the profile yet; then the cache stays as it is.
    await separateProfiles().catch(() => {});
    const configured = await desktop.isConfigured();
    setIsConfigured(configured);
    if (!configured) {
      console.log('[App] No configuration found, showing welcome screen...');
      setIsLoading(false);
      return;
    }
    console.log('[App] Configuration exists, loading projects and last project...');
    const settings = await getJson<{ developerLogsEnabled?: unknown }>('/api/settings').catch(() => null);
    if (typeof settings?.developerLogsEnabled === 'boolean')
      syncDevLogsFromSettings(settings.developerLogsEnabled);
    void fetchAndSetProjects();
  }, [fetchAndSetProjects, separateProfiles, setIsLoading]);

  useEffect(() => {
    checkConfiguration().catch((error) => {
      console.error('[App] Error checking configuration:', error);
      setIsConfigured(null);
      void fetchAndSetProjects();
    });
  }, [checkConfiguration, fetchAndSetProjects]);

  useEffect(() => {
    const desktop = getDesktopBridge();
    desktop?.onServerStatus((status) => {
      console.log('[App] Server status update:', status.type);
      if (status.type !== 'server-ready') return;
      showToast('Model updated. Server restarted to apply changes.', 4000);
      raise('kestrelbay:refresh-model-info');
      void readActiveProfile().catch(() => {});
    });
    return () => desktop?.removeAllListeners('server-status');
  }, [readActiveProfile, showToast]);

  return { isConfigured, setIsConfigured, activeProfileName };
}
