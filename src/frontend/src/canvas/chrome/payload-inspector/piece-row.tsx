import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import type { InspectedPiece } from '#shared/chat/payload-inspection.js';
import { layerColor } from './layer-colors.js';
import { PayloadBadge } from './payload-badge.js';
import { PayloadText } from './payload-text.js';

/** One piece of the memory context: a line that opens to its text. */
export function PieceRow({ piece }: { piece: InspectedPiece }) {
  const { layer, reason, tokenEstimate, contentPreview = '', content = '' } = piece;
  const [isOpen, setIsOpen] = useState(false);
  const [isFull, setIsFull] = useState(false);
  return (
    <li>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="flex w-full items-center gap-2 rounded-sm px-1 py-1 text-left text-sm hover:bg-raised"
      >
        <PayloadBadge text={layer} color={layerColor(layer)} />
        <span className="min-w-0 flex-1 truncate">{reason}</span>
        <span className="shrink-0 text-ink-faint text-xs">~{tokenEstimate} tok</span>
      </button>
      {isOpen && (content || contentPreview) && (
        <div className="py-1 pl-2">
          <PayloadText
            text={isFull ? content || contentPreview : contentPreview}
            maxHeight={isFull ? 480 : 120}
          />
          {content.length > contentPreview.length && (
            <Button look="quiet" size="small" className="mt-1" onClick={() => setIsFull(!isFull)}>
              {isFull ? 'Show preview only' : `Show full (${content.length.toLocaleString()} chars)`}
            </Button>
          )}
        </div>
      )}
    </li>
  );
}
