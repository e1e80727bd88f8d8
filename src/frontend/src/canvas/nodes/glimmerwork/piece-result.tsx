/*
 * Renders the outcome part of a glimmerwork node as exactly one of four states: being made,
 * failed, none yet, or finished. The checks run in that order, and the first that holds wins, so a
 * running commission hides an older error or piece. A finished piece shows its title, artist,
 * seeds and statement, and opens the full viewer on demand.
 */
import { TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { StopButton } from '#lib/ui/stop-button.js';
import type { Errand } from '#lib/work/use-errand.js';
import { listOf } from '#shared/values/unknown-values.js';
import { InlineSpinner } from '../kit/inline-spinner.js';
import { NodeButton } from '../kit/node-button.js';
import { artistOf, type GlimmerworkData } from './commission.js';
import { GlimmerworkPieceViewer } from './viewer/glimmerwork-piece-viewer.js';

type PieceResultProps = {
  data: GlimmerworkData;
  /**
   * The name shown as the one at work while a commission runs; a finished piece names its artist
   * from `data` instead.
   */
  dreamer: string;
  /** While a new piece is made. */
  commission: Errand | null;
};

/** The piece, or how far it is. */
export function PieceResult({ data, dreamer, commission }: PieceResultProps) {
  // The viewer is mounted only while this is true, so the page of the piece is not fetched just
  // because the node is on the canvas.
  const [isViewerOpen, setIsViewerOpen] = useState(false);
  const { status, errorMessage, slug, title, statement = '', needsAttention } = data;
  const seeds = listOf(data.seeds);
  if (commission) {
    return (
      <div role="status" className={PLACE}>
        <p className="flex items-center gap-2 text-ink-soft">
          <InlineSpinner />
          {dreamer} is dreaming…
        </p>
        <p>detailed pieces can take a few minutes</p>
        <StopButton errand={commission} className="nodrag" />
      </div>
    );
  }
  // An error outranks a piece that `data` may still hold: with both a message and a `slug`, the
  // message is shown.
  if (errorMessage) {
    return (
      <p role="alert" className={`${PLACE} text-bad!`}>
        <TriangleAlert aria-hidden className="size-4 shrink-0" />
        <span className="max-w-full break-words">{errorMessage}</span>
      </p>
    );
  }
  // Both are needed, as the viewer finds the piece by its `slug`; a complete status without one
  // counts as no piece.
  if (status !== 'complete' || !slug) return <p className={PLACE}>No piece yet</p>;

  const artist = artistOf(data);
  return (
    <section className="flex flex-col gap-1 rounded-md bg-ground p-3 text-xs">
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <h4 className="break-words font-medium text-ink text-sm">{title || 'Untitled'}</h4>
          {artist && <p className="text-ink-faint">by {artist}</p>}
        </div>
        <NodeButton onClick={() => setIsViewerOpen(true)}>View</NodeButton>
      </div>
      {seeds.length > 0 && (
        <p
          title="The hand offered from the inspiration deck (the model may have followed it — or wandered)"
          className="break-words text-ink-faint"
        >
          dealt: {seeds.join(' · ')}
        </p>
      )}
      {statement && <p className="break-words text-ink-soft">{statement}</p>}
      {needsAttention && (
        <p className="flex items-center gap-1.5 text-sun">
          <TriangleAlert aria-hidden className="size-3.5" />
          generated, but may need a look
        </p>
      )}
      {isViewerOpen && (
        <GlimmerworkPieceViewer
          {...{ slug, title, statement, artist }}
          onClose={() => setIsViewerOpen(false)}
        />
      )}
    </section>
  );
}

/**
 * Shared by the three states without a piece. The error adds `text-bad!`, whose exclamation mark
 * lets it win over the faint text colour set here.
 */
const PLACE =
  'flex min-h-20 flex-col items-center justify-center gap-1 rounded-md bg-ground p-3 text-center text-ink-faint text-xs';
