/*
 * Maps the outcome of a task's last run to a small coloured badge, where null stands for a task
 * that has not run.
 */
import { Check } from 'lucide-react';
import { Badge } from '#lib/ui/badge.js';
import type { TaskRunStatus } from '#shared/plans/scheduled-tasks.js';

/** How the last run of a task went. */
export function TaskRunStatusBadge({ status }: { status: TaskRunStatus | null }) {
  switch (status) {
    case null:
      return <Badge>never run</Badge>;
    case 'success':
      return (
        <Badge tone="good">
          <Check aria-hidden className="size-3" />
          last run ok
        </Badge>
      );
    case 'timeout':
      return <Badge tone="sun">timed out</Badge>;
    // Takes whatever is left, so a status added to the type reads as an error until it gets a
    // case.
    default:
      return <Badge tone="bad">error</Badge>;
  }
}
