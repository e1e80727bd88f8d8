import type { DebugLog } from '../../src/backend/base/debug-log.js';
import type { SettingsValues } from '../settings/settings.js';
import type { UsageLog } from '../utils/usage-log/usage-log.js';

/**
 * Has a model on this machine write one text, and records that under its feature. Answers null when no local model
 * wrote one, or when `routed` names a cloud model. Never throws.
 */
export type TryRoutedLocal = (request: {
  /** A model id as the model policy gives it. A model that is not loaded yet is loaded first. */
  routed: string;
  settings: Partial<SettingsValues>;
  localInference: unknown;
  systemPrompt?: string;
  userMessage: string;
  maxTokens: number;
  usageLog?: Pick<UsageLog, 'recordUsage'>;
  feature: string;
  debugLog: DebugLog;
  tag: string;
}) => Promise<string | null>;
