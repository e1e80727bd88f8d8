import type { SettingsValues } from '../../../settings/settings.js';
import type { FakeProvider } from '../../../testing/fake-provider.js';
import type { LocalGeneration } from '../local-models/local-generation-types.js';
import { createProviderClients } from '../providers/provider-clients.js';
import type { UsageRecord } from '../usage-log/usage-entry.js';
import { createTextWriter } from './write-text.js';

type TestWriterOptions = {
  getSettings: () => Partial<SettingsValues>;
  /** Of the providers' stand-in. */
  baseUrls?: FakeProvider['baseUrls'];
  /** Without it, there is no local model. */
  tryRoutedLocal?: LocalGeneration['tryRoutedLocal'];
};

/** Writes texts as the application does, and keeps what the usage log would. */
export function createTestWriter({ getSettings, baseUrls, tryRoutedLocal }: TestWriterOptions) {
  const usage: UsageRecord[] = [];
  const writeText = createTextWriter({
    debugLog() {},
    // What a test leaves out, the code under test does not read.
    settingsManager: { getSettings: () => getSettings() as SettingsValues },
    providers: createProviderClients({ getSettings, baseUrls }),
    usageLog: { recordUsage: async (record) => usage.push(record) > 0 },
    tryRoutedLocal,
  });
  return { writeText, usage };
}
