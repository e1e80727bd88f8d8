/*
 * Lays out the legend, a grid of six figures, the notes by genus and the span of their dates. The
 * numbers come ready from `stats`; only the line under the keystones is worked out here, from the
 * lists themselves. Four of the figures open a tab through `onOpen`, the other two are plain. The
 * component keeps no state, so it changes with its props alone.
 */
import { classNames } from '#lib/ui/class-names.js';
import type { IdentityStats } from '#shared/lumora/lumora-identity.js';
import { formatIdentityDate } from '../formats.js';
import { type IdentityTab, isActive } from '../identity-tabs.js';
import type { Identity } from '../load-identity.js';
import { GenusCoverage } from './genus-coverage.js';
import { SphereLegend } from './sphere-legend.js';

type IdentityStatsGridProps = {
  stats: IdentityStats;
  /**
   * The lists behind the count, needed to tell approved, past and pending ones apart.
   */
  keystones: Identity['keystones'];
  /**
   * Called with the tab that holds what the figure counts. Both kinds of notes lead to the
   * timeline.
   */
  onOpen: (tab: IdentityTab) => void;
};

/** What the picture above is made of. Quiet, as the words beside it matter more. */
export function IdentityStatsGrid({ stats, keystones, onOpen }: IdentityStatsGridProps) {
  // The lines between the cells are the background of the list, seen through gaps of one pixel;
  // each cell paints its own panel over the rest.
  return (
    <div className="flex flex-col gap-5">
      <SphereLegend />
      <ul
        aria-label="Figures"
        className="grid grid-cols-2 gap-px overflow-hidden rounded-lg border border-line bg-line"
      >
        <Figure
          label="Self-Notes"
          meaning="notes in all"
          value={stats.totalSelfNotes}
          onClick={() => onOpen('timeline')}
        />
        <Figure
          label="Convergence Notes"
          meaning="that they agree on"
          value={stats.convergenceNotes}
          onClick={() => onOpen('timeline')}
        />
        <Figure
          label="Margin Notes (Asides)"
          meaning="notes beside your flows"
          value={stats.asideCount}
          onClick={() => onOpen('reflections')}
        />
        <Figure
          label="Keystones"
          meaning={describeKeystones(keystones)}
          value={stats.keystoneCount}
          onClick={() => onOpen('keystones')}
        />
        <Figure label="Genera Active" meaning="families of models" value={`${stats.genusCount} / 6`} />
        <Figure
          label="Stored Identity Tokens"
          meaning="words in all, roughly"
          value={stats.estimatedTokens}
        />
      </ul>
      <GenusCoverage coverage={stats.genusCoverage} />
      {stats.oldestNote && (
        <p className="text-ink-faint text-xs">
          Notes span from {formatIdentityDate(stats.oldestNote)} to {formatIdentityDate(stats.newestNote)}
        </p>
      )}
    </div>
  );
}

/** What the figure is made of: the caption of the picture counts the approved ones alone. */
function describeKeystones({ approved, pending }: Identity['keystones']): string {
  // Approved ones stay in the list when they are no longer active, so the past ones are a part of
  // `approved` and not an addition to it.
  const past = approved.filter(({ status }) => !isActive(status)).length;
  // With 12 approved, 3 of them no longer active, and 2 pending, the whole reads "12 approved (3
  // of the past), 2 pending". Parts that would be zero are left out, except the approved.
  const held = `${approved.length} approved${past > 0 ? ` (${past} of the past)` : ''}`;
  return pending.length > 0 ? `${held}, ${pending.length} pending` : held;
}

/**
 * `value` may be a text such as "4 / 6", which `toLocaleString` leaves as it is, while numbers get
 * the separators of the user's language.
 */
type FigureProps = { label: string; meaning: string; value: number | string; onClick?: () => void };

function Figure({ label, meaning, value, onClick }: FigureProps) {
  // A figure that leads somewhere is a real button, so the keyboard reaches it; one without
  // `onClick` is no button and does not light up under the pointer.
  const Frame = onClick ? 'button' : 'div';
  return (
    <li className="flex bg-panel">
      <Frame
        {...(onClick && { type: 'button', onClick })}
        className={classNames(
          'flex flex-1 flex-col px-3 py-2 text-left',
          onClick && 'transition-colors hover:bg-raised',
        )}
      >
        <span className="font-semibold tabular-nums">{value.toLocaleString()}</span>
        <span className="text-ink-soft text-sm">{meaning}</span>
        <span className="text-ink-faint text-xs">{label}</span>
      </Frame>
    </li>
  );
}
