/*
 * Puts together the bar over a project: the strip with picker and view toggle, and in it the model
 * badge, the switches and the project buttons. Opening the project manager and starting a new
 * project are raised as window events, while switching and deleting go through the parent's
 * callbacks. An import note, picked up on mount or handed over by the file buttons, is held here
 * and shown as a banner under the strip until dismissed.
 */
import { FolderKanban, Plus, Trash2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { raise } from '#lib/window/window-events.js';
import { type ImportPlaceholderInfo, takeImportNote } from '../../transcripts/import-note.js';
import { GraphFileButtons } from '../graph-files/graph-file-buttons.js';
import { ImportBanner } from '../graph-files/import-banner.js';
import { ModelBadge } from './model-badge.js';
import { ProjectStrip } from './project-strip.js';
import { TopBarIconButton } from './top-bar-icon-button.js';
import { TopBarSwitches, type TopBarSwitchesProps } from './top-bar-switches.js';
import { useProjectList } from './use-project-list.js';

type TopBarProps = TopBarSwitchesProps & {
  currentProjectId: string | null;
  onSwitchProject: (projectId: string) => void;
  onDeleteProject: (projectId: string) => void;
  flowsSubView: string;
  onFlowsSubViewChange: (view: string) => void;
};

/** Which project is open, how the canvas behaves, and what can be done with the project as a whole. */
export function TopBar({
  currentProjectId,
  onSwitchProject,
  onDeleteProject,
  flowsSubView,
  onFlowsSubViewChange,
  ...switches
}: TopBarProps) {
  const { projects, isLoading } = useProjectList();
  // Undefined while the list is loading or when no project is open, which is why the delete
  // question can fall back on the id.
  const project = projects.find(({ id }) => id === currentProjectId);
  const [importNote, setImportNote] = useState<ImportPlaceholderInfo | null>(null);
  // Runs on mount. The check keeps an empty result from clearing a note that is already shown, for
  // instance when React's StrictMode runs effects twice in development.
  useEffect(() => {
    const note = takeImportNote();
    if (note) setImportNote(note);
  }, []);

  // Deletes nothing itself: `onDeleteProject` runs only from `onConfirm`. The id is fixed when the
  // question is asked, so switching projects while it is open does not change which one is
  // deleted.
  function confirmDeleteProject(projectId: string): void {
    raise('kestrelbay:confirm', {
      message: `Are you sure you want to delete project: '${project?.name ?? projectId}'? This will delete its graph and workspace data.`,
      onConfirm() {
        console.log('[DeleteFlow] Project delete confirmed');
        onDeleteProject(projectId);
      },
    });
  }

  return (
    <>
      <ProjectStrip
        id="kestrelbay-topbar"
        {...{ projects, isLoading, currentProjectId, onSwitchProject }}
        view={flowsSubView}
        onViewChange={onFlowsSubViewChange}
      >
        <ModelBadge />
        <div className="flex-1" />
        <TopBarSwitches {...switches} />
        <div className="flex shrink-0">
          <TopBarIconButton
            icon={FolderKanban}
            label="Manage Projects"
            title="Open Projects"
            color="indigo"
            onClick={() => raise('kestrelbay:open-project-manager')}
          />
          <TopBarIconButton
            icon={Plus}
            label="New Project"
            title="Create a new project"
            color="emerald"
            onClick={() => raise('kestrelbay:new-project')}
          />
          <TopBarIconButton
            icon={Trash2}
            label="Delete Project"
            title="Delete current project"
            color="red"
            disabled={projects.length === 0 || !currentProjectId}
            onClick={() => currentProjectId && confirmDeleteProject(currentProjectId)}
          />
          <GraphFileButtons project={project} onSwitchProject={onSwitchProject} onOmissions={setImportNote} />
        </div>
      </ProjectStrip>
      {importNote && <ImportBanner {...importNote} onDismiss={() => setImportNote(null)} />}
    </>
  );
}
