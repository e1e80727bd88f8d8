import { listOf, textOf } from '#shared/values/unknown-values.js';
import { findHeadline, withDraftTitle } from '#shared/writing/draft-title.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { findLoss, isHeld, type Loss } from '../../system/texts/replace-text.js';

type HistoryOwner = Pick<WritingPiece, 'draft' | 'refinerHistory'>;
type DraftOwner = HistoryOwner & Pick<WritingPiece, 'title' | 'writingType'>;

const MAX_ENTRIES = 20;

/**
 * The only way to a new draft: what nobody could type back stays in the history, and the piece is called as its new heading
 * says. `base` is the text, or its hash, on which the new one was written. Steps that had a model write it give none.
 */
export function replaceDraft(piece: DraftOwner, next: string, base?: string): void {
  const old = piece.draft ?? '';
  const loss = findLoss({ stored: old, next, base });
  if (loss && !isHeld(loss, old, listDrafts(piece))) {
    addHistoryEntry(piece, createCheckpoint(old, { label: describeLoss(loss) }));
  }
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

/** Puts an entry in front. Where the history is full, the entry goes of which the others hold the most, else the oldest. */
export function addHistoryEntry(piece: HistoryOwner, entry: RefinerHistoryEntry): void {
  const entries = [entry, ...listOf(piece.refinerHistory)] as RefinerHistoryEntry[];
  while (entries.length > MAX_ENTRIES) entries.splice(findLeastNeeded(entries, piece.draft), 1);
  piece.refinerHistory = entries;
}

/** A state to which the user can go back. */
export function createCheckpoint(
  draft: string,
  { label = '', now = Date.now() }: { label?: string; now?: number } = {},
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
  };
}

function listDrafts({ refinerHistory }: HistoryOwner): string[] {
  return listOf(refinerHistory).map((entry) => textOf((entry as RefinerHistoryEntry | null)?.inputDraft));
}

/** By this the user finds what is gone. */
function describeLoss(loss: Loss): string {
  if (loss === 'text') return 'Before a newer draft';
  return loss.quote ? `Cut: “${loss.quote}”` : 'Cut: a picture';
}

function findLeastNeeded(entries: RefinerHistoryEntry[], draft: string): number {
  const texts = entries.map((entry) => new Set(readLines(entry?.inputDraft)));
  const counts = new Map<string, number>();
  for (const line of [...texts, new Set(readLines(draft))].flatMap((lines) => [...lines])) {
    counts.set(line, (counts.get(line) ?? 0) + 1);
  }
  // The newest is only just being added, and the latest revision may still wait to be applied.
  const latestRevision = entries.findIndex((entry) => !entry?.isCheckpoint);
  const own = texts.map((lines, index) =>
    index === 0 || index === latestRevision
      ? Number.POSITIVE_INFINITY
      : [...lines].reduce((sum, line) => sum + (counts.get(line) === 1 ? line.length : 0), 0),
  );
  return own.lastIndexOf(Math.min(...own));
}

function readLines(text: unknown): string[] {
  return textOf(text)
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
}
