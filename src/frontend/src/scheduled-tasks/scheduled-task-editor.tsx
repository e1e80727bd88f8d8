/*
 * Shows the dialog that writes a new scheduled task or edits an existing one, with `initial`
 * deciding between the two. The form holds the values; typing goes through `change`, and the
 * schedule in the form is checked as it changes. Saving is possible once that check passes and the
 * name is more than blanks. The request then goes out and the task list is loaded again.
 */
import { useForm } from '#lib/forms/use-form.js';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { useSettings } from '#lib/settings/settings.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { FormDialog } from '#lib/ui/form-dialog.js';
import type { PublicScheduledTask } from '#shared/plans/scheduled-tasks.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';
import defaultScript from './default-task-script.js?raw';
import { ScheduleField } from './schedule-field.js';
import { useCronCheck } from './use-cron-check.js';
import { TASKS_PATH, taskPath } from './use-scheduled-tasks.js';

type ScheduledTaskEditorProps = {
  /** Null for a new task. */
  initial: PublicScheduledTask | null;
  /**
   * Changes only the wording around the code field here; a task can be written and saved either
   * way.
   */
  isExecutionOn: boolean;
  onClose: () => void;
};

/**
 * The starting values of a new task, and also the type that `pickFields` takes. A further editable
 * field has to be added in both places.
 */
const NEW_TASK = { name: '', description: '', code: defaultScript, schedule: '0 6 * * *', exposeHttp: false };

/** Whether a task is armed is decided in the list, and stays as it is here. */
export function ScheduledTaskEditor({ initial, isExecutionOn, onClose }: ScheduledTaskEditorProps) {
  // The form is named by the task's id, as in "task/abc", and a new task has the bare "task/". The
  // stored values are picked anew on each render, so a task that was rewritten meanwhile reaches
  // the form as its new stored state.
  const form = useForm({ name: `task/${initial?.id ?? ''}`, stored: pickFields(initial ?? NEW_TASK) });
  const { values: fields, change } = form;
  // Checked once here and handed down, so that the message at the field and the Save button follow
  // the same verdict.
  const check = useCronCheck(fields.schedule);
  // Until the settings have arrived there is no data, and the text says "localhost only".
  const reach = useSettings().data?.lanBindEnabled ? 'also on your local network' : 'localhost only';
  const notes = describeCode(isExecutionOn, initial === null);

  /** Only what was changed: Lumora may have rewritten the rest while the dialog was open. */
  async function save(changes: Partial<typeof fields>): Promise<void> {
    // An existing task gets just the changed fields, while a new one is sent whole, since the
    // server has no values yet to fill the gaps.
    if (initial) await sendJson('PATCH', taskPath(initial), changes);
    else await sendJson('POST', TASKS_PATH, fields);
    // Reached only if the request went through; a failed one leaves `save` by its exception before
    // the list is asked for again.
    await reloadAnswers(TASKS_PATH);
  }

  return (
    <FormDialog
      form={form}
      width="large"
      title={initial ? 'Edit Scheduled Task' : 'New Scheduled Task'}
      saveLabel="Save"
      savingLabel="Saving…"
      canSave={check.isValid && fields.name.trim() !== ''}
      failure={{ otherwise: 'HTTP {status}' }}
      onSave={save}
      onClose={onClose}
    >
      <TextField
        label="Name"
        placeholder="e.g. Fridge daily JSON"
        autoFocus
        maxLength={TEXT_LIMITS.taskName}
        value={fields.name}
        onChange={({ target }) => change({ name: target.value })}
      />
      <TextArea
        label="Description"
        placeholder="What this task does (optional)"
        rows={2}
        maxLength={TEXT_LIMITS.taskDescription}
        value={fields.description}
        onChange={({ target }) => change({ description: target.value })}
      />
      <ScheduleField schedule={fields.schedule} check={check} onChange={(schedule) => change({ schedule })} />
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
    </FormDialog>
  );
}

/**
 * Cuts a full task down to what this dialog edits. Id, run results and the like stay out of the
 * form, and so cannot turn up among the changes that are sent back.
 */
function pickFields({ name, description, code, schedule, exposeHttp }: typeof NEW_TASK) {
  return { name, description, code, schedule, exposeHttp };
}

/** What becomes of the code, which depends on the user's switch. */
function describeCode(isExecutionOn: boolean, isNew: boolean) {
  // `beside` and `below` frame the code field and follow the execution switch, while `state`
  // stands at the checkbox and depends on whether the task is new. The two inputs are independent,
  // so all four combinations can occur.
  return {
    beside: isExecutionOn ? "— runs with your user account's access" : '— does not run yet',
    below: isExecutionOn
      ? 'Kestrelbay runs this code on its schedule while the task is switched on, and whenever you press "Run".'
      : 'Kestrelbay keeps this code. It runs none before you turn scheduled task execution on.',
    state: isNew
      ? 'A new task is off until you switch it on in the list.'
      : 'Saving switches the task neither on nor off.',
  };
}
