import { FolderPlus } from 'lucide-react';
import { useEffect } from 'react';
import { Button } from '#lib/ui/button.js';
import { Main } from '#lib/ui/main.js';
import { EmptyState, ErrorState } from '#lib/ui/states.js';
import { openFlowsSubView, openView, useNavigation } from '#lib/window/navigation.js';
import { raise } from '#lib/window/window-events.js';
import { NodeCanvas } from '../canvas/node-canvas.js';
import { ChatView } from '../chat/chat-view.js';
import { deleteProject } from '../projects/change-projects.js';
import { fetchAndSetProjects, selectProject, useCurrentProject } from '../projects/current-project.js';
import { useAllProjects, useProjects } from '../projects/project-list.js';

/** The current project's graph, as canvas or as chat, or the way to a first project. */
export function FlowsView() {
  const { currentProjectId, currentGraphId, loadError } = useCurrentProject();
  const flowsSubView = useNavigation((navigation) => navigation.flowsSubView);
  useLeaveDeleted();

  if (loadError) {
    // Projects that could not be read must not pass for lost.
    return (
      <Main className="flex h-full items-center justify-center">
        <ErrorState
          message={`Your projects could not be loaded. ${loadError}`}
          onRetry={() => void fetchAndSetProjects()}
        />
      </Main>
    );
  }
  if (!currentProjectId) return <Welcome />;
  if (!currentGraphId) return null;
  if (flowsSubView === 'chat') {
    return (
      <ChatView
        key={currentGraphId}
        graphId={currentGraphId}
        projectId={currentProjectId}
        onSwitchProject={selectProject}
        onSwitchToFlows={() => openFlowsSubView('flows')}
      />
    );
  }
  return (
    <NodeCanvas
      key={currentGraphId}
      graphId={currentGraphId}
      projectId={currentProjectId}
      onSwitchProject={selectProject}
      onDeleteProject={deleteProject}
      onNavigateToIngestion={() => openView('ingestion')}
      flowsSubView={flowsSubView}
      onFlowsSubViewChange={openFlowsSubView}
    />
  );
}

/** Goes on with another project where somebody has deleted this one in another window. */
function useLeaveDeleted(): void {
  const { data: projects } = useAllProjects();
  const { currentProjectId, isLoading } = useCurrentProject();
  const isThere = !projects || projects.some(({ id }) => id === currentProjectId);
  const isDeleted = currentProjectId !== null && !isLoading && !isThere;
  useEffect(() => {
    if (isDeleted) void fetchAndSetProjects();
  }, [isDeleted]);
}

function Welcome() {
  const { data: projects } = useProjects();
  const isFirst = !projects?.length;
  return (
    <Main className="flex h-full items-center justify-center">
      <EmptyState
        isScreen
        icon={<FolderPlus />}
        title="Welcome to Kestrelbay Flows"
        hint={
          isFirst
            ? "No projects found. Let's create your first one."
            : 'Please create or select a project to view Flows.'
        }
        action={
          <Button look="primary" size="large" onClick={() => raise('kestrelbay:new-project')}>
            {isFirst ? 'Create First Project' : 'Create New Project'}
          </Button>
        }
      />
    </Main>
  );
}
