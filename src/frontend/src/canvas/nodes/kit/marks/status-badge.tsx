import { Badge } from '#lib/ui/badge.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { StatusStyles } from './work-status.js';

export function StatusBadge({ styles, status = '' }: { styles: StatusStyles; status?: string }) {
  const { tone, label } = ownValue(styles, status) ?? Object.values(styles)[0]!;
  return <Badge tone={tone}>{label}</Badge>;
}
