import { useForm } from '../lib/forms/use-form.js';
import { Button } from '../lib/ui/button.js';
import { TextArea } from '../lib/ui/field.js';
import { FormDialog } from '../lib/ui/form-dialog.js';
import { addToDraft } from '../lumora/chat/conversation/draft.js';
import { openLumoraChat } from '../lumora/chat/panel-open.js';

type NewTaskDialogProps = { onWriteMyself: () => void; onClose: () => void };

/** Most people can say what should happen, and few can write the program for it. */
export function NewTaskDialog({ onWriteMyself, onClose }: NewTaskDialogProps) {
  const form = useForm({ name: 'wanted-task', stored: { wish: '' } });
  const wish = form.values.wish.trim();

  async function askLumora(): Promise<void> {
    addToDraft(`Write a scheduled task for me: ${wish}`);
    openLumoraChat();
  }

  return (
    <FormDialog
      form={form}
      title="New Scheduled Task"
      saveLabel="Ask Lumora"
      canSave={wish !== ''}
      failure="Lumora was not asked"
      onSave={askLumora}
      onClose={onClose}
      aside={
        <Button look="quiet" className="mr-auto" onClick={onWriteMyself}>
          Write it myself
        </Button>
      }
    >
      <TextArea
        label="Describe what should happen"
        hint="Lumora writes the code and the schedule. Nothing runs before you have armed it."
        placeholder="Every Friday at six, write down what I have finished this week."
        rows={4}
        autoFocus
        value={form.values.wish}
        onChange={({ target }) => form.change({ wish: target.value })}
      />
    </FormDialog>
  );
}
