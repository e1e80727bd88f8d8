import { useEffect } from 'react';
import { sendJson } from '#lib/server/api.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import { openFlowsSubView, openView, useNavigation } from '#lib/window/navigation.js';
import { openProfiles } from '#lib/window/open-profiles.js';
import { STORAGE_KEYS, store } from '#lib/window/storage.js';
import { useWindowEvent } from '#lib/window/window-events.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { markOnboardingFlag, ONBOARDING_KEYS } from '../home/onboarding/onboarding-flags.js';
import { openProjectGraph } from '../projects/current-project.js';
import { subscribeViewCommands } from './view-commands.js';
import { hasView } from './views.js';

/** Screens whose first visit the onboarding checklist counts. */
const VISITED_FLAGS: Record<string, string> = {
  context: ONBOARDING_KEYS.VISITED_CONTEXT,
  tasks: ONBOARDING_KEYS.VISITED_BACKGROUND_TASKS,
  dataManagement: ONBOARDING_KEYS.VISITED_DATA_MANAGEMENT,
};

/** Lets events and agents choose the screen, and notes which one is shown. */
export function useViewEvents(): void {
  const { currentView, flowsSubView } = useNavigation();

  useEffect(() => {
    // For agents, who may ask what the user is looking at.
    void sendJson('POST', '/api/command-channel/report-view', { view: currentView }).catch(() => {});
    const flag = ownValue(VISITED_FLAGS, currentView);
    if (flag) markOnboardingFlag(flag);
  }, [currentView]);

  useEffect(() => {
    store(STORAGE_KEYS.flowsSubView, flowsSubView);
    if (flowsSubView === 'chat') markOnboardingFlag(ONBOARDING_KEYS.VISITED_CHAT_VIEW);
  }, [flowsSubView]);

  useEffect(() => {
    return subscribeViewCommands({
      // Agents may name a screen that there is none of, where the user would be left before nothing.
      switchView: (view) => hasView(view) && openView(view),
      switchFlowsSubView: openFlowsSubView,
      selectProject: openProjectGraph,
    });
  }, []);

  useEffect(
    () =>
      getDesktopBridge()?.onProfilesWanted(
        () => void openProfiles('Only the answer that is being written now would break off.'),
      ),
    [],
  );

  // An event may come from anywhere, and name a screen that there is none of.
  useWindowEvent('kestrelbay:switch-view', (detail) => {
    const view = String(detail?.view ?? '');
    if (hasView(view)) openView(view);
  });
  useWindowEvent('kestrelbay:open-tasks', () => openView('tasks'));
  useWindowEvent('kestrelbay:open-usage-cost', () => openView('usageCost'));
  useWindowEvent('kestrelbay:open-project-manager', () => openView('projectManager'));
  useWindowEvent('kestrelbay:open-api-providers', () => openView('apiProviders'));
  useWindowEvent('kestrelbay:open-lumora-identity', () => openView('lumoraIdentity'));
  useWindowEvent('kestrelbay:open-keystones', () => openView('keystones'));
  useWindowEvent('kestrelbay:open-documents', () => openView('documents'));
  useWindowEvent('kestrelbay:open-memos', (detail) => {
    if (detail?.memo) useNavigation.setState({ initialMemo: detail.memo });
    openView('memos');
  });
  useWindowEvent('kestrelbay:open-notebook', (detail) => {
    if (detail?.pageId) useNavigation.setState({ initialPageId: detail.pageId });
    openView('notebook');
  });
  useWindowEvent('kestrelbay:open-project-graph', (detail) => {
    if (detail?.projectId) void openProjectGraph(detail.projectId, detail.graphId, detail.nodeIds);
  });
}
