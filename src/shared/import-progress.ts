/** What the progress channel of an import tells, as server-sent events. */
export type ImportProgressEvent =
  | { connected: true }
  /** Counts conversations. */
  | { progress: true; current: number; total: number; message?: string }
  /** Beside every field of the import's summary. */
  | { complete: true };
