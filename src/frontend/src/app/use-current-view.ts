import { useCallback, useEffect, useState } from 'react';
import { ownValue } from '../../../shared/records.js';
import { markOnboardingFlag, ONBOARDING_KEYS } from '../home/onboarding/onboarding-flags.js';
import { sendJson } from '../lib/api.js';
import { isBuilt } from '../lib/features.js';
import { readStored, STORAGE_KEYS, store } from '../lib/storage.js';
import { type Memo, useWindowEvent } from '../lib/window-events.js';

/** Screens whose first visit the onboarding checklist counts. */
const VISITED_FLAGS: Record<string, string> = {
  context: ONBOARDING_KEYS.VISITED_CONTEXT,
  tasks: ONBOARDING_KEYS.VISITED_BACKGROUND_TASKS,
  dataManagement: ONBOARDING_KEYS.VISITED_DATA_MANAGEMENT,
};

/** Which screen is shown, and what it was asked to open with. */
export function useCurrentView() {
  const [currentView, setCurrentView] = useState('home');
  const [flowsSubView, setFlowsSubView] = useState(() => readStored(STORAGE_KEYS.flowsSubView) ?? 'flows');
  const [initialPageId, setInitialPageId] = useState<string | null>(null);
  const [initialMemo, setInitialMemo] = useState<Memo | null>(null);

  useEffect(() => {
    // For agents, who may ask what the user is looking at.
    if (isBuilt('agentCommands')) {
      void sendJson('POST', '/api/command-channel/report-view', { view: currentView }).catch(() => {});
    }
    const flag = ownValue(VISITED_FLAGS, currentView);
    if (flag) markOnboardingFlag(flag);
  }, [currentView]);

  useEffect(() => {
    store(STORAGE_KEYS.flowsSubView, flowsSubView);
    if (flowsSubView === 'chat') markOnboardingFlag(ONBOARDING_KEYS.VISITED_CHAT_VIEW);
  }, [flowsSubView]);

  /** A choice in the navigation bar opens the plain screen, not what an earlier link asked for. */
  const navigate = useCallback((view: string) => {
    if (view === 'notebook') setInitialPageId(null);
    if (view === 'memos') setInitialMemo(null);
    setCurrentView(view);
  }, []);

  useWindowEvent('kestrelbay:switch-view', (detail) => detail?.view && setCurrentView(detail.view));
  useWindowEvent('kestrelbay:open-tasks', () => setCurrentView('tasks'));
  useWindowEvent('kestrelbay:open-project-manager', () => setCurrentView('projectManager'));
  useWindowEvent('kestrelbay:open-api-providers', () => setCurrentView('apiProviders'));
  useWindowEvent('kestrelbay:open-usage-cost', () => setCurrentView('usageCost'));
  useWindowEvent('kestrelbay:open-lumora-identity', () => setCurrentView('lumoraIdentity'));
  useWindowEvent('kestrelbay:open-keystones', () => setCurrentView('keystones'));
  useWindowEvent('kestrelbay:open-documents', () => setCurrentView('documents'));
  useWindowEvent('kestrelbay:open-memos', (detail) => {
    if (detail?.memo) setInitialMemo(detail.memo);
    setCurrentView('memos');
  });
  useWindowEvent('kestrelbay:open-notebook', (detail) => {
    if (detail?.pageId) setInitialPageId(detail.pageId);
    setCurrentView('notebook');
  });

  return { currentView, setCurrentView, navigate, flowsSubView, setFlowsSubView, initialPageId, initialMemo };
}
