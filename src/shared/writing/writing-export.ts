import { cutText } from '../texts/cut-text.js';
import { isLocalDay, type LocalDay } from '../values/local-day.js';
import type { WritingPiece } from './writing.js';

export type ExportSourceChoice = {
  /** The text to export. */
  source: string;
  /** The draft was edited after finalising. */
  isStale: boolean;
  /** The finalised text lacks a summary or questions that the draft has from an earlier run. */
  isIncomplete: boolean;
  hasFinalize: boolean;
  /** The user was shown the finalised text and keeps their own. */
  isRefused: boolean;
};

type ExportedPiece = Pick<WritingPiece, 'writingType' | 'draft' | 'updatedAt' | 'finalizeOutput'>;

const MAX_SLUG_LENGTH = 80;
const SUMMARY_MARKS = [/what you['’]ll learn/, /<p>\s*<strong>\s*Here/i];
const QUESTIONS_MARKS = [/<h[23]>\s*Frequently\s+Asked/i, /^#{2,3}\s+Frequently\s+Asked/im];

/** The finalised text while it is up to date and the user has not decided on it, else the draft, in which nothing is missing that the user wrote. */
export function pickExportSource(piece: ExportedPiece, toleranceSeconds = 60): ExportSourceChoice {
  const draft = piece.draft || '';
  const finalDraft = piece.finalizeOutput?.finalDraft || '';
  const hasFinalize = Boolean(finalDraft);
  const isStale = hasFinalize && hasChangedSince(piece, toleranceSeconds);
  const isIncomplete = hasFinalize && piece.writingType === 'blog' && lacksParts(piece);
  const { isDecided = false, inputDraft } = piece.finalizeOutput ?? {};
  const isCurrent = hasFinalize && !isStale && !isIncomplete && !isDecided;
  const isRefused = isDecided && draft === inputDraft && draft !== finalDraft;
  return { source: isCurrent ? finalDraft : draft, isStale, isIncomplete, hasFinalize, isRefused };
}

function hasChangedSince(
  { draft, updatedAt, finalizeOutput }: ExportedPiece,
  toleranceSeconds: number,
): boolean {
  const { inputDraft, finalDraft, ranAt, finalizedAt } = finalizeOutput ?? {};
  if (inputDraft !== undefined) return draft !== inputDraft && draft !== finalDraft;
  // A time that is missing or unreadable is not a number, and compares as "not later".
  return Date.parse(updatedAt) - Date.parse(ranAt ?? finalizedAt ?? '') > toleranceSeconds * 1000;
}

function lacksParts({ draft, finalizeOutput }: ExportedPiece): boolean {
  const { bulletSummary, faqs, finalDraft = '' } = finalizeOutput ?? {};
  // Finalising leaves what the author wrote under such headings: then nothing is lost.
  const areLost = (marks: RegExp[]) =>
    marks.some((mark) => mark.test(draft)) && !marks.some((mark) => mark.test(finalDraft));
  return (!bulletSummary?.length && areLost(SUMMARY_MARKS)) || (!faqs?.length && areLost(QUESTIONS_MARKS));
}

/** The name of an exported file, without its ending. */
export function buildExportSlug(title: string | null | undefined, untitled = 'untitled'): string {
  const slug = (title || untitled)
    .normalize('NFC')
    .toLowerCase()
    // Vowel signs and joiners belong to the letters before them.
    .replace(/[^\p{L}\p{M}\p{N}\p{Join_Control} _.-]+/gu, ' ')
    .replace(/\s+/g, '-')
    .replace(/-+/g, '-')
    .replace(/^[-.]+|[-.]+$/g, '');
  if (slug.length <= MAX_SLUG_LENGTH) return slug || untitled;
  const cut = cutText(slug, MAX_SLUG_LENGTH);
  const lastHyphen = cut.lastIndexOf('-');
  return lastHyphen > MAX_SLUG_LENGTH / 2 ? cut.slice(0, lastHyphen) : cut;
}

/** The day itself, such as 2026-05-17, when there is such a day, else an empty text. */
export function validateDatePrefix(value: unknown): LocalDay | '' {
  const day = typeof value === 'string' ? value.trim() : '';
  return isLocalDay(day) ? day : '';
}

/**
 * The query parameter `webPictures` of an export, where the user has not agreed to fetching them: the address of a picture can
 * carry out what somebody has put into it. "ask" refuses with `PictureSites` where there are any.
 */
export type WebPictures = 'ask' | 'leave-out';

export type PictureSites = { pictureSites: string[] };
