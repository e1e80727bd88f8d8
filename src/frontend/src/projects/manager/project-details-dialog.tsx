import { type FormEvent, useState } from 'react';
import type { ProjectEntry } from '../../../../shared/projects.js';
import { Button } from '../../lib/ui/button.js';
import { Dialog } from '../../lib/ui/dialog.js';
import { TextArea, TextField } from '../../lib/ui/field.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { updateProject } from './project-changes.js';

export function ProjectDetailsDialog({ project, onClose }: { project: ProjectEntry; onClose: () => void }) {
  const [name, setName] = useState(project.name);
  const [description, setDescription] = useState(project.description ?? '');
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!name.trim()) return;
    const work = () => updateProject(project, { name: name.trim(), description });
    if (await attempt({ otherwise: 'The project was not changed' }, work)) onClose();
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
          <Button
            look="primary"
            type="submit"
            form="project-details"
            isBusy={isRunning()}
            disabled={!name.trim()}
          >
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
