import { Badge } from '#lib/ui/badge.js';
import { describeStatus } from './job-names.js';

export function JobStatusBadge({ status }: { status: string }) {
  const { label, tone } = describeStatus(status);
  return (
    <Badge tone={tone}>
      <span className="uppercase tracking-wide">{label}</span>
    </Badge>
  );
}
