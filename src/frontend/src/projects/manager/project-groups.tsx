/*
 * Shows the groups a project list can be narrowed to: the fixed ones first, then a row for each
 * category. It keeps no state, so the open group comes in as a prop and a choice goes out through
 * onChoose. Creating and editing are handed to the parent through onEdit, while deleting is
 * started here and may move the choice.
 */
import {
  Archive,
  CalendarPlus,
  Clock,
  FolderPlus,
  LayoutGrid,
  type LucideIcon,
  Pencil,
  Star,
  Tag,
  Trash2,
} from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { ItemList } from '#lib/ui/list/item-list.js';
import type { ProjectCategory, ProjectEntry } from '#shared/projects/projects.js';
import { type Group, groupKey, listGroup } from './groups.js';
import { deleteCategory } from './project-changes.js';

type ProjectGroupsProps = {
  /** Null while nobody knows them. */
  projects: ProjectEntry[] | null;
  categories: ProjectCategory[];
  group: Group;
  onChoose: (group: Group) => void;
  /**
   * 'new' stands for a category that does not exist yet.
   */
  onEdit: (category: ProjectCategory | 'new') => void;
};

/**
 * Without a category an entry gets no row actions, so the fixed groups can be neither edited nor
 * deleted.
 */
type Entry = { group: Group; label: string; icon: LucideIcon; category?: ProjectCategory };

const FIXED: Entry[] = [
  { group: { type: 'all' }, label: 'All', icon: LayoutGrid },
  { group: { type: 'recent' }, label: 'Recently Opened', icon: Clock },
  { group: { type: 'recently-created' }, label: 'Recently Created', icon: CalendarPlus },
  { group: { type: 'favorites' }, label: 'Favorites', icon: Star },
  { group: { type: 'archived' }, label: 'Archived', icon: Archive },
];

export function ProjectGroups({ projects, categories, group, onChoose, onEdit }: ProjectGroupsProps) {
  const entries: Entry[] = [
    ...FIXED,
    ...categories.map((category) => ({
      group: { type: 'category', categoryId: category.id } as const,
      label: category.name,
      icon: Tag,
      category,
    })),
  ];

  // A deletion that did not go through leaves the choice alone. The comparison works because the
  // key of a category group is the bare category id.
  const removeCategory = async (category: ProjectCategory) => {
    const isDeleted = await deleteCategory(category);
    if (isDeleted && groupKey(group) === category.id) onChoose({ type: 'all' });
  };

  // While projects is null the count is null too, so that an unknown number does not appear as 0.
  return (
    <>
      <ItemList
        label="Groups"
        items={entries}
        itemKey={(entry) => groupKey(entry.group)}
        openKey={groupKey(group)}
        onOpen={(entry) => onChoose(entry.group)}
        empty={null}
        row={({ group, label, icon: Icon, category }) => ({
          title: label,
          icon: <Icon style={{ color: category?.color ?? undefined }} />,
          meta: projects && listGroup(projects, group).length.toLocaleString(),
          actions: category && [
            {
              label: 'Edit',
              name: `Edit ${label}`,
              icon: <Pencil />,
              shortcut: 'F2',
              onSelect: () => onEdit(category),
            },
            {
              label: 'Delete',
              name: `Delete ${label}`,
              icon: <Trash2 />,
              shortcut: 'Delete',
              isDanger: true,
              onSelect: () => void removeCategory(category),
            },
          ],
        })}
      />
      <div className="border-line border-t p-2">
        <Button look="quiet" size="small" onClick={() => onEdit('new')}>
          <FolderPlus /> New category
        </Button>
      </div>
    </>
  );
}
