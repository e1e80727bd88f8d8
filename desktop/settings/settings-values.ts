import type { DiagnosticsConsent, StoredRecallSettings } from '#shared/application/settings.js';
import type { AutoBackupConfig } from '#shared/exports/data-management.js';
import type { CloudProvider } from '#shared/models/catalog.js';

/**
 * What `getSettings()` returns: every setting with a default is there, the others only once they were stored. What belongs to
 * a person and not to the computer is named in `personal-settings.ts`, too.
 */
export type SettingsValues = SettingsWithDefault & OptionalSettings;

export type SettingsWithDefault = SetupSettings &
  ProviderKeys &
  ModelSettings &
  DisplaySettings &
  BackgroundJobSettings &
  ImporterSettings & {
    partnerships: Partnership[];
    autoUpdateEnabled: boolean;
    autoUpdateLastCheckAt: string | null;
    /** The API server listens on all interfaces; takes effect at the next start. */
    lanBindEnabled: boolean;
    /** Year-month-day, the left edge of the life timeline. */
    userDateOfBirth: string | null;
    timelineScanLastRunAt: string | null;
    timelineScanMinConfidence: number;
  };

type SetupSettings = {
  setupCompleted: boolean;
  projectsPath: string;
  memoryPath: string;
  /** A folder of the user's own that the file routes may read; never created by the application. */
  codebasePath: string;
};

/** Plaintext here, sealed on disk. A key that cannot be opened at the moment keeps its sealed text (`v1:…`). */
export type ProviderKeys = Record<`${CloudProvider}ApiKey`, string> & {
  /** Web search and article extraction. */
  tavilyApiKey: string;
  /** Keyword research. */
  semrushApiKey: string;
};

type ModelSettings = Record<`${CloudProvider}Model`, string> & {
  /** Older name of `preferredModel`, read where that is empty. */
  chatModel: string;
  /** File name or name of the downloaded model that is loaded when a local model is needed. */
  lumoraLocalBaseModel: string;
  /** Names of the tools offered to local models. */
  localModelTools: string[];
};

type DisplaySettings = {
  redactPII: boolean;
  developerLogsEnabled: boolean;
  diagnosticsConsent: DiagnosticsConsent;
  anthropicShowThinking: boolean;
  anthropicThinkingInMemorySearch: boolean;
  lumoraChatOpenOnStartup: boolean;
};

type BackgroundJobSettings = {
  autoProcessOnStartup: boolean;
  /** Unattended consolidation may run on a paid cloud model. */
  backgroundCloudConsent: boolean;
  scheduledTasksExecutionEnabled: boolean;
  nightlyScheduleEnabled: boolean;
  nightlyScheduleHour: number;
  nightlyScheduleMinute: number;
  keystoneMinerEnabled: boolean;
  keystoneMinerIntervalDays: number;
  keystoneMinerLastScanAt: string | null;
  keystoneMinerLastResults: number;
  keystoneMinerMaxProposals: number;
  distillationEnabled: boolean;
  distillationIntervalDays: number;
  distillationMinMemories: number;
  distillationMaxClusters: number;
  distillationLastRunAt: string | null;
};

type ImporterSettings = {
  ccAutoImportEnabled: boolean;
  ccAutoImportMinMessages: number;
  cursorAutoImportEnabled: boolean;
  cursorAutoImportDeferToNightly: boolean;
  cursorAutoImportAllowedProfiles: string[];
};

export type Partnership = {
  id: string;
  name: string;
  /** Profile ids. */
  human: string;
  agent: string;
  shared: { keystones: boolean; decisions: boolean; notebook: boolean };
  createdAt: string;
};

/** Settings without a default: each reader decides what a missing one means. */
type OptionalSettings = Partial<{
  preferredModel: string;
  defaultModel: string;
  processingModel: string;
  useLocalProcessing: boolean;
  localProcessingModel: string | null;
  defaultLocalModel: string;
  /** Provider to the model ids that the user left enabled. */
  enabledModels: Record<string, string[]>;
  /** Of these models the user has been told that they have ended. */
  toldModelEnds: string[];
  /** Background function to its models. */
  modelLanes: Record<string, ModelLane>;

  configurationComplete: boolean;
  /** The version that ran last, which tells of an upgrade. */
  lastSeenVersion: string;
  activeProfileId: string;
  lastProfileId: string;
  forceProfileSelector: boolean;
  /** Path of the backup that the profile selector looks into when it opens next. */
  backupToRestore: string;
  /** Choices were taken over from a backup: that happens once, before anybody works here. */
  hasSettingsOfBackup: boolean;
  loadLocalModelOnStartup: boolean;

  crossConversationMemory: StoredRecallSettings;
  contextBundleTokenBudget: number;
  localContextBundleTokenBudget: number;

  nightlyDreamEnabled: boolean;
  dreamFrequencyNights: number;
  lastDreamRunAt: string;
  /** Profile id to the time of its last Dream Cycle. */
  dreamRuns: Record<string, string>;
  /** Null stands for no limit. */
  nightlyMaxGroups: number | null;
  lastNightlyFireAt: string;
  lastNightlyMissedNotifiedAt: string;
  nightlyPowerSaveBlockerEnabled: boolean;
  archivedPurgeEnabled: boolean;
  archivedPurgeRetentionDays: number;
  archivedPurgeMaxPerRun: number;
  dreamCycleReflection: boolean;
  reflectionsFeedSelfNote: boolean;
  lumoraPendingReview: boolean;
  /** Profile id to the time when its topics were last distilled. */
  distillationRuns: Record<string, string>;
  /** Profile id to the time of its last scan for keystones. */
  keystoneMinerScans: Record<string, string>;
  keystoneAudit: boolean;
  lastKeystoneAuditAt: string;
  /** Profile id to the time up to which its keystones were compared with what the user has said. */
  keystoneAudits: Record<string, string>;
  /** Id of an outdated keystone to the time when a model was last asked whether it still holds. */
  keystoneCheckins: Record<string, string>;
  lastSelfNoteRunAt: string;

  dailyInsightUseLumora: boolean;
  proposalMinerUseLumora: boolean;

  onenoteAutoConvert: boolean;
  onenoteMdExporterPath: string;
  ccAutoImportDeferToNightly: boolean;
  ccAutoImportAllowedProfiles: string[];
  ccImportAllowedProjects: string[];
  cursorImportAllowedWorkspaces: string[];
  twitterAutoImportEnabled: boolean;
  twitterAutoImportDeferToNightly: boolean;

  /** MCP server id to what the user agreed to start. */
  mcpServerConsent: Record<
    string,
    {
      signature: string;
      entryHash?: string;
      consentedAt: string;
      /** Tools that may delete or overwrite something without a question. */
      allowedTools?: string[];
    }
  >;
  /** Server id and name of a tool, with a stroke between them, to the name under which models know it. */
  mcpToolNames: Record<string, string>;
  partnershipNudgeDismissedAt: string;
  userName: string;
  userProfession: string;

  mobileSyncEnabled: boolean;
  mobileSyncPort: number;
  mobileSyncSendKeys: boolean;
  syncDevices: SyncDevice[];
  autoBackup: AutoBackupSettings;
}>;

export type ModelLane = {
  /** The model in use; without one the function inherits its default. */
  active?: string;
  /** The last choice on each side, restored when the user switches sides. */
  local?: string;
  cloud?: string;
};

export type SyncDevice = {
  deviceId: string;
  name: string;
  /** Missing in older records. */
  profileId?: string;
  tokenHash: string;
  wrappedKey: string;
  pairedAt: string;
  lastSyncAt: string | null;
  keysDeliveredAt?: string;
  revoked: boolean;
};

type AutoBackupSettings = Partial<AutoBackupConfig> & {
  /** Profile id to its last backups; the times beside it are from before profiles had their own. */
  profiles?: Record<string, BackupRuns>;
} & BackupRuns;

export type BackupRuns = {
  /** ISO time at which the last successful backup was complete. */
  lastBackupAt?: string | null;
  /** When that one began, from which the interval counts. */
  lastBackupStartedAt?: string | null;
  lastBackupError?: string | null;
  /** Since when a profile without any backup waits for its first one. */
  waitingSince?: string | null;
};
