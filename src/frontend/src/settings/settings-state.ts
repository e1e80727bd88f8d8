import { isRecord } from '../../../shared/records.js';

export type RecallSettings = { enabled: boolean; hyde: boolean; threshold: number; maxItems: number };

export type DiagnosticsConsent = { enabled: true; expiresAt: string } | { enabled: false; expiresAt: null };

/** Fields that the screen changes have the names and forms in which the server takes them. */
export type SettingsState = {
  privacy: { redactPII: boolean };
  autoUpdateEnabled: boolean;
  developerLogsEnabled: boolean;
  diagnosticsConsent: DiagnosticsConsent;
  /** The consent is off, but the summary written under it still lies on the disk. */
  isSummaryLeft: boolean;
  lumoraChatOpenOnStartup: boolean;
  lanBindEnabled: boolean;
  crossConversationMemory: RecallSettings;
  lanAddress: string | null;
  serverPort: number | null;
};

/** What the server's recall takes for every field that was never stored. */
export const DEFAULT_AUTO_RECALL: RecallSettings = {
  enabled: true,
  hyde: true,
  threshold: 0.45,
  maxItems: 3,
};

export const NO_CONSENT: DiagnosticsConsent = { enabled: false, expiresAt: null };

/** The server's answer as the screen shows it; without an answer, the defaults. */
export function readSettings(answer?: unknown): SettingsState {
  const stored = isRecord(answer) ? answer : {};
  const { privacy, crossConversationMemory: recall, diagnosticsConsent: consent } = stored;
  const leftovers = stored.diagnosticsCleanupErrors;
  return {
    privacy: { redactPII: isRecord(privacy) && Boolean(privacy.redactPII) },
    autoUpdateEnabled: typed(stored.autoUpdateEnabled, true),
    developerLogsEnabled: typed(stored.developerLogsEnabled, false),
    diagnosticsConsent:
      isRecord(consent) && consent.enabled === true && typeof consent.expiresAt === 'string'
        ? { enabled: true, expiresAt: consent.expiresAt }
        : NO_CONSENT,
    isSummaryLeft: Array.isArray(leftovers) && leftovers.length > 0,
    lumoraChatOpenOnStartup: stored.lumoraChatOpenOnStartup !== false,
    lanBindEnabled: typed(stored.lanBindEnabled, false),
    crossConversationMemory: readRecall(isRecord(recall) ? recall : {}),
    lanAddress: typeof stored.lanAddress === 'string' ? stored.lanAddress : null,
    serverPort: typeof stored.serverPort === 'number' ? stored.serverPort : null,
  };
}

function readRecall({ enabled, hyde, threshold, maxItems }: Record<string, unknown>): RecallSettings {
  return {
    enabled: typed(enabled, DEFAULT_AUTO_RECALL.enabled),
    hyde: typed(hyde, DEFAULT_AUTO_RECALL.hyde),
    threshold: typed(threshold, DEFAULT_AUTO_RECALL.threshold),
    maxItems: typed(maxItems, DEFAULT_AUTO_RECALL.maxItems),
  };
}

/** The value when it is of the fallback's kind. */
function typed<T extends boolean | number>(value: unknown, fallback: T): T {
  return typeof value === typeof fallback ? (value as T) : fallback;
}
