/*
 * Chooses what to show by status: a start button, the form that ends the work, the reason for a
 * block with a way to retry, or the final notes and time. It also owns the draft of the notes,
 * which lives above HandoffOutcome because that component is gone while the work is blocked.
 */
import { useForm } from '#lib/forms/use-form.js';
import { formatClock } from '#lib/words/format-times.js';
import { NodeButton } from '../../kit/node-button.js';
import { useNodeFormName } from '../../kit/use-node-editor.js';
import type { HandoffData } from './handoff-data.js';
import { HandoffOutcome } from './handoff-outcome.js';

type HandoffProgressProps = {
  nodeId: string;
  data: HandoffData;
  status: string;
  onChange: (fields: Partial<HandoffData>) => void;
};

/** What can be done with the work in its present state, and what came of it. */
export function HandoffProgress({ nodeId, data, status, onChange }: HandoffProgressProps) {
  const { notes = '', blockedReason, completedAt } = data;
  // It outlasts a time in which the work is blocked.
  const form = useForm({ name: useNodeFormName(nodeId, 'notes'), stored: { notes } });

  // Drops a draft from an earlier run, so that the notes begin from what is stored.
  function start(): void {
    form.forget();
    onChange({ status: 'in_progress' });
  }

  function end(fields: Partial<HandoffData>): void {
    // Completing sends the notes along, so the draft has served its purpose. Blocking sends only
    // the reason, and the draft must remain for a retry.
    if (fields.status === 'completed') form.forget();
    onChange(fields);
  }

  if (status === 'pending') {
    return (
      <NodeButton look="filled" onClick={start}>
        Start
      </NodeButton>
    );
  }
  if (status === 'in_progress') {
    return (
      <HandoffOutcome
        nodeId={nodeId}
        notes={form.values.notes}
        onChangeNotes={(typed) => form.change({ notes: typed })}
        onChange={end}
      />
    );
  }
  if (status === 'blocked') {
    return (
      <div className="flex flex-col items-start gap-2">
        {blockedReason && (
          <p className="w-full whitespace-pre-wrap break-words rounded-md border border-bad/40 bg-bad/10 px-2.5 py-1.5">
            {blockedReason}
          </p>
        )}
        <NodeButton onClick={() => onChange({ status: 'in_progress', blockedReason: undefined })}>
          Retry
        </NodeButton>
      </div>
    );
  }
  // A status outside the four known ones shows nothing here.
  if (status !== 'completed') return null;
  return (
    <div className="text-ink-soft">
      {notes && <p className="whitespace-pre-wrap break-words">Notes: {notes}</p>}
      {completedAt && <p className="text-ink-faint text-xs">Completed {formatClock(completedAt)}</p>}
    </div>
  );
}
