import { findChangedFields, mergeFields } from '#lib/documents/item-fields.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { PieceChanges } from '#shared/writing/writing-requests.js';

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

/** What the user may change of a piece. */
export type PieceEdits = Partial<Pick<WritingPiece, (typeof EDITABLE_FIELDS)[number] | 'sources'>>;

/** What differs from the piece as the server has it. Other windows may have changed the rest, which stays. */
export function findChanges(piece: WritingPiece, stored: WritingPiece): PieceChanges {
  const addSources = without(piece.sources, stored.sources);
  const removeSourceIds = without(stored.sources, piece.sources).map(({ id }) => id);
  return {
    ...findChangedFields(piece, stored, EDITABLE_FIELDS),
    ...(addSources.length > 0 && { addSources }),
    ...(removeSourceIds.length > 0 && { removeSourceIds }),
  };
}

/** The piece as the server has answered it, with all that the user has changed since the request was made. */
export function mergeAnswer(
  answer: WritingPiece,
  { item, since }: { item: WritingPiece; since: WritingPiece },
): WritingPiece {
  const removed = without(since.sources, item.sources);
  const added = without(without(item.sources, since.sources), answer.sources);
  return {
    ...mergeFields(answer, { item, since }, EDITABLE_FIELDS),
    sources: [...added, ...without(answer.sources, removed)],
  };
}

/** A piece that comes back from what was kept on this computer has no sources. */
function without<Item extends { id: string }>(items: Item[] = [], others: Item[] = []): Item[] {
  const ids = new Set(others.map(({ id }) => id));
  return items.filter(({ id }) => !ids.has(id));
}
