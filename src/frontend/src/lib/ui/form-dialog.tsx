import {
  type ComponentProps,
  type FormEvent,
  type ReactNode,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';
import { submitByKey } from '../forms/submit-by-key.js';
import type { Form, Leaving } from '../forms/use-form.js';
import type { Failure } from '../server/explain-failure.js';
import { useAttempts } from '../server/use-attempts.js';
import { Button } from './button.js';
import { Dialog } from './dialog.js';
import { Notice } from './notice.js';

type FormDialogProps<Values extends object> = Pick<
  ComponentProps<typeof Dialog>,
  'title' | 'badge' | 'description' | 'width' | 'closesOnPressOutside'
> & {
  form: Form<Values>;
  saveLabel: string;
  savingLabel?: string;
  /** Whether all that is needed was entered. */
  canSave?: boolean;
  failure: Failure;
  /** Gets what has changed, and all values. Where it rejects, the dialog stays with what was entered, and says why. */
  onSave: Parameters<Form<Values>['save']>[0];
  onClose: () => void;
  leaving?: Leaving;
  /** Stands at the other end of the line of buttons. */
  aside?: ReactNode;
  children: ReactNode;
};

/**
 * A dialog in which the user enters something and saves it. However it closes without that, they are asked before
 * anything that was entered is lost.
 */
export function FormDialog<Values extends object>({
  form,
  saveLabel,
  savingLabel = saveLabel,
  canSave = true,
  failure,
  onSave,
  onClose,
  leaving,
  aside,
  children,
  ...rest
}: FormDialogProps<Values>) {
  const id = useId();
  const [problem, setProblem] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setProblem);
  const isSaving = isRunning();
  const leave = () => form.leave(onClose, leaving);
  const lastFocus = useRef<Element>(null);
  useEffect(() => {
    // The fields are disabled while the form is saved, and so lose the focus. After a failure the user needs it there
    // to mend the entry.
    if (!isSaving && lastFocus.current instanceof HTMLElement) lastFocus.current.focus();
  }, [isSaving]);

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    // The dialog may stand in a form or on the canvas, to which this means nothing.
    event.stopPropagation();
    lastFocus.current = document.activeElement;
    if (canSave && (await attempt(failure, () => form.save(onSave)))) onClose();
  }

  return (
    <Dialog
      isOpen
      {...rest}
      mustAnswer={isSaving}
      onClose={leave}
      failure={problem}
      footer={
        <>
          {aside}
          <Button disabled={isSaving} onClick={leave}>
            Cancel
          </Button>
          <Button look="primary" type="submit" form={id} isBusy={isSaving} disabled={!canSave}>
            {isSaving ? savingLabel : saveLabel}
          </Button>
        </>
      }
    >
      <form id={id} onSubmit={submit} onKeyDown={submitByKey}>
        <fieldset disabled={isSaving} className="flex min-w-0 flex-col gap-4 py-1">
          {children}
          {form.isResumed && (
            // The notice stands above the fields but comes after them in the page, so that the keyboard begins with a
            // field.
            <div className="order-first">
              <Notice
                tone="info"
                action={
                  <Button size="small" onClick={form.forget}>
                    Begin anew
                  </Button>
                }
              >
                What you entered before is still here. It has not been saved.
              </Notice>
            </div>
          )}
        </fieldset>
      </form>
    </Dialog>
  );
}
