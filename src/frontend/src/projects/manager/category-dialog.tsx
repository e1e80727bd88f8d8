import { Plus, Trash2 } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import type {
  CategoryChange,
  GivenContextBlock,
  NewCategory,
  ProjectCategory,
} from '../../../../shared/projects.js';
import { sendJson } from '../../lib/api.js';
import { Button, IconButton } from '../../lib/ui/button.js';
import { Captioned } from '../../lib/ui/captioned.js';
import { Dialog } from '../../lib/ui/dialog.js';
import { TextArea, TextField } from '../../lib/ui/field.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { CategorySummary } from './category-summary.js';
import { ColorChoice } from './color-choice.js';
import { reloadProjects } from './use-categories.js';

/** Names a category, new without one, and holds what all models are told in its projects. */
export function CategoryDialog({
  category,
  onClose,
}: {
  category: ProjectCategory | null;
  onClose: () => void;
}) {
  const [name, setName] = useState(category?.name ?? '');
  const [color, setColor] = useState(category?.color ?? null);
  const [notes, setNotes] = useState<GivenContextBlock[]>(category?.contextBlocks ?? []);
  const [stored, setStored] = useState(category);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const changeNote = (changed: GivenContextBlock, change: Partial<GivenContextBlock>) =>
    setNotes(notes.map((note) => (note === changed ? { ...note, ...change } : note)));

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!name.trim()) return;
    const isSaved = await attempt({ otherwise: 'The category was not saved' }, async () => {
      const wanted = { name: name.trim(), color };
      const known = stored ?? (await createCategory(wanted));
      // Should its notes fail to be saved, another try would find the name taken.
      setStored(known);
      await changeCategory(known, { ...wanted, notes });
    });
    if (isSaved) onClose();
  };

  return (
    <Dialog
      isOpen
      title={category ? 'Edit category' : 'New category'}
      onClose={onClose}
      closesOnPressOutside={false}
      failure={error}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button look="primary" type="submit" form="category" isBusy={isRunning()} disabled={!name.trim()}>
            {category ? 'Save' : 'Create'}
          </Button>
        </>
      }
    >
      <form id="category" onSubmit={submit} className="flex flex-col gap-5 py-1">
        <TextField label="Name" autoFocus value={name} onChange={({ target }) => setName(target.value)} />
        <ColorChoice value={color} onChange={setColor} />
        <Captioned
          title="Shared notes"
          actions={
            <Button size="small" onClick={() => setNotes([...notes, { title: '', content: '' }])}>
              <Plus /> Add note
            </Button>
          }
        >
          <p className="mb-3 text-ink-faint text-sm">
            Models are told a summary of these in every project of the category: conventions, names, links.
          </p>
          <div className="flex flex-col gap-4">
            {notes.map((note, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: new notes have no id yet
              <div key={index} className="flex flex-col gap-2">
                <div className="flex items-center gap-2">
                  <TextField
                    label={`Title of note ${index + 1}`}
                    isLabelHidden
                    placeholder="Title"
                    className="flex-1"
                    value={note.title}
                    onChange={({ target }) => changeNote(note, { title: target.value })}
                  />
                  <IconButton
                    label={`Remove note ${index + 1}`}
                    onClick={() => setNotes(notes.filter((other) => other !== note))}
                  >
                    <Trash2 />
                  </IconButton>
                </div>
                <TextArea
                  label={`Text of note ${index + 1}`}
                  isLabelHidden
                  placeholder="What models should know"
                  rows={4}
                  value={note.content}
                  onChange={({ target }) => changeNote(note, { content: target.value })}
                />
              </div>
            ))}
          </div>
          {category && <CategorySummary category={category} />}
        </Captioned>
      </form>
    </Dialog>
  );
}

function createCategory(category: NewCategory): Promise<ProjectCategory> {
  return sendJson('POST', '/api/projects/categories', category);
}

async function changeCategory(
  category: ProjectCategory,
  { name, color, notes }: { name: string; color: string | null; notes: GivenContextBlock[] },
): Promise<void> {
  const contextBlocks = notes.filter(({ title, content }) => title.trim() || content.trim());
  // Notes that are sent anew are summed up anew, which costs a call to a model.
  const areChanged = JSON.stringify(contextBlocks) !== JSON.stringify(category.contextBlocks ?? []);
  if (areChanged || name !== category.name || color !== category.color) {
    const change: CategoryChange = { name, color, ...(areChanged && { contextBlocks }) };
    await sendJson('PATCH', `/api/projects/categories/${encodeURIComponent(category.id)}`, change);
  }
  await reloadProjects();
}
