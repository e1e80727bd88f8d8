import { useForm } from '#lib/forms/use-form.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { FormDialog } from '#lib/ui/form-dialog.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { useAllProjects } from '../project-list.js';
import { updateProject } from './project-changes.js';

export function ProjectDetailsDialog({ project, onClose }: { project: ProjectEntry; onClose: () => void }) {
  const { name, description = '' } = useAllProjects().data?.find(({ id }) => id === project.id) ?? project;
  const form = useForm({ name: `project/${project.id}`, stored: { name, description } });
  const { values } = form;
  return (
    <FormDialog
      form={form}
      title="Rename project"
      saveLabel="Save"
      canSave={values.name.trim() !== ''}
      failure={{ otherwise: 'The project was not changed' }}
      onSave={(changes) => updateProject(project, changes)}
      onClose={onClose}
    >
      <TextField
        label="Name"
        autoFocus
        onFocus={({ target }) => target.select()}
        value={values.name}
        onChange={({ target }) => form.change({ name: target.value })}
      />
      <TextArea
        label="Description"
        rows={3}
        value={values.description}
        onChange={({ target }) => form.change({ description: target.value })}
      />
    </FormDialog>
  );
}
