import { useState } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { sendJson } from '#lib/server/api.js';
import { Captioned } from '#lib/ui/captioned.js';
import { EntryList } from '#lib/ui/entry-list.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { FormDialog } from '#lib/ui/form-dialog.js';
import type {
  CategoryChange,
  GivenContextBlock,
  NewCategory,
  ProjectCategory,
} from '#shared/projects/projects.js';
import { CategorySummary } from './category-summary.js';
import { ColorChoice } from './color-choice.js';
import { followSummingUp } from './follow-summing-up.js';
import { reloadProjects, useCategories } from './use-categories.js';

type CategoryFields = { name: string; color: string | null; notes: GivenContextBlock[] };

type CategoryDialogProps = { category: ProjectCategory | null; onClose: () => void };

/** Names a category, new without one, and holds what all models are told in its projects. */
export function CategoryDialog({ category, onClose }: CategoryDialogProps) {
  // Should the notes of a new one fail to be saved, another try would find the name taken.
  const [created, setCreated] = useState(category);
  const newest = useCategories().data?.find(({ id }) => id === category?.id) ?? category;
  const form = useForm<CategoryFields>({
    name: `category/${category?.id ?? ''}`,
    stored: { name: newest?.name ?? '', color: newest?.color ?? null, notes: newest?.contextBlocks ?? [] },
  });
  const { name, color, notes } = form.values;

  const save = async (changes: Partial<CategoryFields>) => {
    const known = created ?? (await createCategory({ name: name.trim(), color }));
    setCreated(known);
    await changeCategory(known, changes);
  };

  return (
    <FormDialog
      form={form}
      title={category ? 'Edit category' : 'New category'}
      saveLabel={category ? 'Save' : 'Create'}
      canSave={name.trim() !== ''}
      failure={{ otherwise: 'The category was not saved' }}
      onSave={save}
      onClose={onClose}
    >
      <TextField
        label="Name"
        autoFocus
        value={name}
        onChange={({ target }) => form.change({ name: target.value })}
      />
      <ColorChoice value={color} onChange={(chosen) => form.change({ color: chosen })} />
      <Captioned title="Shared notes">
        <p className="mb-3 text-ink-faint text-sm">
          Models are told a summary of these in every project of the category: conventions, names, links.
        </p>
        <EntryList
          noun="note"
          addLabel="Add note"
          entries={notes}
          onChange={(changed) => form.change({ notes: changed })}
          blank={{ title: '', content: '' }}
          nameOf={({ title, content }) => title.trim() || content}
        >
          {(note, change, number) => (
            <div className="flex min-w-0 flex-1 flex-col gap-2">
              <TextField
                label={`Title of note ${number}`}
                isLabelHidden
                placeholder="Title"
                value={note.title}
                onChange={({ target }) => change({ ...note, title: target.value })}
              />
              <TextArea
                label={`Text of note ${number}`}
                isLabelHidden
                placeholder="What models should know"
                rows={4}
                value={note.content}
                onChange={({ target }) => change({ ...note, content: target.value })}
              />
            </div>
          )}
        </EntryList>
        {category && <CategorySummary category={category} />}
      </Captioned>
    </FormDialog>
  );
}

function createCategory(category: NewCategory): Promise<ProjectCategory> {
  return sendJson('POST', '/api/projects/categories', category);
}

async function changeCategory(
  { id }: ProjectCategory,
  { notes, ...others }: Partial<CategoryFields>,
): Promise<void> {
  const change: CategoryChange = {
    ...others,
    // Notes that are sent anew are summed up anew, which costs a call to a model.
    ...(notes && { contextBlocks: notes.filter(({ title, content }) => title.trim() || content.trim()) }),
  };
  if (Object.keys(change).length > 0) {
    await sendJson('PATCH', `/api/projects/categories/${encodeURIComponent(id)}`, change);
  }
  await reloadProjects();
  if (change.contextBlocks) void followSummingUp(id);
}
