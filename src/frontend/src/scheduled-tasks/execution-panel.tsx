import { sendJson } from '../lib/api.js';
import { confirm } from '../lib/confirm.js';
import { Button } from '../lib/ui/button.js';
import { Notice } from '../lib/ui/notice.js';
import { reloadAnswers } from '../lib/use-answer.js';
import { TASKS_PATH, type TaskChanges } from './use-scheduled-tasks.js';

const SWITCH = 'execution';

/** Whether the user's programs may run at all, whatever is armed. */
export function ExecutionPanel({ isOn, changes }: { isOn: boolean; changes: TaskChanges }) {
  const isSaving = changes.isRunning(SWITCH);

  const toggle = () =>
    isOn
      ? changes.change('Execution was not switched', () => switchExecution(false), SWITCH)
      : turnExecutionOn();

  return (
    <Notice
      tone={isOn ? 'good' : 'warning'}
      action={
        <Button size="small" disabled={isSaving} onClick={toggle}>
          {isSaving ? 'Saving…' : isOn ? 'Turn execution off' : 'I understand — turn execution on'}
        </Button>
      }
    >
      <strong className="block font-medium text-ink">
        {isOn ? 'Scheduled task execution is ON.' : 'Scheduled task execution is off.'}
      </strong>
      <details>
        <summary className="cursor-pointer">What that means</summary>
        Task code is JavaScript that runs on this computer with your user account's access — it can read and
        write your files and reach the network, unattended, on a schedule. Kestrelbay does not sandbox it, and
        ends a task that hangs after 5 minutes. Only turn this on for code you or Lumora wrote and you have
        read. Tasks can be written and armed either way; nothing runs until this is on.
      </details>
    </Notice>
  );
}

/** Asks first. */
function turnExecutionOn(): Promise<boolean> {
  return confirm({
    title: 'Turn on scheduled task execution?',
    message:
      "Armed tasks will run their JavaScript on this computer with your user account's access, unattended, on their schedules. Kestrelbay does not sandbox this code.\n\nOnly continue if you have read the code in your tasks.",
    confirmLabel: 'Turn execution on',
    work: () => switchExecution(true),
  });
}

export async function switchExecution(enabled: boolean): Promise<void> {
  await sendJson('POST', `${TASKS_PATH}-execution`, { enabled });
  await reloadAnswers(TASKS_PATH);
}
