import type { LeftOut } from './left-out.js';

/** A workspace of the Cursor editor that holds chats. */
export type CursorWorkspaceEntry = {
  id: string;
  name: string;
  folderPath: string | null;
  /** Prompts and answers that the workspace itself lists; those of its threads are not counted. */
  messageCount: number;
  composerCount: number;
  lastActivity: string | null;
};

/** `root` is null where the editor is not installed. */
export type CursorInventory =
  | { ok: true; root: string | null; workspaces: CursorWorkspaceEntry[] }
  | { ok: false; error: string; workspaces: [] };

/** The answer of `GET /api/cursor/workspaces`. */
export type CursorWorkspaces = CursorInventory & { allowed: string[] };

export type CursorImportError = {
  workspace: string;
  /** What the user knows the workspace by. */
  name: string;
  turnIndex?: number;
  error: string;
};

type CursorImportCounts = {
  /** How many workspaces were chosen for this import. */
  workspaces: number;
  imported: number;
  skipped: number;
};

export type CursorImportResult =
  | { ok: false; error: string; details?: string }
  | ({ ok: true; action: 'no-cursor-install'; message: string } & CursorImportCounts)
  | ({
      ok: true;
      action: 'no-allowed-workspaces';
      message: string;
      detected: number;
      skippedByAllowlist: number;
    } & CursorImportCounts)
  | ({ ok: true } & FinishedCursorImport);

export type FinishedCursorImport = CursorImportCounts & {
  action: 'imported' | 'up-to-date';
  detected: number;
  skippedByAllowlist: number;
  threadsTouched: number;
  /** Workspaces of which only the older lists of prompts could be read. */
  legacyWorkspaces: {
    id: string;
    name: string;
    rawPromptCount: number;
    dedupedPromptCount: number;
    turnCount: number;
  }[];
  /** The first ten. */
  errors: CursorImportError[];
  errorCount: number;
  leftOut?: LeftOut;
  trackerPath: string;
  /** The user has stopped it; the next import goes on from there. */
  cancelled?: true;
};

export type CursorPassProgress =
  | { phase: 'discovering'; root: string }
  | { phase: 'discovered'; total: number; totalDetected: number; skippedByAllowlist: number }
  | { phase: 'workspace'; current: number; total: number; workspaceId: string }
  | {
      phase: 'composer';
      workspaceCurrent: number;
      workspaceTotal: number;
      workspaceId: string;
      composerCurrent: number;
      composerTotal: number;
      composerName: string | null;
    }
  | { phase: 'done'; imported: number; skipped: number; errors: number };

export type CursorRunSource = 'manual' | 'nightly' | 'auto';

export type CursorRunProgress =
  | CursorPassProgress
  | { phase: 'starting'; source: CursorRunSource }
  | { phase: 'error'; error: string }
  | { phase: 'done'; result: CursorImportResult };

/** The answer of `GET /api/cursor/status`. */
export type CursorStatus = {
  running: boolean;
  startedAt: string | null;
  finishedAt: string | null;
  source: CursorRunSource | null;
  progress: CursorRunProgress | null;
  lastResult: CursorImportResult | null;
  lastError: string | null;
  cursorInstalled: boolean;
  trackerPath: string;
  activeProfile: string | null;
  cursorAutoImportEnabled: boolean;
  cursorAutoImportDeferToNightly: boolean;
  cursorAutoImportAllowedProfiles: string[];
  cursorImportAllowedWorkspaces: string[];
};
