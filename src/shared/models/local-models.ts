// The answers of the routes under `/api/local-models/`.

export type LocalModelStatus = {
  /** The name of the GPU back end; false when models run on the processor alone. */
  gpu: string | false;
  gpuDevices?: string[];
  vram: { totalMB: number; usedMB: number; freeMB: number } | null;
  loaded: boolean;
  /** The file name of the loaded model. */
  modelName?: string | null;
  modelSizeMB?: number;
  gpuLayers?: number;
  /** In tokens, like the size the model was trained for. */
  contextSize?: number | null;
  trainContextSize?: number | null;
  /** `load` while the size is only the estimate made when the model was loaded. */
  contextSizeMeasuredAt?: 'load' | 'turn' | null;
  modelIdentity?: { filename: string; declaredName: string | null; architecture: string | null } | null;
  loadLocalModelOnStartup: boolean;
  /** The memory of the whole computer, in which a model lives that no GPU runs. */
  memoryMB?: number;
};

export type LocalModelInfo = {
  filename: string;
  name: string;
  architecture: string;
  sizeMB: number;
  /** Missing for a model in one file. */
  splitParts?: number;
  parameterCount: number | null;
  isLoaded: boolean;
  vision: boolean;
};

/** What is left on the disk of a download that did not come to its end. */
export type UnfinishedDownload = {
  filename: string;
  receivedMB: number;
  /** Null when nobody knows. */
  totalMB: number | null;
  /** The address from which the download can go on; null where it cannot. */
  modelUri: string | null;
};

export type UnfinishedDownloadList = { downloads: UnfinishedDownload[] };

export type RecommendedModel = {
  name: string;
  uri: string;
  sizeMB: number;
  /** What it is good for, in a sentence for everybody. */
  purpose: string;
  /** The same for those who know such models. */
  description: string;
  tags: string[];
  /** It can see pictures. */
  vision?: true;
  /** The vision projector that belongs to the model. */
  mmprojUri?: string;
  /** The file that a download will produce, when that is known. */
  expectedFilename: string | null;
};

/** What `GET /api/local-models/list` answers. */
export type LocalModelList = { models: LocalModelInfo[] };

export type RecommendedModelList = { models: RecommendedModel[] };

type LocalModelTool = { name: string; description: string; enabled: boolean };

export type LocalModelTools = { tools: LocalModelTool[]; maxTools: number; defaults: string[] };

export type VisionRuntimeStatus = {
  available: boolean;
  installed: boolean;
  executionEnabled: boolean;
  /** The size of the archive for this computer. */
  downloadBytes?: number;
  /** Why it is not available. */
  reason?: string;
};

/** One event of a running download. A failed projector does not fail the model's download. */
export type DownloadStreamEvent =
  | { type: 'progress'; percent?: number; phase: 'model' | 'mmproj' | 'download' | 'extract' }
  | { type: 'done'; filename?: string; vision?: boolean }
  | { type: 'error' | 'mmproj-error'; error?: string };
