import type { IdentityStats } from '../../../../../shared/lumora-identity.js';
import { Stat } from '../../../lib/ui/stat.js';
import { formatIdentityDate } from '../formats.js';
import type { IdentityTab } from '../identity-tabs.js';
import { GenusCoverage } from './genus-coverage.js';
import { SphereLegend } from './sphere-legend.js';

type IdentityStatsGridProps = { stats: IdentityStats; onOpen: (tab: IdentityTab) => void };

export function IdentityStatsGrid({ stats, onOpen }: IdentityStatsGridProps) {
  const cards: { label: string; value: number | string; tab?: IdentityTab }[] = [
    { label: 'Self-Notes', value: stats.totalSelfNotes, tab: 'timeline' },
    { label: 'Convergence Notes', value: stats.convergenceNotes, tab: 'timeline' },
    { label: 'Margin Notes (Asides)', value: stats.asideCount, tab: 'reflections' },
    { label: 'Keystones', value: stats.keystoneCount, tab: 'keystones' },
    { label: 'Genera Active', value: `${stats.genusCount} / 6` },
    { label: 'Stored Identity Tokens', value: stats.estimatedTokens.toLocaleString() },
  ];
  return (
    <div className="flex flex-col gap-6">
      <div className="grid grid-cols-3 gap-2">
        {cards.map(({ label, value, tab }) => (
          <Stat key={label} label={label} value={String(value)} onClick={tab && (() => onOpen(tab))} />
        ))}
      </div>
      <GenusCoverage coverage={stats.genusCoverage} />
      <SphereLegend />
      {stats.oldestNote && (
        <p className="text-ink-faint text-xs">
          Notes span from {formatIdentityDate(stats.oldestNote)} to {formatIdentityDate(stats.newestNote)}
        </p>
      )}
    </div>
  );
}
