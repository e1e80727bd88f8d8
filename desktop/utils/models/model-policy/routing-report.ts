/*
 * Works out which model each background function would use and what keeps a local one from
 * running, and lists the models that can be picked. For the report, each registry entry becomes a
 * row: its effective model is resolved, exchanged if its provider has no key, put in the local or
 * cloud lane, and checked for a block if local. The governed counts are taken from those rows, so
 * they agree with the list. Nothing is kept between calls.
 */
import type { RoutingReport, RoutingRow, SelectableModels } from '#shared/models/routing.js';
import { AVAILABLE_MODELS } from '../../../config/constants.js';
import type { SettingsValues } from '../../../settings/settings-values.js';
import { isLocalModelId, resolveModelProvider } from '../model-id/model-id.js';
import { hasApiKey } from '../providers/provider-keys.js';
import { type BackgroundFunction, REGISTRY } from './background-functions.js';
import { isSelectable, PROVIDER_ORDER } from './default-model.js';
import { deriveMode } from './processing-dial.js';
import { asLocalModelId, effectiveFor, LOCAL_ANY, laneOf, withUsableKey } from './resolve-model.js';
import type { SKIP_REASONS } from './skip-reasons.js';

type Settings = Partial<SettingsValues>;

/** Either may be missing while the local engine is not ready. */
export type RuntimeFacts = {
  localStatus?: { loaded: boolean; modelName?: string | null; contextSize?: number | null } | null;
  downloadedLocalModels?: string[] | null;
};

/** The one routing map, shown by the dial and by the verification endpoint alike. */
export function describeRouting(settings: Settings = {}, facts: RuntimeFacts = {}): RoutingReport {
  const { localStatus } = facts;
  // A missing list counts as zero, so local rows are then reported as having no downloaded model.
  const downloadedCount = facts.downloadedLocalModels?.length ?? 0;
  // Strict comparison: a missing or null status means that nothing is loaded.
  const isLoaded = localStatus?.loaded === true;
  const functions = REGISTRY.map((entry) => describeFunction(entry, settings, downloadedCount, isLoaded));
  const governedCount = functions.filter((row) => row.governed).length;
  const { defaultLocalModel, processingModel } = settings;
  return {
    mode: deriveMode(settings),
    governedCount,
    ungovernedCount: functions.length - governedCount,
    localModelLoaded: isLoaded,
    localModelsDownloaded: downloadedCount,
    backgroundCloudConsent: settings.backgroundCloudConsent === true,
    defaults: {
      local: isLocalModelId(defaultLocalModel) ? defaultLocalModel : null,
      cloud:
        processingModel && !isLocalModelId(processingModel) ? withUsableKey(processingModel, settings) : null,
    },
    loadedModelName: localStatus?.modelName ?? null,
    contextSize: localStatus?.contextSize ?? null,
    functions,
  };
}

function describeFunction(
  entry: BackgroundFunction,
  settings: Settings,
  downloadedCount: number,
  isLoaded: boolean,
): RoutingRow {
  // The registry may omit these two, but a row needs definite values.
  const { key, governed, migrated = false, delegatesTo = null } = entry;
  // The key check comes last because it needs a resolved model. It returns local ids unchanged, so
  // it cannot move local work to the cloud.
  const model = withUsableKey(effectiveFor(key, settings), settings);
  const lane = resolveModelProvider(model) === 'local' ? 'local' : 'cloud';
  return {
    key,
    label: entry.label,
    site: entry.site,
    governed,
    migrated,
    ungovernedReason: entry.ungovernedReason ?? null,
    assignable: governed && migrated && !delegatesTo,
    delegatesTo,
    pinned: Boolean(laneOf(key, settings)?.active),
    model,
    lane,
    blocked: lane === 'local' ? localBlock(model, downloadedCount, isLoaded) : null,
  };
}

/** A named model is loaded on demand, so only `local:*` needs one that is loaded already. */
function localBlock(
  model: string,
  downloadedCount: number,
  isLoaded: boolean,
): keyof typeof SKIP_REASONS | null {
  // Tested first, since without any file the user has to download one before loading matters. With
  // one file and nothing loaded, `local:*` is blocked but `local:a.gguf` is not.
  if (downloadedCount === 0) return 'NO_LOCAL_MODEL_DOWNLOADED';
  return model === LOCAL_ANY && !isLoaded ? 'NO_LOCAL_MODEL_LOADED' : null;
}

/** A provider without a key offers nothing: its models would only fail hours later, in an unattended job. */
export function selectableModels(settings: Settings = {}, downloadedFiles: string[] = []): SelectableModels {
  // The id keeps the file's ending, which only the label drops: `a.gguf` gives `local:a.gguf` and
  // `a`.
  return {
    local: downloadedFiles
      .filter(Boolean)
      .map((file) => ({ id: asLocalModelId(file), label: file.replace(/\.gguf$/i, '') })),
    cloud: PROVIDER_ORDER.filter((provider) => hasApiKey(provider, settings)).flatMap((provider) =>
      AVAILABLE_MODELS[provider]
        .filter((id) => isSelectable(provider, id, settings))
        .map((id) => ({ id, label: id, provider })),
    ),
  };
}
