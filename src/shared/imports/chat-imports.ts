import type { LeftOut } from './left-out.js';

/** What the import of a chat history answers. */
type ChatImport = {
  success: true;
  /** Messages that are new in the memory. */
  imported: number;
  /** Messages that an earlier import has brought. */
  skippedDuplicates: number;
  conversations: number;
  /** One text for each part of the export that could not be read. */
  errors: string[];
  leftOut?: LeftOut;
};

/** The answer of `/api/import-claude-files`. */
export type ClaudeImport = ChatImport & { projects: number; documents: number };

/** The answer of `/api/import-grok-file`. */
export type GrokImport = ChatImport & { detectedFormat: string };

/** The answer of `/api/import-gemini-files`. */
export type GeminiImport = ChatImport & { activities: number };

/** The answer of `/api/import-gemini-directory`. */
export type GeminiFolderImport = GeminiImport & { imagesCopied: number };

/** The answer of `/api/import-chatgpt-file`. */
export type ChatGptImport = ChatImport;

/** The answer of `/api/import-openai-export`. */
export type OpenAiImport = ChatImport & {
  /** How many messages there were of each kind. */
  contentTypeCounts: Record<string, number>;
  /** Conversations files. Missing, like the next one, when the import was cancelled. */
  files?: number;
  imagesCopied?: number;
  cancelled?: true;
};

/** The answer of `/api/analyze-openai-export`. */
export type OpenAiExportAnalysis = {
  success: true;
  /** The newest first. */
  conversations: AnalyzedConversation[];
  totalConversations: number;
  totalMessages: number;
  /** Conversations files. */
  files: number;
  /** Days in UTC, "2024-05-01". */
  dateRange: { min: string | null; max: string | null };
};

export type AnalyzedConversation = {
  id: string | null;
  title: string;
  /** Counts also the versions of questions and answers that the user has left, which are not imported. */
  messageCount: number;
  /** In seconds since 1970. */
  createTime: number | null;
  updateTime: number | null;
  gizmoType: string | null;
  gptId: string | null;
  isArchived: boolean;
  /** How many messages there are of each kind. */
  contentTypes: Record<string, number>;
};

/** What the progress channel of an import tells, as server-sent events. */
export type ImportProgressEvent =
  | { connected: true }
  /** Counts conversations. */
  | { progress: true; current: number; total: number; message?: string }
  /** Beside every field of the import's answer. */
  | { complete: true };
