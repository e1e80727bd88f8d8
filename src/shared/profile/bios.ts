export type BioPreset = 'byline' | 'short-bio' | 'about-page';
export type BioPerspective = 'first-person' | 'third-person';

/** How many words a bio of each kind aims at, unless the user wants another length. */
export const PRESET_WORDS: Record<BioPreset, number> = { byline: 30, 'short-bio': 60, 'about-page': 320 };

export const TARGET_WORDS_MIN = 10;
export const TARGET_WORDS_MAX = 2000;

/** What the generator may read about the user. */
export type BioSource = 'wayfold' | 'lumoraIdentity' | 'keystones' | 'timeline' | 'projects' | 'notebook';

/** A short biography of the user. */
export type BioRecord = {
  id: string;
  title: string;
  preset: BioPreset;
  perspective: BioPerspective;
  /** What the generator shall stress or leave out. */
  directive: string;
  sources: Record<BioSource, boolean>;
  /** Markdown. */
  draft: string;
  /** From 10 to 2000; null for the length that the preset asks for. */
  targetWords: number | null;
  /** ISO 8601, like all times here. */
  createdAt: string;
  updatedAt: string;
  /** Oldest first. */
  refinementHistory: BioRefinement[];
};

export type BioRefinement = {
  id: string;
  timestamp: string;
  /** The user's own words, or what an assistant says that it has done. */
  instruction: string;
  before: string;
  after: string;
};

/** `GET /api/bio/list`, the last changed one first. */
export type BioList = { bios: BioRecord[] };

/** `PATCH /api/bio/:id`, which answers the record. What is missing stays as it is. */
export type BioChanges = Partial<
  Pick<BioRecord, 'title' | 'preset' | 'perspective' | 'directive' | 'draft' | 'targetWords'>
> & {
  /** Those that are missing stay switched as they are. */
  sources?: Partial<BioRecord['sources']>;
  /**
   * The text, or its hash, that the new draft began from. Where there is another one by now, nothing is changed, and the
   * answer is 409. Without it, the replaced draft goes into the history.
   */
  draftBase?: string;
};

/** `POST /api/bio/generate` */
export type GeneratedBio = {
  bio: BioRecord;
  /** The sources that had something to tell. */
  sourcesUsed: BioSource[];
};

/** `POST /api/bio/refine` */
export type RefinedBio = { bio: BioRecord; historyEntry: BioRefinement };

/** What both answer after Stop or a problem, where only the beginning of a draft has come. */
export type HalfBio = { bio: BioRecord; problem?: string };

/** A length that somebody has typed; null for the one that the preset asks for. */
export function normalizeTargetWords(value: unknown): number | null {
  const isGiven = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  const words = isGiven ? Math.round(Number(value)) : Number.NaN;
  if (!Number.isFinite(words) || words <= 0) return null;
  return Math.min(Math.max(words, TARGET_WORDS_MIN), TARGET_WORDS_MAX);
}
