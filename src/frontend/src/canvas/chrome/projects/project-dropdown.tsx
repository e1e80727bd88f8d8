import { ChevronDown } from 'lucide-react';
import type { ProjectEntry } from '../../../../../shared/projects.js';
import { Button } from '../../../lib/ui/button.js';
import { Menu } from '../../../lib/ui/menu.js';

type ProjectDropdownProps = {
  /** What the menu offers. */
  projects: ProjectEntry[];
  /** Where the name of the open project is found, which the menu need not offer. */
  allProjects: ProjectEntry[];
  currentProjectId: string | null;
  onSelect: (projectId: string) => void;
  disabled?: boolean;
  isLoading: boolean;
};

const UNTITLED = 'Untitled project';

export function ProjectDropdown({
  projects,
  allProjects,
  currentProjectId,
  onSelect,
  disabled,
  isLoading,
}: ProjectDropdownProps) {
  const current = allProjects.find(({ id }) => id === currentProjectId);
  const name = currentProjectId ? current?.name || UNTITLED : 'No projects';
  return (
    <Menu
      trigger={
        <Button size="small" disabled={disabled || isLoading} className="min-w-0 justify-between! text-sm!">
          <span className="truncate">{isLoading ? 'Loading…' : name}</span>
          <ChevronDown className="text-ink-faint" />
        </Button>
      }
      entries={
        projects.length > 0
          ? projects.map(({ id, name }) => ({
              label: name || UNTITLED,
              isCurrent: id === currentProjectId,
              onSelect: () => onSelect(id),
            }))
          : [{ label: 'No projects', disabled: true, onSelect: () => {} }]
      }
    />
  );
}
