import type { ExportStaleness } from '../../../shared/claude-code-export.js';

type StalenessLine = { text: string; tone: 'text-ink-faint' | 'text-good' | 'text-sun' };

/** Whether what Claude Code was last given still holds. */
export function describeExportStaleness(staleness: ExportStaleness | null): StalenessLine | null {
  if (!staleness) return null;
  const { hasEverExported, isStale, daysSinceExport, keystoneDelta, lumoraBriefChanged } = staleness;
  if (!hasEverExported) return { text: 'Never exported yet.', tone: 'text-ink-faint' };
  const age =
    daysSinceExport === 0 ? 'today' : `${daysSinceExport} day${daysSinceExport === 1 ? '' : 's'} ago`;
  if (!isStale) return { text: `Last exported ${age} · in sync.`, tone: 'text-good' };
  const count = Math.abs(keystoneDelta ?? 0);
  const changes = [
    count > 0 && `${count} ${keystoneDelta! > 0 ? 'new' : 'fewer'} keystone${count === 1 ? '' : 's'}`,
    lumoraBriefChanged && 'Lumora brief refreshed',
  ].filter(Boolean);
  return {
    text: `Last exported ${age} · ${changes.join(' + ') || 'context drifted'} since.`,
    tone: 'text-sun',
  };
}
