import { useEffect, useState } from 'react';
import { loadAnswer, reloadAnswers } from '#lib/server/use-answer.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import { syncDevLogsFromSettings } from '#lib/window/developer-logs.js';
import { readShared, STORAGE_KEYS, storeShared } from '#lib/window/storage.js';
import { showToast } from '#lib/window/toast.js';
import { raise } from '#lib/window/window-events.js';
import type { SettingsAnswer } from '#shared/application/settings.js';
import type { ActiveProfile } from '#shared/profile/user-profile.js';
import { clearGraphCache } from '../canvas/graph/graph-cache.js';
import { askOpenQuestions } from '../projects/change-projects.js';
import { fetchAndSetProjects, setIsLoading } from '../projects/current-project.js';
import { resumeDocuments } from './resume-documents.js';

/** Finds out once whether set-up is due and whose profile this is, then loads the projects. */
export function useStartSequence() {
  const [isConfigured, setIsConfigured] = useState<boolean | null>(null);

  useEffect(() => {
    checkConfiguration(setIsConfigured).catch((error) => {
      console.error('[App] Error checking configuration:', error);
      setIsConfigured(null);
      void fetchAndSetProjects();
    });
  }, []);

  useEffect(() => {
    const desktop = getDesktopBridge();
    desktop?.onServerStatus((status) => {
      console.log('[App] Server status update:', status.type);
      if (status.type !== 'server-ready') return;
      showToast('Model updated. Server restarted to apply changes.', 4000);
      raise('kestrelbay:refresh-model-info');
      void reloadAnswers('/api/active-profile');
    });
    return () => desktop?.removeAllListeners('server-status');
  }, []);

  return { isConfigured, setIsConfigured };
}

async function checkConfiguration(setIsConfigured: (isConfigured: boolean) => void): Promise<void> {
  const desktop = getDesktopBridge();
  if (!desktop) {
    console.log('[App] Running in development mode, assuming configured');
    setIsConfigured(true);
    void resumeDocuments();
    await fetchAndSetProjects();
    await askOpenQuestions();
    return;
  }
  // The server may not know the profile yet; then the cache stays as it is.
  await separateProfiles().catch(() => {});
  const isConfigured = await desktop.isConfigured();
  setIsConfigured(isConfigured);
  if (!isConfigured) {
    console.log('[App] No configuration found, showing welcome screen...');
    setIsLoading(false);
    return;
  }
  console.log('[App] Configuration exists, loading projects and last project...');
  const settings = await loadAnswer<SettingsAnswer>('/api/settings').catch(() => null);
  if (settings) syncDevLogsFromSettings(settings.developerLogsEnabled);
  void resumeDocuments();
  void fetchAndSetProjects().then(askOpenQuestions);
}

/** Leaves the room in local storage to the profile that is open now. */
async function separateProfiles(): Promise<void> {
  const { id } = await loadAnswer<ActiveProfile>('/api/active-profile');
  const cachedFor = readShared(STORAGE_KEYS.activeProfileId);
  if (!id || id === cachedFor) return;
  const cleared = clearGraphCache();
  console.log(
    `[App] Profile cache check (${cachedFor ?? 'none'} -> ${id}); cleared ${cleared} cached graph entries`,
  );
  storeShared(STORAGE_KEYS.activeProfileId, id);
}
