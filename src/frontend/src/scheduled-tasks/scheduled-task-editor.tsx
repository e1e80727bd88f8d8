import { type FormEvent, useState } from 'react';
import type { PublicScheduledTask } from '../../../shared/scheduled-tasks.js';
import { sendJson } from '../lib/api.js';
import { useSettings } from '../lib/settings.js';
import { Button } from '../lib/ui/button.js';
import { Checkbox } from '../lib/ui/checkbox.js';
import { Dialog } from '../lib/ui/dialog.js';
import { TextArea, TextField } from '../lib/ui/field.js';
import { reloadAnswers } from '../lib/use-answer.js';
import { useAttempts } from '../lib/use-attempts.js';
import defaultScript from './default-task-script.js?raw';
import { ScheduleField } from './schedule-field.js';
import { useCronCheck } from './use-cron-check.js';
import { TASKS_PATH, taskPath } from './use-scheduled-tasks.js';

type ScheduledTaskEditorProps = {
  /** Null for a new task. */
  initial: PublicScheduledTask | null;
  isExecutionOn: boolean;
  onClose: () => void;
  onSaved: () => void;
};

const NEW_TASK = { name: '', description: '', code: defaultScript, schedule: '0 6 * * *', exposeHttp: false };

/** Whether a task is armed is decided in the list, and stays as it is here. */
export function ScheduledTaskEditor({ initial, isExecutionOn, onClose, onSaved }: ScheduledTaskEditorProps) {
  const [fields, setFields] = useState(() => pickFields(initial ?? NEW_TASK));
  const check = useCronCheck(fields.schedule);
  const reach = useSettings().data?.lanBindEnabled ? 'also on your local network' : 'localhost only';
  const [failure, setFailure] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setFailure);
  const isSaving = isRunning();
  const change = (changes: Partial<typeof fields>) => setFields((known) => ({ ...known, ...changes }));
  const canSave = check.isValid && fields.name.trim() !== '';
  const notes = describeCode(isExecutionOn, initial === null);

  async function save(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (!canSave) return;
    const isSaved = await attempt({ otherwise: 'HTTP {status}' }, async () => {
      if (initial) await sendJson('PATCH', taskPath(initial), listChanges(initial, fields));
      else await sendJson('POST', TASKS_PATH, fields);
      await reloadAnswers(TASKS_PATH);
    });
    if (isSaved) onSaved();
  }

  return (
    <Dialog
      isOpen
      width="large"
      title={initial ? 'Edit Scheduled Task' : 'New Scheduled Task'}
      onClose={onClose}
      closesOnPressOutside={false}
      failure={failure}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button look="primary" type="submit" form="scheduled-task" disabled={!canSave || isSaving}>
            {isSaving ? 'Saving…' : 'Save'}
          </Button>
        </>
      }
    >
      <form id="scheduled-task" onSubmit={save} className="flex flex-col gap-4">
        <TextField
          label="Name"
          placeholder="e.g. Fridge daily JSON"
          autoFocus
          value={fields.name}
          onChange={({ target }) => change({ name: target.value })}
        />
        <TextArea
          label="Description"
          placeholder="What this task does (optional)"
          rows={2}
          value={fields.description}
          onChange={({ target }) => change({ description: target.value })}
        />
        <ScheduleField
          schedule={fields.schedule}
          check={check}
          onChange={(schedule) => change({ schedule })}
        />
        <TextArea
          label={`Code ${notes.beside}`}
          hint={notes.below}
          rows={16}
          spellCheck={false}
          className="[&_textarea]:font-mono [&_textarea]:text-xs [&_textarea]:[font-variant-ligatures:none]"
          value={fields.code}
          onChange={({ target }) => change({ code: target.value })}
        />
        <Checkbox
          label={
            <>
              Expose output over HTTP <span className="text-ink-faint">({reach})</span>
              <span className="text-ink-faint"> · {notes.state}</span>
            </>
          }
          isChecked={fields.exposeHttp}
          onChange={(exposeHttp) => change({ exposeHttp })}
        />
      </form>
    </Dialog>
  );
}

function pickFields({ name, description, code, schedule, exposeHttp }: typeof NEW_TASK) {
  return { name, description, code, schedule, exposeHttp };
}

/** Only these: Lumora may have rewritten the rest while the dialog was open. */
function listChanges(initial: PublicScheduledTask, fields: typeof NEW_TASK): Partial<typeof NEW_TASK> {
  const changes = Object.entries(fields).filter(
    ([name, value]) => value !== initial[name as keyof typeof fields],
  );
  return Object.fromEntries(changes);
}

/** What becomes of the code, which depends on the user's switch. */
function describeCode(isExecutionOn: boolean, isNew: boolean) {
  if (isExecutionOn) {
    return {
      beside: "— runs with your user account's access",
      below:
        'Kestrelbay runs this code on its schedule while the task is armed, and whenever you press "Run".',
      state: isNew
        ? 'A new task is not armed until you arm it.'
        : 'Saving leaves the task armed or not armed.',
    };
  }
  return {
    beside: '— retained as inert source in V1',
    below:
      'The source is preserved for inspection and export. Kestrelbay does not compile or run it while V1 containment is active.',
    state: isNew
      ? 'New definitions are stored disabled and cannot execute in V1.'
      : 'Execution controls are disabled during V1 security containment.',
  };
}
