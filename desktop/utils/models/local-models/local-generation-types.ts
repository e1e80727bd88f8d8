import type { DebugLog } from '#base/debug-log.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { SettingsValues } from '../../../settings/settings-values.js';
import type { UsageLog } from '../usage-log/usage-log.js';
import type { LocalInference, LocalReader, LocalText } from './local-inference-types.js';

/**
 * Background texts by models on this machine. Each operation answers null when no local model wrote one, upon which the
 * caller may ask a cloud model. None rejects.
 */
export type LocalGeneration = {
  /** Asks the model that is loaded, if the user wants local models to do such work or `force` is set. */
  tryLocalGenerate(
    request: LocalRequest & { settings: Partial<SettingsValues>; force?: boolean },
  ): Promise<LocalText | null>;
  /** Loads the model first where needed. */
  generateWithLocalModel(request: LocalRequest & { filename: string }): Promise<LocalText | null>;
  /** Takes a model id as the model policy gives it; null at once for a cloud model. */
  tryRoutedLocal(
    request: LocalRequest & { routed: string; settings: Partial<SettingsValues> },
  ): Promise<LocalText | null>;
};

export type LocalRequest = LocalReader & {
  localInference?: Pick<
    LocalInference,
    'getStatus' | 'listModels' | 'loadModel' | 'generateText' | 'generateJson'
  >;
  systemPrompt?: string;
  userMessage: string;
  maxTokens?: number;
  /** The text is JSON of this form then. */
  schema?: JsonRecord;
  usageLog?: Pick<UsageLog, 'recordUsage'>;
  /** Under which the run is recorded. */
  feature: string;
  debugLog: DebugLog;
  tag?: string;
};
