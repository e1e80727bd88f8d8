import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { classNames } from '#lib/ui/class-names.js';
import type { PublicScheduledTask } from '#shared/plans/scheduled-tasks.js';
import { type TaskChanges, taskPath } from './use-scheduled-tasks.js';

type ArmBoxProps = { task: PublicScheduledTask; isExecutionOn: boolean; changes: TaskChanges };

/** A task may be armed at any time: it waits until execution is turned on. */
export function ArmBox({ task, isExecutionOn, changes }: ArmBoxProps) {
  // Shown at once, whatever older answers say that are still on their way; then what the server says holds.
  const [wanted, setWanted] = useState<boolean | null>(null);
  const isArmed = wanted ?? task.enabled;
  const isWaiting = isArmed && !task.effectiveEnabled && wanted === null;

  async function arm(enabled: boolean): Promise<void> {
    setWanted(enabled);
    const failure = `The task was not switched ${enabled ? 'on' : 'off'}`;
    await changes.change(failure, () => sendJson('PATCH', taskPath(task), { enabled }), `arm ${task.id}`);
    setWanted(null);
  }

  const byHand = isExecutionOn ? 'runs only by hand' : undefined;
  const hint = isWaiting ? 'waits for execution' : isArmed ? 'runs by itself' : byHand;

  return (
    <span
      className={classNames('relative whitespace-nowrap', isExecutionOn ? 'w-32' : 'w-44')}
      title={
        isWaiting
          ? 'Armed, but scheduled execution is off — nothing will run'
          : 'Arm this task to fire on its schedule'
      }
    >
      <Checkbox
        label={isWaiting ? 'armed (execution off)' : isArmed ? 'armed' : 'not armed'}
        hint={hint}
        isChecked={isArmed}
        disabled={wanted !== null}
        onChange={arm}
      />
    </span>
  );
}
