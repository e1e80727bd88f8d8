import type { JsonRecord } from '../values/unknown-values.js';

/** What `GET /api/profile/questions` answers, in the order in which they are asked. */
export type GuidedQuestions = { questions: GuidedQuestion[] };

/** A question whose answer fills a field of the profile. */
export type GuidedQuestion = {
  id: string;
  /** The heading that it stands under. */
  group: string;
  prompt: string;
  /** The dotted path of the field. */
  target: string;
  tags: string[];
  placeholder: string;
  /** How long an answer should be, in words; no answer is refused for its length. */
  hint: string;
  maxLength: number;
  /** The answer is a list. As a text it has "; " between its items. */
  inputType?: 'list';
  listMax?: number;
};

/** What `GET /api/profile/guided/prefill` answers: what is known already, by the ids of the questions. */
export type GuidedPrefill = {
  prefilled: Record<string, string>;
  /** The items of lists that their texts do not tell, as one holds what parts items. */
  lists?: Record<string, string[]>;
};

export type GuidedAnswer = {
  id: string;
  text: string;
  /** Of a list, where they are known: an item may hold what parts items in the text. */
  items?: string[];
};

/**
 * The body of `POST /api/profile/guided/apply`. Send only what the user has changed: every answer replaces its field, an
 * empty one empties it.
 */
export type GuidedAnswers = {
  answers: GuidedAnswer[];
  /** An export to begin with, where no profile is stored yet. */
  baseline?: JsonRecord | null;
};

/** What `POST /api/profile/guided/finalize` answers. */
export type FinalizedProfile = {
  success: true;
  kestrelbAY_profile: JsonRecord;
  /** Why the summary is not new, for the user to read. */
  error?: string;
};

/** The body of `POST /api/profile/guided/suggest`. */
export type SuggestionRequest = Pick<GuidedQuestion, 'prompt'> &
  Partial<Pick<GuidedQuestion, 'inputType' | 'listMax' | 'maxLength' | 'hint'>> & {
    questionId: string;
    /** What the other fields say, by the ids of their questions. */
    currentAnswers?: Record<string, string>;
    includeKeystones?: boolean;
    includeTimeline?: boolean;
  };

export type GuidedSuggestion = {
  /** A list for a list question. */
  suggestion: string | string[];
  /** How many memories it rests on. */
  sourcesUsed: number;
  extraSourcesUsed: { keystones: boolean; timeline: boolean };
};
