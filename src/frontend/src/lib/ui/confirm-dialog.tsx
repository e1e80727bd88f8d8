import { LoaderCircle } from 'lucide-react';
import { useState } from 'react';
import { confirm, type OpenQuestion, useOpenQuestion } from '../confirm.js';
import { REASON_ALONE } from '../explain-failure.js';
import { useAttempts } from '../use-attempts.js';
import { useWindowEvent, type WindowEvents } from '../window-events.js';
import { Button } from './button.js';
import { Dialog } from './dialog.js';

/** Shows what `confirm()` asks, one question at a time. It stands once, around all screens. */
export function ConfirmDialog() {
  useWindowEvent('kestrelbay:confirm', (detail) => void askRaisedQuestion(detail ?? {}));
  const question = useOpenQuestion((state) => state.question);
  return question && <QuestionDialog key={question.id} question={question} />;
}

export function QuestionDialog({ question }: { question: OpenQuestion }) {
  const { title, message, confirmLabel = 'Continue', cancelLabel = 'Cancel', isDestructive, work } = question;
  const { comesUnasked = false } = question;
  const [failure, setFailure] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setFailure);
  const isWorking = isRunning();

  const decline = () => !isWorking && question.answer(false);
  const agree = async () => {
    if (!work || (await attempt(REASON_ALONE, work))) question.answer(true);
  };

  return (
    <Dialog
      isOpen
      width="small"
      title={title}
      description={message}
      mustAnswer={question.mustAnswer || isWorking}
      comesUnasked={comesUnasked}
      onClose={decline}
      failure={failure}
      footer={
        <>
          <Button autoFocus={isDestructive && !comesUnasked} disabled={isWorking} onClick={decline}>
            {cancelLabel}
          </Button>
          <Button
            autoFocus={!isDestructive && !comesUnasked}
            look={isDestructive ? 'danger' : 'primary'}
            // Not disabled, which would take the focus away for good.
            aria-disabled={isWorking}
            className="aria-disabled:opacity-50"
            onClick={agree}
          >
            {isWorking && <LoaderCircle aria-hidden className="animate-spin" />}
            {isWorking ? 'Working…' : confirmLabel}
          </Button>
        </>
      }
    />
  );
}

/** Questions that come as an event, from places that cannot import anything here. */
async function askRaisedQuestion(detail: NonNullable<WindowEvents['kestrelbay:confirm']>) {
  const { message, confirmLabel, onConfirm } = detail;
  const isConfirmed = await confirm({
    title: 'Please confirm',
    message: String(message ?? '') || 'Are you sure?',
    confirmLabel: typeof confirmLabel === 'string' ? confirmLabel : 'Delete',
    isDestructive: true,
    mustAnswer: true,
  });
  if (isConfirmed) onConfirm?.();
}
