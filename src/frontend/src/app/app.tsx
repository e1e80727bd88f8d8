import { lazy, Suspense, useCallback, useEffect, useState } from 'react';
import type { ProjectEntry } from '../../../shared/projects.js';
import { clearGraphCache, invalidateGraphCache } from '../canvas/graph/graph-cache.js';
import { betweenSaves } from '../canvas/graph/graph-saves.js';
import { isBuilt } from '../lib/features.js';
import { showToast } from '../lib/toast.js';
import { LoadingState } from '../lib/ui/states.js';
import { ToastList } from '../lib/ui/toast-list.js';
import { TooltipArea } from '../lib/ui/tooltip.js';
import { useWindowEvent } from '../lib/window-events.js';
import { NavigationBar } from '../navigation/navigation-bar.js';
import { CreateProjectModal } from '../projects/create-project-dialog.js';
import { useProjects } from '../projects/use-projects.js';
import { TutorialOverlay } from '../tutorials/tutorial-overlay.js';
import { useTutorial } from '../tutorials/use-tutorial.js';
import { useConfirm } from './confirm-dialog.js';
import { OpeningScreen } from './opening-screen.js';
import { useCurrentView } from './use-current-view.js';
import { useStartSequence } from './use-start-sequence.js';
import { subscribeViewCommands } from './view-commands.js';
import { type AppServices, hasView, renderView } from './views.js';

const SetupWizard = lazy(async () => ({
  default: (await import('../setup/setup-wizard.js')).SetupWizard,
}));

/** No copy and no save of the project's graph may outlive it. */
async function deleteWithGraph({ primaryGraphId }: ProjectEntry, deleteProject: () => Promise<void>) {
  if (!primaryGraphId) return deleteProject();
  await betweenSaves(primaryGraphId, async () => {
    await deleteProject();
    invalidateGraphCache(primaryGraphId);
  });
}

export function App() {
  const confirm = useConfirm();
  const view = useCurrentView();
  const { currentView, setCurrentView, setFlowsSubView } = view;
  const tutorial = useTutorial(setCurrentView);
  const [isCreateOpen, setIsCreateOpen] = useState(false);

  const showFlows = useCallback(() => setCurrentView('flows'), [setCurrentView]);
  const projects = useProjects({ showToast, onCreated: showFlows, deleteWithGraph });
  const { fetchAndSetProjects, openProjectGraph, setIsLoading } = projects;
  const start = useStartSequence({ fetchAndSetProjects, setIsLoading, clearGraphCache, showToast });

  const openGraph = useCallback(
    async (projectId: string | undefined, graphId?: string) => {
      if (projectId && (await openProjectGraph(projectId, graphId))) showFlows();
    },
    [openProjectGraph, showFlows],
  );
  useWindowEvent(
    'kestrelbay:open-project-graph',
    (detail) => void openGraph(detail?.projectId, detail?.graphId),
  );
  useWindowEvent('kestrelbay:new-project', () => setIsCreateOpen(true));
  useEffect(() => {
    if (!isBuilt('agentCommands')) return;
    return subscribeViewCommands({
      switchView: setCurrentView,
      switchFlowsSubView: setFlowsSubView,
      selectProject: (projectId) => void openGraph(projectId),
    });
  }, [openGraph, setCurrentView, setFlowsSubView]);

  const isAsking = confirm.isOpen || isCreateOpen;
  useEffect(() => {
    // The canvas's own keys stay silent while a dialog is open.
    document.body.dataset.confirmOpen = isAsking ? '1' : '0';
    return () => {
      document.body.dataset.confirmOpen = '0';
    };
  }, [isAsking]);

  const enter = (firstView = 'home') => {
    start.setIsConfigured(true);
    setCurrentView(firstView);
    void fetchAndSetProjects();
  };
  const services: AppServices = {
    ...projects,
    ...view,
    setView: setCurrentView,
    activeProfileName: start.activeProfileName,
    openCreateProject: () => setIsCreateOpen(true),
    showToast,
    tutorialProgress: tutorial,
    startTutorial: tutorial.start,
  };

  const setup = (
    <Suspense>
      <SetupWizard onComplete={enter} onNavigate={enter} showToast={showToast} hasView={hasView} />
    </Suspense>
  );
  const studio = (
    <>
      {projects.isReady && (
        // It stays as it is below whatever covers it, but out of the keyboard's reach.
        <div inert={projects.isLoading || Boolean(tutorial.currentStep)} className="flex h-full flex-col">
          <NavigationBar
            currentView={currentView}
            onViewChange={view.navigate}
            hasView={hasView}
            activeProfileName={start.activeProfileName}
          />
          <div className="min-h-0 flex-1">
            <Suspense fallback={<LoadingState />}>{renderView(currentView, services)}</Suspense>
          </div>
        </div>
      )}
      {projects.isLoading && <OpeningScreen />}
      {confirm.dialog}
      <CreateProjectModal
        isOpen={isCreateOpen}
        onClose={() => setIsCreateOpen(false)}
        onConfirm={projects.createProject}
      />
    </>
  );
  return (
    <TooltipArea>
      {start.isConfigured === false ? setup : studio}
      <ToastList />
      {tutorial.activeTutorial && tutorial.currentStep && (
        <TutorialOverlay
          step={tutorial.currentStep}
          stepIndex={tutorial.currentStepIndex}
          totalSteps={tutorial.totalSteps}
          tutorialTitle={tutorial.activeTutorial.title}
          onNext={tutorial.next}
          onBack={tutorial.back}
          onSkip={tutorial.skip}
        />
      )}
    </TooltipArea>
  );
}
