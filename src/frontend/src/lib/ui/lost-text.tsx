/*
 * Watches for a form that was lost with unsaved changes and puts its texts into a dialog that
 * offers to copy or discard them. The name of the lost form leads to its contents, and also serves
 * as the dialog's key, so another lost form gets a dialog of its own.
 */
import { shortenText } from '#shared/texts/cut-text.js';
import { forgetForm, useBegunForm, useLostForm } from '../forms/begun-forms.js';
import { listTexts } from '../forms/lost-forms.js';
import { copyText } from '../window/copy-text.js';
import { QuestionDialog } from './confirm-dialog.js';

const QUOTED_LENGTH = 80;

/** Gives back what the user was writing where a form has vanished. It stands once, around all screens. */
export function LostText() {
  const name = useLostForm() ?? '';
  const form = useBegunForm(name);
  // This return has to stay below both hooks, which React needs to run in the same order at each
  // render.
  if (!form) return null;
  const text = listTexts(form.changes).join('\n\n');
  const [before] = listTexts(form.since);
  const subject = before ? `“${shortenText(before, QUOTED_LENGTH)}”` : 'What it belongs to';
  const copy = async () => {
    // `copyText` tells of failure by its result, which becomes a rejection here.
    if (!(await copyText(text)))
      throw new Error('It could not be copied. Select the text to copy it yourself.');
  };
  return (
    <QuestionDialog
      key={name}
      question={{
        id: name,
        title: 'Your text was not saved',
        message: `${subject} was deleted or changed while you were writing this:\n\n${text}`,
        confirmLabel: 'Copy and close',
        cancelLabel: 'Discard',
        mustAnswer: true,
        comesUnasked: true,
        work: copy,
        answer: () => forgetForm(name),
      }}
    />
  );
}
