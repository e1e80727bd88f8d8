import { CalendarClock, Plus } from 'lucide-react';
import { useState } from 'react';
import type { PublicScheduledTask } from '../../../shared/scheduled-tasks.js';
import { Button } from '../lib/ui/button.js';
import { Notice } from '../lib/ui/notice.js';
import { Screen } from '../lib/ui/screen.js';
import { EmptyState, LoadingState } from '../lib/ui/states.js';
import { raise } from '../lib/window-events.js';
import { ExecutionPanel } from './execution-panel.js';
import { NewTaskDialog } from './new-task-dialog.js';
import { ScheduledTaskEditor } from './scheduled-task-editor.js';
import { TaskCard } from './task-card.js';
import { useScheduledTasks } from './use-scheduled-tasks.js';

const openAssistant = () => raise('kestrelbay:open-lumora-chat', undefined);

/** Programs of the user's that run by the clock. */
export function ScheduledTasksView() {
  const { tasks, isLoading, error, isExecutionOn, isExecutionLoading, ...changes } = useScheduledTasks();
  const [edited, setEdited] = useState<PublicScheduledTask | 'new' | null>(null);
  const [isDescribing, setIsDescribing] = useState(false);
  const isEmpty = tasks.length === 0 && !isLoading && !error;

  return (
    <Screen
      title="Scheduled Tasks"
      description={
        <>
          <span>User-defined JS that fires on a cron schedule</span>: small programs that run by themselves at
          the times you choose.
        </>
      }
      actions={
        <Button look={isEmpty ? 'secondary' : 'primary'} onClick={() => setIsDescribing(true)}>
          <Plus /> New Task
        </Button>
      }
    >
      {!isExecutionLoading && <ExecutionPanel isOn={isExecutionOn} changes={changes} />}
      {error && <Notice tone="bad">Error: {error}</Notice>}
      {isLoading && <LoadingState label="Loading tasks…" />}
      {isEmpty && (
        <EmptyState
          icon={<CalendarClock />}
          title="No scheduled tasks yet."
          hint="The easiest way to make one: ask Lumora. Open the chat on this page and describe what you want in plain language — Lumora writes the code and the schedule for you."
          action={
            <>
              <Button look="primary" onClick={openAssistant}>
                Ask Lumora to build one
              </Button>
              <p className="mt-3 text-ink-faint text-sm">
                Or click "New Task" to write a recurring script yourself.
              </p>
            </>
          }
        />
      )}
      {tasks.length > 0 && (
        <ul aria-label="Scheduled tasks" className="flex flex-col gap-3">
          {tasks.map((task) => (
            <TaskCard
              key={task.id}
              task={task}
              isExecutionOn={isExecutionOn}
              changes={changes}
              onEdit={() => setEdited(task)}
            />
          ))}
        </ul>
      )}
      {!isEmpty && (
        <div className="flex items-center gap-3 text-ink-faint text-sm">
          <p>
            <strong className="font-medium text-ink-soft">
              Lumora can write and edit scheduled tasks for you.
            </strong>{' '}
            Ask it to draft the code and set the schedule. Arming and running a task is always your action —
            Lumora cannot trigger one directly.
          </p>
          <Button size="small" look="quiet" onClick={openAssistant}>
            Open Lumora chat
          </Button>
        </div>
      )}
      {isDescribing && (
        <NewTaskDialog
          onWriteMyself={() => {
            setIsDescribing(false);
            setEdited('new');
          }}
          onClose={() => setIsDescribing(false)}
        />
      )}
      {edited && (
        <ScheduledTaskEditor
          // As it is now: Lumora may rewrite it meanwhile.
          initial={edited === 'new' ? null : (tasks.find(({ id }) => id === edited.id) ?? edited)}
          isExecutionOn={isExecutionOn}
          onClose={() => setEdited(null)}
        />
      )}
    </Screen>
  );
}
