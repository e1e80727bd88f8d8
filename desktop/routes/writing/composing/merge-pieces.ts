/*
 * Builds a new piece from a default one, the settings of one donor and the sources of all, and
 * records where it came from. Nothing is stored here, and the title, draft and quotations stay at
 * their defaults.
 */
import { randomLetters } from '#shared/values/random-id.js';
import type { SourceItem, WritingPiece, WritingType } from '#shared/writing/writing.js';
import { defaultPiece } from '#shared/writing/writing-piece.js';
import { sourceKey } from '../checks/link-checks.js';

/** The piece into which the drafts of others go. It has their sources, and all else from the base piece but its quotes. */
export function mergePieces(
  donors: WritingPiece[],
  baseIdx: number,
  { writingType, guidance }: { writingType: WritingType; guidance: string },
): WritingPiece {
  // The caller must pass an index that lies within the donors; it is not checked here.
  const base = donors[baseIdx]!;
  const piece = defaultPiece(writingType);
  const { angleNotes, audience, targetLength } = base.brief;
  return {
    ...piece,
    brief: {
      angleNotes: angleNotes ?? '',
      targetLength: Number(targetLength) || piece.brief.targetLength,
      audience: audience ?? '',
    },
    targetKeyword: base.targetKeyword ?? '',
    relatedKeywords: base.relatedKeywords,
    sitemapUrl: base.sitemapUrl ?? '',
    sitemapPages: base.sitemapPages,
    sitemapLastFetchedAt: base.sitemapLastFetchedAt || null,
    toneProfileId: base.toneProfileId || null,
    pressProfileId: base.pressProfileId || null,
    useIdentityPrimer: Boolean(base.useIdentityPrimer),
    sources: uniteSources([base, ...donors.filter((donor) => donor !== base)]),
    composedFrom: {
      donorPieceIds: donors.map(({ id }) => id),
      donorTitles: donors.map(({ title }) => title || 'Untitled'),
      baseIdx,
      composedAt: new Date().toISOString(),
      guidance,
      mode: 'from-pieces',
    },
  };
}

/**
 * Keeps the first source for each address, so the order of the donors decides which copy survives.
 * Each one kept gets a new id, as two donors may use the same.
 */
function uniteSources(donors: WritingPiece[]): SourceItem[] {
  const known = new Set<string>();
  return donors
    .flatMap(({ sources }) => sources)
    .filter(({ sourceUrl }) => {
      const key = sourceUrl?.trim() && sourceKey(sourceUrl.trim());
      // Sources without an address can't be compared, so all of them stay.
      if (!key) return true;
      const isNew = !known.has(key);
      known.add(key);
      return isNew;
    })
    .map((source) => ({ ...source, id: `src-${Date.now()}-${randomLetters(6)}` }));
}
