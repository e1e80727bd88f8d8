import { lazy, Suspense, useEffect, useState } from 'react';
import { Announcements } from '#lib/ui/announcements.js';
import { ConfirmDialog, QuestionDialog } from '#lib/ui/confirm-dialog.js';
import { LostText } from '#lib/ui/lost-text.js';
import { useRoomForPanel } from '#lib/ui/room-for-panel.js';
import { LoadingState } from '#lib/ui/states.js';
import { ToastList } from '#lib/ui/toast-list.js';
import { TooltipArea } from '#lib/ui/tooltip.js';
import { useOpenQuestion } from '#lib/window/confirm.js';
import { openFlowsSubView, openView, useNavigation } from '#lib/window/navigation.js';
import { useWindowEvent } from '#lib/window/window-events.js';
import { LumoraChat } from '../lumora/chat/lumora-chat.js';
import { keepLumoraChatClosedAtStart, toggleLumoraChat, useLumoraPanel } from '../lumora/chat/panel-open.js';
import { NavigationBar } from '../navigation/navigation-bar.js';
import { createProject } from '../projects/change-projects.js';
import { CreateProjectModal } from '../projects/create-project-dialog.js';
import { fetchAndSetProjects, useCurrentProject } from '../projects/current-project.js';
import { showNextStep, showPreviousStep, skipTutorial } from '../tutorials/running-tutorial.js';
import { TutorialOverlay } from '../tutorials/tutorial-overlay.js';
import { useTutorial } from '../tutorials/use-tutorial.js';
import { ErrorBoundary } from './error-boundary.js';
import { OpeningScreen } from './opening-screen.js';
import { useConsentQuestion } from './use-consent-question.js';
import { useStartSequence } from './use-start-sequence.js';
import { useViewEvents } from './use-view-events.js';
import { renderView } from './views.js';

const SetupWizard = lazy(async () => ({
  default: (await import('../setup/setup-wizard.js')).SetupWizard,
}));

export function App() {
  const isConfirming = useOpenQuestion(({ question }) => question !== null);
  const { isConfigured, setIsConfigured } = useStartSequence();
  const { isReady, isLoading } = useCurrentProject();
  const { currentView, opening } = useNavigation();
  const isLumoraChatOpen = useLumoraPanel((panel) => panel.isOpen);
  const roomForPanel = useRoomForPanel();
  const tutorial = useTutorial();
  const consent = useConsentQuestion();
  const [newProject, setNewProject] = useState<{ categoryId?: string } | null>(null);
  const isCreateOpen = newProject !== null;
  useWindowEvent('kestrelbay:new-project', (detail) => setNewProject(detail ?? {}));
  useViewEvents();

  const isAsking = isConfirming || isCreateOpen || consent !== null;
  useEffect(() => {
    // The canvas's own keys stay silent while a dialog is open.
    document.body.dataset.confirmOpen = isAsking ? '1' : '0';
    return () => {
      document.body.dataset.confirmOpen = '0';
    };
  }, [isAsking]);

  const enter = async (firstView?: string) => {
    if (firstView) keepLumoraChatClosedAtStart();
    openView(firstView ?? 'home');
    setIsConfigured(true);
    await fetchAndSetProjects();
    const { currentProjectId, loadError } = useCurrentProject.getState();
    if (firstView !== 'flows' || currentProjectId || loadError) return;
    // Whoever wants to talk finds a place to write in, and learns of projects later.
    openFlowsSubView('chat');
    await createProject('First conversation');
  };
  const setup = (
    <Suspense>
      <SetupWizard onDone={enter} />
    </Suspense>
  );
  const studio = (
    <>
      {isReady && (
        // It stays as it is below whatever covers it, but out of the keyboard's reach.
        <div inert={isLoading || Boolean(tutorial.currentStep)} className="flex h-full flex-col">
          <NavigationBar isLumoraChatOpen={isLumoraChatOpen} onToggleLumoraChat={toggleLumoraChat} />
          <div className="min-h-0 flex-1" style={{ paddingRight: roomForPanel }}>
            <Suspense fallback={<LoadingState />}>
              <ErrorBoundary key={`${currentView}/${opening}`}>{renderView(currentView)}</ErrorBoundary>
            </Suspense>
          </div>
          <LumoraChat />
        </div>
      )}
      {isLoading && <OpeningScreen />}
      <CreateProjectModal
        isOpen={isCreateOpen}
        firstCategoryId={newProject?.categoryId}
        onClose={() => setNewProject(null)}
        onConfirm={createProject}
      />
    </>
  );
  return (
    <TooltipArea>
      {isConfigured === false ? setup : studio}
      <ConfirmDialog />
      {/* What the user is about to decide themselves comes before. */}
      {consent && !isConfirming && <QuestionDialog key={consent.id} question={consent} />}
      <LostText />
      <ToastList />
      <Announcements />
      {tutorial.activeTutorial && tutorial.currentStep && (
        <TutorialOverlay
          step={tutorial.currentStep}
          stepIndex={tutorial.currentStepIndex}
          totalSteps={tutorial.activeTutorial.steps.length}
          tutorialTitle={tutorial.activeTutorial.title}
          onNext={showNextStep}
          onBack={showPreviousStep}
          onSkip={skipTutorial}
        />
      )}
    </TooltipArea>
  );
}
