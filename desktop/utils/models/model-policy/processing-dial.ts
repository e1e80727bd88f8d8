import type { RoutingMode } from '#shared/models/routing.js';
import type { SettingsValues } from '../../../settings/settings-values.js';
import { isLocalModelId, resolveModelProvider } from '../model-id/model-id.js';
import { getBackgroundFunction, REGISTRY } from './background-functions.js';
import { asLocalModelId, effectiveFor, laneOf } from './resolve-model.js';

// The dial's position is never stored: it is read from what the functions are set to, and turning it rewrites them.
// Settings merge shallowly, so every patch here carries the whole lane record.

type Settings = Partial<SettingsValues>;
type ModelLanes = NonNullable<SettingsValues['modelLanes']>;
type LanesPatch = { modelLanes: ModelLanes };

export function deriveMode(settings: Settings = {}): RoutingMode {
  const models = REGISTRY.filter((entry) => entry.governed).map((entry) => effectiveFor(entry.key, settings));
  const localCount = models.filter((model) => resolveModelProvider(model) === 'local').length;
  if (localCount === 0) return 'cloud';
  return localCount === models.length ? 'local' : 'hybrid';
}

/**
 * Each function returns to what the user last chose for it on that side. The others stay unset, so that a default chosen
 * later reaches them.
 */
export function applyMode(
  mode: string,
  settings: Settings = {},
  { downloadedLocalModels = [] }: { downloadedLocalModels?: string[] } = {},
): LanesPatch & Pick<Settings, 'useLocalProcessing' | 'defaultLocalModel'> {
  if (mode !== 'local' && mode !== 'cloud') {
    throw new Error(`model-policy: applyMode expects 'local' or 'cloud', got "${mode}"`);
  }
  const modelLanes: ModelLanes = { ...settings.modelLanes };
  for (const { key, governed } of REGISTRY) {
    const lane = laneOf(key, settings);
    if (!governed || !lane) continue;
    const { active: _, ...memory } = lane;
    modelLanes[key] = { ...memory, ...(lane[mode] && { active: lane[mode] }) };
  }
  const [firstFile] = downloadedLocalModels;
  const needsDefault = mode === 'local' && firstFile && !isLocalModelId(settings.defaultLocalModel);
  return {
    modelLanes,
    useLocalProcessing: mode === 'local',
    // Without one, work would wait until somebody loads a model.
    ...(needsDefault && { defaultLocalModel: asLocalModelId(firstFile) }),
  };
}

export function rememberChoice(key: string, modelId: string, settings: Settings = {}): LanesPatch {
  getBackgroundFunction(key);
  if (!modelId) throw new Error('model-policy: rememberChoice needs a model id');
  const side = isLocalModelId(modelId) ? 'local' : 'cloud';
  const lane = { ...laneOf(key, settings), active: modelId, [side]: modelId };
  return { modelLanes: { ...settings.modelLanes, [key]: lane } };
}

/** The function inherits its default again; what it remembers for either side stays. */
export function clearChoice(key: string, settings: Settings = {}): LanesPatch {
  getBackgroundFunction(key);
  const lane = laneOf(key, settings);
  if (!lane) return { modelLanes: { ...settings.modelLanes } };
  const { active: _, ...memory } = lane;
  return { modelLanes: { ...settings.modelLanes, [key]: memory } };
}
