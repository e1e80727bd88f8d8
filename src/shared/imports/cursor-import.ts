/** The answer of `GET /api/import-cursor-log/progress`, and with a `message` that of `POST /api/import-cursor-log`. */
export type CursorImportAnswer = { message?: string; progress: CursorImportProgress };

/** How the import of Cursor's turn logs goes on. */
export type CursorImportProgress = {
  isRunning: boolean;
  /** Workspaces begun so far, of those that hold something new. */
  processed: number;
  total: number;
  /** The folder of the workspace that is being read; empty between imports. */
  currentWorkspace: string;
  status: 'idle' | 'starting' | 'scanning' | 'not_found' | 'importing' | 'completed' | 'error';
  error?: string;
};
