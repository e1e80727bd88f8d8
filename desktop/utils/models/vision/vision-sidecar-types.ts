import type { disabledExecutionResult } from '../../../config/v1-execution-policy.js';
import type { CompatibleServer } from '../model-rounds/model-rounds.js';

/**
 * Serves a downloaded model that sees pictures, through an interface like OpenAI's. The server is a process of its own,
 * and its program is downloaded when the user first asks for it.
 */
export type VisionSidecar = VisionServer & VisionRuntime;

export type VisionServer = {
  /** False for a model whose server could not be started, until the folder of the models changes. */
  isVisionModel(filename: string): boolean;
  resolveModelPaths(filename: string): ModelPaths | null;
  /**
   * Unloads the model inside this process, since the graphics memory does not hold both: whoever falls back to that must
   * load it again. Callers for the same model share a start, those for another wait for their turn.
   */
  ensureStarted(options: VisionStartOptions): Promise<VisionStart | Disabled>;
  /** Resolves once the server has ended. */
  stop(): Promise<void>;
  isHealthy(): Promise<boolean>;
  baseURL(): string | null;
  getPort(): number | null;
  getActive(): ActiveVisionModel | null;
};

/** The program that the server is. */
export type VisionRuntime = {
  isInstalled(): boolean;
  serverBinaryPath(): string | null;
  runtimeAssetName(): string;
  runtimeInfo(): VisionRuntimeInfo;
  /** Callers share a running download, which the signal of the first one ends for all. */
  downloadRuntime(
    onProgress?: (progress: RuntimeDownloadProgress) => void,
    signal?: AbortSignal,
  ): Promise<RuntimeInstallResult | Disabled>;
};

/** The weights, and the projector through which they see pictures. */
export type ModelPaths = { modelPath: string; mmprojPath: string };

export type ActiveVisionModel = ModelPaths & { filename: string };

export type VisionStartOptions = Partial<ModelPaths> & {
  filename: string;
  /** In tokens. */
  contextSize?: number;
  gpuLayers?: number;
  extraArgs?: string[];
};

export type VisionStart = CompatibleServer & { port: number; reused: boolean };

type Disabled = ReturnType<typeof disabledExecutionResult>;

export type VisionRuntimeInfo = {
  installed: boolean;
  executionEnabled: boolean;
  /** The size of the archive for this computer. */
  downloadBytes: number;
  binary: string | null;
  release: string;
  asset: string;
  runtimeDir: string;
};

export type RuntimeInstallResult = { installed: true; binary: string; alreadyPresent: boolean };

export type RuntimeDownloadProgress = {
  phase: 'download' | 'extract';
  percent: number;
  /** In bytes, like the total. */
  received?: number;
  total?: number;
};
