/** One line of the roundtable's stream. */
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
