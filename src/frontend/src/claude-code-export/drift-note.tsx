import { Check } from 'lucide-react';
import type { ExportStaleness } from '../../../shared/claude-code-export.js';
import { Notice } from '../lib/ui/notice.js';

/** Whether an earlier export is still true. */
export function DriftNote({ staleness }: { staleness: ExportStaleness }) {
  const { hasEverExported, isStale, daysSinceExport } = staleness;
  if (!hasEverExported) return null;
  if (isStale) {
    return (
      <Notice tone="warning">
        <strong className="text-ink">Your context has drifted since last export</strong>
        <br />
        {describeDrift(staleness)}
      </Notice>
    );
  }
  return (
    <p className="flex items-center gap-2 text-ink-soft text-sm">
      <Check aria-hidden className="size-4 shrink-0 text-good" />
      Last export was {formatDays(daysSinceExport)}. Your CLAUDE.md is in sync with current context.
    </p>
  );
}

function describeDrift({ daysSinceExport, keystoneDelta, lumoraBriefChanged }: ExportStaleness): string {
  const count = Math.abs(keystoneDelta ?? 0);
  const keystones = `${count} ${(keystoneDelta ?? 0) > 0 ? 'new' : 'fewer'} keystone${count === 1 ? '' : 's'}`;
  return [
    daysSinceExport !== null && `Last exported ${formatDays(daysSinceExport)}. `,
    count > 0 && keystones + (lumoraBriefChanged ? ', ' : '. '),
    lumoraBriefChanged && 'Lumora brief has been refreshed. ',
    'Re-export to bring Claude Code back in sync.',
  ]
    .filter(Boolean)
    .join('');
}

function formatDays(days: number | null): string {
  if (days === 0) return 'today';
  return days === 1 ? '1 day ago' : `${days ?? '—'} days ago`;
}
