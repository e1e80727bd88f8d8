import type { ModelProvider } from '../models/catalog.js';
import type { JsonRecord } from '../values/unknown-values.js';

/** Stands for the question where nothing tells it any more. Nobody has said it. */
export const UNKNOWN_QUESTION = 'Review the following model responses';

/** The `error` of a result that the user has stopped. */
export const STOPPED = 'Stopped';

/** Before the id of a run: the tag of what its models have said, in memory. */
export const RUN_TAG = 'run:';

/** What `GET /api/roundtable/transcripts/:runId` answers. Any of it may be missing. */
export type RoundtableRun = {
  runId?: string;
  appVersion?: string;
  startedAt?: string;
  endedAt?: string;
  durationMs?: number;
  orchestrator?: { provider?: string; model?: string };
  config?: {
    /** As it was sent. */
    roundtableConfig?: JsonRecord;
    /** How many rounds were asked for, the first included. A streamed run does not say. */
    rounds?: number;
    synthesisDepth?: string;
  };
  input?: { message?: string; chatHistory?: unknown[] };
  results?: RoundtableResult[];
  synthesis?: string;
  synthesisToolCalls?: SynthesisToolCall[];
  costBreakdown?: Partial<CostBreakdown>;
  context?: RoundtablePlace;
};

/** What the interface sends to `POST /api/roundtable/stream` and `POST /api/roundtable/run`. */
export type RoundtableBody = {
  message: string;
  /** The conversation with the question at its end. */
  chatHistory?: unknown[];
  /** A shorter one for the model on this computer. */
  localChatHistory?: unknown[];
  roundtableConfig: unknown;
  currentGraphId: string;
  currentProjectId: string;
  threadId?: string;
  /** The turns that the conversation consists of. */
  heldTurns?: string[];
  /** Together with `roundtableResults`: these answers are brought together anew. */
  synthesisOnly?: true;
  roundtableResults?: unknown;
  /** The node that waits for the new synthesis: every window finds it at work there. */
  place?: string;
  /** By which a window can find the run again, and stop it. */
  turnId?: string;
  /** The words are wanted while the models write them, too. */
  wantsPieces?: true;
};

/** The canvas and the project that a roundtable belongs to. */
export type RoundtablePlace = { graphId: string | null; projectId: string | null };

/** Estimates in US dollars. */
export type CostBreakdown = {
  baseOrchestrator: number;
  roundtableModels: number;
  synthesisPass: number;
  total: number;
};

/** What `POST /api/roundtable/run` answers. */
export type RoundtableReply = {
  /** The synthesis, or why there is none and what the models said. */
  response?: string;
  /** Why the synthesis, or Lumora's part of it, is missing. */
  synthesisError?: string;
  synthesisToolCalls?: SynthesisToolCall[];
  roundtableResults?: RoundtableResult[];
  synthesisProcess?: { stage: 'complete' };
  costBreakdown?: CostBreakdown;
  context?: RoundtablePlace & { orchestrator: { model: string; provider: string } };
  runId?: string;
  /** The user has stopped it, maybe in another window. */
  stopped?: true;
};

/** What `GET /api/roundtable/transcripts` tells of each run. */
export type RoundtableTranscriptSummary = Pick<
  RoundtableRun,
  'runId' | 'startedAt' | 'durationMs' | 'orchestrator'
> & {
  modelCount: number;
  synthesisDepth?: string;
  /** The beginning of the question. */
  message: string;
};

/** What one participant said in one round. */
export type RoundtableResult = {
  provider?: string;
  model?: string;
  /** Begins "Error: " when the participant failed. */
  text?: string;
  /** Why there is no text, or not all of it. */
  error?: string;
  /** The older names of `text` and `latencyMs`. */
  response?: string;
  processingTime?: number;
  latencyMs?: number;
  thread?: ThreadEntry[];
  /** On the canvas: the model is still writing it. */
  isGrowing?: true;
  /** The text is only a beginning; `error` says why. */
  isHalf?: true;
};

/** Where a run ends for this reason, what its models were still writing stays half. */
export function endGrowing(results: RoundtableResult[], reason: string): RoundtableResult[] {
  return results.map((result) =>
    result.isGrowing ? { ...result, isGrowing: undefined, isHalf: true, error: reason } : result,
  );
}

/** A text of a model, or a tool that it called. */
export type ThreadEntry = {
  role?: string;
  type?: string;
  text?: string;
  name?: string;
  toolName?: string;
  args?: unknown;
  result?: unknown;
  status?: string;
};

/** A tool that Lumora called while she wrote the synthesis. */
export type SynthesisToolCall = {
  id: string;
  name: string;
  args?: unknown;
  /** Null as long as the tool has no result. */
  result: unknown;
  /** "pending" where the result never came. */
  status: string;
};

/** One line of the stream of `POST /api/roundtable/stream`. */
export type RoundtableEvent =
  /** `models` are those that take part. */
  | { type: 'start'; runId: string; models?: string[] }
  | ({ type: 'localLoading' } & LocalLoadEvent)
  /** What one participant says, in the first round or a later one. */
  | { type: 'model'; result: RoundtableResult }
  /** The next words of one participant or of the synthesis. Only who asks for them by `wantsPieces` gets them. */
  | { type: 'text-piece'; speaker: RoundtableSpeaker; text: string }
  | ({ type: 'done' } & Omit<RoundtableReply, 'synthesisProcess'>)
  | { type: 'error'; error: string };

export type RoundtableSpeaker = ModelProvider | 'synthesis';

/** A model on this computer has to be loaded before it can answer. */
export type LocalLoadEvent = { state: 'loading' | 'loaded' | 'failed'; modelName?: string; error?: string };
