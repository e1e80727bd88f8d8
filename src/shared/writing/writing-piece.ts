import { randomLetters } from '../values/random-id.js';
import { defaultTargetLengthFor, isWritingType, type WritingPiece } from './writing.js';

/** A new piece. Stored ones are laid over it, so that they have the fields that came later. */
export function defaultPiece(writingType?: unknown, now = new Date()): WritingPiece {
  const time = now.toISOString();
  return {
    id: makePieceId(now),
    writingType: isWritingType(writingType) ? writingType : 'blog',
    title: '',
    brief: { angleNotes: '', targetLength: defaultTargetLengthFor(writingType), audience: '' },
    targetKeyword: '',
    relatedKeywords: [],
    sitemapUrl: '',
    sitemapPages: [],
    sitemapLastFetchedAt: null,
    sources: [],
    toneProfileId: null,
    pressProfileId: null,
    quotations: '',
    quotationsList: [],
    quotesProtected: true,
    releaseDate: '',
    embargoUntil: '',
    useIdentityPrimer: false,
    draft: '',
    refinerHistory: [],
    finalizeOutput: null,
    factCheckOutput: null,
    factCheckSnapshot: '',
    createdAt: time,
    updatedAt: time,
    publishedNotebookPageId: null,
  };
}

/** Also the name of the piece's file, so it has no colons. */
export function makePieceId(now = new Date()): string {
  return `piece_${now.toISOString().replace(/[:.]/g, '-').slice(0, 19)}_${randomLetters(4)}`;
}
