/*
 * Frames the picker of pieces with a count of those chosen, the writing type that limits the list,
 * and what the base gives to the new piece. The warning stands apart from the picker, so it shows
 * even where the list is empty or still loading.
 */
import { Captioned } from '#lib/ui/captioned.js';
import { Notice } from '#lib/ui/notice.js';
import { DonorPiecePicker } from './donor-piece-picker.js';
import { MAX_DONORS } from './donors.js';
import type { Composition } from './use-compose.js';

export function DonorPieces({ composition }: { composition: Composition }) {
  // lacksDonor tells that a chosen piece is gone. Letters follow places, so without the first of
  // three the former B is now A, and guidance written before may mean another piece.
  const { pieceIds, writingType, lacksDonor } = composition;
  return (
    <Captioned title={`Donor Pieces (${pieceIds.length}/${MAX_DONORS})`}>
      <div className="flex flex-col gap-2">
        <p className="text-ink-faint text-xs">Showing {writingType.replace(/_/g, ' ')} pieces only</p>
        <DonorPiecePicker composition={composition} />
        {lacksDonor && (
          <Notice tone="warning">
            A piece that you had chosen is no longer there. The others may have new letters: see whether your
            guidance still names the right ones.
          </Notice>
        )}
        {pieceIds.length > 0 && (
          <p className="text-ink-faint text-xs">
            <strong>Base piece</strong> contributes structural bones AND transfers tone profile, target
            keyword, related keywords, brief, and sitemap to the new piece. Sources from all donors are{' '}
            <strong>unioned</strong> into the composed piece's source list.
          </p>
        )}
      </div>
    </Captioned>
  );
}
