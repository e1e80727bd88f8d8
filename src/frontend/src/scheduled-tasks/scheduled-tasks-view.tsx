/*
 * Draws the screen of scheduled tasks: the execution panel, the last failure, the list of cards,
 * and the dialogs for a new or an edited task. The data and the actions come from one hook, and
 * the cards get those actions passed on. Local state records which dialog is open and which tasks
 * were there at first, so that later ones can be marked and put on top. While the list is empty, a
 * form for a first task takes its place.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { Screen } from '#lib/ui/screen.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { useNavigation } from '#lib/window/navigation.js';
import type { PublicScheduledTask } from '#shared/plans/scheduled-tasks.js';
import { talkToLumora } from '../lumora/chat/ask-lumora.js';
import { ExecutionPanel } from './execution-panel.js';
import { NewTaskDialog } from './new-task-dialog.js';
import { ScheduledTaskEditor } from './scheduled-task-editor.js';
import { TaskCard } from './task-card.js';
import { FirstTask } from './task-wish.js';
import { useScheduledTasks } from './use-scheduled-tasks.js';

/** What happens by the clock, and what came of it. */
export function ScheduledTasksView() {
  // What is not named here is gathered in `changes` and goes as one object to the panel and the
  // cards. `tellFailure` is part of it, so a failure in a card appears in the notice above the
  // list.
  const { tasks, isLoading, loadError, failure, reload, isExecutionOn, ...changes } = useScheduledTasks();
  // Another screen may have led the user to one of them.
  const wanted = useNavigation(({ initialSection }) => initialSection);
  // Null means closed, "new" an empty editor, and a task the editor for it. The task kept here
  // serves mainly for its id: the editor gets the current one from the list, and this copy only if
  // the id is no longer there.
  const [edited, setEdited] = useState<PublicScheduledTask | 'new' | null>(null);
  const [isDescribing, setIsDescribing] = useState(false);
  // False as long as no tasks have arrived, so an unloaded list does not count as empty.
  const isEmpty = tasks?.length === 0;
  // Those that come while the user looks on, from Lumora as well, stand on top: at the end they would be out of sight.
  const [firstIds, setFirstIds] = useState<ReadonlySet<string> | null>(null);
  // Setting state while rendering is sound here because the condition holds just once: after that
  // the set exists. An empty first answer gives an empty set, which still counts as present, so
  // the first task created afterwards is marked as new.
  if (tasks && !firstIds) setFirstIds(new Set(tasks.map(({ id }) => id)));
  // Without a first set the lookup gives undefined, not false, and nothing is new. If a and b came
  // first and c later, c alone is new; the sort below compares 1 with 0 and yields c, a, b, as
  // equal ones keep their order.
  const isNew = ({ id }: PublicScheduledTask) => firstIds?.has(id) === false;

  return (
    <Screen
      title="Scheduled Tasks"
      answers={[{ data: tasks, error: loadError, reload }]}
      description={
        <>
          What Kestrelbay does for you by itself, at the times you choose.{' '}
          <span>User-defined JS that fires on a cron schedule</span>.
        </>
      }
      actions={
        // An empty screen asks for the wish itself.
        <Button
          look={isEmpty ? 'secondary' : 'primary'}
          onClick={() => (isEmpty ? setEdited('new') : setIsDescribing(true))}
        >
          <Plus /> New Task
        </Button>
      }
    >
      {!isLoading && <ExecutionPanel isOn={isExecutionOn} changes={changes} />}
      {failure && (
        <Notice tone="bad" onDismiss={() => changes.tellFailure(null)}>
          Error: {failure}
        </Notice>
      )}
      {isLoading && <LoadingState label="Loading tasks…" />}
      {!tasks && loadError && (
        <ErrorState title="Your tasks could not be loaded" message={`Error: ${loadError}`} onRetry={reload} />
      )}
      {!isLoading && isEmpty && <FirstTask />}
      {!isLoading && tasks && !isEmpty && (
        <>
          <ul aria-label="Scheduled tasks" className="flex flex-col gap-3">
            {tasks
              .toSorted((a, b) => Number(isNew(b)) - Number(isNew(a)))
              .map((task) => (
                <TaskCard
                  key={task.id}
                  task={task}
                  isNew={isNew(task)}
                  isWanted={task.id === wanted}
                  isExecutionOn={isExecutionOn}
                  changes={changes}
                  onEdit={() => setEdited(task)}
                />
              ))}
          </ul>
          <div className="flex items-center gap-3 text-ink-faint text-sm">
            <p>
              <strong className="font-medium text-ink-soft">
                Lumora can write and edit scheduled tasks for you.
              </strong>{' '}
              Ask it to draft the code and set the schedule. Switching a task on and running it is always your
              action — Lumora cannot trigger one directly.
            </p>
            <Button size="small" look="quiet" onClick={talkToLumora}>
              Open Lumora chat
            </Button>
          </div>
        </>
      )}
      {isDescribing && (
        <NewTaskDialog
          onWriteMyself={() => {
            // Both changes land in one render, so the describing dialog gives way to the editor
            // directly.
            setIsDescribing(false);
            setEdited('new');
          }}
          onClose={() => setIsDescribing(false)}
        />
      )}
      {edited && (
        <ScheduledTaskEditor
          // As it is now: Lumora may rewrite it meanwhile.
          initial={edited === 'new' ? null : (tasks?.find(({ id }) => id === edited.id) ?? edited)}
          isExecutionOn={isExecutionOn}
          onClose={() => setEdited(null)}
        />
      )}
    </Screen>
  );
}
