import type { CloudProvider } from '../models/catalog.js';

/** How memories of other conversations come into a new one. */
export type RecallSettings = { enabled: boolean; hyde: boolean; threshold: number; maxItems: number };

/** As it was stored: a missing field stands for its default. The last two are only set by hand, in the file. */
export type StoredRecallSettings = Partial<RecallSettings & { hydeTimeoutMs: number; tokenBudget: number }>;

/** The short-lived consent to conversation diagnostics, given in one profile. */
export type DiagnosticsConsent =
  { enabled: false; expiresAt: null } | { enabled: true; expiresAt: string; profileId: string };

/** A diagnostics summary that could not be erased. */
export type CleanupError = { basename: string; code: string; message: string };

/** What `GET /api/settings` answers. No text of a provider key is in it. */
export type SettingsAnswer = {
  paths: { projects: string; memory: string; codebase: string };
  /** `API_KEY_MASK` where a key is stored, else empty. */
  apiKeys: Record<CloudProvider, string>;
  selectedModel: string;
  /** The model that each provider answers with unless a request names another. */
  models: Record<CloudProvider, string>;
  privacy: { redactPII: boolean };
  autoUpdateEnabled: boolean;
  autoUpdateLastCheckAt: string | null;
  developerLogsEnabled: boolean;
  diagnosticsConsent: DiagnosticsConsent;
  /** The consent is off, but these summaries that were written under it still lie on the disk. */
  diagnosticsCleanupErrors?: CleanupError[];
  anthropicShowThinking: boolean;
  anthropicThinkingInMemorySearch: boolean;
  lumoraChatOpenOnStartup: boolean;
  /** Year-month-day. */
  userDateOfBirth: string | null;
  timelineScanLastRunAt: string | null;
  timelineScanMinConfidence: number;
  setupCompleted: boolean;
  configurationComplete: boolean;
  /** File name or name of a downloaded model; empty for none. */
  localBaseModel: string;
  /** New tweets of the connected account are imported at night. */
  twitterAutoImportEnabled: boolean;
  /** Notebooks from OneNote go through the program of the next field, which writes them as Markdown. */
  onenoteAutoConvert: boolean;
  onenoteMdExporterPath: string;
  lanBindEnabled: boolean;
  lanAddress: string | null;
  serverPort: number;
  crossConversationMemory: StoredRecallSettings;
};

/** The body of `POST /api/settings`: what is missing stays as it is. */
export type SettingsChange = {
  paths?: Partial<SettingsAnswer['paths']>;
  apiKeys?: Partial<Record<CloudProvider, string>>;
  selectedModel?: string;
  models?: Partial<Record<CloudProvider, string>>;
  privacy?: { redactPII: boolean };
  lumora?: { localBaseModel: string };
  diagnosticsConsent?: { enabled: false } | { enabled: true; expiresAt: string };
  setupCompleted?: true;
} & Partial<
  Pick<
    SettingsAnswer,
    | 'autoUpdateEnabled'
    | 'developerLogsEnabled'
    | 'anthropicShowThinking'
    | 'anthropicThinkingInMemorySearch'
    | 'lumoraChatOpenOnStartup'
    | 'twitterAutoImportEnabled'
    | 'onenoteAutoConvert'
    | 'onenoteMdExporterPath'
    | 'userDateOfBirth'
    | 'lanBindEnabled'
    | 'crossConversationMemory'
  >
> & { loadLocalModelOnStartup?: boolean };

export type SettingsSaved = { success: true; message: string; requiresRestart: boolean };

/** What `GET /api/settings/keys` answers. */
export type ProviderKeysAnswer = { keys: Record<CloudProvider, { configured: boolean; last4: string }> };
