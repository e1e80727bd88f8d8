import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { confirm } from '#lib/window/confirm.js';
import { EXECUTION_PATH, TASKS_PATH, type TaskChanges } from './use-scheduled-tasks.js';

const SWITCH = 'execution';

/** Whether the user's programs may run at all, whatever is armed. Once they may, this is one quiet line. */
export function ExecutionPanel({ isOn, changes }: { isOn: boolean; changes: TaskChanges }) {
  const isSaving = changes.isRunning(SWITCH);
  if (!isOn) {
    return (
      <Notice
        tone="warning"
        action={
          <Button size="small" disabled={isSaving} onClick={turnExecutionOn}>
            {isSaving ? 'Saving…' : 'I understand — turn execution on'}
          </Button>
        }
      >
        <strong className="block font-medium text-ink">Scheduled task execution is off.</strong>
        Tasks are small programs, and they wait until you have allowed them on this computer.
        <WhatItMeans />
      </Notice>
    );
  }
  return (
    <div className="flex items-start gap-4 text-ink-faint text-sm">
      <div className="flex min-h-7 min-w-0 flex-1 flex-wrap items-center gap-x-4 gap-y-1">
        <strong className="flex items-center gap-2 font-medium text-good">
          <span aria-hidden className="size-2 rounded-full bg-good" />
          Scheduled task execution is ON.
        </strong>
        <WhatItMeans />
      </div>
      <Button
        size="small"
        look="quiet"
        disabled={isSaving}
        onClick={() => changes.change('Execution was not switched', () => switchExecution(false), SWITCH)}
      >
        {isSaving ? 'Saving…' : 'Turn execution off'}
      </Button>
    </div>
  );
}

function WhatItMeans() {
  return (
    <details className="max-w-3xl open:basis-full">
      <summary className="cursor-pointer">What that means</summary>
      <p>
        A task can do whatever you can do on this computer. One that asks a model may use your API key, each
        time it runs.
      </p>
      Task code is JavaScript that runs on this computer with your user account's access — it can read and
      write your files and reach the network, unattended, on a schedule. Kestrelbay does not sandbox it, and
      ends a task that hangs after 5 minutes. Only turn this on for code you or Lumora wrote and you have
      read. Tasks can be written and armed either way; nothing runs until this is on.
    </details>
  );
}

/** Asks first. */
function turnExecutionOn(): Promise<boolean> {
  return confirm({
    title: 'Turn on scheduled task execution?',
    message:
      "From then on, the tasks that are switched on run by themselves.\n\nArmed tasks will run their JavaScript on this computer with your user account's access, unattended, on their schedules. Kestrelbay does not sandbox this code.\n\nOnly continue if you have read the code in your tasks.",
    confirmLabel: 'Turn execution on',
    work: async () => {
      await switchExecution(true);
      await reloadAnswers(TASKS_PATH);
    },
  });
}

function switchExecution(enabled: boolean): Promise<unknown> {
  return sendJson('POST', EXECUTION_PATH, { enabled });
}
