/*
 * Puts the groups beside the projects of the open group and decides which group that is. The
 * choice lives in two places: the filter shared with the canvas, and a local flag for the archive.
 * Both are folded into one group, which the list and the detail receive alike. The button for a
 * new project hands on the open category.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { ListDetail } from '#lib/ui/list/list-detail.js';
import { Screen } from '#lib/ui/screen.js';
import { raise } from '#lib/window/window-events.js';
import type { ProjectCategory } from '#shared/projects/projects.js';
import { useProjectFilter } from '../../canvas/chrome/projects/use-project-filter.js';
import { useAllProjects } from '../project-list.js';
import { CategoryDialog } from './category-dialog.js';
import { type Group, groupKey } from './groups.js';
import { ProjectGroups } from './project-groups.js';
import { ProjectPane } from './project-pane.js';
import { useCategories } from './use-categories.js';

/** All projects: to find one, to keep them in order, and to part with them. */
export function ProjectManagerView() {
  const projects = useAllProjects();
  const categories = useCategories();
  // The picker of the canvas follows the same choice, and knows no archived projects.
  const { filter, chooseFilter } = useProjectFilter();
  const [isArchive, setIsArchive] = useState(false);
  // Where there is no room for both, the groups take the place of the projects.
  const [isChoosing, setIsChoosing] = useState(false);
  // Null keeps the dialog closed, 'new' opens it empty, and a category opens it for editing.
  const [edited, setEdited] = useState<ProjectCategory | 'new' | null>(null);
  // The flag wins over the filter, which keeps its value underneath. With favorites chosen and
  // then the archive, the canvas still shows favorites.
  const group: Group = isArchive ? { type: 'archived' } : filter;
  // Undefined for a fixed group and while the categories load; a new project then gets no
  // category.
  const openCategory = categories.data?.find(({ id }) => id === groupKey(group));

  // Any choice leads back to the projects where the groups had taken their place.
  const choose = (chosen: Group) => {
    setIsChoosing(false);
    setIsArchive(chosen.type === 'archived');
    if (chosen.type !== 'archived') chooseFilter(chosen);
  };

  return (
    <Screen
      title="Projects"
      description="Each project is a canvas of its own, with its conversations and files."
      isFilled
      actions={
        <Button
          look="primary"
          onClick={() => raise('kestrelbay:new-project', { categoryId: openCategory?.id })}
        >
          <Plus /> New Project
        </Button>
      }
    >
      <ListDetail
        name="projects"
        label="Groups"
        startWidth={240}
        openKey={isChoosing ? null : groupKey(group)}
        onClose={() => setIsChoosing(true)}
        list={
          <ProjectGroups
            projects={projects.data}
            categories={categories.data ?? []}
            group={group}
            onChoose={choose}
            onEdit={setEdited}
          />
        }
        detail={<ProjectPane projects={projects} categories={categories.data ?? []} group={group} />}
      />
      {edited && (
        <CategoryDialog category={edited === 'new' ? null : edited} onClose={() => setEdited(null)} />
      )}
    </Screen>
  );
}
