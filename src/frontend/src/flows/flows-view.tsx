import { FolderPlus } from 'lucide-react';
import type { ProjectEntry } from '../../../shared/projects.js';
import { NodeCanvas, type NodeCanvasProps } from '../canvas/node-canvas.js';
import { Button } from '../lib/ui/button.js';
import { EmptyState, ErrorState } from '../lib/ui/states.js';

type FlowsViewProps = Omit<NodeCanvasProps, 'graphId' | 'projectId'> & {
  projects: ProjectEntry[];
  currentProjectId: string | null;
  currentGraphId: string | null;
  /** Why the projects could not be read; they must not pass for lost. */
  loadError: string | null;
  onReload: () => void;
  onNewProject: () => void;
};

/** The current project's graph, or the way to a first project. */
export function FlowsView({
  projects,
  currentProjectId,
  currentGraphId,
  loadError,
  onReload,
  onNewProject,
  ...canvas
}: FlowsViewProps) {
  if (loadError) {
    return (
      <main className="flex h-full items-center justify-center">
        <ErrorState message={`Your projects could not be loaded. ${loadError}`} onRetry={onReload} />
      </main>
    );
  }
  if (!currentProjectId) return <Welcome isFirst={projects.length === 0} onNewProject={onNewProject} />;
  if (!currentGraphId) return null;
  return (
    <NodeCanvas key={currentGraphId} graphId={currentGraphId} projectId={currentProjectId} {...canvas} />
  );
}

function Welcome({ isFirst, onNewProject }: { isFirst: boolean; onNewProject: () => void }) {
  return (
    <main className="flex h-full items-center justify-center">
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
          <Button look="primary" size="large" onClick={onNewProject}>
            {isFirst ? 'Create First Project' : 'Create New Project'}
          </Button>
        }
      />
    </main>
  );
}
