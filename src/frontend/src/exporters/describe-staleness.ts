import type { ExportStaleness, LastExport } from '#shared/exports/claude-code-export.js';

export type StateLine = { text: string; tone: 'text-ink-faint' | 'text-good' | 'text-sun' };

/** Whether what Claude Code was last given still holds. */
export function describeExportStaleness(
  staleness: ExportStaleness | null,
  lastExport?: LastExport,
): StateLine | null {
  if (!staleness) return null;
  const { hasEverExported, isStale, daysSinceExport, keystoneDelta, lumoraBriefChanged } = staleness;
  if (!hasEverExported) return { text: 'Never exported yet.', tone: 'text-ink-faint' };
  const age =
    daysSinceExport === 0 ? 'today' : `${daysSinceExport} day${daysSinceExport === 1 ? '' : 's'} ago`;
  if (!isStale && lastExport?.installed === 'nothing') {
    return { text: `Last exported ${age} · not installed yet.`, tone: 'text-ink-faint' };
  }
  if (!isStale && lastExport?.installed === 'another') {
    return { text: `Last exported ${age} · Claude Code has another CLAUDE.md.`, tone: 'text-sun' };
  }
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
