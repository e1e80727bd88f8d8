import { openZip } from '#base/archives/zip-reader.js';
import { errorMessage, isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { Settings, SettingsValues } from '../../../settings/settings.js';

type SettingsStore = Pick<Settings, 'getSettings' | 'saveSettings'>;

const MAX_SETTINGS_BYTES = 4 * 2 ** 20;

/**
 * What the user has chosen for themselves. Never what lets something run, be sent or be reached, nor what names a folder, a
 * profile or a device: the backup may be somebody else's.
 */
const TAKEN_OVER: { [Key in keyof SettingsValues]?: 'string' | 'number' | 'boolean' } = {
  chatModel: 'string',
  preferredModel: 'string',
  defaultModel: 'string',
  openaiModel: 'string',
  anthropicModel: 'string',
  googleModel: 'string',
  xaiModel: 'string',
  userName: 'string',
  userProfession: 'string',
  userDateOfBirth: 'string',
  anthropicShowThinking: 'boolean',
  anthropicThinkingInMemorySearch: 'boolean',
  lumoraChatOpenOnStartup: 'boolean',
  contextBundleTokenBudget: 'number',
  localContextBundleTokenBudget: 'number',
  nightlyScheduleHour: 'number',
  nightlyScheduleMinute: 'number',
  dreamFrequencyNights: 'number',
  keystoneMinerIntervalDays: 'number',
  keystoneMinerMaxProposals: 'number',
  distillationIntervalDays: 'number',
  distillationMinMemories: 'number',
  distillationMaxClusters: 'number',
  timelineScanMinConfidence: 'number',
};

/**
 * For the first profile of a computer. Those that somebody has chosen here stay. Answers whether any were taken over, and
 * never rejects: the profile is there.
 */
export async function takeOverSettings(
  archivePath: string,
  settings: SettingsStore,
  debugLog: (message: string) => void,
): Promise<boolean> {
  try {
    const { activeProfileId, lastProfileId, setupCompleted } = settings.getSettings();
    if (activeProfileId || lastProfileId || setupCompleted) return false;
    const stored = await readStoredSettings(archivePath);
    const taken = Object.entries(TAKEN_OVER).filter(([key, type]) => typeof stored[key] === type);
    // The table names the type of each.
    const changes = Object.fromEntries(taken.map(([key]) => [key, stored[key]])) as Partial<SettingsValues>;
    // Protects more than the default does.
    if (stored.redactPII === true) changes.redactPII = true;
    if (Object.keys(changes).length === 0) return false;
    await settings.saveSettings(changes);
    return true;
  } catch (error) {
    debugLog(`The settings of the backup were not taken over: ${errorMessage(error)}`);
    return false;
  }
}

async function readStoredSettings(archivePath: string): Promise<JsonRecord> {
  const archive = await openZip(archivePath);
  try {
    const entry = archive.entries.find(({ name }) => name === 'settings/settings.json');
    if (!entry || entry.uncompressedSize > MAX_SETTINGS_BYTES) return {};
    const stored: unknown = JSON.parse((await archive.read(entry)).toString('utf8'));
    return isRecord(stored) ? stored : {};
  } finally {
    await archive.close();
  }
}
