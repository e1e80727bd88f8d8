import type { LeftOut } from './left-out.js';

/** A session of the coding assistant, as a look through its transcript tells. */
export type ClaudeCodeSession = {
  sessionId: string;
  projectName: string;
  /** The project folder's own name. */
  projectDir: string;
  filePath: string;
  /** In bytes. */
  fileSize: number;
  modifiedAt: string;
  /** Lines of the user and of the model, whatever they hold. */
  messageCount: number;
  assistantCount: number;
  firstTimestamp: string | null;
  lastTimestamp: string | null;
  claudeModel: string | null;
  version: string | null;
  /** How it began, by which the user knows it again. */
  firstMessage: string | null;
};

export type ListedSession = ClaudeCodeSession & { alreadyImported: boolean };

/** The answer of `GET /api/claude-code/discover`, newest first. */
export type ClaudeCodeSessions = { basePath: string; sessions: ListedSession[]; count: number };

export type ClaudeCodeProjectEntry = {
  projectDir: string;
  projectName: string;
  sessionCount: number;
  totalMessages: number;
  totalImported: number;
  totalNew: number;
  lastActivity: string | null;
};

/** The answer of `GET /api/claude-code/projects`. */
export type ClaudeCodeProjects = { ok: true; projects: ClaudeCodeProjectEntry[]; allowed: string[] };

/** How the latest import goes on, or went. */
export type ClaudeCodeImportState = {
  running: boolean;
  total: number;
  /** Sessions dealt with, also those that failed or held nothing to import. */
  completed: number;
  /** Those of them of which everything was known already, or has been deleted since. */
  unchanged: number;
  currentSession: string | null;
  /** A cancelled import has an entry without a session. */
  errors: { sessionId: string | null; error: string }[];
  startedAt: string | null;
  finishedAt: string | null;
  leftOut?: LeftOut;
};

/** The answer of `GET /api/claude-code/status`. */
export type ClaudeCodeStatus = ClaudeCodeImportState & {
  activeProfile: string | null;
  ccAutoImportAllowedProfiles: string[] | null;
  ccImportAllowedProjects: string[];
};

export type ClaudeCodeImportProgress =
  | ({ type: 'state' } & ClaudeCodeImportState)
  | { type: 'importing'; sessionId: string; projectName: string; completed: number; total: number }
  | {
      type: 'completed';
      sessionId: string;
      projectName: string;
      messageCount: number;
      completed: number;
      total: number;
    }
  | { type: 'error'; sessionId: string; error: string; completed: number; total: number }
  | { type: 'done'; completed: number; total: number; errors: number };

/** What a check for unattended imports answers. */
export type AutoImportDecision = {
  autoImportEnabled: boolean;
  action: string;
  reason: string;
};
