import { findHeadline, withDraftTitle } from '#shared/writing/draft-title.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { findLoss, type Loss } from '../../system/texts/replace-text.js';
import type { NewVersion } from './piece-versions.js';

type HistoryOwner = { refinerHistory: NewVersion[] };
type DraftOwner = HistoryOwner & Pick<WritingPiece, 'draft' | 'title' | 'writingType'>;

/**
 * The only way to a new draft: what nobody could type back stays in the history, and the piece is called as its new heading
 * says. `base` is the text, or its hash, on which the new one was written. Steps that had a model write it give none.
 */
export function replaceDraft(piece: DraftOwner, next: string, base?: string): void {
  const old = piece.draft ?? '';
  const loss = findLoss({ stored: old, next, base });
  if (loss) addHistoryEntry(piece, { ...createCheckpoint(old, { label: describeLoss(loss) }), loss });
  const heading = findHeadline(next, piece.writingType)?.title;
  if (heading && heading !== findHeadline(old, piece.writingType)?.title) piece.title = heading;
  piece.draft = next;
}

/**
 * A draft that comes from a time when the piece was called `titleThen`: a model began to write it, or it was kept. What the
 * user has called the piece since stands above it.
 */
export function withTitleSince(
  draft: string,
  { title, writingType }: Pick<WritingPiece, 'title' | 'writingType'>,
  titleThen = title,
): string {
  return title === titleThen ? draft : withDraftTitle(draft, title, writingType);
}

/** Puts an entry in front. What makes room for it, the store of the versions decides. */
export function addHistoryEntry(piece: HistoryOwner, entry: NewVersion): void {
  piece.refinerHistory = [entry, ...piece.refinerHistory];
}

/** A state to which the user can go back. */
export function createCheckpoint(
  draft: string,
  { label = '', now = Date.now(), isSaved }: { label?: string; now?: number; isSaved?: true } = {},
): RefinerHistoryEntry {
  return {
    ranAt: new Date(now).toISOString(),
    editorNotes: '',
    inputDraft: draft,
    result: { assessment: label || 'Manual checkpoint', suggestions: [], revisedDraft: draft },
    autoChecks: null,
    model: null,
    isCheckpoint: true,
    checkpointLabel: label,
    ...(isSaved && { isSaved }),
  };
}

/** By this the user finds what is gone. */
function describeLoss(loss: Loss): string {
  if (loss === 'text') return 'Before a newer draft';
  return loss.quote ? `Cut: “${loss.quote}”` : 'Cut: a picture';
}
