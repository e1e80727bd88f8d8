/*
 * Lists the pieces that may be donors and lets the user tick up to four of them and name one as
 * the base. The list comes from the server, is narrowed to the chosen writing type and to drafts
 * that are long enough, and each row reads its state from the composition. Ticking a row gives it
 * a place among pieceIds, and from that place come its letter and its base button.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import { classNames } from '#lib/ui/class-names.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { countOf } from '#lib/words/count-of.js';
import type { PieceList, PieceSummary } from '#shared/writing/writing-requests.js';
import { PIECES } from '../state/writing-requests.js';
import { BaseChoice } from './base-choice.js';
import { isLongEnough, MAX_DONORS } from './donors.js';
import type { Composition } from './use-compose.js';

/** The pieces of the studio that can be donors. */
export function DonorPiecePicker({ composition }: { composition: Composition }) {
  // While there is no data, an error decides between the message with a retry and the loading
  // state. An error beside data is not shown here.
  const { data, error, reload } = useAnswer<PieceList>(PIECES);
  const { writingType } = composition;
  if (!data) {
    return error ? (
      <ErrorState title="Your pieces could not be loaded" message={error} onRetry={() => void reload()} />
    ) : (
      <LoadingState />
    );
  }
  // The type must be the very one chosen, and a draft of 50 words is still left out while one of
  // 51 is in.
  const candidates = data.pieces.filter((piece) => piece.writingType === writingType && isLongEnough(piece));
  if (candidates.length === 0) {
    return (
      <p className="rounded-md border border-line border-dashed p-4 text-ink-faint text-sm">
        No {writingType.replace(/_/g, ' ')} pieces with substantive drafts yet. Switch to "From uploads" mode,
        or generate a few drafts first.
      </p>
    );
  }
  return (
    <ul className="flex max-h-60 flex-col gap-1 overflow-y-auto">
      {candidates.map((piece) => (
        <DonorPiece key={piece.id} piece={piece} composition={composition} />
      ))}
    </ul>
  );
}

/**
 * At the limit the rows that are not ticked are disabled, but a ticked one can still be unticked
 * to make room.
 */
function DonorPiece({ piece, composition }: { piece: PieceSummary; composition: Composition }) {
  const { pieceIds, baseIndex, isComposing, togglePiece, setBaseId } = composition;
  const { id, wordCount, sourceCount, refinerPassCount } = piece;
  // The place in the order of ticking, not in this list: the piece ticked first is A wherever it
  // stands. It is -1 for one that is not ticked.
  const position = pieceIds.indexOf(id);
  const isChosen = position >= 0;
  const isBase = isChosen && position === baseIndex;
  // A title of nothing but spaces counts as none, so that the checkbox still has a name.
  const title = piece.title.trim() || 'Untitled';
  return (
    <li
      className={classNames(
        'flex items-center gap-3 rounded-md border px-3 py-2',
        isBase ? 'border-sun bg-raised' : isChosen ? 'border-line-strong bg-raised' : 'border-line',
      )}
    >
      <label className="flex min-w-0 flex-1 cursor-pointer items-center gap-3">
        <input
          type="checkbox"
          aria-label={title}
          checked={isChosen}
          disabled={isComposing || (!isChosen && pieceIds.length >= MAX_DONORS)}
          onChange={() => togglePiece(id)}
          className="size-4 shrink-0"
        />
        <span className="min-w-0">
          <span className="block truncate text-sm">{title}</span>
          <span className="block text-ink-faint text-xs tabular-nums">
            {countOf(wordCount, 'word')} · {countOf(sourceCount, 'source')} ·{' '}
            {countOf(refinerPassCount, 'refine')}
          </span>
        </span>
      </label>
      {isChosen && (
        <BaseChoice {...{ position, isBase }} disabled={isComposing} onChoose={() => setBaseId(id)} />
      )}
    </li>
  );
}
