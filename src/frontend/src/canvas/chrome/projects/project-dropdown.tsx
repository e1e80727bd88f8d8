import { ChevronDown } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { Menu } from '#lib/ui/menu.js';
import type { MenuEntry } from '#lib/ui/menu-entries.js';
import { raise } from '#lib/window/window-events.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { filterProjects } from './project-filter.js';

type ProjectDropdownProps = {
  /** What the menu offers; where that is nothing, it offers all. */
  projects: ProjectEntry[];
  /** Where the name of the open project is found, which the menu need not offer. */
  allProjects: ProjectEntry[];
  /** Why the menu need not offer all, such as "Favorites". */
  filterLabel: string;
  currentProjectId: string | null;
  onSelect: (projectId: string) => void;
  disabled?: boolean;
  isLoading: boolean;
};

const UNTITLED = 'Untitled project';

export function ProjectDropdown({
  projects,
  allProjects,
  filterLabel,
  currentProjectId,
  onSelect,
  disabled,
  isLoading,
}: ProjectDropdownProps) {
  const current = allProjects.find(({ id }) => id === currentProjectId);
  const name = currentProjectId ? current?.name || UNTITLED : 'No projects';
  const toEntry = ({ id, name }: ProjectEntry): MenuEntry => ({
    label: name || UNTITLED,
    isCurrent: id === currentProjectId,
    onSelect: () => onSelect(id),
  });
  const noProjects: MenuEntry = { label: 'No projects', disabled: true, onSelect: () => {} };
  const otherProjects: MenuEntry[] =
    allProjects.length > 0
      ? [
          'separator',
          { heading: `Outside “${filterLabel}”` },
          ...filterProjects(allProjects, { type: 'all' }).map(toEntry),
        ]
      : [];
  const isCut = projects.length < allProjects.length;
  const wayToAll: MenuEntry[] = isCut
    ? ['separator', { label: 'All projects…', onSelect: () => raise('kestrelbay:open-project-manager') }]
    : [];
  return (
    <Menu
      trigger={
        <Button size="small" disabled={disabled || isLoading} className="min-w-0 justify-between! text-sm!">
          <span className="truncate">{isLoading ? 'Loading…' : name}</span>
          <ChevronDown className="text-ink-faint" />
        </Button>
      }
      entries={projects.length > 0 ? [...projects.map(toEntry), ...wayToAll] : [noProjects, ...otherProjects]}
    />
  );
}
