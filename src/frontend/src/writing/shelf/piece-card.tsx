/*
 * Turns the summary of a piece into the slots of a TextCard: its type and stage above the title,
 * its counts and last change below. The card changes nothing itself. A click goes to openPiece or
 * to the delete hook, and the shared writing state tells it when its own piece is being opened.
 */
import { BookOpenCheck } from 'lucide-react';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { countOf } from '#lib/words/count-of.js';
import type { PieceSummary } from '#shared/writing/writing-requests.js';
import { useWriting, useWritingState } from '../state/use-writing.js';
import { useDeletePiece } from '../use-delete-piece.js';
import { TextCard } from './text-card.js';

/** A piece as it begins, and how far it has come. */
export function PieceCard({ piece }: { piece: PieceSummary }) {
  const { openPiece } = useWriting();
  const deletePiece = useDeletePiece();
  // Compares ids, so that of many cards just the one whose piece is on its way says so.
  const isOpening = useWritingState(({ openingId }) => openingId === piece.id);
  const { id, writingType, wordCount, sourceCount, refinerPassCount, beginning, updatedAt } = piece;
  // A title of nothing but spaces counts as none. The same words go to the card and to the delete
  // request, so both name the piece alike.
  const title = piece.title.trim() || 'Untitled';
  const stage = nameStage(piece);
  return (
    <TextCard
      kind={
        <>
          <span className="uppercase tracking-wide">{writingType.replace(/_/g, ' ')}</span>
          <span className={stage.look}>{stage.name}</span>
          {piece.publishedNotebookPageId && (
            <BookOpenCheck aria-label="Published to the notebook" className="text-good" />
          )}
        </>
      }
      title={title}
      beginning={beginning}
      isNote={wordCount === 0}
      facts={
        <>
          <span className="tabular-nums">
            {countOf(wordCount, 'word')}
            {sourceCount > 0 && ` · ${countOf(sourceCount, 'source')}`}
            {refinerPassCount > 0 && ` · ${countOf(refinerPassCount, 'refine')}`}
          </span>
          <span className="ml-auto">
            <RelativeTime time={updatedAt} />
          </span>
        </>
      }
      isOpening={isOpening}
      onOpen={() => void openPiece(id)}
      onDelete={() => void deletePiece({ id, title })}
    />
  );
}

/**
 * Being final outweighs the word count, so it is asked first. Otherwise a single word makes an
 * idea a draft: 0 words give 'Idea', 1 gives 'Draft'.
 */
function nameStage({ wordCount, isFinal }: PieceSummary) {
  if (isFinal) return { name: 'Ready to publish', look: 'text-good' };
  return wordCount > 0 ? { name: 'Draft', look: 'text-info' } : { name: 'Idea', look: 'text-violet' };
}
