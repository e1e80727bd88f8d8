/*
 * Shows one interest as a row with a menu, and swaps the whole row for an editor while it is being
 * edited. The row builds its actions from whether the interest is archived and sends them to the
 * shared interests object. The editor knows nothing of the interest itself: it gets a form name,
 * the stored texts and a callback into which the row has bound the id.
 */
import { Archive, ArchiveRestore, Pencil, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { InterestItem } from '../../../shared/interests.js';
import { confirm } from '../lib/confirm.js';
import { formatMoment } from '../lib/format-times.js';
import { useEditor } from '../lib/forms/begun-forms.js';
import { useForm } from '../lib/forms/use-form.js';
import { Badge } from '../lib/ui/badge.js';
import { Button } from '../lib/ui/button.js';
import { TextArea, TextField } from '../lib/ui/field.js';
import { Row } from '../lib/ui/list/row.js';
import type { RowAction } from '../lib/ui/list/row-actions.js';
import { attempt } from '../lib/use-attempts.js';
import { OriginBadge } from './interest-origin.js';
import type { Interests, InterestTexts } from './use-interests.js';

type InterestRowProps = {
  interest: InterestItem;
  interests: Pick<Interests, 'save' | 'setArchived' | 'remove' | 'isRunning'>;
};

export function InterestRow({ interest, interests }: InterestRowProps) {
  const { id, title, description, source, minedFrom, createdAt, archived } = interest;
  const [isEdited, setIsEdited] = useState(false);
  // The name carries the id, so that each interest has a draft of its own. useEditor here and
  // useForm in the editor below must both get this same name.
  const name = `interest/${id}`;
  const editor = useEditor({ name, isAsked: isEdited, onClose: () => setIsEdited(false) });
  // The hooks stand above this return, so they run alike in both forms of the row.
  if (editor.isOpen) {
    return (
      <Row
        title={
          <InterestEditor
            name={name}
            stored={{ title, description }}
            isBusy={interests.isRunning(id)}
            onSave={(changes) => interests.save(id, changes)}
            onClose={editor.close}
          />
        }
      />
    );
  }

  // Nothing is removed here yet: confirm gets the removal as a function to run.
  const remove = () =>
    void confirm({
      title: `Permanently delete "${title}"?`,
      message: 'Archive is usually safer.',
      confirmLabel: 'Delete',
      isDestructive: true,
      work: () => interests.remove(interest),
    });
  // Edit is there in both states. An active interest can only be archived besides, and permanent
  // deletion appears once it is archived, so deleting takes two separate steps.
  const actions: RowAction[] = [{ label: 'Edit', icon: <Pencil />, onSelect: () => setIsEdited(true) }];
  if (archived) {
    actions.push(
      {
        label: 'Unarchive',
        icon: <ArchiveRestore />,
        onSelect: () => void interests.setArchived(interest, false),
      },
      { label: 'Delete permanently', icon: <Trash2 />, isDanger: true, onSelect: remove },
    );
  } else {
    actions.push({
      label: 'Archive (soft delete; keep in file)',
      icon: <Archive />,
      // The whole interest is passed on and not just its id, as with unarchiving and removal.
      onSelect: () => void interests.setArchived(interest, true),
    });
  }

  return (
    <Row
      title={
        <span className="inline-flex flex-wrap items-center gap-2">
          <span className="font-medium" title={`Added ${formatMoment(createdAt)}`}>
            {title}
          </span>
          {source !== 'manual' && <OriginBadge source={source} minedFrom={minedFrom} />}
          {archived && <Badge>archived</Badge>}
        </span>
      }
      detail={description && <p className="whitespace-pre-line">{description}</p>}
      actions={actions}
      isDimmed={archived}
    />
  );
}

type InterestEditorProps = {
  name: string;
  stored: InterestTexts;
  isBusy: boolean;
  /** Gives whether it is stored. */
  onSave: (changes: Partial<InterestTexts>) => Promise<boolean>;
  onClose: () => void;
};

/**
 * There is no form element here, so Enter in the title does not save. Saving starts from the
 * button alone, which is disabled while the title is blank.
 */
function InterestEditor({ name, stored, isBusy, onSave, onClose }: InterestEditorProps) {
  const form = useForm({ name, stored });
  const { title, description } = form.values;
  // Only a changed description sets isAsked. With "Tides" stored and "Tide" typed, but the
  // description untouched, it is false.
  const cancel = () => form.leave(onClose, { isAsked: description !== stored.description });
  const save = async () => {
    // onSave gets from the form what has changed, and its answer decides: when the save fails the
    // editor stays open with the typed text.
    if (await attempt('Failed to save', () => form.save(onSave))) onClose();
  };
  return (
    <div className="flex flex-col gap-2">
      <TextField
        autoFocus
        label="Title"
        isLabelHidden
        value={title}
        readOnly={isBusy}
        onChange={({ target }) => form.change({ title: target.value })}
        onKeyDown={({ key, nativeEvent }) => key === 'Escape' && !nativeEvent.isComposing && cancel()}
      />
      <TextArea
        label="Description"
        isLabelHidden
        rows={3}
        placeholder="Description (optional)"
        value={description}
        readOnly={isBusy}
        onChange={({ target }) => form.change({ description: target.value })}
      />
      <div className="flex justify-end gap-2">
        <Button size="small" look="quiet" onClick={cancel}>
          Cancel
        </Button>
        <Button size="small" disabled={!title.trim()} isBusy={isBusy} onClick={save}>
          Save
        </Button>
      </div>
    </div>
  );
}
