import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { ModelLane, SettingsValues } from '../../../settings/settings-values.js';
import { isLocalModelId, resolveModelProvider, toLocalModelId } from '../model-id/model-id.js';
import { hasApiKey } from '../providers/provider-keys.js';
import { getBackgroundFunction } from './background-functions.js';
import type { CallOptions } from './cloud-chains.js';
import { readChosenModel } from './provider-settings.js';

type Settings = Partial<SettingsValues>;

/** Whichever local model is loaded when the call runs. */
export const LOCAL_ANY = toLocalModelId('*');

/** The model that a background function is meant to use. */
export function resolveFor(key: string, settings: Settings = {}, options: CallOptions = {}): string {
  const assigned = laneOf(key, settings)?.active;
  if (assigned) return assigned;
  return settings.useLocalProcessing === true
    ? localModelFor(key, settings)
    : cloudModelFor(key, settings, options);
}

/** The model that its call site really uses, which differs while the site does not ask `resolveFor`. */
export function effectiveFor(key: string, settings: Settings = {}, options: CallOptions = {}): string {
  const entry = getBackgroundFunction(key);
  if (entry.delegatesTo) return effectiveFor(entry.delegatesTo, settings, options);
  if (entry.migrated) return resolveFor(key, settings, options);
  if (entry.readsLegacyToggle && settings.useLocalProcessing === true) return LOCAL_ANY;
  return cloudModelFor(key, settings, options);
}

/** Older settings may hold a cloud id in a local slot; such a value is passed over. */
export function localModelFor(key: string, settings: Settings = {}, downloadedFiles: string[] = []): string {
  const remembered = laneOf(key, settings)?.local;
  if (isLocalModelId(remembered)) return remembered;
  if (isLocalModelId(settings.defaultLocalModel)) return settings.defaultLocalModel;
  const [firstFile] = downloadedFiles;
  return firstFile ? asLocalModelId(firstFile) : LOCAL_ANY;
}

/** A local id in `processingModel` must never reach a provider, so the chain runs as if it were unset. */
export function cloudModelFor(key: string, settings: Settings = {}, options: CallOptions = {}): string {
  const { cloudModel } = getBackgroundFunction(key);
  const hasLocalDefault = isLocalModelId(settings.processingModel);
  return cloudModel(hasLocalDefault ? { ...settings, processingModel: undefined } : settings, options);
}

/**
 * The model itself, or that of a provider whose key the user has: until somebody chooses, all background work is meant
 * for the same provider, and would fail for everybody who talks with another one.
 */
export function withUsableKey(model: string, settings: Settings): string {
  const provider = resolveModelProvider(model);
  if (provider === 'local' || hasApiKey(provider, settings)) return model;
  const other = CLOUD_PROVIDERS.find((each) => hasApiKey(each, settings));
  return other ? readChosenModel(other, settings) : model;
}

export function laneOf(key: string, settings: Settings): ModelLane | undefined {
  return ownValue(settings.modelLanes ?? {}, key);
}

export function asLocalModelId(fileOrId: string): string {
  return isLocalModelId(fileOrId) ? fileOrId : toLocalModelId(fileOrId);
}
