/** What `GET /api/roundtable/transcripts/:runId` answers. Any of it may be missing. */
export type RoundtableRun = {
  runId?: string;
  startedAt?: string;
  endedAt?: string;
  durationMs?: number;
  orchestrator?: { provider?: string; model?: string };
  config?: { synthesisDepth?: string };
  input?: { message?: string };
  results?: RoundtableResult[];
  synthesis?: string;
  costBreakdown?: { total?: number };
};

/** What `POST /api/roundtable/run` answers. */
export type RoundtableReply = { response?: string; synthesisToolCalls?: unknown; costBreakdown?: unknown };

/** What one participant said in one round. */
export type RoundtableResult = {
  provider?: string;
  model?: string;
  /** Begins "Error: " when the participant failed. */
  text?: string;
  /** The older names of `text` and `latencyMs`. */
  response?: string;
  processingTime?: number;
  latencyMs?: number;
  thread?: ThreadEntry[];
};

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

/** One line of the stream of `POST /api/roundtable/stream`. */
export type RoundtableEvent =
  /** These take part. */
  | { type: 'start'; runId: string; models?: string[] }
  | { type: 'localLoading'; state: 'loading' | 'loaded' | 'failed'; modelName?: string; error?: string }
  /** What one participant says, in the first round or a later one. */
  | { type: 'model'; result: unknown }
  | {
      type: 'done';
      /** The synthesis. */
      response?: string;
      synthesisToolCalls?: unknown[];
      roundtableResults?: unknown[];
      costBreakdown?: unknown;
      runId?: string;
    }
  | { type: 'error'; error: string };
