import { isAbsolute } from 'node:path';
import { API_KEY_MASK } from '#shared/application/api-key-mask.js';
import { CLOUD_PROVIDERS, mapProviderFields } from '#shared/models/catalog.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import type { SettingsValues } from '../../settings/settings.js';

const FIRST_BIRTH_YEAR = 1900;

type StoredState = { isLanBound: boolean; nowMs: number };

/** What the settings screens may change. Every other field, and every value of another kind, is left out. */
export function readSettingsChanges(body: JsonRecord, stored: StoredState): Partial<SettingsValues> {
  const paths = recordOf(body.paths);
  const models = recordOf(body.models);
  const apiKeys = recordOf(body.apiKeys);
  return {
    ...pick(isFolderPath, {
      projectsPath: paths.projects,
      memoryPath: paths.memory,
      codebasePath: paths.codebase,
    }),
    ...pick(isFilledText, {
      preferredModel: body.selectedModel,
      chatModel: body.selectedModel,
      ...mapProviderFields('Model', (_provider, id) => models[id]),
    }),
    ...pick(
      isNewKey,
      mapProviderFields('ApiKey', (_provider, id) => apiKeys[id]),
    ),
    ...pick(isBoolean, {
      redactPII: recordOf(body.privacy).redactPII,
      autoUpdateEnabled: body.autoUpdateEnabled,
      developerLogsEnabled: body.developerLogsEnabled,
      anthropicShowThinking: body.anthropicShowThinking,
      anthropicThinkingInMemorySearch: body.anthropicThinkingInMemorySearch,
      lumoraChatOpenOnStartup: body.lumoraChatOpenOnStartup,
      loadLocalModelOnStartup: body.loadLocalModelOnStartup,
      twitterAutoImportEnabled: body.twitterAutoImportEnabled,
      onenoteAutoConvert: body.onenoteAutoConvert,
      // Only a change of this one asks for a restart.
      lanBindEnabled: body.lanBindEnabled === stored.isLanBound ? undefined : body.lanBindEnabled,
    }),
    ...pick(isText, {
      lumoraLocalBaseModel: recordOf(body.lumora).localBaseModel,
      onenoteMdExporterPath: body.onenoteMdExporterPath,
    }),
    ...pick(isObject, { crossConversationMemory: body.crossConversationMemory }),
    ...readDateOfBirth(body.userDateOfBirth, stored.nowMs),
    ...(body.setupCompleted === true && { setupCompleted: true, configurationComplete: true }),
  };
}

/** A key that is no text cannot be sealed and would lie on the disk in the clear. */
export function findNonTextKey(body: JsonRecord): string | undefined {
  const apiKeys = recordOf(body.apiKeys);
  return CLOUD_PROVIDERS.find((name) => apiKeys[name] && !isText(apiKeys[name]));
}

function readDateOfBirth(value: unknown, nowMs: number): Pick<SettingsValues, 'userDateOfBirth'> | undefined {
  if (value === null || value === '') return { userDateOfBirth: null };
  if (!isText(value) || !/^\d{4}-\d{2}-\d{2}$/.test(value)) return undefined;
  const year = Number(value.slice(0, 4));
  const isPlausible = year >= FIRST_BIRTH_YEAR && year <= new Date(nowMs).getFullYear();
  return isPlausible ? { userDateOfBirth: value } : undefined;
}

function pick<Key extends string, Value>(
  isValid: (value: unknown) => value is Value,
  candidates: Record<Key, unknown>,
): Partial<Record<Key, Value>> {
  const valid = Object.entries(candidates).filter(([, value]) => isValid(value));
  return Object.fromEntries(valid) as Partial<Record<Key, Value>>;
}

function isText(value: unknown): value is string {
  return typeof value === 'string';
}

function isFilledText(value: unknown): value is string {
  return isText(value) && value !== '';
}

/** A relative path would mean another folder, and create it, wherever the application is started from. */
function isFolderPath(value: unknown): value is string {
  return isText(value) && isAbsolute(value);
}

/** The screens send the mask back for a key that the user left alone. */
function isNewKey(value: unknown): value is string {
  return isText(value) && value !== API_KEY_MASK && value.trim() !== '';
}

function isBoolean(value: unknown): value is boolean {
  return typeof value === 'boolean';
}

function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}
