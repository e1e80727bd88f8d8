/*
 * Lists the pieces of the chosen writing type and opens the one that is pressed. The loaded list
 * holds the pieces of all types; the choice lives in the shared writing state, where the type
 * switch sets it and PieceRows reads it to filter. PieceListPanel decides between list, error and
 * loading, PieceRows between rows and a message, and PieceRow follows the open piece in the shared
 * state to mark itself.
 */
import { BookOpenCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import type { PieceList, PieceSummary } from '../../../shared/writing-requests.js';
import { classNames } from '../lib/class-names.js';
import { Choice } from '../lib/ui/choice.js';
import { Notice } from '../lib/ui/notice.js';
import { ErrorState, LoadingState } from '../lib/ui/states.js';
import { useAnswer } from '../lib/use-answer.js';
import { NewPieceMenu } from './new-piece-menu.js';
import { useWriting, useWritingState } from './state/use-writing.js';
import { PIECES } from './state/writing-requests.js';
import { WRITING_TYPES, writingTypeLabel } from './writing-types.js';

type PieceListPanelProps = {
  /** What went wrong, where nothing else on the screen can tell it. */
  error: string | null;
  /** Stands below the words that there are no pieces yet. */
  whenEmpty: ReactNode;
  /**
   * Runs on each press on a row, also on the row of the piece that is already open.
   */
  onOpen: () => void;
};

/** The pieces of one writing type, the newest first. */
export function PieceListPanel({ error: writingError, whenEmpty, onOpen }: PieceListPanelProps) {
  const writing = useWriting();
  const writingType = useWritingState((state) => state.writingType);
  // `data` is looked at before `error` below, so a list that is there stays in sight even if an
  // error is set beside it. The error view appears only while there is no list at all.
  const { data, error, reload } = useAnswer<PieceList>(PIECES);
  // Undefined until the list is there, so that an unknown count is not given as 0. After that, a
  // type without pieces counts 0.
  const count = (type: string) => data?.pieces.filter((piece) => piece.writingType === type).length;
  return (
    <section aria-label="Pieces" className="flex min-h-0 flex-1 flex-col">
      <header className="flex items-center justify-between gap-3 pt-5 pr-4 pb-3 pl-10">
        <h1 className="font-semibold text-xl">Writing</h1>
        <NewPieceMenu />
      </header>
      <div className="border-line border-b pr-4 pb-3 pl-10">
        <Choice
          label="Writing type"
          isLabelHidden
          options={WRITING_TYPES.map((type) => ({ ...type, count: count(type.value) }))}
          value={writingType}
          onChange={(writingType) => writing.state.setState({ writingType })}
        />
      </div>
      {writingError && (
        <div className="pt-3 pr-4 pl-10">
          <Notice tone="bad">{writingError}</Notice>
        </div>
      )}
      {data ? (
        <>
          <PieceRows pieces={data.pieces} onOpen={onOpen} />
          {data.pieces.length === 0 && whenEmpty}
        </>
      ) : error ? (
        <ErrorState title="Your pieces could not be loaded" message={error} onRetry={() => void reload()} />
      ) : (
        <LoadingState />
      )}
    </section>
  );
}

function PieceRows({ pieces, onOpen }: { pieces: PieceSummary[]; onOpen: () => void }) {
  const writingType = useWritingState((state) => state.writingType);
  // Filtering keeps the order of the loaded list, and nothing here sorts it.
  const rows = pieces.filter((piece) => piece.writingType === writingType);
  // Two cases end here. With no pieces at all, the message says how to start, and the panel adds
  // `whenEmpty` below it. With three pieces that are all of another type, it names the chosen type
  // instead, and `whenEmpty` is left out.
  if (rows.length === 0) {
    return (
      <p className="py-6 pr-4 pl-10 text-ink-faint text-sm">
        {pieces.length === 0
          ? 'No pieces yet. Click + New to start.'
          : `No ${writingTypeLabel(writingType).toLowerCase()} pieces yet.`}
      </p>
    );
  }
  return (
    <ul className="min-h-0 flex-1 overflow-y-auto">
      {rows.map((piece) => (
        <PieceRow key={piece.id} piece={piece} onOpen={onOpen} />
      ))}
    </ul>
  );
}

function PieceRow({ piece, onOpen }: { piece: PieceSummary; onOpen: () => void }) {
  // Taken off its object and called by itself, so `openPiece` has to work without `this`.
  const { openPiece } = useWriting();
  // Without an open piece this compares undefined with the id, and no row is marked. Where it is
  // true, the title comes from the open piece, and only null or undefined falls back to the list:
  // a title that was just emptied stays empty and shows as 'Untitled'.
  const isOpen = useWritingState((state) => state.piece?.id === piece.id);
  // The open piece may have a newer title than the list.
  const title = useWritingState((state) => (isOpen ? state.piece?.title : null)) ?? piece.title;
  // The word count is always shown, while sources and refines appear only above 0. A 'blog' piece
  // with 820 words, no sources and 2 passes reads "blog · 820 words · 2 refines".
  const { id, writingType, wordCount, sourceCount, refinerPassCount, publishedNotebookPageId } = piece;
  return (
    <li>
      <button
        type="button"
        aria-current={isOpen}
        onClick={() => {
          // Not awaited: `onOpen` runs at once, while the piece may still be loading.
          void openPiece(id);
          onOpen();
        }}
        className={classNames(
          'flex w-full flex-col border-l-2 py-2.5 pr-4 pl-[38px] text-left -outline-offset-2',
          isOpen ? 'border-sun bg-raised' : 'border-transparent hover:bg-raised',
        )}
      >
        <span className="flex w-full items-center gap-1.5">
          <span className={classNames('min-w-0 truncate font-medium', !title.trim() && 'text-ink-soft')}>
            {title.trim() || 'Untitled'}
          </span>
          {publishedNotebookPageId && (
            <BookOpenCheck aria-label="Published to the notebook" className="size-3.5 shrink-0 text-good" />
          )}
        </span>
        <span className="text-ink-faint text-xs tabular-nums">
          {writingType.replace(/_/g, ' ')} · {wordCount} words
          {sourceCount > 0 && ` · ${sourceCount} sources`}
          {refinerPassCount > 0 && ` · ${refinerPassCount} refines`}
        </span>
      </button>
    </li>
  );
}
