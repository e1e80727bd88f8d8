import { useForm } from '#lib/forms/use-form.js';
import { sendJson } from '#lib/server/api.js';
import { ProviderKeyNotice } from '#lib/settings/key-notice.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { FormDialog } from '#lib/ui/form-dialog.js';
import { confirm } from '#lib/window/confirm.js';
import type { BuilderCreatedAnswer } from '#shared/graph/ai-builders.js';
import type { BuilderKind } from './builder-kind.js';

type NewSessionDialogProps = {
  kind: BuilderKind;
  onClose: () => void;
  onCreated: (builderId: string, firstMessage: string) => Promise<void>;
};

export function NewSessionDialog({ kind, onClose, onCreated }: NewSessionDialogProps) {
  const form = useForm({ name: `new-${kind.path}`, stored: { name: '', wish: '' } });
  const { values, change } = form;
  const name = values.name.trim();
  const wish = values.wish.trim();

  /** Gives false where the user has thought better of it. */
  async function create(): Promise<boolean> {
    const built = await kind.findBuilt(name);
    if (built && !(await askToWriteOver(built.name))) return false;
    const { builderId } = await sendJson<BuilderCreatedAnswer>('POST', `/api/${kind.path}/create`, {
      [kind.nameField]: name,
    });
    // The builder learns the name from what it is told.
    await onCreated(builderId, wish && `${name}: ${wish}`);
    return true;
  }

  return (
    <FormDialog
      form={form}
      width="small"
      title="Create New Builder Session"
      saveLabel="Create"
      savingLabel="Creating..."
      canSave={name !== ''}
      failure="Failed to create builder"
      onSave={create}
      onClose={onClose}
      leaving={{ isAsked: wish !== '' }}
    >
      <ProviderKeyNotice provider="anthropic" />
      <TextField
        autoFocus
        label="Name"
        placeholder={kind.namePlaceholder}
        value={values.name}
        onChange={({ target }) => change({ name: target.value })}
      />
      {kind.wish && (
        <TextArea
          label={kind.wish.label}
          placeholder={kind.wish.placeholder}
          rows={3}
          value={values.wish}
          onChange={({ target }) => change({ wish: target.value })}
        />
      )}
    </FormDialog>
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
