import { openZip } from '#base/archives/zip-reader.js';
import { parseJson } from '#base/files/parse-json.js';
import { mapProviderFields } from '#shared/models/catalog.js';
import { errorMessage, isRecord, type JsonRecord, listOf, recordOf } from '#shared/values/unknown-values.js';
import type { Settings, SettingsValues } from '../../../settings/settings.js';
import type { ModelLane } from '../../../settings/settings-values.js';
import { isLocalModelId } from '../../models/model-id/model-id.js';
import { parseBackupConfig } from '../backups/backup-settings.js';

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
  ...mapProviderFields('Model', () => 'string' as const),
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
  nightlyMaxGroups: 'number',
  dreamFrequencyNights: 'number',
  keystoneMinerIntervalDays: 'number',
  keystoneMinerMaxProposals: 'number',
  distillationIntervalDays: 'number',
  distillationMinMemories: 'number',
  distillationMaxClusters: 'number',
  timelineScanMinConfidence: 'number',
  ccAutoImportMinMessages: 'number',
};

/**
 * By these values less is done, read or sent than by default, so any backup may bring them. The other value of each is left
 * behind. A new setting whose default does something by itself belongs here.
 */
const HOLDING_BACK = {
  redactPII: true,
  useLocalProcessing: true,
  autoUpdateEnabled: false,
  autoProcessOnStartup: false,
  nightlyScheduleEnabled: false,
  nightlyPowerSaveBlockerEnabled: false,
  ccAutoImportEnabled: false,
  cursorAutoImportEnabled: false,
  twitterAutoImportEnabled: false,
  dreamCycleReflection: false,
  reflectionsFeedSelfNote: false,
  lumoraPendingReview: false,
  keystoneAudit: false,
  dailyInsightUseLumora: false,
  proposalMinerUseLumora: false,
} satisfies Partial<SettingsValues>;

/** Whether nobody has worked here yet, nor brought settings along, so that a backup's settings take no other's place. */
export function isNewComputer(settings: Pick<Settings, 'getSettings'>): boolean {
  const { activeProfileId, lastProfileId, forceProfileSelector, setupCompleted, hasSettingsOfBackup } =
    settings.getSettings();
  // Whoever changes the profile has none for a moment.
  const isInUse = activeProfileId || lastProfileId || forceProfileSelector || setupCompleted;
  // An older backup, imported next, would open again what the user has closed since.
  return !isInUse && !hasSettingsOfBackup;
}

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
    if (!isNewComputer(settings)) return false;
    const stored = await readStoredSettings(archivePath);
    const changes = { ...pickChoices(stored), ...readLimits(stored, settings.getSettings()) };
    if (Object.keys(changes).length === 0) return false;
    await settings.saveSettings({ ...changes, hasSettingsOfBackup: true });
    return true;
  } catch (error) {
    debugLog(`The settings of the backup were not taken over: ${errorMessage(error)}`);
    return false;
  }
}

function pickChoices(stored: JsonRecord): Partial<SettingsValues> {
  const taken = [
    ...Object.entries(TAKEN_OVER).filter(([key, type]) => typeof stored[key] === type),
    ...Object.entries(HOLDING_BACK).filter(([key, value]) => stored[key] === value),
  ];
  // The tables name the type of each.
  return Object.fromEntries(taken.map(([key]) => [key, stored[key]])) as Partial<SettingsValues>;
}

/** What has parts of its own: of each only what holds back, and when backups are made, without the folder. */
function readLimits(stored: JsonRecord, { localModelTools }: SettingsValues): Partial<SettingsValues> {
  const limits: Partial<SettingsValues> = {};
  if (isRecord(stored.crossConversationMemory)) {
    const { enabled, hyde, threshold, maxItems } = stored.crossConversationMemory;
    limits.crossConversationMemory = {
      ...(enabled === false && { enabled }),
      ...(hyde === false && { hyde }),
      ...(typeof threshold === 'number' && { threshold }),
      ...(typeof maxItems === 'number' && { maxItems }),
    };
  }
  if (Array.isArray(stored.localModelTools)) {
    const kept = new Set(stored.localModelTools);
    limits.localModelTools = localModelTools.filter((name) => kept.has(name));
  }
  if (isRecord(stored.enabledModels)) {
    const isName = (id: unknown) => typeof id === 'string';
    limits.enabledModels = Object.fromEntries(
      Object.entries(stored.enabledModels).map(([provider, ids]) => [provider, listOf(ids).filter(isName)]),
    );
  }
  if (isRecord(stored.modelLanes)) limits.modelLanes = pickLocalLanes(stored.modelLanes);
  if (isRecord(stored.autoBackup)) {
    const { customDir: _, ...schedule } = parseBackupConfig(stored.autoBackup);
    limits.autoBackup = schedule;
  }
  return limits;
}

/** What was meant for models on the user's own computer must not go to a provider from the next one. */
function pickLocalLanes(lanes: JsonRecord): Record<string, ModelLane> {
  return Object.fromEntries(
    Object.entries(lanes).flatMap(([key, lane]) => {
      const { active } = recordOf(lane);
      return isLocalModelId(active) ? [[key, { active, local: active }]] : [];
    }),
  );
}

async function readStoredSettings(archivePath: string): Promise<JsonRecord> {
  const archive = await openZip(archivePath);
  try {
    const entry = archive.entries.find(({ name }) => name === 'settings/settings.json');
    if (!entry || entry.uncompressedSize > MAX_SETTINGS_BYTES) return {};
    const stored: unknown = parseJson((await archive.read(entry)).toString('utf8'));
    return isRecord(stored) ? stored : {};
  } finally {
    await archive.close();
  }
}
