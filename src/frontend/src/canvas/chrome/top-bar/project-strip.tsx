import type { ReactNode } from 'react';
import { FilteredProjectPicker } from '../projects/filtered-project-picker.js';
import { FlowsSubViewToggle } from './flows-sub-view-toggle.js';
import type { useProjectList } from './use-project-list.js';

type ProjectStripProps = ReturnType<typeof useProjectList> & {
  id?: string;
  currentProjectId: string | null;
  onSwitchProject: (projectId: string) => void;
  view: string;
  onViewChange: (view: string) => void;
  /** What can be done in this view. */
  children: ReactNode;
};

/** The strip above a project, in both of its views. It suits the width that the assistant's panel leaves to it. */
export function ProjectStrip({
  id,
  projects,
  isLoading,
  currentProjectId,
  onSwitchProject,
  view,
  onViewChange,
  children,
}: ProjectStripProps) {
  return (
    <div id={id} className="@container pointer-events-auto shrink-0 border-line border-b bg-panel">
      <h1 className="sr-only">Flows</h1>
      <div className="flex h-12 @max-[75rem]:gap-1.5 items-center gap-3 overflow-x-auto px-3">
        <span className="@max-[75rem]:hidden text-ink-faint text-xs">Project:</span>
        <FilteredProjectPicker
          projects={projects}
          currentProjectId={currentProjectId}
          onSelect={onSwitchProject}
          isLoading={isLoading}
        />
        <FlowsSubViewToggle view={view} onChange={onViewChange} />
        {children}
      </div>
    </div>
  );
}
