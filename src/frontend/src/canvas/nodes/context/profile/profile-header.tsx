/*
 * Draws the head of a profile node: its title, a coloured dot for the load state and a row of
 * buttons. It keeps no state; what it shows comes from the props, and each press goes back through
 * a callback or through the search errand. Refreshing is always on offer, while the check-in, the
 * prompt copy and the search for updates wait for a stored profile.
 */
import { ChevronDown, ChevronUp, ClipboardCheck, RefreshCw, Sparkles, Square, UserRound } from 'lucide-react';
import type { Errand } from '#lib/work/use-errand.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeIconButton } from '../../kit/node-icon-button.js';
import type { ContextProfileData } from './context-profile-data.js';
import { CopyPromptButton } from './copy-prompt-button.js';

/**
 * The label is both the tooltip and the accessible name of the dot, which has no text of its own.
 */
const STATUSES: Record<string, { label: string; look: string }> = {
  loaded: { label: 'Loaded', look: 'bg-good' },
  error: { label: 'Not loaded', look: 'bg-bad' },
  loading: { label: 'Loading', look: 'bg-info' },
};
const EMPTY = { label: 'Empty', look: 'bg-ink-faint' };

type ProfileHeaderProps = {
  data: ContextProfileData;
  isRefreshing: boolean;
  onRefresh: () => void;
  onCheckIn: () => void;
  /**
   * Drives the last profile button in three ways: isRunning swaps its icon, label and action
   * between start and stop, and isStopping disables it until the stop has gone through.
   */
  search: Errand;
  /**
   * Called only while no search is running; during a search the same button calls search.stop.
   */
  onPropose: () => void;
  isOpen: boolean;
  /** None when there is nothing more to see. */
  onToggle?: () => void;
};

export function ProfileHeader({
  data,
  isRefreshing,
  onRefresh,
  onCheckIn,
  search,
  onPropose,
  isOpen,
  onToggle,
}: ProfileHeaderProps) {
  // A status outside the table falls back on the name: with no status, a node that has a name
  // reads "Loaded" and one without reads "Empty".
  const { label, look } =
    ownValue(STATUSES, data.status ?? '') ?? (data.identity?.name ? STATUSES.loaded! : EMPTY);
  return (
    <NodeHeader icon={UserRound} title={data.label || 'Context Profile'} isBypassed={data.bypassed}>
      <span role="img" title={label} aria-label={label} className={`size-2 shrink-0 rounded-full ${look}`} />
      <div className="flex">
        <NodeIconButton icon={RefreshCw} label="Refresh" isBusy={isRefreshing} onClick={onRefresh} />
        {/* Without a profile there is nothing that these could change or tell. */}
        {data.contextMetadata?.hasProfile && (
          <>
            <NodeIconButton icon={ClipboardCheck} label="Quick check-in" onClick={onCheckIn} />
            <CopyPromptButton
              prompt={data.microRendering}
              label="Copy micro prompt (~250 tokens)"
              copiedLabel="Copied!"
            />
            <NodeIconButton
              icon={search.isRunning ? Square : Sparkles}
              label={search.isRunning ? 'Stop looking for updates' : 'Suggest profile updates (AI-powered)'}
              disabled={search.isStopping}
              className={`px-1! ${search.isRunning ? 'animate-pulse' : ''}`}
              onClick={search.isRunning ? search.stop : onPropose}
            />
          </>
        )}
        {onToggle && (
          <NodeIconButton
            icon={isOpen ? ChevronUp : ChevronDown}
            label={isOpen ? 'Collapse' : 'Expand'}
            aria-expanded={isOpen}
            onClick={onToggle}
          />
        )}
      </div>
    </NodeHeader>
  );
}
