import { type FormEvent, useState } from 'react';
import type { ProjectEntry } from '../../../../shared/projects.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { Button } from '../../lib/ui/button.js';
import { Dialog } from '../../lib/ui/dialog.js';
import { TextArea, TextField } from '../../lib/ui/field.js';
import { updateProject } from './project-changes.js';

export function ProjectDetailsDialog({ project, onClose }: { project: ProjectEntry; onClose: () => void }) {
  const [name, setName] = useState(project.name);
  const [description, setDescription] = useState(project.description ?? '');
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!name.trim()) return;
    setIsBusy(true);
    try {
      await updateProject(project, { name: name.trim(), description });
      onClose();
    } catch (error) {
      setError(errorMessage(error));
      setIsBusy(false);
    }
  };

  return (
    <Dialog
      isOpen
      title="Rename project"
      onClose={onClose}
      closesOnPressOutside={false}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button look="primary" type="submit" form="project-details" isBusy={isBusy} disabled={!name.trim()}>
            Save
          </Button>
        </>
      }
    >
      <form id="project-details" onSubmit={submit} className="flex flex-col gap-4 py-1">
        <TextField
          label="Name"
          autoFocus
          onFocus={({ target }) => target.select()}
          error={error}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <TextArea
          label="Description"
          rows={3}
          value={description}
          onChange={({ target }) => setDescription(target.value)}
        />
      </form>
    </Dialog>
  );
}
