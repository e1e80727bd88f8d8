import type { FactCheckOutput, FinalizeOutput, RefinerHistoryEntry } from './writing-steps.js';

export const WRITING_TYPES = ['blog', 'press_release'] as const;

export type WritingType = (typeof WRITING_TYPES)[number];

export function isWritingType(value: unknown): value is WritingType {
  return WRITING_TYPES.some((writingType) => writingType === value);
}

/** How long a new piece is to be, in words. */
export function defaultTargetLengthFor(writingType: unknown): number {
  return writingType === 'press_release' ? 450 : 1200;
}

/** A blog post or press release of the writing studio, with what each step has made of it. */
export type WritingPiece = {
  id: string;
  writingType: WritingType;
  title: string;
  brief: WritingBrief;
  targetKeyword: string;
  relatedKeywords: string[];
  /** Of the user's own site, for links within it. */
  sitemapUrl: string;
  sitemapPages: SitemapPage[];
  sitemapLastFetchedAt: string | null;
  sources: SourceItem[];
  toneProfileId: string | null;
  /** For press releases only. */
  pressProfileId: string | null;
  /** What older pieces have instead of `quotationsList`. */
  quotations: string;
  /** The only direct quotes that a press release may carry. */
  quotationsList: QuotationItem[];
  /** Whether quotes that a model has reworded get their own words back. */
  quotesProtected: boolean;
  /** Such as 2026-05-17. Empty for the day on which the text is written. */
  releaseDate: string;
  /** Such as 2026-05-17T09:30, in local time. Empty for immediate release. */
  embargoUntil: string;
  /** Whether models are told whose text it is. */
  useIdentityPrimer: boolean;
  /** Markdown, or HTML where the editor had no Markdown to give. */
  draft: string;
  /** Newest first. */
  refinerHistory: RefinerHistoryEntry[];
  finalizeOutput: FinalizeOutput | null;
  factCheckOutput: FactCheckOutput | null;
  /** The draft that the latest fact check has read. */
  factCheckedDraft?: string;
  /** The draft before the latest corrections of the fact check. */
  factCheckSnapshot: string;
  /** What the piece was called after these corrections. */
  correctedTitle?: string;
  /** ISO 8601, like all times here. */
  createdAt: string;
  updatedAt: string;
  publishedNotebookPageId: string | null;
  /** The summaries and questions that finalising has ever put around this text, by which it knows them again. */
  finalizedBlocks?: string[];
  composedFrom?: ComposedFrom;
};

export type WritingBrief = {
  angleNotes: string;
  /** In words. */
  targetLength: number;
  audience: string;
};

export type SitemapPage = { url: string; title: string };

export type SourceItem = {
  id: string;
  type: 'url' | 'tweet_url' | 'text';
  label: string;
  content: string;
  sourceUrl?: string | null;
  tweetMeta?: Record<string, unknown> | null;
};

export type QuotationItem = {
  id: string;
  text: string;
  speakerName: string;
  speakerRole: string;
  /** The question that the quote answered. Only models see it. */
  questionContext?: string;
};

export type ComposedFrom = {
  donorPieceIds: string[];
  donorTitles: string[];
  /** The donor whose structure was kept. */
  baseIdx: number;
  composedAt: string;
  guidance: string;
  mode: 'from-pieces';
};

/** How somebody writes, as a model found it in samples. */
export type ToneProfile = {
  id: string;
  writingType: WritingType;
  label: string;
  profile: VoiceAnalysis;
  sampleSize: number;
  sampleCharCount: number;
  analyzedAt: string;
  model: string | null;
};

/** Written by a model, so anything may be missing. */
export type VoiceAnalysis = {
  summary?: string;
  formality?: string;
  person?: string;
  tone_descriptors?: string[];
  sentence_style?: { avg_length?: string; complexity?: string; patterns?: string[] };
  vocabulary?: { jargon_level?: string; common_phrases?: string[]; avoided_patterns?: string[] };
  structural_patterns?: { intro_style?: string; transition_style?: string; closing_style?: string };
  notable_characteristics?: string[];
};

/** Who issues press releases. What is not known is an empty text. */
export type PressProfile = {
  id: string;
  label: string;
  createdAt: string;
  updatedAt: string;
  /** The paragraph about the organisation that ends each release. */
  boilerplate: string;
  organization: {
    name: string;
    url: string;
    logoUrl: string;
    foundingYear: string;
    /** City first, then state or region, with commas between. */
    location: string;
    industry: string;
  };
  mediaContact: { name: string; email: string; phone: string; role: string };
};
