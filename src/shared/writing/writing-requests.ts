import type { PressProfile, SourceItem, ToneProfile, WritingPiece, WritingType } from './writing.js';
import type { FactCheckOutput, FinalizeOutput, RefinerHistoryEntry } from './writing-steps.js';

/** One row of `GET /api/content/pieces`, which holds the newest piece first. */
export type PieceSummary = Pick<
  WritingPiece,
  'id' | 'writingType' | 'title' | 'createdAt' | 'updatedAt' | 'publishedNotebookPageId'
> & {
  wordCount: number;
  sourceCount: number;
  refinerPassCount: number;
  /** The first lines below the title, in Markdown; without a draft, what the user has noted for it. */
  beginning: string;
  /** It was made ready to be published. */
  isFinal: boolean;
  /** A composition will fill it. */
  isInMaking?: true;
};

export type PieceList = { pieces: PieceSummary[] };

/**
 * What most steps answer: the piece as it is stored now. The interface says `Prefer` in its requests, and is given the history
 * as a list: a long one holds a hundred times as much text as the draft.
 */
export type PieceAnswer = { piece: WritingPiece };

/** `PATCH /api/content/pieces/:id`. What is missing stays as it is. */
export type PieceChanges = Partial<
  Pick<
    WritingPiece,
    | 'writingType'
    | 'title'
    | 'brief'
    | 'toneProfileId'
    | 'pressProfileId'
    | 'quotations'
    | 'quotationsList'
    | 'quotesProtected'
    | 'releaseDate'
    | 'embargoUntil'
    | 'draft'
    | 'useIdentityPrimer'
    | 'targetKeyword'
    | 'relatedKeywords'
    | 'sitemapUrl'
  >
> & {
  /**
   * The text from which `draft` grew, or its `hashText`: what was loaded last, then what was sent last. Where another one
   * is stored by now, nothing is changed, and the answer is 409. Without it, the replaced draft goes into the history.
   */
  draftBase?: string;
  /** The user has applied what finalising made, or keeps their own text. */
  isFinalDraftDecided?: true;
  /** Put in front of the others. Unlike `sources`, it undoes no other change of the list. */
  addSources?: SourceItem[];
  removeSourceIds?: string[];
  /** Replaces the whole list. */
  sources?: SourceItem[];
};

export type ToneProfileList = { profiles: ToneProfile[] };
export type PressProfileList = { profiles: PressProfile[] };
export type PressProfileAnswer = { profile: PressProfile };

/** `POST /api/content/qa/generate-questions` */
export type QuestionsRequest = {
  brief: string;
  writingType?: WritingType;
  /** From 2 to 8. */
  count?: number;
  /** Those that the user has seen, so that others come. */
  previousQuestions?: string[];
  sources?: Partial<Pick<SourceItem, 'label' | 'content' | 'sourceUrl'>>[];
  spokesperson?: { name?: string; role?: string };
  pressProfileId?: string | null;
};

export type InterviewQuestion = { id: string; text: string };
export type QuestionsAnswer = { questions: InterviewQuestion[] };

/** `POST /api/content/compose`, from stored pieces into a new one, or from texts into the piece that is named. */
export type ComposeRequest = { guidance?: string; baseDraftIndex?: number } & (
  | { donorPieceIds: string[]; writingType?: WritingType }
  | {
      pieceId: string;
      donorDrafts: DonorDraft[];
      /** The piece was made for this request, and is deleted if that is stopped before its first word. */
      isNewPiece?: true;
    }
);

export type DonorDraft = { title: string; content: string };

/** `POST /api/content/draft` and `/compose`. After a problem, only the beginning of the draft has come. */
export type DraftAnswer = PieceAnswer & { success: true; problem?: string };

/** `POST /api/content/refine` */
export type RefineAnswer = PieceAnswer & { success: true; refinement: RefinerHistoryEntry };

/** `/api/content/versions/<piece id>/<version id>` */
export type VersionAnswer = { version: RefinerHistoryEntry };

export type CheckpointAnswer = PieceAnswer & { success: true; checkpoint: RefinerHistoryEntry };

/** `POST /api/content/fact-check` */
export type FactCheckAnswer = PieceAnswer & { success: true; factCheck: FactCheckOutput };

/** `POST /api/content/fact-check/apply-fixes` */
export type ApplyFixesAnswer = PieceAnswer & { success: true; fixesApplied: number };

/** `POST /api/content/finalize`. Press releases come without `finalize`, which `piece` holds too. */
export type FinalizeAnswer = PieceAnswer & { success: true; finalize?: FinalizeOutput };
