import type { WritingPiece } from '../../../../shared/writing.js';
import type { PieceChanges } from '../../../../shared/writing-requests.js';

/** What the user may change of a piece, beside its draft and its sources. */
export const EDITABLE_FIELDS = [
  'writingType',
  'title',
  'brief',
  'targetKeyword',
  'relatedKeywords',
  'sitemapUrl',
  'toneProfileId',
  'pressProfileId',
  'quotations',
  'quotationsList',
  'quotesProtected',
  'releaseDate',
  'embargoUntil',
  'useIdentityPrimer',
] as const satisfies (keyof WritingPiece)[];

export type EditableFields = Pick<WritingPiece, (typeof EDITABLE_FIELDS)[number]>;

/** What differs from the piece as the server has it. Other windows may have changed the rest, which stays. */
export function findChanges(piece: WritingPiece, stored: WritingPiece): PieceChanges {
  const changed = EDITABLE_FIELDS.filter((field) => !isSame(piece[field], stored[field]));
  const addSources = without(piece.sources, stored.sources);
  const removeSourceIds = without(stored.sources, piece.sources).map(({ id }) => id);
  return {
    ...Object.fromEntries(changed.map((field) => [field, piece[field]])),
    ...(addSources.length > 0 && { addSources }),
    ...(removeSourceIds.length > 0 && { removeSourceIds }),
  };
}

/**
 * The piece as the server has answered it, with all that the user has changed since the request was made. The draft is
 * always the one on the screen.
 */
export function mergeAnswer(answer: WritingPiece, piece: WritingPiece, since: WritingPiece): WritingPiece {
  const kept = EDITABLE_FIELDS.filter(
    (field) => !isSame(piece[field], since[field]) || isSame(piece[field], answer[field]),
  );
  const removed = without(since.sources, piece.sources);
  const added = without(without(piece.sources, since.sources), answer.sources);
  return {
    ...answer,
    ...Object.fromEntries(kept.map((field) => [field, piece[field]])),
    draft: piece.draft,
    sources: [...added, ...without(answer.sources, removed)],
  };
}

function without<Item extends { id: string }>(items: Item[], others: Item[]): Item[] {
  const ids = new Set(others.map(({ id }) => id));
  return items.filter(({ id }) => !ids.has(id));
}

/** The server trims some texts, which must not take away the blank before the next word. */
function isSame(one: unknown, other: unknown): boolean {
  if (typeof one === 'string' && typeof other === 'string') return one.trim() === other.trim();
  return JSON.stringify(one) === JSON.stringify(other);
}
