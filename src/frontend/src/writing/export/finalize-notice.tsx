/*
 * Shows one message about how the export relates to the last Finalize, or nothing if there is
 * none. The state is worked out by pickExportSource from the piece, and the branches are tried in
 * order: refused, out of date, incomplete, and current when none of these holds.
 */
import { Check } from 'lucide-react';
import { Notice } from '#lib/ui/notice.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import { pickExportSource } from '#shared/writing/writing-export.js';

/** Tells whether an export has all that finalising has made. */
export function FinalizeNotice({ piece }: { piece: WritingPiece }) {
  const { isStale, isIncomplete, isRefused, hasFinalize } = pickExportSource(piece);
  // Names the extra parts for the messages below: a press release has its closing tail, while
  // every other writing type is described by bullets and FAQ.
  const tail =
    piece.writingType === 'press_release' ? 'About / Media Contact / ### tail' : 'bullet summary + FAQ';
  if (!hasFinalize) return null;
  // Tested before staleness, so a piece with both flags is told about the kept text and not
  // warned.
  if (isRefused) {
    return (
      <p className="text-ink-soft text-sm">
        You kept your own text: exports use it without the {tail}. Apply Final Draft first to include those.
      </p>
    );
  }
  if (isStale) {
    return (
      <Notice tone="warning">
        <strong>Finalize is out of date.</strong> You edited the draft after the last Finalize ran. Exports
        will use your current draft (with all edits intact) but won't include the {tail} from the previous
        Finalize. Re-run Finalize first to include those.
      </Notice>
    );
  }
  // A note stored with the Finalize output takes the place of the general explanation; only null
  // or undefined brings the latter, so an empty note would show as nothing.
  if (isIncomplete) {
    return (
      <Notice tone="warning">
        <strong>Last Finalize returned empty bullets/FAQ.</strong>{' '}
        {piece.finalizeOutput?.note ??
          'The most recent Finalize produced an incomplete result (probably because an inline image data URL pushed the model past its token limit).'}{' '}
        Your draft still has the bullets + FAQ from a previous Finalize+Apply, so exports will fall back to
        that draft — you'll get the components but they may not reflect the latest content. Tip: if you paste
        images now they'll be saved as files instead of inlined, which lets Finalize run cleanly. Re-running
        Finalize after that should produce a fresh, complete result.
      </Notice>
    );
  }
  // Reached only when a Finalize exists and none of the three flags is set.
  return (
    <p className="flex items-center gap-2 text-ink-soft text-sm">
      <Check aria-hidden className="size-4 shrink-0 text-good" />
      Finalize is current. Exports include the {tail}.
    </p>
  );
}
