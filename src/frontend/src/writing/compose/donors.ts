import type { DonorDraft, PieceSummary } from '#shared/writing/writing-requests.js';

export const MAX_DONORS = 4;

/** In characters: the server leaves out what is shorter. */
export const SHORTEST_DONOR = 100;

/** In words: drafts up to this length have nothing to give. */
const TOO_SHORT = 50;

export const isLongEnough = ({ wordCount }: PieceSummary) => wordCount > TOO_SHORT;

/** A draft that was written elsewhere. */
export type UploadedDonor = DonorDraft & { id: string; filename: string };

/** The name that the guidance calls a donor by. */
export function letterOf(position: number): string {
  return String.fromCharCode(65 + position);
}
