import type { NotebookPage } from '../notebook/notebook.js';
import type { SourceItem, ToneProfile } from './writing.js';
import type { PieceAnswer } from './writing-requests.js';

/** `POST /api/content/tone-profiles/parse-url`: what a page can show of somebody's way to write. Nothing is stored. */
export type PageSample = { title: string; content: string; sourceUrl: string };

/** `POST /api/content/tone-profiles/parse-document`, the same for a plain text that is uploaded as `file`. */
export type FileSample = { title: string; content: string; filename: string };

/** `POST /api/content/tone-profiles` */
export type ToneAnalysisRequest = { writingType: string; label?: string; samples: string[] };
export type ToneAnalysisAnswer = { profile: ToneProfile };

/** `POST /api/content/sources/from-file`: the text of a document that is uploaded as `file`. Nothing is stored. */
export type FileSource = {
  /** The file's name without its ending. */
  title: string;
  content: string;
  filename: string;
  /** The end is missing from `content`. */
  truncated: boolean;
  originalLength: number;
};

/** `POST /api/content/sources/from-ingested`, with the `documentId` of a document in the library. */
export type IngestedSource = {
  success: true;
  source: Omit<SourceItem, 'id'>;
  meta: {
    id: string;
    sourceName: string;
    documentType?: string;
    wordCount: number;
    truncated: boolean;
    originalLength: number;
  };
};

/** `POST /api/content/pieces/:id/refresh-sitemap` */
export type SitemapAnswer = PieceAnswer & { success: true; totalDiscovered: number; stored: number };

/** `POST /api/content/pieces/:id/publish-to-notebook` */
export type PublishAnswer = PieceAnswer & { success: true; page: NotebookPage };

/** `POST /api/content/research` */
export type ResearchRequest = {
  pieceId: string;
  /** What the user is looking for, before all else. */
  narrowDirection?: string;
  excludedDomains?: string[];
  /** From 3 to 20. */
  resultCount?: number;
  searchDepth?: 'quick' | 'thorough';
};

export type ResearchCandidate = {
  title: string;
  url: string;
  snippet: string;
  /** The search that found it. */
  query: string;
  host: string;
  /** Why it suits the text; empty where nobody ranked the candidates. */
  rationale: string;
};

export type ResearchAnswer = {
  /** The best first. */
  candidates: ResearchCandidate[];
  queries: string[];
  provider: 'tavily' | 'fallback';
  excludedHosts: string[];
  searchErrors: string[];
  /** No model has ranked them: the candidates are those that were found first. */
  rankingFailed?: true;
  /** Why there are none, or why nobody has ranked them. */
  message?: string;
};

/** What the keyword service knows of a phrase. */
export type KeywordRow = {
  phrase: string;
  /** Searches a month. */
  volume: number;
  /** In dollars for each click. */
  cpc: number;
  /** From 0 to 1. */
  competition: number;
};

/** `POST /api/content/semrush/extract-seeds` */
export type SeedsRequest = {
  pieceId: string;
  narrowSearch?: string;
  /** From 1 to 20. */
  seedCount?: number;
  /** Unless it is false, seeds with a name out of the brief are dropped. */
  filterBrandNames?: boolean;
};

export type DroppedSeed = { seed: string; reason: string };

export type SeedsAnswer = {
  seeds: string[];
  droppedSeeds: DroppedSeed[];
  /** The words that no seed may hold. */
  forbiddenNouns: string[];
  originalSeeds: string[];
};

/** `POST /api/content/semrush/suggest`, with `seeds` or a single `keyword`. */
export type KeywordsRequest = { seeds?: string[]; keyword?: string; database?: string; limit?: number };

export type KeywordsAnswer = {
  /** Those that are searched for most come first. */
  suggestions: KeywordRow[];
  seeds: string[];
  noDataSeeds: string[];
  fetchErrors: string[];
  database?: string;
  /** Why there are none. */
  message?: string;
};

/** `POST /api/content/semrush/suggest-primary` */
export type PrimaryKeywordRequest = SeedsRequest & { database?: string };

export type PrimaryKeywordAnswer = {
  /** The best first. */
  candidates: (KeywordRow & { rationale: string })[];
  seeds: string[];
  noDataSeeds: string[];
  droppedSeeds: DroppedSeed[];
  narrowSearch: string;
  fetchErrors: string[];
  /** No model has ranked them: the candidates are those that are searched for most. */
  rankingFailed?: true;
  /** Why there are none. */
  message?: string;
};
