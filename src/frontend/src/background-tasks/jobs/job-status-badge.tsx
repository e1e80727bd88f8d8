/*
 * Draws the status of a job as a badge, with label and tone from a constant table in which done
 * and completed share one look, as do failed and error. A status that the table lacks shows its
 * own text without a tone.
 */
import { Badge, type BadgeTone } from '#lib/ui/badge.js';
import { ownValue } from '#shared/values/unknown-values.js';

type StatusLook = { label: string; tone?: BadgeTone };

const DONE: StatusLook = { label: 'Done', tone: 'good' };
const FAILED: StatusLook = { label: 'Failed', tone: 'bad' };

const STATUSES: Record<string, StatusLook> = {
  done: DONE,
  completed: DONE,
  running: { label: 'Running', tone: 'info' },
  paused: { label: 'Paused', tone: 'sun' },
  cancelling: { label: 'Cancelling', tone: 'bad' },
  cancelled: { label: 'Cancelled' },
  failed: FAILED,
  error: FAILED,
};

export function JobStatusBadge({ status }: { status: string }) {
  const { label, tone }: StatusLook = ownValue(STATUSES, status) ?? { label: status };
  return (
    <Badge tone={tone}>
      <span className="uppercase tracking-wide">{label}</span>
    </Badge>
  );
}
