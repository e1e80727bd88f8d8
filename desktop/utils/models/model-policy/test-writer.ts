import { afterAll } from 'vitest';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { createDefaultSettings } from '../../../settings/default-settings.js';
import type { SettingsValues } from '../../../settings/settings.js';
import { type FakeProvider, startFakeProvider } from '../../../testing/fake-provider.js';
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
  clock?: Clock;
};

/** Writes texts as the application does, and keeps what the usage log would. */
export function createTestWriter({ getSettings, baseUrls, ...services }: TestWriterOptions) {
  const usage: UsageRecord[] = [];
  const writeText = createTextWriter({
    debugLog() {},
    // What a test leaves out, the code under test does not read.
    settingsManager: { getSettings: () => getSettings() as SettingsValues },
    providers: createProviderClients({ getSettings, baseUrls }),
    usageLog: { recordUsage: async (record) => usage.push(record) > 0 },
    ...services,
  });
  return { writeText, usage };
}

const KEYS = { anthropicApiKey: 'a', openaiApiKey: 'o', googleApiKey: 'g', xaiApiKey: 'x' };

/** The same over a practice provider, with every provider's key and no waiting. It ends with the test file. */
export async function startTestWriter(changes: Partial<SettingsValues> = {}) {
  const provider = await startFakeProvider();
  afterAll(() => provider.stop());
  const settings: SettingsValues = { ...createDefaultSettings(''), ...KEYS, ...changes };
  const settingsManager = { getSettings: () => settings };
  const clock: Clock = {
    ...systemClock,
    after(_delayMs, task) {
      setImmediate(task);
      return () => {};
    },
  };
  const writer = createTestWriter({ ...settingsManager, baseUrls: provider.baseUrls, clock });
  return { ...writer, provider, settings, settingsManager };
}
