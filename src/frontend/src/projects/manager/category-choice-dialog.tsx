import { sendJson } from '#lib/server/api.js';
import { AddField } from '#lib/ui/add-field.js';
import { Button } from '#lib/ui/button.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { Dialog } from '#lib/ui/dialog.js';
import type { NewCategory, ProjectCategory } from '#shared/projects/projects.js';
import { useAllProjects } from '../project-list.js';
import { setCategory } from './project-changes.js';

type CategoryChoiceDialogProps = {
  projectIds: string[];
  categories: ProjectCategory[];
  onClose: () => void;
};

/** In which categories one or several projects are. Each tick takes effect at once. */
export function CategoryChoiceDialog({ projectIds, categories, onClose }: CategoryChoiceDialogProps) {
  // Not those of the screen's list: a project that is taken out of its category leaves that.
  const projects = (useAllProjects().data ?? []).filter(({ id }) => projectIds.includes(id));
  const addTo = async (name: string) => {
    const category = await sendJson<ProjectCategory>('POST', '/api/projects/categories', {
      name,
    } satisfies NewCategory);
    await setCategory(projectIds, category.id, true);
  };
  return (
    <Dialog
      isOpen
      width="small"
      title="Categories"
      description={projects.length === 1 ? projects[0]!.name : `${projects.length} projects`}
      onClose={onClose}
      footer={
        <Button look="primary" onClick={onClose}>
          Done
        </Button>
      }
    >
      <div className="flex flex-col gap-3 py-1">
        {categories.map(({ id, name }) => {
          const members = projects.filter((project) => project.categories?.includes(id)).length;
          const isAll = members === projects.length;
          return (
            <Checkbox
              key={id}
              label={name}
              isChecked={isAll}
              isPartly={members > 0 && !isAll}
              onChange={() => void setCategory(projectIds, id, !isAll)}
            />
          );
        })}
        <AddField name="new-category" label="New category" placeholder="New category" onAdd={addTo} />
      </div>
    </Dialog>
  );
}
