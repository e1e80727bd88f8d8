import { CalendarPlus, ChevronDown, Clock, LayoutGrid, type LucideIcon, Star, Tag } from 'lucide-react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Menu } from '#lib/ui/menu.js';
import type { MenuEntry } from '#lib/ui/menu-entries.js';
import type { ProjectCategory, ProjectEntry } from '#shared/projects/projects.js';
import { ProjectDropdown } from './project-dropdown.js';
import { filterProjects, type ProjectFilter } from './project-filter.js';
import { useProjectFilter } from './use-project-filter.js';

type FilteredProjectPickerProps = {
  projects: ProjectEntry[];
  currentProjectId: string | null;
  onSelect: (projectId: string) => void;
  disabled?: boolean;
  isLoading: boolean;
};

const FILTERS: { type: Exclude<ProjectFilter['type'], 'category'>; label: string; icon: LucideIcon }[] = [
  { type: 'all', label: 'All', icon: LayoutGrid },
  { type: 'recent', label: 'Recently Opened', icon: Clock },
  { type: 'recently-created', label: 'Recently Created', icon: CalendarPlus },
  { type: 'favorites', label: 'Favorites', icon: Star },
];

/** Opens another project, from a list that the user narrows down first. */
export function FilteredProjectPicker({ projects, disabled, ...rest }: FilteredProjectPickerProps) {
  const { filter, chooseFilter } = useProjectFilter();
  const { data } = useAnswer<ProjectCategory[]>('/api/projects/categories');
  const categories = Array.isArray(data) ? data : [];
  const { label, icon: Icon } = describeFilter(filter, categories);

  const plainEntries = FILTERS.map(({ type, label, icon: Icon }) => ({
    label,
    icon: <Icon />,
    isCurrent: filter.type === type,
    onSelect: () => chooseFilter({ type }),
  }));
  const categoryEntries: MenuEntry[] = categories.map(({ id, name, color }) => ({
    label: name,
    icon: <Tag style={{ color: color ?? undefined }} />,
    isCurrent: filter.type === 'category' && filter.categoryId === id,
    onSelect: () => chooseFilter({ type: 'category', categoryId: id }),
  }));

  return (
    <div className="grid grid-cols-[auto_minmax(8rem,20rem)] items-center gap-1">
      <Menu
        trigger={
          <Button look="quiet" size="small" title={`Filter: ${label}`} disabled={disabled}>
            <Icon />
            <span className="max-w-40 truncate @max-[75rem]:hidden">{label}</span>
            <ChevronDown className="text-ink-faint" />
          </Button>
        }
        entries={
          categories.length > 0
            ? [...plainEntries, 'separator', { heading: 'Categories' }, ...categoryEntries]
            : plainEntries
        }
      />
      <ProjectDropdown
        projects={filterProjects(projects, filter)}
        allProjects={projects}
        filterLabel={label}
        disabled={disabled}
        {...rest}
      />
    </div>
  );
}

function describeFilter(
  filter: ProjectFilter,
  categories: ProjectCategory[],
): { label: string; icon: LucideIcon } {
  if (filter.type !== 'category') return FILTERS.find(({ type }) => type === filter.type)!;
  const category = categories.find(({ id }) => id === filter.categoryId);
  return { label: category?.name ?? 'Category', icon: Tag };
}
