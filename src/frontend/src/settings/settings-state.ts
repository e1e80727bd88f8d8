import type { RecallSettings, SettingsAnswer } from '#shared/application/settings.js';

/** What the screen shows of the settings. */
export type ShownSettings = Pick<
  SettingsAnswer,
  | 'privacy'
  | 'autoUpdateEnabled'
  | 'developerLogsEnabled'
  | 'diagnosticsConsent'
  | 'diagnosticsCleanupErrors'
  | 'lumoraChatOpenOnStartup'
  | 'lanBindEnabled'
  | 'crossConversationMemory'
> & { lanAddress: string | null; serverPort: number | null };

/** Stands in when the settings cannot be read. */
export const DEFAULT_SETTINGS: ShownSettings = {
  privacy: { redactPII: false },
  autoUpdateEnabled: true,
  developerLogsEnabled: false,
  diagnosticsConsent: { enabled: false, expiresAt: null },
  lumoraChatOpenOnStartup: true,
  lanBindEnabled: false,
  crossConversationMemory: {},
  lanAddress: null,
  serverPort: null,
};

/** What the server's recall takes for every field that was never stored. */
export const DEFAULT_AUTO_RECALL: RecallSettings = {
  enabled: true,
  hyde: true,
  threshold: 0.45,
  maxItems: 3,
};

/** The server keeps this object as it was given, so a field may also hold something else. */
export function readRecall({
  enabled,
  hyde,
  threshold,
  maxItems,
}: ShownSettings['crossConversationMemory']): RecallSettings {
  return {
    enabled: typed(enabled, DEFAULT_AUTO_RECALL.enabled),
    hyde: typed(hyde, DEFAULT_AUTO_RECALL.hyde),
    threshold: typed(threshold, DEFAULT_AUTO_RECALL.threshold),
    maxItems: typed(maxItems, DEFAULT_AUTO_RECALL.maxItems),
  };
}

/** The value when it is of the fallback's kind. */
function typed<T extends boolean | number>(value: T | undefined, fallback: T): T {
  return typeof value === typeof fallback ? value! : fallback;
}
