import type { WritingPiece, WritingType } from '#shared/writing/writing.js';
import type { AutoCheckResult } from '#shared/writing/writing-steps.js';
import { readDraft } from './checked-draft.js';

type Check = {
  id: string;
  label: string;
  weight: number;
  /** For every piece when none is named. */
  writingType?: WritingType;
  /** Said of pieces of another type; by default it names theirs. */
  notApplicable?: string;
};

/** `weight` where it differs from the check's own. */
export type Finding = Pick<AutoCheckResult, 'status' | 'score' | 'message'> & { weight?: number };

/** Makes a check of what it measures. `draft` is the piece's, in Markdown. */
export function defineCheck(
  { id, label, weight, writingType, notApplicable }: Check,
  measure: (piece: WritingPiece, draft: string) => Finding,
): (piece: WritingPiece, draft?: string) => AutoCheckResult {
  return (piece, draft = readDraft(piece)) => {
    const applies = !writingType || writingType === piece.writingType;
    const finding = applies
      ? measure(piece, draft)
      : notAbout(notApplicable ?? `Not applicable to ${piece.writingType.replaceAll('_', ' ')}`);
    const { status, message, score } = finding;
    return { id, label, status, message, score, weight: finding.weight ?? weight };
  };
}

/** For a piece that has nothing to measure. */
export function notAbout(message: string): Finding {
  return { status: 'na', message, score: 1, weight: 0 };
}
