/*
 * Loads the list of pieces, leaves out the untouched ones and decides what the screen shows: a
 * piece being opened, the first steps, the cards, a failed load or the wait for the list. Pieces
 * then narrows the list to the type chosen and sorts it. That choice, the id of the piece being
 * opened and the dismissible error lie in the shared writing state, while the list and its load
 * error belong to the request made here.
 */
import { PenLine } from 'lucide-react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Choice } from '#lib/ui/choice.js';
import { Notice } from '#lib/ui/notice.js';
import { Screen } from '#lib/ui/screen.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { useLasting } from '#lib/work/use-lasting.js';
import type { WritingType } from '#shared/writing/writing.js';
import type { PieceList, PieceSummary } from '#shared/writing/writing-requests.js';
import { NewPieceMenu } from '../new-piece-menu.js';
import { isUntouched } from '../state/unwritten.js';
import { useWriting, useWritingState } from '../state/use-writing.js';
import { PIECES } from '../state/writing-requests.js';
import { WRITING_TYPES, writingTypeLabel } from '../writing-types.js';
import { PieceCard } from './piece-card.js';
import { TextCards } from './text-card.js';

/** All pieces, the one that was worked on last first. */
export function PieceShelf() {
  const writing = useWriting();
  // An error from the shared writing state, shown above the shelf until it is dismissed. The load
  // error below is another one: it takes the place of the cards and offers a retry.
  const error = useWritingState((state) => state.error);
  const openingId = useWritingState((state) => state.openingId);
  const { data, error: loadError, reload } = useAnswer<PieceList>(PIECES);
  // Stays undefined until there is an answer, which the branches below need to tell "not loaded
  // yet" from "loaded, but empty". A list with nothing but untouched pieces counts as empty and
  // leads to the first steps.
  const pieces = data?.pieces.filter((piece) => !isUntouched(piece));
  // Those that lie here say so themselves.
  const isOpeningOther = useLasting(openingId !== null && !pieces?.some(({ id }) => id === openingId));
  // The order of the branches matters. Opening a piece that has no card here comes first, as no
  // card could show it. Loaded pieces come before the load error, so the error fills the screen
  // just when there is no list to show.
  return (
    <Screen
      title="Writing"
      answers={[{ data, error: loadError, reload }]}
      actions={pieces && <NewPieceMenu isFirst={pieces.length === 0} />}
    >
      {error && (
        <Notice tone="bad" onDismiss={() => writing.state.setState({ error: null })}>
          {error}
        </Notice>
      )}
      {isOpeningOther ? (
        <LoadingState label="Opening…" />
      ) : pieces?.length === 0 ? (
        <FirstSteps />
      ) : pieces ? (
        <Pieces pieces={pieces} />
      ) : loadError ? (
        <ErrorState
          title="Your pieces could not be loaded"
          message={loadError}
          onRetry={() => void reload()}
        />
      ) : (
        <LoadingState />
      )}
    </Screen>
  );
}

/**
 * Gets at least one piece, since the shelf shows the first steps for an empty list. No rows
 * therefore means that the chosen type has none.
 */
function Pieces({ pieces }: { pieces: PieceSummary[] }) {
  const writing = useWriting();
  const shown = useWritingState((state) => state.shelfType);
  // Counts in the full list and not in the rows shown, so the numbers on the choices stay the same
  // whichever type is chosen.
  const count = (type: WritingType) => pieces.filter(({ writingType }) => writingType === type).length;
  const types = WRITING_TYPES.map(({ value, plural }) => ({ value, label: plural, count: count(value) }));
  // Compares the times as text, the later one first, which holds as long as they are written in
  // one format with the largest unit in front. Filtering and toSorted both make new arrays, so the
  // list that was passed in keeps its order.
  const rows = pieces
    .filter(({ writingType }) => shown === 'all' || writingType === shown)
    .toSorted((one, other) => other.updatedAt.localeCompare(one.updatedAt));
  return (
    <>
      <Choice
        label="Writing type"
        isLabelHidden
        options={[{ value: 'all', label: 'All', count: pieces.length }, ...types]}
        value={shown}
        onChange={(shelfType) => writing.state.setState({ shelfType })}
      />
      {rows.length === 0 && shown !== 'all' && (
        <p className="text-ink-faint text-sm">No {writingTypeLabel(shown).toLowerCase()} pieces yet.</p>
      )}
      <TextCards>
        {rows.map((piece) => (
          <PieceCard key={piece.id} piece={piece} />
        ))}
      </TextCards>
    </>
  );
}

/**
 * Offers two types directly, for a user who has nothing on the shelf yet. The menu at the top of
 * the screen stays there beside it.
 */
function FirstSteps() {
  const writing = useWriting();
  return (
    <EmptyState
      icon={<PenLine />}
      title="What do you want to write?"
      hint="No pieces yet. Click + New to start. Write it yourself, or note what it is about and have a model write the first draft. It can also suggest changes and check your facts; you decide what goes into the text."
      action={
        <div className="flex flex-wrap justify-center gap-2">
          <Button look="primary" onClick={() => void writing.createPiece('blog')}>
            New blog post
          </Button>
          <Button onClick={() => void writing.createPiece('press_release')}>New press release</Button>
        </div>
      }
    />
  );
}
