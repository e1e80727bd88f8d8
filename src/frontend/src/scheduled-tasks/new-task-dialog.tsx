import { Button } from '#lib/ui/button.js';
import { FormDialog } from '#lib/ui/form-dialog.js';
import { TaskWishField, useTaskWish } from './task-wish.js';

type NewTaskDialogProps = { onWriteMyself: () => void; onClose: () => void };

/** Most people can say what should happen, and few can write the program for it. */
export function NewTaskDialog({ onWriteMyself, onClose }: NewTaskDialogProps) {
  const { form, wish, ask } = useTaskWish();
  return (
    <FormDialog
      form={form}
      title="New Scheduled Task"
      description="Lumora writes it for you. It waits in the list until you switch it on."
      saveLabel="Ask Lumora"
      canSave={wish !== ''}
      failure="Lumora was not asked"
      onSave={ask}
      onClose={onClose}
      aside={
        <Button look="quiet" className="mr-auto" onClick={onWriteMyself}>
          Write it myself
        </Button>
      }
    >
      <TaskWishField form={form} />
    </FormDialog>
  );
}
