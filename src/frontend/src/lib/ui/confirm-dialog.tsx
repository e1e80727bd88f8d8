import { useEffect, useState } from 'react';
import { REASON_ALONE } from '../server/explain-failure.js';
import { useAttempts } from '../server/use-attempts.js';
import { confirm, type OpenQuestion, useOpenQuestion } from '../window/confirm.js';
import { useNavigation } from '../window/navigation.js';
import { useWindowEvent, type WindowEvents } from '../window/window-events.js';
import { Button } from './button.js';
import { Checkbox } from './checkbox.js';
import { Dialog } from './dialog.js';

const UNASKED_PAUSE_MS = 500;

/** Shows what `confirm()` asks, one question at a time. It stands once, around all screens. */
export function ConfirmDialog() {
  useWindowEvent('kestrelbay:confirm', (detail) => void askRaisedQuestion(detail ?? {}));
  const question = useOpenQuestion((state) => state.question);
  return question && <QuestionDialog key={question.id} question={question} />;
}

export function QuestionDialog({ question }: { question: OpenQuestion }) {
  const { title, message, confirmLabel = 'Continue', cancelLabel = 'Cancel', isDestructive, work } = question;
  const { comesUnasked = false, addition } = question;
  const [hasAddition, setHasAddition] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setFailure);
  const isWorking = isRunning();
  // Whether a press can be meant for this question: at first it may still be meant for what lay there before.
  const [isReady, setIsReady] = useState(!comesUnasked);
  useEffect(() => {
    const timer = setTimeout(() => setIsReady(true), UNASKED_PAUSE_MS);
    return () => clearTimeout(timer);
  }, []);

  const decline = () => isReady && !isWorking && question.answer(false);
  useEffect(() => {
    // The question of one screen makes no sense over another one, which an agent may open meanwhile.
    return useNavigation.subscribe(({ currentView }, before) => {
      if (currentView !== before.currentView && !comesUnasked) decline();
    });
  });
  const agree = async () => {
    if (!work || (await attempt(REASON_ALONE, () => work(hasAddition)))) question.answer(true);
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
          {addition && (
            <Checkbox
              className="mr-auto min-w-0 break-words"
              label={addition}
              isChecked={hasAddition}
              disabled={isWorking || !isReady}
              onChange={setHasAddition}
            />
          )}
          <Button
            autoFocus={isDestructive && !comesUnasked}
            disabled={isWorking || !isReady}
            onClick={decline}
          >
            {cancelLabel}
          </Button>
          <Button
            autoFocus={!isDestructive && !comesUnasked}
            look={isDestructive ? 'danger' : 'primary'}
            disabled={!isReady}
            isBusy={isWorking}
            onClick={agree}
          >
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
  const text = String(message ?? '');
  // What is asked is the title, and the rest explains it.
  const [question = 'Are you sure?'] = /^[^\n]{1,200}?\?(?=\s|$)/.exec(text) ?? [];
  const isConfirmed = await confirm({
    title: question,
    message: text.startsWith(question) ? text.slice(question.length).trim() : text,
    confirmLabel: typeof confirmLabel === 'string' ? confirmLabel : 'Delete',
    isDestructive: true,
    mustAnswer: true,
  });
  if (isConfirmed) onConfirm?.();
}
