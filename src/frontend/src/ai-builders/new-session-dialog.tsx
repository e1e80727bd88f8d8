import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { useTextEntry } from '#lib/ui/use-text-entry.js';
import { confirm } from '#lib/window/confirm.js';
import type { BuilderCreatedAnswer } from '#shared/graph/ai-builders.js';
import type { BuilderKind } from './builder-kind.js';

type NewSessionDialogProps = {
  kind: BuilderKind;
  onClose: () => void;
  onCreated: (builderId: string, firstMessage: string) => void;
};

export function NewSessionDialog({ kind, onClose, onCreated }: NewSessionDialogProps) {
  const [wish, setWish] = useState('');
  const create = async (name: string) => {
    const built = await kind.findBuilt(name);
    if (built && !(await askToWriteOver(built.name))) return;
    const { builderId } = await sendJson<BuilderCreatedAnswer>('POST', `/api/${kind.path}/create`, {
      [kind.nameField]: name,
    }).catch(failWith('Failed to create builder'));
    // The builder learns the name from what it is told.
    onCreated(builderId, wish.trim() && `${name}: ${wish.trim()}`);
  };
  const { input, error, canCommit, isBusy, commit } = useTextEntry(useState(''), {
    onCommit: create,
    onCancel: onClose,
  });
  return (
    <Dialog
      isOpen
      width="small"
      title="Create New Builder Session"
      onClose={onClose}
      footer={
        <>
          <Button disabled={isBusy} onClick={onClose}>
            Cancel
          </Button>
          <Button look="primary" disabled={!canCommit} onClick={commit}>
            {isBusy ? 'Creating...' : 'Create'}
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <TextField autoFocus label="Name" placeholder={kind.namePlaceholder} error={error} {...input} />
        {kind.wish && (
          <TextArea
            label={kind.wish.label}
            placeholder={kind.wish.placeholder}
            rows={3}
            value={wish}
            onChange={({ target }) => setWish(target.value)}
          />
        )}
      </div>
    </Dialog>
  );
}

function askToWriteOver(name: string): Promise<boolean> {
  return confirm({
    title: `Work on “${name}”?`,
    message: 'It is there already, and this session would write over it. Under another name, both stay.',
    confirmLabel: 'Write over it',
    cancelLabel: 'Choose another name',
    isDestructive: true,
  });
}
