import type { CatalogModel, CloudProvider, EnabledModels, ModelPreset, PresetId } from './catalog.js';

// The answers of the routes under `/api/health/` that the provider and model screens read.

export type ServiceStatus = {
  name: string;
  /** Whether there is a key that can be used. */
  hasKey: boolean;
  /** There is one, but what protects it does not open it at the moment. */
  isKeyUnreadable: boolean;
  /** Never holds a character of the key itself. */
  keyPreview: string;
  description: string;
  enables: string;
  /** How the keys of this vendor begin. */
  keyPrefix: string;
};

export type ProviderStatus = ServiceStatus & { model: string };

export type ProvidersAnswer = {
  providers: Record<CloudProvider, ProviderStatus>;
  optional: Record<string, ServiceStatus>;
};

export type ListedModel = CatalogModel & { enabled: boolean; active: boolean };

export type ListedLocalModel = {
  id: string;
  displayName: string;
  tier: 'local';
  sizeMB: number;
  enabled: true;
  active: boolean;
};

export type ModelsAnswer = {
  /** `local` is missing when no local model is downloaded. */
  catalog: Record<CloudProvider, ListedModel[]> & { local?: ListedLocalModel[] };
  presets: Readonly<Record<PresetId, Readonly<ModelPreset>>>;
  hasCustomSelection: boolean;
  preferredModel: string;
  activePreset: PresetId | null;
};

export type ProcessingModelOption = { id: string; displayName: string; provider: string; note: string };

export type ProcessingModelAnswer = {
  current: string;
  models: ProcessingModelOption[];
  localModels: { filename: string; name: string; sizeMB: number; isLoaded: boolean }[];
  useLocalProcessing: boolean;
  /** A bare file name. */
  localProcessingModel: string | null;
};

export type ConnectionTestAnswer =
  | { ok: true; latencyMs: number; model: string; detail?: string }
  | { ok: false; error: string; latencyMs?: number; model?: string; rawError?: string };

/** What `POST /api/health/models/toggle` answers. Where the model was chosen, the one that has taken its place is named. */
export type ToggledModel = {
  success: true;
  enabledModels: EnabledModels | undefined;
  /** For its provider. */
  newDefault: string | undefined;
  /** For Lumora and new projects. */
  newPreferred: string | undefined;
};
